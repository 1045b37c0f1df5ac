#pragma once
#include "game/views/WdUnitCoreDecorator.hpp"

class WdHeroRadar;

/// Makes its unit a walking bomb: once the hero comes near, the fuse burns.
class WdUnitDcBomb : public WdUnitCoreDecorator {
  public:
    Ref<WdHeroRadar> radar;

    void OnBoot() override;
    void OnReturn() override;
    void OnHeroEnter(Ref<WdHero> hero);
    void fields(rec::Fields& v) override;

  private:
    bool alert = false;
};
