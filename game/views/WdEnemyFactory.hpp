#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdEnemyActor.hpp"

class RuleService;

class WdEnemyFactory : public WdCoreFactory {
    AutoWired<RuleService> ruleService;

  public:
    /// None for a code without a core.
    Ref<WdEnemyActor> Generate(WdEnemy& enemy);

  protected:
    void ready(WdUnitActorCore& mold) override;
};
