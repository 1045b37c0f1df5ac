/*
 * Creates enemy records for an area and reads the speed boosts of party enemies from the rules,
 * keeping each value after its first use.
 */
#include "game/units/WdEnemyService.hpp"

#include "game/world/RuleService.hpp"

BEAN(Repository, WdEnemyRepository);
BEAN(Service, WdEnemyService);

void WdEnemyEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("code", code)("sight", sight)("level", level)("rewardRate", rewardRate);
    v("pos", pos)("stats", stats)("boss", boss)("isBorn", isBorn)("lifeBoost", lifeBoost);
}

Ref<WdEnemyEntity> WdEnemyService::NewEnemy(const WdAreaKey& key, int code, int level, float rewardRate,
                                            WdVec pos, bool boss) {
    // Callers must expect null here, as shelters hold no enemies.
    if (key.IsShelter()) return nullptr;
    auto enemy = make<WdEnemyEntity>();
    enemy->area = key;
    enemy->code = code;
    enemy->level = level;
    enemy->rewardRate = rewardRate;
    enemy->pos = pos;
    enemy->boss = boss;
    return store(enemy);
}

float WdEnemyService::GetPartyEnemySpeedBoost() {
    return cached(partyEnemySpeedBoost, WdVariableKey::PartyEnemySpeedBoost);
}
float WdEnemyService::GetPartyBossSpeedBoost() {
    return cached(partyBossSpeedBoost, WdVariableKey::PartyBossSpeedBoost);
}

float WdEnemyService::cached(float& value, WdVariableKey key) {
    // Zero means not read yet. A missing row leaves it at 0, so the next call asks again, and so
    // does a row whose value is 0.
    if (value == 0)
        if (Ref<RuleVariable> row = ruleService->GetVariable(key)) value = row->GetFloatValue();
    return value;
}
