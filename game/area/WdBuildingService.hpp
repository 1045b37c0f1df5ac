#pragma once
#include "game/area/WdBuildingEntity.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/World.hpp"

class RuleService;
struct WdEventBus;
class WdMaterialService;
class WorldService;

/// Records of the buildings, what they grant, and their levels.
class WdBuildingService : public Object, public WdDataService {
    AutoWired<WdBuildingRepository> repository;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;

  public:
    using Buildings = std::vector<Ref<WdBuildingEntity>>;
    static constexpr int artifactHouse = 4;

    WdEventBus& eventBus() const;
    Buildings GetBuildings(WdAreaKey key) const;
    Buildings GetBuildings(WdAreaKey key, int code) const;
    Buildings GetBuildingsByCode(int code) const;
    Ref<WdBuildingEntity> GetBuilding(int no) const { return repository->Read(no); }
    Buildings GetAllBuildings() const { return repository->ReadAll(); }
    void Delete(int no) { repository->Delete(no); }
    Ref<WdBuildingEntity> NewBuilding(WdAreaKey key, int code, WdVec pos);

    /// What all buildings grant to one kind of unit.
    std::vector<WdStat> GetAllBuildingStats(WdUnitType target) const;
    std::vector<WdStat> GetBuildingStats(int code, int level) const;
    float GetAttackCoolFor(int building) const;
    /// Takes the recipe of the next level from the chest.
    void ReqLevelUpBuilding(WdBuildingEntity& building);

    void OnReadyDungeon(WorldType) override {}
    void OnStartArea(WdAreaKey) override {}
};
