#pragma once
#include "game/views/WdPxEffect.hpp"

class Light2D;
class WorldService;

/// An explosion that shakes the camera.
class WdProjectileExp : public WdPxEffectAnimator {
    AutoWired<WorldService> worldService;

  public:
    float shakeM = 0, shakeD = 0;  // strength (0: none), seconds
    int shakeW = 0;                // waves
    void Play() override;
    void fields(rec::Fields& v) override;
};

/// One that lights up its surroundings.
class WdProjectileExpL : public WdProjectileExp {
  public:
    Ref<Light2D> light;
    Color ligColor;
    void Play() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> flash();
};
