/*
 * Builds enemy views and marks the molds of enemies without walk speed as Settled, which makes
 * WdEnemyActor::Boot() freeze their bodies.
 */
#include "game/views/WdEnemyFactory.hpp"

#include "game/world/RuleService.hpp"

REGISTER(WdEnemyFactory);

Ref<WdEnemyActor> WdEnemyFactory::Generate(WdEnemy& enemy) { return newActor<WdEnemyActor>(enemy); }

void WdEnemyFactory::ready(WdUnitActorCore& mold) {
    const Ref<RuleEnemy> rule = ruleService->enemies.find(mold.code);
    if (rule && rule->walkSpeed == WdWalkSpeed::None) mold.moveMode = WdUnitMoveMode::Settled;
}
