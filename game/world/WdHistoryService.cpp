/*
 * Keeps the player's history in repositories: milestones reached once, counters for each area and
 * a summary row for each world. Entering an area creates its counter row, later clears, kills and
 * deaths raise counters in that row, and totals are added up from the rows on demand. Summary
 * joins these totals with data of the running world and stores the result. Adding a new milestone
 * needs a world too, because it is announced on that world's event bus.
 */
#include "game/world/WdHistoryService.hpp"

#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

BEAN(Service, WdHistoryService);

bool WdHistoryService::HasActionHistory(WdActionHistoryType type) {
    return bool(actionRepository->Read(int(type)));
}
void WdHistoryService::AddActionHistory(WdActionHistoryType type) {
    if (HasActionHistory(type)) return;
    auto row = make<WdActionHistoryEntity>();
    row->type = type;
    // Stored before the event fires, so that a listener asking HasActionHistory already gets true.
    actionRepository->Create(row);
    worldService->world->eventBus->onActionHistory.Fire(type);
}

void WdHistoryService::AddPlayHistory(WdAreaKey key) {
    auto row = GetPlayHistory(key);
    if (!row) {
        row = make<WdPlayHistoryEntity>();
        row->key = key;
        playRepository->Create(row);
    }
    ++row->play;
}
void WdHistoryService::AddClearHistory(WdAreaKey key) {
    if (auto row = GetPlayHistory(key)) ++row->clear;
}
void WdHistoryService::AddKillHistory(WdAreaKey key) {
    if (auto row = GetPlayHistory(key)) ++row->kill;
}
void WdHistoryService::AddDeathHistory(WdAreaKey key) {
    if (auto row = GetPlayHistory(key)) ++row->death;
}

Ref<WdPlayHistoryEntity> WdHistoryService::GetPlayHistory(WdAreaKey key) {
    return playRepository->Read(key.GetCode());
}
int WdHistoryService::GetPlayedLevel(WdAreaKey key) {
    auto row = GetPlayHistory(key);
    return row ? row->play : 0;
}
int WdHistoryService::GetClearedLevel(WdAreaKey key) {
    auto row = GetPlayHistory(key);
    return row ? row->clear : 0;
}

// The member pointer picks the counter, so one loop serves plays, clears, deaths and kills. Two
// areas of the type with 2 and 3 clears give 5; no rows give 0.
int WdHistoryService::sum(int WdPlayHistoryEntity::* count, WorldType type) {
    int total = 0;
    for (const auto& row : playRepository->ReadAll())
        if (row->key.GetWorldType() == type) total += row.get()->*count;
    return total;
}
// Matches rows by their act alone; the world type plays no part here.
int WdHistoryService::sumOfAct(int WdPlayHistoryEntity::* count, int act) {
    int total = 0;
    for (const auto& row : playRepository->ReadAll())
        if (row->key.act == act) total += row.get()->*count;
    return total;
}
int WdHistoryService::GetTotalPlayLevel(WorldType type) { return sum(&WdPlayHistoryEntity::play, type); }
int WdHistoryService::GetTotalClearLevel(WorldType type) { return sum(&WdPlayHistoryEntity::clear, type); }
int WdHistoryService::GetTotalDeathCount(WorldType type) { return sum(&WdPlayHistoryEntity::death, type); }
int WdHistoryService::GetTotalKillCount(WorldType type) { return sum(&WdPlayHistoryEntity::kill, type); }
int WdHistoryService::GetPlayLevel(WorldType type, int act) {
    return act == 0 ? GetTotalPlayLevel(type) : sumOfAct(&WdPlayHistoryEntity::play, act);
}
int WdHistoryService::GetClearLevel(WorldType type, int act) {
    return act == 0 ? GetTotalClearLevel(type) : sumOfAct(&WdPlayHistoryEntity::clear, act);
}

Ref<WdPlaySummaryDAO> WdHistoryService::Summary() {
    Ref<World> world = worldService->world;
    // A world without a player gives no summary either: the kill count below may read the player's
    // experience.
    if (!world || !world->player()) return {};
    // What is saved may belong to another world by now: after an import, or when a new story begins.
    if (worldService->repository->Read(world->entity->no) != world->entity) return {};
    WorldType type = world->type();
    auto row = make<WdPlaySummaryDAO>();
    row->no = world->entity->no;
    row->type = type;
    row->mode = world->mode();
    row->playTime = int(world->entity->realPlayTime);
    // The player's experience is one for every enemy of the story.
    row->killCount = type == WorldType::Scenario ? world->player()->exp : GetTotalKillCount(type);
    row->clearLevel = GetTotalClearLevel(type);
    row->deathCount = GetTotalDeathCount(type);
    row->clearCount = GetClearCount(type);
    // The row's key is the number of the world, so a later call for the same world addresses the
    // same row.
    summaryRepository->CreateOrUpdate(row);
    return row;
}

// Looks for the highest floor in the table: with floors 1, 2 and 5 the answer is the clear counter
// of the boss area on floor 5, or 0 if that area has no row. An empty table leaves early, since
// floor 0 would be looked up otherwise.
int WdHistoryService::GetClearCount(WorldType type) {
    if (type == WorldType::Scenario || ruleService->partyAreas.empty()) return 0;
    int lastFloor = 0;
    for (const auto& [floor, rows] : ruleService->partyAreas) lastFloor = std::max(lastFloor, floor);
    return GetClearedLevel({101, lastFloor, WdPartyAreaType::Boss});
}

void WdHistoryService::Clear() {
    summaryRepository->Clear();
    actionRepository->Clear();
    playRepository->Clear();
}
