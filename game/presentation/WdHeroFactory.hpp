#pragma once
#include "game/presentation/WdHeroActor.hpp"
#include "game/views/WdCoreFactory.hpp"

class WdHeroFactory : public WdCoreFactory {
  public:
    /// A hero whose code has no core stands there without a body.
    Ref<WdHeroActor> Generate(WdHero& hero);
};
