#pragma once
#include "game/base/Utilities.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdUnitCoreDecorator.hpp"

class WdUnitRadar;
class WorldService;

/// Lets the camera lean towards the enemies around its hero.
class WdHeroCamGuide : public WdUnitCoreDecorator {
    AutoWired<WorldService> worldService;

  public:
    void OnBoot() override;
    void onDisable() override;
    /// How far the focus leans.
    Vec3 GetCamPos() const;

  private:
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { filter.Clear(); }
    Routine<> UpdatePos();

    Ref<WdHero> hero;
    Ref<WdUnitRadar> radar;  // of the camera
    Ref<WdEventBus> bus;     // that it listens to
    AverageFilterVector3 filter{0.15f};
};
