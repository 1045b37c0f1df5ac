/*
 * Makes the records of pets and works out their stats. The stats come from the pet's rule, the
 * buildings' bonuses and the boost of its level, so they need a refresh after the level changes. A
 * new run therefore resets each of the main hero's pets first and refreshes it afterwards.
 */
#include "game/units/WdPetService.hpp"

#include "game/area/WdBuildingService.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

BEAN(Repository, WdPetRepository);
BEAN(Service, WdPetService);

void WdPetEntity::fields(rec::Fields& v) {
    v("no", no)("code", code)("pos", pos)("stats", stats)("level", level)("exp", exp)("owner", owner);
    v("ttl", ttl);
}

Ref<WdPetEntity> WdPetService::NewPet(int code, int owner, int level, WdVec pos) {
    auto pet = make<WdPetEntity>();
    // One above the highest number in use, so no two records share one. The stats aren't worked
    // out here; that takes a call to RefreshPetStat with this number.
    pet->no = repository->GetMaxPk() + 1;
    pet->code = code;
    pet->owner = owner;
    pet->level = level;
    pet->pos = pos;
    repository->Create(pet);
    return pet;
}

Ref<WdPetEntity> WdPetService::GetByCode(int code, int owner) const {
    for (const Ref<WdPetEntity>& pet : repository->ReadAll())
        if (pet->code == code && pet->owner == owner) return pet;
    return nullptr;
}

std::vector<WdStat> WdPetService::GetBasePetStats(int code) const {
    Ref<RulePet> rule = ruleService->pets.at(code);
    return {WdStat(WdStatType::Life, 100),
            WdStat(WdStatType::PhysicalAttack, rule->attack, rule->attack, {}, rule->cc)};
}

void WdPetService::RefreshPetStat(int no) {
    Ref<WdPetEntity> pet = Get(no);
    if (!pet || !ruleService->pets.contains(pet->code)) return;
    // The limited level is written back to the record: 25 becomes 20 and 0 becomes 1. The boost
    // below is looked up by the result.
    pet->level = std::clamp(pet->level, 1, 20);
    std::vector<WdStat> lines = GetBasePetStats(pet->code);
    for (const WdStat& line : buildingService->GetAllBuildingStats(WdUnitType::Pet)) lines.push_back(line);
    Ref<RulePetLevel> level = ruleService->petLevels.find(pet->level);
    // A level without a row, or without a positive boost, adds no line.
    if (level && level->attackBoost > 0) lines.emplace_back(WdStatType::UnitAttackBoost, level->attackBoost);
    pet->stats.Refresh(lines);
}

void WdPetService::OnReadyDungeon(WorldType) {
    for (int no : worldService->world->hero->entity->pets) {
        // A number without a record is passed over here and again in RefreshPetStat.
        if (Ref<WdPetEntity> pet = Get(no)) pet->ClearDungeon();
        RefreshPetStat(no);
    }
}
