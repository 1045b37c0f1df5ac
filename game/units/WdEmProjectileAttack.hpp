#pragma once
#include "game/units/WdEmAttack.hpp"
#include "game/units/WdEmAttackHelpers.hpp"

/// An enemy shoots at the main hero when its animation says "fire".
class WdEmProjectileAttack : public WdEmAttack {
  public:
    WdVec targetPos;        // where the aim guide points
    bool hasGuide = false;  // it ran during this attack
    Ref<WdIEmProjectileHelper> helper;

    explicit WdEmProjectileAttack(WdEnemy& enemy);
    Routine<> Run(Ref<WdUnitAction> action) override;
    void OnAnimEvent(const std::string& key) final;

    virtual Routine<> OnBeforeRun();
    virtual Routine<> OnAfterRun();
    virtual void OnFire();
    /// True: the attack itself reports its shot.
    virtual bool CustomNotifyAttackFired() { return false; }
    virtual float FireRate() { return 1; }

    void OnGuide();
    void FireProjectile(float rate, WdVec toPos);
};
