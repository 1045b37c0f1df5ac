#pragma once
// Areas and the party's floors.
#include "game/world/RuleAreaTypes.hpp"
#include "game/world/RuleRow.hpp"
#include "game/world/WdAreaKey.hpp"

enum class WdRewardType : int;

struct RuleAct : Object {
    int act = 0;
    int maxLevel = 0;
    float eliteRate = 0;  // percent
    void fields(rec::Fields& v);
};

struct RuleWaypoint : Object {
    int act = 0, level = 0;
    WdAreaKey key() const { return {act, level, WdPartyAreaType::None}; }
    void fields(rec::Fields& v);
};

/// One group of enemies that an area may place.
struct RuleAreaEnemy : Object {
    int area = 0;       // code of an area key, or the group that party rooms name
    int formation = 0;  // size of the room formation that it serves: 1 or 2
    int code1 = 0, code2 = 0, code3 = 0, code4 = 0, code5 = 0, code6 = 0;
    int maxMainCount = 0;
    int rate = 0;
    // derived
    std::vector<int> codes;

    WdAreaKey key() const { return WdAreaKey::From(area); }
    void afterRead();
    void fields(rec::Fields& v);
};

/// The groups of one area or key by size of formation.
struct IRuleAreaEnemies : Object {
    std::vector<Ref<RuleAreaEnemy>> size1, size2;

    /// None for any size but 1 and 2.
    const std::vector<Ref<RuleAreaEnemy>>* GetEnemies(int count) const {
        return count == 1 ? &size1 : count == 2 ? &size2 : nullptr;
    }
    void Add(Ref<RuleAreaEnemy> row);
};

struct RuleAreaEnemies : IRuleAreaEnemies {
    WdAreaKey key;
    explicit RuleAreaEnemies(WdAreaKey key) : key(key) {}
};

struct RulePartyBattleEnemies : IRuleAreaEnemies {
    int area;
    explicit RulePartyBattleEnemies(int area) : area(area) {}
};

/// What an area of a type rewards.
struct RuleParty : Object {
    WdPartyAreaType type{};
    WdRewardType rewardType{};
    int rewardAmount = 0;
    void fields(rec::Fields& v);
};

/// One choice of gates on one floor.
struct RulePartyArea : Object {
    int floor = 0;
    WdPartyTheme theme{};
    WdPartyAreaType gate1{}, gate2{}, gate3{};
    int score = 0;
    // derived
    std::vector<WdPartyAreaType> gates;
    int rate = 0;  // the score, for draws by weight

    void afterRead();
    void fields(rec::Fields& v);
};

struct RulePartyAreaSet : Object {
    int floor;
    WdPartyTheme theme;
    std::vector<Ref<RulePartyArea>> gates;
    RulePartyAreaSet(int floor, WdPartyTheme theme) : floor(floor), theme(theme) {}
    void Add(Ref<RulePartyArea> row) { gates.push_back(row); }
};

struct RulePartyBattleRoom : Object {
    int floor = 0;
    int roomCount = 0;
    int unitCount = 0;  // enemies per pack
    int enemyKey = 0;   // groups to draw from
    int packCount = 0;
    void fields(rec::Fields& v);
};

struct RulePartySurvivalRoom : Object {
    int floor = 0;
    int roomCount = 0;
    float duration = 0;  // seconds
    WdPartyThemeType theme1{}, theme2{}, theme3{};
    // derived
    std::vector<WdPartyThemeType> themes;

    void afterRead();
    void fields(rec::Fields& v);
};

/// One stream of enemies; times are seconds of the round.
struct RulePartySurvivalTheme : Object {
    WdPartyThemeType theme{};
    int code = 0;
    float start = 0, end = 0, interval = 0;
    int count = 0;  // unread
    int key1 = 0, key2 = 0, key3 = 0, key4 = 0;
    int rate = 0;  // unread
    // derived
    std::set<int> keys;  // empty: serves every key

    float duration() const { return end - start; }
    void afterRead();
    void fields(rec::Fields& v);
};

struct RulePartyHeroUnlock : Object {
    int count = 0;  // of party heroes
    int requiredExp = 0;
    void fields(rec::Fields& v);
};
