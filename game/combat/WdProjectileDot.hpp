#pragma once
#include "game/views/WdProjectile.hpp"

class WdUnitRadar;

/// Hurts all of the other side that stand in it, again and again.
class WdProjectileDot : public WdProjectile {
  public:
    Ref<WdUnitRadar> radar;
    float tick = 0.5f;     // seconds between two pulses
    float attackRate = 1;  // for a second in it
    bool removeCc = true;
    Ref<WdPxEffect> birthEffect;
    float deadLength = 0;  // seconds that it stays after its life
    bool updateLifeFromDuration = false;
    bool birthHit = false;  // the first pulse comes at once
    float power = 0;

    Ref<WdAttack> dotAttack;
    bool isDead = false;

    void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> MakeDotDamage();
    void Hit();
};
