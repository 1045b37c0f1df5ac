// Weapons that fight for themselves for a while.
#include "game/combat/WdWpAttack.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPetService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

namespace {
// Puts a pet into the world instead of firing. The derived weapons differ only in the pet's code;
// level and lifetime come from the skill's row.
class WdWpPetSkill : public WdWpAttack {
    AutoWired<WorldService> worldService;
    AutoWired<WdPetService> petService;

  public:
    using WdWpAttack::WdWpAttack;
    Routine<> Fire() override {
        // An enemy has to be aimed at, at whatever distance. Without one there is no pet, and the
        // cool-down isn't restarted.
        if (targetEnemy()) summon();
        co_return;
    }

  protected:
    virtual int petCode() const = 0;

  private:
    void summon() {
        const int level = WdUtil::RoundToEven(skill->v2);
        Ref<WdPetEntity> record = petService->NewPet(petCode(), hero->code(), level, hero->pos());
        auto pet = make<WdPet>(record);
        // A v1 of 10 with a duration boost of 1.5 lets it live for 15.
        record->ttl = skill->v1 * hero->entity->stats.atkDurationBoost;
        pet->Boot(hero->ws());
        // The hero's record keeps just the number; the pet itself goes to the world, after it has
        // been booted.
        hero->entity->AddPet(pet->no());
        worldService->world->AddPet(pet);
        notifyFired();
    }
};

class WdWpSkillCannon : public WdWpPetSkill {
  public:
    using WdWpPetSkill::WdWpPetSkill;
    int petCode() const override { return 2; }
};
WP_SKILL(WdWpSkillCannon, Cannon);

class WdWpSkillGingerBread : public WdWpPetSkill {
  public:
    using WdWpPetSkill::WdWpPetSkill;
    int petCode() const override { return 3; }
};
WP_SKILL(WdWpSkillGingerBread, GingerBread);
}  // namespace
