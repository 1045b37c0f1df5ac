/*
 * Makes building views, and sizes the obstacles and light blockers of each code's template to the
 * rule's width and height. Codes without a rule keep the authored sizes.
 */
#pragma once
#include "game/views/WdBuildingActor.hpp"
#include "game/views/WdCoreFactory.hpp"
#include "game/world/RuleService.hpp"

class WdBuildingFactory : public WdCoreFactory {
    AutoWired<RuleService> ruleService;

  public:
    /// None for a code without a core.
    Ref<WdBuildingActor> Generate(WdBuilding& building) { return newActor<WdBuildingActor>(building); }

  protected:
    void ready(WdUnitActorCore& mold) override {
        if (const auto& rule = ruleService->buildings.find(mold.code)) cover(mold, rule->width, rule->height);
    }
};
