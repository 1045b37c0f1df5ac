// Orders to fight and to dig.
#include "game/area/WdArea.hpp"
#include "game/combat/WdWpSkillFactory.hpp"
#include "game/presentation/WdHeroActor.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

namespace {
/// Runs the attack of the order's skill.
class WdHaAttackHandler : public WdIHaHandler {
    AutoWired<WorldService> worldService;
    Ref<WdIWpAttack> attackHandler;  // the last one

  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) override {
        Ref<WdProjectileAgency> agency =
            worldService->presenters->unitFactory()->GetProjectileAgency(WdUnitType::Hero);
        const Ref<WdIWpAttack> attack = WdWpSkillFactory::NewAttack(*actor->hero, action, agency);
        attackHandler = attack;
        if (attack) {
            co_await attack->Run(action);
        } else {
            co_await nextFrame();
        }
    }
    void OnAnimEvent(const std::string& key) override {
        if (attackHandler) attackHandler->OnAnimEvent(key);
    }
};
using WdHaSkillHandler = WdHaAttackHandler;
HERO_ACTION(WdHaAttackHandler, Attack1);
HERO_ACTION(WdHaSkillHandler, Skill1);

/// One swing of the pickaxe. Whatever its clip raises is a strike.
class WdHaPickaxeHandler : public WdIHaHandler {
    AutoWired<RuleService> ruleService;
    Ref<WdHeroActor> actor;
    Ref<WdUnitAction> action;

  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) override {
        this->actor = actor;
        this->action = action;
        Ref<WdResource> resource = target();
        if (!resource) co_return;
        const Ref<WdHero> hero = actor->hero;
        hero->SetState(WdUnitState::Mining);
        hero->LookAt(resource->pos());
        co_await seconds(actor->unitCore->GetAnimLen(WdUnitState::Mining));
        if (hero->state() == WdUnitState::Mining) hero->SetState(WdUnitState::Idle);
    }

    void OnAnimEvent(const std::string&) override {
        Ref<WdResource> resource = actor && actor->hero ? target() : nullptr;
        if (!resource || !actor->radar()->IsInRadar(*resource)) return;
        WdHero& hero = *actor->hero;
        const RulePickaxe& pickaxe = *ruleService->pickaxes.at(hero.ws().player()->pickaxeLevel);
        WdDamage damage{hero.key(), action->target};
        // Nothing: the pickaxe is too weak.
        damage.amount = pickaxe.level < resource->rule->minPickaxe ? 0 : float(pickaxe.attack);
        auto strike = make<WdDamageSet>();
        strike->damages.push_back(damage);
        resource->Hit(*strike);
    }

  private:
    /// None when there is nothing left of it.
    Ref<WdResource> target() const {
        Ref<WdArea> area = actor->hero->ws().area;
        Ref<WdResource> resource = area ? area->GetResource(action->target.no) : nullptr;
        return resource && !resource->IsDead() ? resource : nullptr;
    }
};
HERO_ACTION(WdHaPickaxeHandler, Pickaxe);
}  // namespace
