#pragma once
#include "game/views/WdProjectile.hpp"

class SpriteRenderer;

/// A beam from its owner's muzzle that is there at once and hits all that it covers.
class WdProjectileRay : public WdProjectile {
  public:
    Ref<SceneNode> anchor;  // turned along the beam
    Ref<SpriteRenderer> rayRenderer;
    Ref<WdPxEffect> hitEffect;
    Color color{1, 235 / 255.f, 4 / 255.f, 1};

    void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) override;
    void OnGoingIntoPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnTouchUnit(WdUnit& unit) override;

  private:
    void Arrange();
    void stretch();
    Routine<> Play();
};
