#pragma once
// Decorators that lift, drop or swing the body of a projectile above the ground on which it flies, and those
// that act on what stands around it.
#include "game/base/Ease.hpp"
#include "game/combat/WdPtDcPresentation.hpp"

class WdUnitRadar;

ENUM(WdPtDcHitOrigin, Projectile, Unit)

/// Moves the body up and down above the ground.
class WdPtDcHeight : public WdPtDcDecorator {
  public:
    Ref<SceneNode> core;
    Ref<WdProjectile> projectile;
    float speed = 0;

    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;

  protected:
    virtual Routine<> move() = 0;

  private:
    Handle<> moving;
};

/// A lob: rises and comes down on the target.
class WdPtDcParabola : public WdPtDcHeight {
  public:
    float theta = 30;           // degrees; how high it goes
    Ref<SceneNode> autoRotate;  // tilted along the curve, or none

    float a = 0, b = 0, c = 0;  // height = a x² + b x + c
    float baseRotScale = 1;

    void Boot(WdProjectile& projectile) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> move() override;
    void tilt(float x, float y);
};

/// Sinks evenly and tells the projectile when it reaches the ground.
class WdPtDcYAxis : public WdPtDcHeight {
  public:
    float targetHeight = 0.4f;
    float a = 0, b = 1;  // height = a x + b

    void Boot(WdProjectile& projectile) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> move() override;
};

/// Falls from where the body is drawn.
class WdPtDcDropDown : public WdPtDcHeight {
  public:
    EaseType easeType{};
    float duration = 0;
    float height = 0;

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> move() override;
};

/// One hop.
class WdPtDcBounce : public WdPtDcDecorator {
  public:
    float duration = 0.5f;
    Ref<SceneNode> target;
    Vec2 originPos;

    void Boot(WdProjectile& projectile) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> hop();
};

/// Swings from side to side.
class WdPtDcWave : public WdPtDcDecorator {
  public:
    float distance = 1;
    float interval = 1;  // seconds
    Ref<SceneNode> anchor;

    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> swing(Vec2 side);
};

/// A blast when the projectile dies.
class WdPtDcExplode : public WdPtDcDecorator {
    AutoWired<SoundService> soundService;

  public:
    Ref<WdPxEffect> mold;
    std::vector<WdPtDcOptionalEffect> optionalEffects;
    Ref<WdUnitRadar> radar;
    WdCamShake shake = WdCamShake::High;
    WdPtDcHitOrigin hitOrigin{};  // what it pushes away from
    std::string soundFx;
    bool overridePower = true;
    float power = 0;

    Ref<WdProjectile> projectile;

    void Boot(WdProjectile& projectile) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;

  private:
    void hit(WdUnit& unit);
};

/// Slows what is near. Something else must have booted the radar before.
class WdPtDcMagnet : public WdPtDcDecorator {
  public:
    Ref<WdUnitRadar> radar;
    WdUnitType target{};
    float moveSpeed = 0.5f;

    std::map<WdUnitKey, Ref<WdCc>> ccs;
    float duration = 0;

    void Boot(WdProjectile& projectile) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;

  private:
    void OnUnitEnter(Ref<WdUnit> unit);
    void OnUnitExit(Ref<WdUnit> unit);
    void forget();
};
