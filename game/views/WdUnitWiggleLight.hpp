#pragma once
#include "game/app/GoPooler.hpp"

class Light2D;
class WdAreaLightBox;

/// A small light that breathes, drifts a little, and is weaker by day.
class WdUnitWiggleLight : public GoItem {
  public:
    bool sizeWiggle = true, positionWiggle = true;

    WdAreaLightBox* GetLightBox() const;
    void RefreshIntensity(bool easing);

    void onCreate() override;
    void onEnable() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> watch();
    Routine<> breathe();
    Routine<> drift();
    Routine<> ease(float to);

    Ref<Light2D> lit;
    float baseSize = 0, baseIntensity = 0;
    Vec3 basePos;
    Handle<> colorRoutine;
    Color lastAreaLightColor;
};
