#include "game/units/WdHeroPickaxeCore.hpp"

#include "game/units/WdHero.hpp"
#include "game/units/WdResource.hpp"
#include "game/world/RuleUnitTypes.hpp"
#include "game/world/WdUtil.hpp"

WdHeroPickaxeCore::WdHeroPickaxeCore(Ref<WdHero> me) : me(me) {}
WdHeroPickaxeCore::~WdHeroPickaxeCore() = default;

void WdHeroPickaxeCore::FindNearestTarget(const WdTime& time) {
    if (time.timestamp < nextCheck) return;
    nextCheck = time.timestamp + 0.1;
    if (lastTarget && !lastTarget->IsDead()) return;
    lastTarget = nullptr;
    Ref<WdIUnitRadar> radar = me->actor->radar();
    nearest = radar ? radar->GetNearestResource(*me) : nullptr;
}

float WdHeroPickaxeCore::UpdateCool() const {
    float speed = me->entity->stats.atkSpdBoost;
    return speed <= WdUtil::epsilon ? 0 : WdUtil::ValueFor(WdAttackSpeed::Faster) / speed;
}

bool WdHeroPickaxeCore::IsReadyToAttack(const WdTime& time) const {
    float cool = UpdateCool();
    return me->state() == WdUnitState::Idle && cool > 0 && time.timestamp - lastAttack >= cool;
}

void WdHeroPickaxeCore::MakeAttack(const WdTime& time) {
    if (!lastTarget || !IsReadyToAttack(time)) return;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = lastTarget->key();
    walk->range = 1.2f;
    auto swing = make<WdUnitAction>(WdUnitActionType::Pickaxe);
    swing->target = lastTarget->key();
    me->PlayActions({walk, swing});
    lastAttack = time.timestamp;
}

void WdHeroPickaxeCore::OnActionStart(WdUnitAction& action) {
    // The rhythm counts from the real swing.
    if (action.type == WdUnitActionType::Pickaxe) lastAttack = me->ws().time.timestamp;
}

void WdHeroPickaxeCore::ClearTarget() {
    nearest = lastTarget = nullptr;
    lastAttack = 0;
    nextCheck = 0.1;
}

void WdHeroPickaxeCore::SetAttackTarget(Ref<WdResource> resource) { lastTarget = resource; }
