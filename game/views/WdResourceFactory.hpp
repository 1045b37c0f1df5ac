#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdResourceActor.hpp"

class WdResourceFactory : public WdCoreFactory {
  public:
    /// None for a code without a core.
    Ref<WdResourceActor> Generate(WdResource& resource) { return newActor<WdResourceActor>(resource); }
};
