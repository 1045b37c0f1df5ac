/*
 * Turns skill rules into stats and picks the skills to offer next. Stats come from a table of
 * calculators by skill type, which Initialize has to fill first. Offers mix upgrades of held
 * skills with new ones from GetAvailable, limited by the free places of each category, and are
 * then shuffled and cut.
 */
#include "game/units/WdSkillService.hpp"

#include "game/base/Shuffle.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

BEAN(Service, WdSkillService);

using Stats = std::vector<WdStat>;
using Calculator = std::function<Stats(const RuleSkill&)>;

// The rule states whole percents and the stat a fraction: a v1 of 15 becomes 0.15.
static Calculator percent(WdStatType type) {
    return [type](const RuleSkill& rule) { return Stats{{type, rule.v1 / 100}}; };
}
static Calculator plain(WdStatType type) {
    return [type](const RuleSkill& rule) { return Stats{{type, rule.v1}}; };
}
/// More shots, repeats or reach, paid with strength.
static Calculator count(WdStatType type) {
    // With v1 = 1 and v2 = 20 the skill adds 1 to its stat and -0.2 to the attack boost. A v2 of 0
    // costs nothing.
    return [type](const RuleSkill& rule) {
        Stats stats{{type, float(WdUtil::Round(rule.v1))}};
        if (rule.v2 > 0) stats.emplace_back(WdStatType::UnitAttackBoost, -rule.v2 / 100);
        return stats;
    };
}

bool WdSkillService::Initialize() {
    using Skill = WdSkillType;
    using Stat = WdStatType;
    calculators = {
        {Skill::AttackUp, percent(Stat::UnitAttackBoost)},
        {Skill::CoolTimeReduction, percent(Stat::CoolReduction)},
        {Skill::Duplicator, count(Stat::Duplicator)},
        {Skill::Repeater, count(Stat::Repeater)},
        {Skill::HitRangeUp, count(Stat::HitRangeUp)},
        {Skill::DurationUp, percent(Stat::AttackDurationBoost)},
        {Skill::DamageReduction, percent(Stat::DamageReduction)},
        {Skill::MaxHp, plain(Stat::Life)},
        {Skill::LifeRecoverEF, plain(Stat::LifeRecoverEF)},
        {Skill::LifeStolen, percent(Stat::LifeStolenPerHit)},
        {Skill::MoveSpeedUp, percent(Stat::WalkBoost)},
        {Skill::GoldBoost, percent(Stat::GoldBoost)},
        {Skill::BonusLife, percent(Stat::BonusLife)},
        {Skill::Carrot, plain(Stat::HeartDrop)},
    };
    return true;
}

Stats WdSkillService::CalculateStats(WdSkillKey key) const {
    return CalculateStats(*ruleService->GetSkill(key));
}

Stats WdSkillService::CalculateStats(const RuleSkill& rule) const {
    // A type missing from the table is no error and yields no stats.
    auto calculator = calculators.find(rule.type);
    return calculator == calculators.end() ? Stats{} : calculator->second(rule);
}

Stats WdSkillService::CalculateEvolution(int code) const {
    const auto& set = ruleService->skillEvolutions.find(code);
    return set ? set->GetStats() : Stats{};
}

// A skill that no unlock node teaches is open to everyone; one with a node needs that node
// unlocked by the player.
std::vector<int> WdSkillService::GetAvailable() const {
    std::map<int, int> nodes;  // that teach a skill, by its code
    for (const auto& [no, unlock] : ruleService->unlocks)
        if (unlock->type == WdResourceType::Skill) nodes[unlock->code] = no;
    const WdPlayerEntity& player = *playerService->GetPlayer();
    std::vector<int> available;
    for (const auto& [code, set] : ruleService->skills) {
        if (set->worldType != WorldType::Scenario) continue;
        auto node = nodes.find(code);
        if (node == nodes.end() || player.IsUnlockedInScenario(node->second)) available.push_back(code);
    }
    return available;
}

std::vector<WdSkillKey> WdSkillService::NewScenarioSkillCandidates(
    const std::vector<WdSkillKey>& attached) const {
    std::vector<WdSkillKey> candidates;
    std::set<int> held;
    std::map<WdSkillCategory, int> heldOf;
    for (WdSkillKey key : attached) {
        // Noted before the rule is looked up, so a held skill without a rule is still not offered
        // as new.
        held.insert(key.code);
        Ref<RuleSkill> rule = ruleService->GetSkill(key);
        if (!rule) continue;
        ++heldOf[rule->category];
        // The first attack grows in no other way than by its owner.
        if (key.code != 1 && key.level < ruleService->skills.at(key.code)->maxLevel)
            candidates.push_back({key.code, key.level + 1});
    }

    // New skills start at level 1, grouped by category because each category has its own limit.
    std::map<WdSkillCategory, std::vector<WdSkillKey>> fresh;
    for (int code : GetAvailable())
        if (!held.count(code)) fresh[ruleService->GetSkill({code, 1})->category].push_back({code, 1});
    auto offer = [&](WdSkillCategory category, WdVariableKey size) {
        int missing = ruleService->GetVariable(size)->GetIntValue() - heldOf[category];
        // Also keeps a negative number from the cast to size_t below, where it would turn huge and
        // lift the limit. With 4 places and 3 held, one new skill goes in.
        if (missing <= 0) return;
        auto& keys = fresh[category];
        // Shuffled before the cut, so that chance and not the order of codes decides which new
        // skills remain.
        Shuffle(keys);
        keys.resize(std::min(keys.size(), size_t(missing)));
        candidates.insert(candidates.end(), keys.begin(), keys.end());
    };
    offer(WdSkillCategory::Hero, WdVariableKey::ScenarioActiveSkillSize);
    offer(WdSkillCategory::Support, WdVariableKey::ScenarioSupportSkillSize);

    // Upgrades stand before new skills until here; without this shuffle the cut would favour them.
    // Fewer than three candidates are all kept.
    Shuffle(candidates);
    candidates.resize(std::min(candidates.size(), size_t(3)));
    return candidates;
}
