/*
 * Keeps the building records, found by number or by area code, and works out what the buildings
 * grant. Stats come from the stat set of a building's code, using the rows of its present level. A
 * level up runs from the rule of the next level through payment at the chest to the raised level
 * and its event.
 */
#include "game/area/WdBuildingService.hpp"

#include "game/units/WdMaterialService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

BEAN(Service, WdBuildingService);
BEAN(Repository, WdBuildingRepository);
BEAN(Repository, WdBuildingBpRepository);

void WdBuildingWork::fields(rec::Fields& v) {
    v("type", type)("code", code)("amount", amount)("p1", p1)("p2", p2)("start", start)("duration", duration);
    // Saved for the record only: beforeWrite refreshes it, while completeAt() computes the time
    // from start and duration.
    v("completeAt", savedCompleteAt);
}

void WdBuildingEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("code", code)("level", level)("pos", pos)("works", works);
}

// --- Records

WdEventBus& WdBuildingService::eventBus() const { return *worldService->world->eventBus; }

WdBuildingService::Buildings WdBuildingService::GetBuildings(WdAreaKey key) const {
    return repository->ReadAllIndex1(key.code());
}

// Takes the list by value and thins out that copy, but the entities in it are still the shared
// ones.
static WdBuildingService::Buildings OnlyCode(WdBuildingService::Buildings buildings, int code) {
    std::erase_if(buildings, [&](const auto& building) { return building->code != code; });
    return buildings;
}

WdBuildingService::Buildings WdBuildingService::GetBuildings(WdAreaKey key, int code) const {
    return OnlyCode(GetBuildings(key), code);
}

WdBuildingService::Buildings WdBuildingService::GetBuildingsByCode(int code) const {
    return OnlyCode(GetAllBuildings(), code);
}

Ref<WdBuildingEntity> WdBuildingService::NewBuilding(WdAreaKey key, int code, WdVec pos) {
    auto building = make<WdBuildingEntity>();
    // One above the highest number in use, so the number of a deleted last building is given out
    // again.
    building->no = repository->GetMaxPk() + 1;
    building->area = key.code();
    building->code = code;
    building->pos = pos;
    repository->Create(building);
    return building;
}

// --- Stats and levels

std::vector<WdStat> WdBuildingService::GetBuildingStats(int code, int level) const {
    // Rows must match the level exactly and don't add up: level 3 gets the rows of level 3,
    // without those of 1 and 2. A code without a stat set grants nothing.
    std::vector<WdStat> stats;
    if (const auto& set = ruleService->buildingStatSets.find(code))
        for (const auto& row : set->stats)
            if (row->level == level) stats.push_back(row->GetStat());
    return stats;
}

std::vector<WdStat> WdBuildingService::GetAllBuildingStats(WdUnitType target) const {
    // Counted for each building, so two with the same code and level both contribute their rows.
    std::vector<WdStat> stats;
    for (const auto& building : GetAllBuildings())
        if (const auto& set = ruleService->buildingStatSets.find(building->code))
            for (const auto& row : set->stats)
                if (row->level == building->level && row->target == target) stats.push_back(row->GetStat());
    return stats;
}

float WdBuildingService::GetAttackCoolFor(int building) const {
    const auto& set = ruleService->buildingStatSets.find(building);
    if (!set || set->stats.empty()) return 1;
    // The first row speaks for the whole set; later rows with another target don't matter. Without
    // a set, or with an empty one, the answer is already 1.
    switch (set->stats.front()->target) {
        case WdUnitType::Pet:
            return WdUtil::ValueFor(ruleService->pets.at(1)->attackSpeed);
        case WdUnitType::Hero:
            return ruleService->GetSkill(WdSkillKey::Build(1, 1))->cool;
        default:
            return 1;
    }
}

void WdBuildingService::ReqLevelUpBuilding(WdBuildingEntity& building) {
    // A building at level 2 needs the rule for level 3. Where there is none the building can't
    // rise, and the chest isn't touched.
    auto rule = ruleService->GetBuildingLevelUpRule(building.code, building.level + 1);
    if (!rule) {
        log::error("no rule for level up");
        return;
    }
    // The last step that can fail, so the level rises only once the recipe has been paid.
    if (!materialService->ReduceMaterialAtChest(rule->recipe)) return;
    ++building.level;
    eventBus().onBuildingLevelUp.Fire(&building);
}
