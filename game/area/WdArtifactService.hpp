#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WorldService.hpp"

class RuleService;
struct WdEventBus;
enum class WdArtifactCategory : int;

/// An artifact that the player owns; saved with the account.
struct WdArtifactDAO : Object {
    int code = 0;
    int pk() const { return code; }
    void fields(rec::Fields& v) { v("code", code); }
};

class WdArtifactRepository : public Repository1<WdArtifactDAO> {};

/// The artifacts owned: one of each at most.
class WdArtifactService : public Object, public WdDataService, public WorldMigrationService {
    AutoWired<WdArtifactRepository> repository;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;

  public:
    WdEventBus& eventBus() const;
    std::vector<Ref<WdArtifactDAO>> GetArtifacts() const;
    Ref<WdArtifactDAO> GetArtifact(int code) const { return repository->Read(code); }
    Ref<WdArtifactDAO> NewArtifact(int code);
    void Delete(int code) { repository->Delete(code); }
    bool IsFull() const;
    /// One that was neither brought home yet nor found on this run, or 0.
    int GetRandomArtifactCode() const;
    int GetSlotCount(WdArtifactCategory category) const { return IsAdditionalSlotUnlocked() ? 5 : 3; }
    bool IsAdditionalSlotUnlocked() const;
    std::vector<WdStat> GetStat(int code) const;
    std::vector<WdStat> GetAllStats(const std::vector<int>& codes) const;

    void OnReadyDungeon(WorldType) override {}
    void OnStartArea(WdAreaKey) override {}
    void Migrate() override {}

  private:
    bool IsFound(int code) const;
};
