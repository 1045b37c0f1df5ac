/*
 * Makes and finds the drops of an area. The base class numbers new ones and clears them away when
 * a floor is built or a dungeon's world moves on.
 */
#pragma once
#include "game/units/WdAreaRecordService.hpp"
#include "game/units/WdDropMaterialEntity.hpp"

class RuleService;
class WdResource;

class WdDropMaterialService : public WdAreaRecordService<WdDropMaterialRepository> {
    AutoWired<RuleService> ruleService;

  public:
    Ref<WdDropMaterialEntity> NewMaterial(const WdAreaKey& key, int code, int amount, WdVec pos);
    /// Draws what a resource gives. Throws when it gives nothing.
    Ref<WdDropMaterialEntity> NewMaterial(const WdAreaKey& key, WdResource& from, int amount, WdVec pos);
    std::vector<Ref<WdDropMaterialEntity>> GetDropMaterials(const WdAreaKey& key) const {
        return ofArea(key);
    }
};
