#pragma once
#include "game/views/WdUnitDcChest.hpp"

/// A box that opens once the stage is cleared.
class WdUnitDcPartyBossKeyBox : public WdUnitDcBox {
  public:
    void OnBoot() override;
    void OnTouch(WdHero& hero) override;

  protected:
    bool canOpen() const override;
    std::string look() const override { return canOpen() ? "Idle" : "Sp1"; }

  private:
    Routine<> OnDone(Ref<WdHero> hero);
    void OnEnemyDead(Ref<WdEnemy> enemy);
};

/// Scenery that is alive until the stage is cleared: "Play", then "Death", later "Idle".
class WdUnitDcPartyCrack : public WdUnitDcThing {
  public:
    Ref<Animator> animator;

    void OnBoot() override;
    void fields(rec::Fields& v) override;

  protected:
    /// Its clips have the names of these states and this ending.
    virtual std::string ending() const { return ""; }

  private:
    void OnEnemyDead(Ref<WdEnemy> enemy);
};

/// The same with a look for each theme of the play.
class WdUnitDcPartyStatue : public WdUnitDcPartyCrack {
  protected:
    std::string ending() const override;
};
