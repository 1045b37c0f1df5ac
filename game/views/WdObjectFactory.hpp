#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdObjectActor.hpp"

class WdObjectFactory : public WdCoreFactory {
  public:
    /// None for a code without a core.
    Ref<WdObjectActor> NewActor(WdObject& obj) { return newActor<WdObjectActor>(obj); }
};
