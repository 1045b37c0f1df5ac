#pragma once
#include "game/views/WdProjectile.hpp"

class Trail;
class WdPxEffectAnimator;

/// Flies straight ahead: arrows, bolts, bullets. What it hits may let it bounce on to the next enemy or pass.
class WdProjectileLine : public WdProjectile {
  public:
    float _speed = 6;
    Ref<SceneNode> _trans;  // what flies; none: the projectile's own node
    Ref<WdPxEffect> _hitEffect;
    std::vector<Ref<SceneNode>> _autoAngleTargets;  // turned to where it flies
    bool _flyOnlyToTarget = false;                  // and ends there
    bool _neverDeathAfterHit = false;
    bool _overridePower = true;  // the knock-back is _power, not that of the attack
    float _power = 0;
    float _attackRate = 1;
    bool removeCc = false;
    float delayDeath = 0;

    int ricochet = 0;  // hits until it is spent
    std::set<WdUnitKey> visited;
    int hitCount = 0;

    float life() const override { return GetLife(); }
    float speed() const override { return _speed; }
    float GetLife() const;
    void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) override;
    void HitBeforeMuzzle() override;
    void OnHitGround() override { Attack(nullptr); }

    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnTouchWall() override { Attack(nullptr); }
    void OnTouchUnit(WdUnit& unit) override;

  private:
    Routine<> Play();
    void FlyOn(Vec2& position, float way);
    void Attack(Ref<WdUnit> unit);
    void Hit(WdUnit& unit);
    void MoveToNext(Vec2 origin);
    void PlayHitEffect() { playEffect(_hitEffect, corePlace()); }
    void ReadyDeath(Ref<WdUnit> unit);

    std::vector<Ref<Trail>> trailRenderers;
    std::vector<Ref<Collider>> triggers;
    bool isDead = false;
};
