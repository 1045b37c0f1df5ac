#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdPetEntity.hpp"
#include "game/world/World.hpp"

class WdBuildingService;
class WorldService;

class WdPetService : public Object, public WdDataService {
    AutoWired<WdPetRepository> repository;
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;

  public:
    Ref<WdPetEntity> NewPet(int code, int owner, int level, WdVec pos);
    Ref<WdPetEntity> Get(int no) const { return repository->Read(no); }
    /// The one that a hero owns, or none. Numbers tell nothing: skills bring pets for a while, too.
    Ref<WdPetEntity> GetByCode(int code, int owner = 1) const;
    void Delete(int no) { repository->Delete(no); }
    std::vector<Ref<WdPetEntity>> ReadAll() const { return repository->ReadAll(); }
    void Clear() { repository->Clear(); }

    std::vector<WdStat> GetBasePetStats(int code) const;
    void RefreshPetStat(int no);
    /// The main hero's pets start the next run at level 1.
    void OnReadyDungeon(WorldType) override;
    void OnStartArea(WdAreaKey) override {}
};
