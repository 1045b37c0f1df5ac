#pragma once
#include "engine/core/Routine.hpp"
#include "game/world/RuleAreaRows.hpp"
#include "game/world/RuleHeroRows.hpp"
#include "game/world/RuleItemRows.hpp"
#include "game/world/RuleStoryRows.hpp"
#include "game/world/RuleUnitRows.hpp"

/// Owns the authored data: every table of resources/Rules, read once. Readers look rows up by key
/// (`enemies.find(code)` answers none for an absent key, `enemies.at(code)` throws) and change nothing.
class RuleService : public Object {
  public:
    template <class Row>
    using ByCode = OrderedMap<int, Ref<Row>>;

    // Heroes and skills
    ByCode<RuleSkillSet> skills;
    ByCode<RuleSkillTargetSet> skillTargets;
    ByCode<RuleSkillEvolutionSet> skillEvolutions;
    ByCode<RulePartyUpgradeSet> partyUpgrades;
    ByCode<RuleHero> hero;
    ByCode<RuleHeroStatingStatSet> heroStatingStat;
    OrderedMap<WdGameMode, Ref<RuleHeroModeStat>> heroModeStats;
    ByCode<RuleHeroLvUp> heroStatLvUps;
    ByCode<RuleHeroLevel> heroLevels;  // by level
    // Other units
    ByCode<RuleEnemy> enemies;
    ByCode<RuleEnemySkill> enemySkills;
    ByCode<RuleEnemyLevel> enemyLevels, partyEnemyLevels;  // by level
    ByCode<RulePet> pets;
    ByCode<RulePetLevel> petLevels;  // by level
    ByCode<RuleObject> objets;
    ByCode<RuleObjectAttack> objetAttacks;
    ByCode<RuleResource> resources;
    ByCode<RuleNpc> npc;
    // Things
    ByCode<RuleMaterial> materials;
    ByCode<RuleItem> items;
    ByCode<RuleItemMagic> itemMagics;
    ByCode<RuleItemLevel> itemLevels;  // by level
    ByCode<RuleItemDrop> itemDrops;
    ByCode<RuleBuilding> buildings;
    ByCode<RuleArtifact> artifacts;
    // Areas, player, story
    ByCode<RuleAct> acts;
    ByCode<RuleWaypoint> waypoints;  // by the code of the area key
    ByCode<RulePlayer> players;
    OrderedMap<WdVariableKey, Ref<RuleVariable>> variables;
    std::vector<Ref<RuleCredit>> credits;
    ByCode<RulePickaxe> pickaxes;                       // by level
    ByCode<RuleResourceMaterialSet> resourceMaterials;  // by resource
    OrderedMap<WdUnitKey, Ref<RuleScriptSet>> scripts;  // by owner
    ByCode<RuleUnlock> unlocks;                         // by number
    // Party
    OrderedMap<WdPartyAreaType, Ref<RuleParty>> parties;
    ByCode<RulePartyHeroUnlock> partyHeroUnlocks;       // by count
    ByCode<RulePartyAreaSet> partyAreas;                // by floor
    ByCode<RulePartyBattleRoom> partyBattleRoom;        // by floor
    ByCode<RulePartyBattleEnemies> partyBattleEnemies;  // by key of the room
    ByCode<RulePartySurvivalRoom> partySurvivalRoom;    // by floor
    OrderedMap<WdPartyThemeType, std::vector<Ref<RulePartySurvivalTheme>>> partySurvivalTheme;
    // Further sets and levels
    ByCode<RuleBuildingStatSet> buildingStatSets;
    ByCode<RuleBuildingLevelUpSet> buildingLevelUps;
    ByCode<RulePlayerExp> playerExp;  // by level
    ByCode<RulePotion> potions;
    ByCode<RuleQuest> quests;
    OrderedMap<WdAreaKey, Ref<RuleAreaEnemies>> areaEnemies;
    OrderedMap<WdWeatherType, Ref<RuleWeatherStatSet>> weatherStats;
    ByCode<RuleEnemyStatSet> enemyStats;
    ByCode<RuleTubeSet> tubeSet;  // by level

    int maxHeroLevel = 0, maxPickaxeLevel = 0, maxPlayerLevel = 0;
    /// How much of each basic raw material all that can be made needs: drop weights of new areas.
    std::map<int, int> matUsage;
    bool isReady = false;

    bool Initialize();
    void LoadLocalRules();

    /// None, and a line in the log, when there is no such row.
    Ref<RuleVariable> GetVariable(WdVariableKey key) const;
    Ref<RuleSkill> GetSkill(WdSkillKey key) const;
    /// The last level for one beyond it, none for an unknown code: players keep what older tables gave them.
    Ref<RulePartyUpgrade> GetPartyUpgrade(WdSkillKey key) const;
    /// Throws when there is no such level. Party areas have levels of their own.
    Ref<RuleEnemyLevel> GetEnemyLevelRule(const WdAreaKey& key, int level) const;
    /// None when there is no such row.
    Ref<RuleUnlock> GetUnlockRule(WdResourceType type, int code) const;
    Ref<RuleBuildingLevelUp> GetBuildingLevelUpRule(int code, int level) const;
    /// The raw materials in some units of a material, by code.
    std::map<int, int> GetRawMat(int code, int count) const;

  private:
    void LoadHeroRules();
    void LoadUnitRules();
    void LoadThingRules();
    void LoadAreaRules();
    void LoadStoryRules();
    void ReadyMaterialUsage();
    void addRawMat(std::map<int, int>& sum, int code, int count, size_t depth) const;
};

/// Saved things without those that only another version of the game knows.
template <class Rows, class Table>
Rows OnlyKnown(Rows things, const Table& rules) {
    std::erase_if(things, [&](const auto& thing) { return !rules.contains(thing->code); });
    return things;
}
