#pragma once
// Enemies that strike without a projectile.
#include "game/units/WdEmAttack.hpp"
#include "game/views/WdEffectType.hpp"
#include "game/world/WdAttack.hpp"

class SoundService;

/// Strikes the main hero and shows it.
class WdEmBlow : public WdEmAttack {
  protected:
    AutoWired<SoundService> soundService;

  public:
    Ref<WdAttackCalculator> calculator;

    explicit WdEmBlow(WdEnemy& enemy);
    /// With the enemy's own attack lines, as all its blows and shots begin.
    static Ref<WdAttack> NewAttack(WdEnemy& enemy, float rate);
    /// Where the view lets others appear; the enemy's own place once the view is gone.
    static WdVec SpawnPlace(WdEnemy& enemy);

  protected:
    /// To the hero, between the rims.
    float gap() const { return WdUnitUtil::GetDistance(*enemy, hero()); }
    float attackRange() const;
    void Strike(WdAttack& attack);
    /// Drawn as seen from the enemy.
    void FireEffect(WdEffectType type, WdVec place);
    /// On the hero's body.
    void FireHitEffect(WdEffectType type);
    /// Strikes the hero within a range, and shakes the screen.
    void Explode(float range, float power, float delay, WdCamShake shake);
};

/// Strikes when its animation says "fire" and the hero is near enough.
class WdEmMeleeAttack : public WdEmBlow {
  public:
    using WdEmBlow::WdEmBlow;
    Routine<> Run(Ref<WdUnitAction> action) final;
    void OnAnimEvent(const std::string& key) final;

    virtual void OnReadyAttack(WdAttack& attack) {}
    /// The blow has landed.
    virtual void OnAttack() {}
    /// None: neither seen nor heard.
    virtual WdEffectType GetHitEffect() { return WdEffectType::Hit1; }
    virtual std::string GetHitSoundFx() { return "hit1"; }

    void MeleeAttack(float rate);
};

class WdEmPoisonAttack : public WdEmMeleeAttack {
  public:
    using WdEmMeleeAttack::WdEmMeleeAttack;
    WdEffectType GetHitEffect() override { return WdEffectType::PoisonSpurt1; }
};
