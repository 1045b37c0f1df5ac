#pragma once
// What is found, mined, crafted and built.
#include "game/base/OrderedMap.hpp"
#include "game/world/RuleItemTypes.hpp"
#include "game/world/RuleRow.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdVec.hpp"

enum class WdUnitType : int;
enum class WdWeatherType : int;

struct RuleItem : Object {
    int code = 0;
    WdItemType type{};
    int dropLvFrom = 0, dropLvTo = 0;  // both included
    float v1 = 0, v2 = 0;              // range of the stat's minimum
    float v3 = 0, v4 = 0;              // range of its maximum; 0 for both: the maximum equals the minimum
    float power = 0;                   // unread
    void fields(rec::Fields& v);
};

struct RuleItemLevel : Object {
    int level = 0;
    float boost = 0;
    void fields(rec::Fields& v);
};

/// Chances from 0 to 1.
struct RuleItemDrop : Object {
    int code = 0;
    float itemDropRate = 0, magicRate = 0, rareRate = 0;
    float uniqueRate = 0;  // unread
    void fields(rec::Fields& v);
};

struct RuleItemMagic : RuleWithCc {
    int code = 0;
    WdStatType statType{};
    float v1 = 0, v2 = 0;  // range of the stat's minimum
    float v3 = 0, v4 = 0;  // range of its maximum
    float v5 = 0;          // unread
    WdItemType target1{}, target2{}, target3{}, target4{};
    // derived
    std::set<WdItemType> targets;  // what it may attach to: groups and their members

    void afterRead();
    void fields(rec::Fields& v);
};

struct RuleMaterial : RuleWithRecipe {
    int code = 0;
    int craftDuration = 0;  // unread: every work takes as long
    WdResourceCategory category{};
    WdMaterialDeco deco{};
    float v1 = 0;  // by category
    float v2 = 0;  // unread
    void fields(rec::Fields& v);
};

struct RuleResource : Object {
    int code = 0;
    int life = 0;
    int minPickaxe = 0;  // lower pickaxes do no damage
    int v1 = 0;          // the enemy that hides in it
    float v2 = 0;        // unread
    void fields(rec::Fields& v);
};

struct RuleResourceMaterial : Object {
    int no = 0, resource = 0, material = 0;
    int rate = 0;
    void fields(rec::Fields& v);
};

struct RuleResourceMaterialSet : Object {
    int code;
    std::vector<Ref<RuleResourceMaterial>> materials;
    explicit RuleResourceMaterialSet(int code) : code(code) {}
    void Add(Ref<RuleResourceMaterial> row) { materials.push_back(row); }
};

struct RuleBuilding : RuleWithRecipe {
    int code = 0;
    int area = 0;               // where it may be built
    int width = 0, height = 0;  // cells
    int maxBuild = 0;
    int page = 0;  // of the list of buildings
    float gateX = 0, gateY = 0;
    // derived
    WdVec gatePos;

    void afterRead();
    void fields(rec::Fields& v);
};

struct RuleBuildingLevelUp : RuleWithRecipe {
    int code = 0, level = 0;
    void fields(rec::Fields& v);
};

struct RuleBuildingLevelUpSet : Object {
    int building;
    OrderedMap<int, Ref<RuleBuildingLevelUp>> levelUps;  // by level
    explicit RuleBuildingLevelUpSet(int building) : building(building) {}
    void Add(Ref<RuleBuildingLevelUp> row) { levelUps.add(row->level, row); }
};

struct RuleBuildingStat : RuleWithCc {
    int no = 0, building = 0;
    WdUnitType target{};  // who gets the stat
    int level = 0;        // of the building
    WdStatType type{};
    float minV = 0, maxV = 0;

    WdStat GetStat() const;
    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

struct RuleBuildingStatSet : Object {
    int building;
    std::vector<Ref<RuleBuildingStat>> stats;
    explicit RuleBuildingStatSet(int building) : building(building) {}
    void Add(Ref<RuleBuildingStat> row) { stats.push_back(row); }
};

struct RuleArtifact : RuleWithCc {
    int code = 0;
    WdArtifactCategory category{};
    WdStatType type{};
    float minV = 0, maxV = 0;

    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

struct RulePickaxe : RuleWithRecipe {
    int level = 0;
    int attack = 0;        // damage of one blow
    int moreDrop = 0;      // extra drops of a mined resource
    int moreDropRate = 0;  // chance of each, in percent
    void fields(rec::Fields& v);
};

struct RulePotion : Object {
    int code = 0;
    int hpRate = 0;  // percent of the total life
    void fields(rec::Fields& v);
};

struct RuleWeatherStat : Object {
    WdWeatherType type{};
    WdStatType statType{};
    float minV = 0, maxV = 0;

    WdStat ToStat() const;
    void fields(rec::Fields& v);
};

struct RuleWeatherStatSet : Object {
    WdWeatherType weatherType;
    std::vector<Ref<RuleWeatherStat>> stats;
    explicit RuleWeatherStatSet(WdWeatherType weatherType) : weatherType(weatherType) {}
    void Add(Ref<RuleWeatherStat> row) { stats.push_back(row); }
};
