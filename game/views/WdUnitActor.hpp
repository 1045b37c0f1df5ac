#pragma once
#include "game/app/GoPooler.hpp"
#include "game/base/Ease.hpp"
#include "game/views/WdUnitActorCore.hpp"

class Light2D;

/// View of somebody who moves and fights: holds the unit's core and the looks to which it always returns.
class WdUnitActor : public GoItem {
  public:
    Ref<WdUnitActorCore> unitCore;
    WdUnitFaceSide side{};
    Color baseColor{0, 0, 0, 0};
    float baseAnimSpeed = 1, baseOpacity = 1;

    virtual Ref<WdUnit> unit() const = 0;
    virtual Vec2 pos() const { return node().localPosition().xy(); }

    /// Faces that point; straight above or below changes nothing.
    virtual void SetForward(Vec2 to);
    virtual void LookAt(Vec2 to) { SetForward(to); }
    virtual void SetFaceSide(WdUnitFaceSide side);
    virtual WdUnitFaceSide GetFaceSide() const { return side; }

    /// For the moment, with the view's own opacity.
    void SetColor(Color color);
    void SetTint(Color color) { unitCore->SetTint(color); }
    virtual void SetBaseColor(Color color);
    void SetBaseColor(Color color, float opacity);
    virtual void SetBaseTint(Color color) { unitCore->SetBaseTint(color); }
    void SetOpacity(float opacity);
    Routine<> SetOpacity(EaseType ease, float duration, float opacity);
    void SetBaseAnimSpeed(float speed);

  protected:
    void looksAsAlways();
    /// Of a light that the unit carries: the darker the sky, the brighter it shines.
    static Routine<> shine(Ref<Light2D> light, Color sky, float easing);
};

/// A view with what the models' interfaces have in common.
template <class Interface>
class WdUnitActorOf : public WdUnitActor, public Interface {
  public:
    Ref<Object> body() const { return Ref<Object>(&node()); }
    Ref<WdIUnitActorCore> core() const { return unitCore; }
    Ref<WdIUnitRadar> radar() const { return unitCore ? unitCore->radar() : nullptr; }
    void SetFaceSide(WdUnitFaceSide side) { WdUnitActor::SetFaceSide(side); }
    WdUnitFaceSide GetFaceSide() const { return side; }
    void SetForward(Vec2 to) { WdUnitActor::SetForward(to); }
    void SetForward(WdVec to) { WdUnitActor::SetForward(Vec2(to)); }
    void LookAt(Vec2 to) { WdUnitActor::SetForward(to); }
    void LookAt(WdVec to) { WdUnitActor::SetForward(Vec2(to)); }
};
