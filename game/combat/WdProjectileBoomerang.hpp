#pragma once
#include "game/views/WdProjectile.hpp"

class Trail;

/// Flies to its target and back to its owner, through everything.
class WdProjectileBoomerang : public WdProjectile {
  public:
    Ref<SceneNode> _trans;  // what flies; none: the projectile's own node
    Ref<WdPxEffect> _hitEffect;
    std::vector<Ref<SceneNode>> _autoAngleTargets;

    float speed() const override { return attack ? attack->range / (2 * _life) : 0; }
    void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnTouchUnit(WdUnit& unit) override;

  private:
    Routine<> Play();
    std::vector<Ref<Trail>> trailRenderers;
};
