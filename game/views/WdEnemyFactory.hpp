#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdEnemyActor.hpp"

class WdEnemyFactory : public WdCoreFactory {
  public:
    /// None for a code without a core.
    Ref<WdEnemyActor> Generate(WdEnemy& enemy);
};
