/*
 * Times one attack slot: FireAttack checks the cool-down and orders the action, and OnAttackFired
 * moves `lastAttack` on once the shot is reported, using the `lastCool` that UpdateCool stored.
 */
#include "game/units/WdAttackRhythm.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/WdUtil.hpp"

WdEnemyAttackCore::WdEnemyAttackCore(WdEnemy& enemy, float baseCoolTime, WdUnitActionType actionType)
    : me(enemy),
      lastAttack(enemy.ws().time.timestamp),
      baseCoolTime(baseCoolTime),
      actionType(actionType),
      isSkill(WdUnitUtil::IsSkill(WdUnitUtil::GetAttackState(actionType))) {
    if (!isSkill) lastAttack -= baseCoolTime;
}

float WdEnemyAttackCore::UpdateCool() {
    float boost = me.stats()->atkSpdBoost;
    // A base of 3 seconds at a boost of 1.5 gives 2. Without a positive boost the result is 0,
    // which IsReadyToAttack takes as not ready, and lastCool keeps its old value.
    return boost <= WdUtil::epsilon ? 0 : lastCool = baseCoolTime / boost;
}

bool WdEnemyAttackCore::IsReadyToAttack(const WdTime& time) {
    if (me.state() != WdUnitState::Idle && me.state() != WdUnitState::Walk) return false;
    float cool = UpdateCool();
    return cool > WdUtil::epsilon && time.timestamp - lastAttack >= cool - WdUtil::epsilon;
}

bool WdEnemyAttackCore::FireAttack() {
    if (me.IsDead() || !IsReadyToAttack(me.ws().time)) return false;
    auto action = make<WdUnitAction>(actionType);
    action->irrevocable = true;
    action->target = me.ws().hero->key();
    me.PlayAction(action);
    return true;
}

void WdEnemyAttackCore::OnAttackFired() { lastAttack = NextAttackTime(lastAttack, lastCool, me.ws().time); }
