#pragma once
#include "engine/core/Object.hpp"

class WdHero;
class WdResource;
class WdTime;
struct WdUnitAction;

/// Lets a hero mine: looks for resources near it, walks to the chosen one and swings the pickaxe.
class WdHeroPickaxeCore : public Object {
  public:
    Ref<WdHero> me;
    Ref<WdResource> nearest;     // of the last scan
    Ref<WdResource> lastTarget;  // chosen by the hero
    double lastAttack = 0;       // time of the last swing
    double nextCheck = 0;        // time of the next scan

    explicit WdHeroPickaxeCore(Ref<WdHero> me);
    ~WdHeroPickaxeCore() override;
    Ref<WdResource> target() const { return lastTarget ? lastTarget : nearest; }
    void FindNearestTarget(const WdTime& time);
    void MakeAttack(const WdTime& time);
    void OnActionStart(WdUnitAction& action);
    bool IsReadyToAttack(const WdTime& time) const;
    /// Seconds between two swings; 0 while the hero can't attack.
    float UpdateCool() const;
    void ClearTarget();
    void SetAttackTarget(Ref<WdResource> resource);
    void ClearAttackTarget() { lastTarget = nullptr; }
};
