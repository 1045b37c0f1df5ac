/*
 * Holds on to one enemy from the main hero's radar and decides when the pet may strike it.
 * MakeAttack only orders the strike; the wait is booked when OnAttackFired reports the shot, so an
 * order that never fires costs no wait.
 */
#include "game/units/WdAttackRhythm.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

void WdPetAttackCore::FindNearestTarget(const WdTime& time) {
    if (time.timestamp < nextCheck) return;
    Ref<WdIHeroActor> view = me.ws().hero->actor;
    Ref<WdIUnitRadar> radar = view ? view->radar() : nullptr;
    if (!radar) return;
    // Set only once a radar was found, so until then each call tries again.
    nextCheck = time.timestamp + 0.1;
    if (lastTarget && lastTarget->IsDead()) lastTarget = nullptr;
    // A living target in the radar is kept even when another enemy is nearer.
    if (lastTarget && radar->IsInRadar(*lastTarget)) return;
    nearest = WdUnitUtil::ToEnemy(radar->GetNearestEnemy(me));
    if (!lastTarget) lastTarget = nearest;
}

void WdPetAttackCore::Clear() {
    lastTarget = nullptr;
    // Within 0.1 seconds of the last look this returns at once, and the held target stays empty
    // until a later look.
    FindNearestTarget(me.ws().time);
}

float WdPetAttackCore::UpdateCool() {
    float boost = me.stats()->atkSpdBoost;
    // A base value of 2 with a boost of 0.5 gives a wait of 4. Without a usable boost the answer
    // is 0, which IsReadyToAttack refuses, and lastCool keeps its old value.
    return boost <= WdUtil::epsilon ? 0 : lastCool = WdUtil::ValueFor(me.rule->attackSpeed) / boost;
}

bool WdPetAttackCore::IsReadyToAttack(const WdTime& time) {
    if (me.state() != WdUnitState::Idle && me.state() != WdUnitState::Walk) {
        log::error(str("state error:", rec::enumName(me.state())));
        return false;
    }
    float cool = UpdateCool();
    if (cool <= WdUtil::epsilon) {
        log::error("cool error");
        return false;
    }
    // The small allowance keeps a rounding error from putting the attack off to a later tick.
    return time.timestamp - lastAttack >= cool - WdUtil::epsilon;
}

bool WdPetAttackCore::MakeAttack() {
    Ref<WdEnemy> target = me.target();
    if (me.IsDead() || !IsReadyToAttack(me.ws().time) || !target) return false;
    auto action = make<WdUnitAction>(WdUnitActionType::Attack1);
    action->target = target->key();
    me.PlayAction(action);
    return true;
}

void WdPetAttackCore::OnAttackFired() { lastAttack = NextAttackTime(lastAttack, lastCool, me.ws().time); }
