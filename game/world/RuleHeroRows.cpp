/*
 * Binds the columns of the hero, skill and upgrade tables to their rows and collects rows into
 * sets by code. The sets' add methods also keep what would be costly or awkward to work out later,
 * such as the highest level. Upgrades and evolutions can be turned into the skill and stat types
 * used elsewhere.
 */
#include "game/world/RuleHeroRows.hpp"

#include "game/world/RuleItemTypes.hpp"
#include "game/world/WdAreaKey.hpp"

void RuleSkill::fields(rec::Fields& v) {
    v("code", code)("level", level)("world", world)("category", category)("type", type);
    v("cool", cool)("count", count)("hitRange", hitRange)("duration", duration);
    v("attackBoost", attackBoost)("attackRate", attackRate)("power", power)("v1", v1)("v2", v2);
    // Adds the crowd control columns of the base, which afterRead() needs to build the effect.
    ccFields(v);
}

void RuleSkillSet::AddSkill(Ref<RuleSkill> row) {
    skills.add(row->level, row);
    // HeroData rows are stored but don't raise the maximum: levels 1 to 5 plus a HeroData row of
    // level 10 give 5.
    if (row->category != WdSkillCategory::HeroData) maxLevel = std::max(maxLevel, row->level);
}

void RuleSkillTarget::fields(rec::Fields& v) { v("code", code)("target", target); }

void RuleSkillTargetSet::Add(Ref<RuleSkillTarget> row) {
    // The list keeps row order and duplicates, the set answers whether a hero is among them.
    targets.push_back(row->target);
    targetSet.insert(row->target);
}

void RuleSkillEvolution::fields(rec::Fields& v) { v("code", code)("type", type)("value", value); }

// The single value fills both numbers of the stat: 5 gives 5 and 5.
WdStat RuleSkillEvolution::ToStat() const { return {type, value, value}; }

std::vector<WdStat> RuleSkillEvolutionSet::GetStats() const {
    std::vector<WdStat> lines;
    for (const auto& row : stats) lines.push_back(row->ToStat());
    return lines;
}

void RulePartyUpgrade::fields(rec::Fields& v) {
    v("code", code)("level", level)("type", type)("v1", v1)("v2", v2)("cost", cost);
}

// Builds a new skill on each call. Fields without a counterpart, such as cool, world and maxLevel,
// keep their defaults, cost is left behind, and afterRead() isn't run.
Ref<RuleSkill> RulePartyUpgrade::ToSkill() const {
    auto skill = make<RuleSkill>();
    skill->code = code;
    skill->level = level;
    skill->type = type;
    skill->v1 = v1;
    skill->v2 = v2;
    return skill;
}

void RulePartyUpgradeSet::AddSkill(Ref<RulePartyUpgrade> row) {
    upgrades.add(row->level, row);
    // Rows may come in any order: levels 3, 1, 2 give 3.
    maxLevel = std::max(maxLevel, row->level);
}

void RuleHero::fields(rec::Fields& v) {
    v("code", code)("life", life)("speed", speed)("baseAttack", baseAttack);
    v("attackRange", attackRange)("attackRangeBoss", attackRangeBoss);
    v("weapon", weapon)("weaponRate", weaponRate)("ai", ai)("startingItem", startingItem);
    v("rarity", rarity)("state", state)("evo", evo)("sort", sort);
}

void RuleHeroStatingStat::fields(rec::Fields& v) {
    v("code", code)("type", type)("minV", minV)("maxV", maxV);
}
void RuleHeroModeStat::fields(rec::Fields& v) { v("mode", mode)("life", life)("damageScaler", damageScaler); }
void RuleHeroLvUp::fields(rec::Fields& v) { v("code", code)("life", life); }
void RuleHeroLevel::fields(rec::Fields& v) { v("level", level)("exp", exp); }
void RulePlayer::fields(rec::Fields& v) {
    v("code", code)("inventorySize", inventorySize)("bagSize", bagSize);
}
void RulePlayerExp::fields(rec::Fields& v) { v("level", level)("exp", exp); }
