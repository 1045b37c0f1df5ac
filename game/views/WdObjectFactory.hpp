/*
 * Makes the views of things and sizes their cores by the rule row for their code.
 */
#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdObjectActor.hpp"
#include "game/world/RuleService.hpp"

class WdObjectFactory : public WdCoreFactory {
    AutoWired<RuleService> ruleService;

  public:
    /// None for a code without a core.
    Ref<WdObjectActor> NewActor(WdObject& obj) { return newActor<WdObjectActor>(obj); }

  protected:
    // A code without a row leaves the mold as it is.
    void ready(WdUnitActorCore& mold) override {
        if (const auto& rule = ruleService->objets.find(mold.code)) cover(mold, rule->width, rule->height);
    }
};
