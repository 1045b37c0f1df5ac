#pragma once
#include "game/views/WdBuildingActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

/// Shows the buildings of an area, and how they come and go.
class WdBuildingPresenter : public WdUnitPresenter<WdBuildingActor, WdBuilding> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    Ref<WdBuildingActor> Play(WdBuilding& building);
    void OnBuildingBorn(Ref<WdBuilding> building);
    void OnBuildingDead(Ref<WdBuilding> building);
};
