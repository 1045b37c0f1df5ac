#pragma once
#include "game/units/WdEnemy.hpp"
#include "game/units/WdIWpAttack.hpp"

/// Carries out the orders of one enemy. Its attacks are made from the enemy's code and skills.
class WdEnemyActionHandler : public Object {
  public:
    explicit WdEnemyActionHandler(WdEnemy& enemy);
    Routine<> PlayAction(Ref<WdUnitAction> action);
    /// Reaches the order that was started last.
    void OnAnimEvent(const std::string& key);
    // These reach all, whatever is going on
    void OnDamage(WdDamageSet& damages);
    void OnDead();

  private:
    Ref<WdEnemy> enemy;
    std::map<WdUnitActionType, Ref<WdIWpAttack>> handlers;  // none inside: there is nothing to do
    Ref<WdIWpAttack> currentHandler;
};
