#pragma once
#include "game/units/WdEmSkillFactory.hpp"
#include "game/units/WdHero.hpp"

/// What the attacks and special skills of enemies have in common.
class WdEmAttack : public WdIWpAttack {
  public:
    Ref<WdEnemy> enemy;
    Ref<WdUnitAction> action;  // of the last run

    explicit WdEmAttack(WdEnemy& enemy) : enemy(&enemy) {}

  protected:
    WdHero& hero() const { return *enemy->ws().hero; }
    bool heroLives() const { return enemy->ws().hero && !hero().IsDead(); }
    WdUnitState attackState() const { return WdUnitUtil::GetAttackState(action->type); }
    void notifyFired() {
        if (action) enemy->NotifyAttackFired(*action);
    }
    /// Calls in game time, even if the view is gone by then, but no more once the hero has left the area.
    void later(float delay, std::function<void()> call);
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
