#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/world/WdStats.hpp"

class RuleService;
class WdPlayerService;
struct RuleSkill;
enum class WdSkillType : int;

/// What skills add to a hero's stats, and which ones may be learned next.
class WdSkillService : public Object {
    AutoWired<WdPlayerService> playerService;
    AutoWired<RuleService> ruleService;

  public:
    std::map<WdSkillType, std::function<std::vector<WdStat>(const RuleSkill&)>> calculators;

    bool Initialize();
    std::vector<WdStat> CalculateStats(WdSkillKey key) const;
    /// Empty for skills that only attack.
    std::vector<WdStat> CalculateStats(const RuleSkill& rule) const;
    /// What a party skill adds at its last level.
    std::vector<WdStat> CalculateEvolution(int code) const;
    /// Codes of the story's skills that the player may be offered.
    std::vector<int> GetAvailable() const;
    /// At most three.
    std::vector<WdSkillKey> NewScenarioSkillCandidates(const std::vector<WdSkillKey>& attached) const;
};
