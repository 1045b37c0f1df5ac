#pragma once
// Decorators that put others together or change what a projectile looks like. Options are values of the
// attack that tell one look from another.
#include <span>

#include "game/views/WdProjectile.hpp"

class Animator;
class BoxCollider;
class CircleCollider;
class Sprite;
class SpriteRenderer;
class WdParticle;
class WdTracer;

ENUM(WdPtDcOption, None, Opt1, Opt2)
ENUM(WdPtDcAnimAt, Boot, Dead)

struct WdPtDcOptionalEffect {
    int option = 0;  // shown when the attack's opt1 has this value
    Ref<WdPxEffect> mold;
    void fields(rec::Fields& v);
};

struct WdPtDcSizingData {
    float range = 1;
    int option = 0;  // 0: any
    std::string animation;
    void fields(rec::Fields& v);
};

struct WdPtDcAnimOpt1Data {
    int option = 0;
    std::string state;
    void fields(rec::Fields& v);
};

/// The value of an option.
int WdPtDcOptionOf(WdPtDcOption option, const Ref<WdAttack>& attack);

/// Passes on to others.
class WdPtDcGroup : public WdPtDcDecorator {
  public:
    void Boot(WdProjectile& projectile) override;
    void OnHit(bool isDead) override;
    void OnDead(Ref<WdUnit> unit) override;

  protected:
    virtual std::span<const Ref<WdPtDcDecorator>> members() const = 0;
};

/// To all decorators below a node when the option has a certain value.
class WdPtDcOptional : public WdPtDcGroup {
  public:
    WdPtDcOption type{};
    int value = 0;
    Ref<SceneNode> target;  // not the node of this one
    std::vector<Ref<WdPtDcDecorator>> children;
    Ref<WdAttack> attack;

    void Boot(WdProjectile& projectile) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    std::span<const Ref<WdPtDcDecorator>> members() const override;
};

class WdPtDcParallel : public WdPtDcGroup {
  public:
    std::vector<Ref<WdPtDcDecorator>> subDecorators;
    void fields(rec::Fields& v) override;

  protected:
    std::span<const Ref<WdPtDcDecorator>> members() const override { return subDecorators; }
};

/// To another one of its candidates for each shot.
class WdPtDcRandom : public WdPtDcGroup {
  public:
    std::vector<Ref<WdPtDcDecorator>> candidates;
    Ref<WdPtDcDecorator> active;

    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;

  protected:
    std::span<const Ref<WdPtDcDecorator>> members() const override { return {&active, active ? 1u : 0u}; }
};

/// Marks the point that is aimed at.
class WdPtDcAlert : public WdPtDcDecorator {
  public:
    Ref<WdPxEffect> mold;
    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;
};

class WdPtDcAnim : public WdPtDcDecorator {
  public:
    std::vector<Ref<Animator>> animators;
    std::string state = "Play";
    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;
};

/// A look for each value of the attack's opt1.
class WdPtDcLookOpt1 : public WdPtDcDecorator {
  public:
    WdPtDcAnimAt at{};
    int option = 0;

    virtual void Play() = 0;
    void Boot(WdProjectile& projectile) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;
};

class WdPtDcAnimOpt1 : public WdPtDcLookOpt1 {
  public:
    Ref<Animator> animator;
    std::vector<WdPtDcAnimOpt1Data> data;

    void Play() override;
    void fields(rec::Fields& v) override;
};

class WdPtDcSpriteOpt1 : public WdPtDcLookOpt1 {
  public:
    Ref<SpriteRenderer> rd;
    std::vector<Ref<Sprite>> sprites;  // by the option

    void Play() override;
    void fields(rec::Fields& v) override;
};

/// Fades the first picture on or below its node at the end of the projectile's life.
class WdPtDcFadeOut : public WdPtDcDecorator {
  public:
    float duration = 0;
    Ref<SpriteRenderer> sprite;
    Color baseColor;

    void Boot(WdProjectile& projectile) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;
};

/// Particles that follow the projectile and outlive it for a moment.
class WdPtDcParticle : public WdPtDcDecorator {
  protected:
    AutoWired<GoPooler> goPooler;

  public:
    Ref<WdParticle> mold;
    Ref<SceneNode> target;
    float fireAt = 0;
    float returnDelay = 0.5f;
    bool lifeSync = false;  // as long as the projectile lives

    Ref<WdProjectile> projectile;
    Ref<WdParticle> particle;
    Ref<WdTracer> tracer;

    void Boot(WdProjectile& projectile) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;

  protected:
    virtual Ref<WdParticle> chosen() const { return mold; }

  private:
    void Play(WdUnitType side);
};

class WdPtDcParticleOpt1 : public WdPtDcParticle {
  public:
    Ref<WdParticle> mold1, mold2;  // for an opt1 of 1, and for all others
    void fields(rec::Fields& v) override;

  protected:
    Ref<WdParticle> chosen() const override;
};

class WdPtDcPxEffect : public WdPtDcDecorator {
  public:
    Ref<WdPxEffect> mold;
    Ref<SceneNode> target;
    float fireAt = 0;

    Ref<WdProjectile> projectile;
    Ref<WdPxEffect> particle;

    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;
};

/// Gives a collider the size of the attack's range, and the picture that goes with it.
class WdPtDcSizingBase : public WdPtDcDecorator {
  public:
    float baseRange = 0;
    Ref<Animator> animator;
    std::vector<WdPtDcSizingData> data;

    WdPtDcSizingData current;
    int opt1 = 0;

    void SetRange(float range);
    void fields(rec::Fields& v) override;

    /// Sorts the rows, the largest first, and answers the first one that isn't too large.
    static WdPtDcSizingData Choose(std::vector<WdPtDcSizingData>& data, float range, int option);

  protected:
    virtual void resize(float size) = 0;
};

/// Of a circle.
class WdPtDcSizing : public WdPtDcSizingBase {
  public:
    Ref<CircleCollider> collider2D;
    WdPtDcAnimAt at{};
    float delay = 0;
    float range = 0;

    void SetOption(int value) { opt1 = value; }
    void Boot(WdProjectile& projectile) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;

  protected:
    void resize(float size) override;
};

class WdPtDcSizingBox : public WdPtDcSizingBase {
  public:
    Ref<BoxCollider> collider2D;
    bool sizingX = true, sizingY = false;

    void Boot(WdProjectile& projectile) override;
    void fields(rec::Fields& v) override;

  protected:
    void resize(float size) override;
};
