#pragma once
#include "game/combat/WdPtDcPresentation.hpp"

ENUM(WdProjectileHitAreaStarting, To, From)

/// Strikes an area after a warning.
class WdProjectileHitArea : public WdProjectile {
  public:
    float fireAt = 0.5f;         // seconds from fire to strike
    float radarDuration = 0.2f;  // of the strike
    float attackRate = 1;
    float power = 0;  // of the knock-back
    bool overridePower = true;
    Ref<SceneNode> radar;       // holds the trigger of the strike
    Ref<WdPxEffect> prjEffect;  // the warning
    std::vector<WdPtDcOptionalEffect> prjOptionEffect;
    std::vector<Ref<WdPxEffect>> hitEffects;  // of the strike
    Ref<WdPxEffect> damageEffect;             // on each unit hit
    WdCamShake fireShake{};
    WdProjectileHitAreaStarting staring{};  // the end of the shot where it lies
    float fireSoundAt = 0;
    bool rotateToTarget = false;
    bool removeCc = false;

    void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) override;
    /// Stays on that node from now on.
    void SetTraceTarget(Ref<SceneNode> target);
    void OnGoingIntoPool() override;
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnTouchUnit(WdUnit& unit) override { Hit(unit); }

  private:
    void FireEffect(WdUnit& owner);
    void strike();
    void Hit(WdUnit& unit);
    void PlayDamageEffect(WdUnit& unit);
    Ref<SceneNode> traceActor;
};
