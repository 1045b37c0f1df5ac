/*
 * Keeps the enemies of each area on top of the area record service, and hands out the speed boosts
 * of party floors.
 */
#pragma once
#include "game/units/WdAreaRecordService.hpp"
#include "game/units/WdEnemyEntity.hpp"

class RuleService;
enum class WdVariableKey : int;

class WdEnemyService : public WdAreaRecordService<WdEnemyRepository> {
    AutoWired<RuleService> ruleService;
    // Filled on first use by `cached`, to which each getter passes its own field by reference.
    // Zero stands for not yet read.
    float partyEnemySpeedBoost = 0, partyBossSpeedBoost = 0;

  public:
    /// None in villages and other shelters.
    Ref<WdEnemyEntity> NewEnemy(const WdAreaKey& key, int code, int level, float rewardRate, WdVec pos,
                                bool boss);
    std::vector<Ref<WdEnemyEntity>> GetEnemies(const WdAreaKey& key) const { return ofArea(key); }
    /// What enemies of party floors walk faster.
    float GetPartyEnemySpeedBoost();
    float GetPartyBossSpeedBoost();
    void Clear() { repository->Clear(); }

  private:
    float cached(float& value, WdVariableKey key);
};
