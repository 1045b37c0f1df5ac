#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdNpcActor.hpp"

class WdNpcFactory : public WdCoreFactory {
  public:
    /// None for a code without a core.
    Ref<WdNpcActor> Generate(WdNpc& npc) { return newActor<WdNpcActor>(npc); }
};
