#pragma once
#include "game/views/WdProjectile.hpp"
#include "game/views/WdPxEffect.hpp"

/// Thrown to its target, it lies there until somebody touches it.
class WdProjectileMine : public WdProjectile {
  public:
    float _speed = 12;
    Ref<Animator> animator;
    Ref<SceneNode> radar;  // holds the trigger that sets it off
    Ref<WdPxEffect> hitEffect;
    float interval = 0.5f;  // seconds in which a unit is hurt only once

    std::map<WdUnitKey, double> invincible;  // until when, in world time

    void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) override;
    void OnGoingIntoPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnTouchUnit(WdUnit& unit) override { Attack(unit); }

  private:
    Routine<> fly();
    void PlayAnim(WdPixelAnimState state);
    float GetReturnDelay() const;
    void end();
    void arm(bool on);
    void Attack(WdUnit& unit);
    void Hit(WdUnit& unit);
};
