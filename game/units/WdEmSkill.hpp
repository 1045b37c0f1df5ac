#pragma once
#include "game/units/WdEmSkillFactory.hpp"
#include "game/units/WdHero.hpp"

/// What the special skills of enemies have in common.
class WdEmSkill : public WdIWpAttack {
  public:
    Ref<WdEnemy> enemy;
    Ref<WdUnitAction> action;  // of the last run

    explicit WdEmSkill(WdEnemy& enemy) : enemy(&enemy) {}

  protected:
    WdHero& hero() const { return *enemy->ws().hero; }
    bool heroLives() const { return enemy->ws().hero && !hero().IsDead(); }
    WdUnitState attackState() const { return WdUnitUtil::GetAttackState(action->type); }
    void notifyFired() {
        if (action) enemy->NotifyAttackFired(*action);
    }
    /// Back to work, unless it died meanwhile.
    void idle() { enemy->SetState(WdUnitState::Idle); }

    Routine<> waitForClip(WdUnitState state, float rate = 1) {
        co_await enemy->core()->WaitForAnimDone(state, rate);
    }
    /// Shows a clip to its end; the enemy's state stays as it is.
    Routine<> playClip(WdUnitState state) {
        enemy->core()->SetAnimation(state, 0);
        co_await waitForClip(state);
    }
    /// Turns to the hero and plays the skill's own clip to its end.
    Routine<> attackHero() {
        enemy->actor->AttackTo(hero(), attackState());
        co_await waitForClip(attackState());
    }
};
