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

    void fields(rec::Fields& v) override;

  protected:
    /// What is needed of the parent, which may long fly as another shot.
    struct Shot {
        Ref<WdUnit> owner;
        Ref<WdAttack> attack;
        Vec3 to, direction;
        float length;
        Vec3 anchor;  // where the next one leaves
        int useCount;
    };
    Shot take();
    /// Follows the parent while it flies.
    void refresh(Shot& shot) const;
    Ref<WdProjectile> NewProjectile(const Shot& shot);
    void fire(const Shot& shot, Vec3 from, Vec3 to, const Ref<WdUnit>& spared = {});
    float wait(int count) const { return fireDuration / float(count); }
};

/// A fan.
class WdPtDcSubArc : public WdPtDcSubProjectile {
  public:
    WdPtDcSubProjectileFireType fireType{};
    WdPtDcOption countFrom{};
    WdPtArcType type{};   // the arc is shared among them, or lies between each two
    float arcAngle = 45;  // degrees
    float angleOffset = 0;
    float distanceOffset = 0.25f;
    bool ignoreParentHit = false;

    WdPtDcSubArc() { readyTime = 0.5f; }
    int GetCount() const;
    void Boot(WdProjectile& parent) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot, int count, Ref<WdUnit> spared);
};

/// A ring, again and again while the parent lives, or once at its death.
class WdPtDcSubCircle : public WdPtDcSubProjectile {
  public:
    WdPtDcSubProjectileFireType fireType{};
    WdPtDcOption countFrom{};
    float interval = 1.5f;
    WdPtDirection directionFrom{};
    float angleOffset = 0;
    float distanceOffset = 0.25f;
    float directionAngle = 0;  // turns each shot, as in a pinwheel
    bool ignoreParentHit = false;
    WdCamShake fireShake{};

    WdPtDcSubCircle() { readyTime = 0.5f; }
    int GetCount() const;
    void Boot(WdProjectile& parent) override;
    void OnDead(Ref<WdUnit> unit) override;
    void fields(rec::Fields& v) override;

  private:
    Vec3 GetStartingDirection(const Shot& shot) const;
    Routine<> SubFire(Shot shot, int count, Ref<WdUnit> spared);
};

/// A volley around the point that the parent aims at.
class WdPtDcSubMachineGun : public WdPtDcSubProjectile {
  public:
    float noise = 1;
    void Boot(WdProjectile& parent) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot);
};

/// Ahead, by chance a little to the side.
class WdPtDcSubScatter : public WdPtDcSubProjectile {
  public:
    float arc = 45;
    float distanceOffset = 0.25f;

    WdPtDcSubScatter() { readyTime = 0.5f; }
    void Boot(WdProjectile& parent) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot);
};

/// One behind the other.
class WdPtDcSubSerial : public WdPtDcSubProjectile {
  public:
    float angle = 0;
    float offset = 0.5f;
    float distance = 1;

    void Boot(WdProjectile& parent) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> SubFire(Shot shot);
};
