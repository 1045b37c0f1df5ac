#pragma once
#include "game/world/WdMaterialEntity.hpp"

struct RulePotion;

/// What one hero did in a party run.
struct WdHeroStatistics : Object {
    int code = 0;
    int birthF = 0;  // floor on which the hero joined
    float damage = 0;
    void fields(rec::Fields& v) { v("code", code)("birthF", birthF)("damage", damage); }
};

struct WdPotion : Object {
    int no = 0;  // running number within the run
    int code = 0;
    int hpRate = 0;  // percent of the total life
    void fields(rec::Fields& v) { v("no", no)("code", code)("hpRate", hpRate); }
};

/// The ledger of one dungeon run.
struct WdBattleBook : Object {
    int battleId = 0;
    std::vector<Ref<WdMaterialEntity>> keepMats, loseMats;  // of the bag, when the run is evaluated
    std::vector<Ref<WdPotion>> potions;                     // the last is drunk first
    std::vector<Ref<WdHeroStatistics>> heroStats;
    bool getAll = false;  // the lost materials are kept too
    float battleTime = 0;
    int killCount = 0;
    int coin = 0;

    WdBattleBook() = default;
    explicit WdBattleBook(int battleId) : battleId(battleId) {}
    Ref<WdPotion> AddPotion(const RulePotion& rule);
    Ref<WdHeroStatistics> GetOrCreateStats(int code, int floor);
    void fields(rec::Fields& v);
};
