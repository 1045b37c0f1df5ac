#pragma once
#include "game/views/WdBuildingActor.hpp"
#include "game/views/WdCoreFactory.hpp"

class WdBuildingFactory : public WdCoreFactory {
  public:
    /// None for a code without a core.
    Ref<WdBuildingActor> Generate(WdBuilding& building) { return newActor<WdBuildingActor>(building); }
};
