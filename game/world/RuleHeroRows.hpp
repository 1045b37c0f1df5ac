/*
 * Holds the rows of the hero, skill, upgrade and player tables, and the sets that group them. A
 * row is filled through fields(), then afterRead(), where it has one, derives the rest. Rows that
 * share a code are then added to a set made for that code. The sets don't compare a row's code
 * with their own, so whoever fills them must pick the right one.
 */
#pragma once
// Heroes, their skills, party upgrades and the player's levels.
#include "game/base/OrderedMap.hpp"
#include "game/base/WorldTypes.hpp"
#include "game/world/RuleHeroTypes.hpp"
#include "game/world/RuleRow.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/world/WdStats.hpp"

enum class WorldType : int;
enum class WdGameMode : int;
enum class WdItemType : int;

/// One level of one skill.
struct RuleSkill : RuleWithCc {
    int code = 0, level = 0;
    WorldType world{};
    WdSkillCategory category{};
    WdSkillType type{};
    float cool = 0;  // seconds
    int count = 0;   // projectiles, ricochets or units, by type
    float hitRange = 0;
    float duration = 0;
    float attackBoost = 0;  // percent
    float attackRate = 0;
    float power = 0;
    float v1 = 0, v2 = 0;
    // derived
    int maxLevel = 0;  // of the whole skill

    WdSkillKey key() const { return {code, level}; }
    bool IsMaxLevel() const { return level == maxLevel; }
    // Must run after fields(), because the effect is built from columns.
    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

struct RuleSkillSet : Object {
    int code;
    // Raised by AddSkill() and not by HeroData rows, so a set of nothing else stays at 0 although
    // it holds skills.
    int maxLevel = 0;
    // Given by the creator and not checked against the world of the rows added.
    WorldType worldType;
    OrderedMap<int, Ref<RuleSkill>> skills;  // by level

    RuleSkillSet(int code, WorldType worldType) : code(code), worldType(worldType) {}
    void AddSkill(Ref<RuleSkill> row);
};

/// One hero that a skill serves. Skills without such rows serve all.
struct RuleSkillTarget : Object {
    int code = 0, target = 0;
    void fields(rec::Fields& v);
};

struct RuleSkillTargetSet : Object {
    int code;
    std::vector<int> targets;
    // Holds the same heroes as the list. Add rows through Add(), or the two will disagree.
    std::set<int> targetSet;

    explicit RuleSkillTargetSet(int code) : code(code) {}
    void Add(Ref<RuleSkillTarget> row);
};

struct RuleSkillEvolution : Object {
    int code = 0;
    WdStatType type{};
    // Becomes both numbers of the stat in ToStat().
    float value = 0;

    WdStat ToStat() const;
    void fields(rec::Fields& v);
};

struct RuleSkillEvolutionSet : Object {
    int code;
    std::vector<Ref<RuleSkillEvolution>> stats;

    explicit RuleSkillEvolutionSet(int code) : code(code) {}
    void Add(Ref<RuleSkillEvolution> row) { stats.push_back(row); }
    // Returns a fresh list in the order the rows were added, so changing it leaves the rows alone.
    std::vector<WdStat> GetStats() const;
};

struct RulePartyUpgrade : Object {
    int code = 0, level = 0;
    WdSkillType type{};
    float v1 = 0, v2 = 0;
    int cost = 0;  // coins

    WdSkillKey key() const { return {code, level}; }
    // Lets code that works on skills use an upgrade as one; the cost doesn't come along.
    Ref<RuleSkill> ToSkill() const;
    void fields(rec::Fields& v);
};

struct RulePartyUpgradeSet : Object {
    int code;
    // Every row added counts here, unlike in RuleSkillSet, where one category is left out.
    int maxLevel = 0;
    OrderedMap<int, Ref<RulePartyUpgrade>> upgrades;  // by level

    explicit RulePartyUpgradeSet(int code) : code(code) {}
    void AddSkill(Ref<RulePartyUpgrade> row);
};

struct RuleHero : Object {
    int code = 0;
    float life = 0, speed = 0, baseAttack = 0;
    float attackRange = 0, attackRangeBoss = 0;
    WdItemType weapon{};
    float weaponRate = 0;
    WdHeroAI ai{};
    int startingItem = 0;
    int rarity = 0;  // weight when heroes are drawn
    WdHeroState state{};
    int evo = 0;  // the skill shown as its evolution
    int sort = 0;
    // derived
    int rate = 0;  // the rarity, for draws by weight

    // Decided by the code alone, not by a column of the row.
    bool IsForParty() const { return IsPartyHero(code); }
    // Copies once. Until it runs the weight is 0, and a later change of rarity doesn't reach it.
    void afterRead() { rate = rarity; }
    void fields(rec::Fields& v);
};

struct RuleHeroStatingStat : Object {
    int code = 0;
    WdStatType type{};
    float minV = 0, maxV = 0;
    void fields(rec::Fields& v);
};

struct RuleHeroStatingStatSet : Object {
    int code;
    std::vector<Ref<RuleHeroStatingStat>> stats;

    explicit RuleHeroStatingStatSet(int code) : code(code) {}
    void Add(Ref<RuleHeroStatingStat> row) { stats.push_back(row); }
};

struct RuleHeroModeStat : Object {
    WdGameMode mode{};
    float life = 0;  // added to every hero's base life
    float damageScaler = 0;
    void fields(rec::Fields& v);
};

struct RuleHeroLvUp : Object {
    int code = 0;
    // With 10, a hero of level 4 has gained 30, for the three levels above the first.
    int life = 0;  // gained per level above 1
    void fields(rec::Fields& v);
};

struct RuleHeroLevel : Object {
    int level = 0, exp = 0;
    void fields(rec::Fields& v);
};

struct RulePlayer : Object {
    int code = 0;
    int inventorySize = 0, bagSize = 0;  // unread
    void fields(rec::Fields& v);
};

struct RulePlayerExp : Object {
    int level = 0, exp = 0;
    void fields(rec::Fields& v);
};
