#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/world/WdHistory.hpp"

class RuleService;
class WorldService;

/// Remembers milestones, what happened in each area, and one summary of every world.
class WdHistoryService : public Object {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<WdActionHistoryRepository> actionRepository;
    AutoWired<WdPlayHistoryRepository> playRepository;
    AutoWired<WdPlaySummaryRepository> summaryRepository;
    AutoWired<RuleService> ruleService;

    bool HasActionHistory(WdActionHistoryType type);
    /// Announces it the first time.
    void AddActionHistory(WdActionHistoryType type);

    void AddPlayHistory(WdAreaKey key);
    // These count only in areas that were entered before.
    void AddClearHistory(WdAreaKey key);
    void AddKillHistory(WdAreaKey key);
    void AddDeathHistory(WdAreaKey key);
    Ref<WdPlayHistoryEntity> GetPlayHistory(WdAreaKey key);
    int GetPlayedLevel(WdAreaKey key);
    int GetClearedLevel(WdAreaKey key);

    int GetTotalPlayLevel(WorldType type);
    int GetTotalClearLevel(WorldType type);
    int GetTotalDeathCount(WorldType type);
    int GetTotalKillCount(WorldType type);
    /// Of one act; act 0 stands for the whole world.
    int GetPlayLevel(WorldType type, int act);
    int GetClearLevel(WorldType type, int act);

    /// Makes and keeps the summary of the running world; none without one, or when its record is gone.
    Ref<WdPlaySummaryDAO> Summary();
    std::vector<Ref<WdPlaySummaryDAO>> GetSummaries() { return summaryRepository->ReadAll(); }
    int GetClearCount(WorldType type);
    void RemoveSummary(int no) { summaryRepository->Delete(no); }
    void Clear();

  private:
    int sum(int WdPlayHistoryEntity::* count, WorldType type);
    int sumOfAct(int WdPlayHistoryEntity::* count, int act);
};
