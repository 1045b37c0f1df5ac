/*
 * Fires the enemies' projectiles and shows where they aim. Attacks and skills know only the
 * interface WdIEmProjectileHelper and get their helper from its make function, which is filled in
 * here while the program starts. Fire picks a projectile, builds the attack with the same
 * NewAttack as the blows, and sends it off from the view.
 */
#include "engine/core/Log.hpp"
#include "game/combat/WdEmMeleeAttack.hpp"
#include "game/units/WdEmProjectileAttack.hpp"
#include "game/views/WdProjectileAgency.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WorldService.hpp"

namespace {
/// Takes the projectiles of the enemies' side.
class WdEmProjectileHelper : public Object, public WdIEmProjectileHelper {
    AutoWired<WorldService> worldService;
    Ref<WdEnemy> enemy;

  public:
    explicit WdEmProjectileHelper(WdEnemy& enemy) : enemy(&enemy) {}

    void Fire(WdUnitActionType type, float rate, WdVec toPos, float power, std::vector<WdStat> addAttacks,
              int code) override {
        Ref<WdProjectile> projectile = find(type, code);
        // Without a projectile the shot is logged and dropped, and no attack is built.
        if (!projectile) return log::error(str("no project found for: ", enemy->code()));
        Ref<WdAttack> attack = WdEmBlow::NewAttack(*enemy, rate);
        attack->attacks.insert(attack->attacks.end(), addAttacks.begin(), addAttacks.end());
        attack->power = power;
        attack->ricochet = 1;
        const Ref<WdIUnitActorCore> core = enemy->core();
        // The shot leaves from the view's anchor for prjIndex, or from the enemy's own place if
        // there is no view.
        projectile->Fire(*enemy, attack, core ? core->projAnchor(prjIndex) : Vec2(enemy->pos()), toPos);
    }

    void PlayGuide(float duration, std::function<void(WdVec)> onUpdate) override {
        Ref<WdProjectileAgency> agency = this->agency();
        // With no agency or no guide nothing is shown and onUpdate is not called, so a caller
        // needs a target of its own to start with.
        if (Ref<WdProjectileGuide> guide = agency ? agency->GetGuide() : nullptr)
            guide->Play(*enemy, *enemy->ws().hero, duration, onUpdate);
    }

  private:
    Ref<WdProjectileAgency> agency() const {
        return worldService->presenters->unitFactory()->GetProjectileAgency(WdUnitType::Enemy);
    }
    Ref<WdProjectile> find(WdUnitActionType type, int code) const {
        Ref<WdProjectileAgency> agency = this->agency();
        if (!agency) return nullptr;
        // A code given by the caller goes before everything else. With 0, a skill is looked up by
        // its own code and a plain attack by the enemy's: enemy 110 shoots projectile 110.
        if (code != 0) return agency->Get(code);
        if (WdUnitUtil::IsSkill(WdUnitUtil::GetAttackState(type)))
            return agency->GetSkill(enemy->skills.at(type)->code);
        return agency->Get(enemy->code());
    }
};

// The constant exists for its initialiser, which sets make before any enemy is built.
const bool isKnown = [] {
    WdIEmProjectileHelper::make = [](WdEnemy& enemy) -> Ref<WdIEmProjectileHelper> {
        return make<WdEmProjectileHelper>(enemy);
    };
    return true;
}();
}  // namespace

EM_ATTACK(WdEmProjectileAttack, 110, 125, 205, 206, 207, 208, 230, 235, 298, 299, 305, 320, 324, 325, 345,
          402, 435, 499, 505, 509, 525, 530, 610, 615, 619, 625, 629, 630, 640, 644, 645, 699, 700, 710, 714,
          715, 730, 734, 750, 800, 820, 835, 840, 892, 893, 2999);
