/*
 * Keeps the records of breakable objects by area: new ones get their life from the rules, and
 * lookups go through the inherited ofArea.
 */
#pragma once
#include "game/units/WdAreaRecordService.hpp"
#include "game/units/WdResourceEntity.hpp"

class RuleService;

class WdResourceService : public WdAreaRecordService<WdResourceRepository> {
    AutoWired<RuleService> ruleService;

  public:
    Ref<WdResourceEntity> NewResource(const WdAreaKey& key, int code, WdVec pos);
    std::vector<Ref<WdResourceEntity>> GetResources(const WdAreaKey& key) const { return ofArea(key); }
};
