#pragma once
// Decorators with which a projectile fires further ones, with its own attack. What begins at its death goes
// on without it.
#include "game/combat/WdPtDcPresentation.hpp"

ENUM(WdPtDcSubProjectileFireType, Boot, Dead)
ENUM(WdPtArcType, Divide, Multiply)
ENUM(WdPtDirection, FromParent, Up, Down, Left, Right)

class WdPtDcSubProjectile : public WdPtDcDecorator {
  protected:
    AutoWired<GoPooler> goPooler;

  public:
    Ref<WdProjectile> subPrjMold;
    int subPrjCount = 4;
    float readyTime = 0;     // seconds before the first one
    float fireDuration = 1;  // in which they all leave; 0: at once

    Ref<WdProjectile> parent;

    virtual int GetCount() const { return subPrjCount; }
    void Boot(WdProjectile& parent) override;
    void fields(rec::Fields& v) override;

  protected:
    /// What the shots need of their parent, which may fly as another one before they are all fired.
    struct Shot {
        Ref<WdUnit> owner;
        Ref<WdAttack> attack;
        Vec2 to, direction;
        float length = 0;
        GoItemRef<WdProjectile> parent;
        Vec2 anchor;  // where the next one leaves
        int count = 0;
        Ref<WdUnit> spared{};  // they don't hit it
    };
    Shot take() const;
    virtual Routine<> SubFire(Shot shot) = 0;
    /// Where the parent is, or was last.
    Vec2 anchor(Shot& shot) const;
    void fire(const Shot& shot, Vec2 from, Vec2 to);
    float pause(int count) const { return fireDuration / float(count); }
    static Vec2 turned(Vec2 v, float degrees) { return v.rotated(degrees * 0.017453292f); }
};

/// Fires either with its parent or when that dies, as many as the attack may say.
class WdPtDcSubPattern : public WdPtDcSubProjectile {
  public:
    WdPtDcSubProjectileFireType fireType{};
    WdPtDcOption countFrom{};
    float angleOffset = 0;  // degrees
    float distanceOffset = 0.25f;
    bool ignoreParentHit = false;

    WdPtDcSubPattern() { readyTime = 0.5f; }
    int GetCount() const override;
    void Boot(WdProjectile& parent) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;
};

/// A fan.
class WdPtDcSubArc : public WdPtDcSubPattern {
  public:
    WdPtArcType type{};   // the arc is shared among them, or lies between each two
    float arcAngle = 45;  // degrees

    void Boot(WdProjectile& parent) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot) override;
};

/// A ring, again and again while the parent lives, or once at its death.
class WdPtDcSubCircle : public WdPtDcSubPattern {
  public:
    float interval = 1.5f;
    WdPtDirection directionFrom{};
    float directionAngle = 0;  // turns each shot, as in a pinwheel
    WdCamShake fireShake{};

    void fields(rec::Fields& v) override;

  private:
    Vec2 GetStartingDirection(const Shot& shot) const;
    Routine<> SubFire(Shot shot) override;
};

/// A volley around the point that the parent aims at.
class WdPtDcSubMachineGun : public WdPtDcSubProjectile {
  public:
    float noise = 1;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot) override;
};

/// Ahead, by chance a little to the side.
class WdPtDcSubScatter : public WdPtDcSubProjectile {
  public:
    float arc = 45;
    float distanceOffset = 0.25f;

    WdPtDcSubScatter() { readyTime = 0.5f; }
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot) override;
};

/// One behind the other.
class WdPtDcSubSerial : public WdPtDcSubProjectile {
  public:
    float angle = 0;
    float offset = 0.5f;
    float distance = 1;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot) override;
};
