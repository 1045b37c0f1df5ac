#pragma once
#include <string>

#include "engine/core/Routine.hpp"
#include "game/world/WdDamageSet.hpp"

/// How a unit attacks. Its view runs the attack and passes on what happens meanwhile.
class WdIWpAttack : public Host {
  public:
    /// Lasts as long as the attack.
    virtual Routine<> Run(Ref<WdUnitAction> action) = 0;
    /// A named moment of the unit's animation, such as "fire". It may come at any time.
    virtual void OnAnimEvent(const std::string& key) {}
    virtual void OnDamage(WdDamageSet& damages) {}
    virtual void OnDead() {}
};
