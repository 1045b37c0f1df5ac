#pragma once
#include "game/base/Repository.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdSkillKey.hpp"

struct WdAsset {
    int coin = 0, gem = 0;
    void fields(rec::Fields& v) { v("coin", coin)("gem", gem); }
};

struct WdUnitStaringLevel {
    int code = 0, level = 0;
    void fields(rec::Fields& v) { v("code", code)("level", level); }
};

/// The player's progress: one record for story and party. Its lists never hold a thing twice.
struct WdPlayerEntity : Object {
    int no = 1;
    WdAsset asset;
    int exp = 0, level = 0;
    int remainUnlockPoint = 1;
    int leaves = 0;
    int groundLeaves = 0;  // to be picked up
    int pickaxeLevel = 0;
    std::vector<int> artifacts;    // equipped
    std::vector<int> unlocked;     // nodes of the story's tree
    Ref<WdBattleBook> battleBook;  // of the current run, or none
    std::vector<WdAreaKey> waypoints;
    // Party
    std::vector<int> partyUnlocked;
    std::vector<WdSkillKey> partyUpgrades;  // one per code
    std::vector<int> partyCards, partyHeroes;
    std::vector<WdUnitStaringLevel> partyHeroStartingLv;

    WdPlayerEntity() { ReadyDefault(); }
    int pk() const { return no; }

    bool IsUnlockedInScenario(int no) const;
    void AddUnlockedInScenario(int no);
    bool IsUnlockedInParty(int code) const;
    void AddUnlockedInParty(int code);
    bool HasPartyCard(int code) const;
    void AddPartyCard(int code);
    bool IsInPartyHero(int code) const;
    void AddPartyHero(int code);
    bool IsVisited(WdAreaKey key) const;
    void AddWaypoint(WdAreaKey key);
    void SetPartyUpgrade(int code, int level);
    /// Level 0 when it was never bought.
    WdSkillKey GetPartyUpgrade(int code) const;
    void SetPartyHeroStartingLv(int code, int level);
    int GetPartyHeroStartingLv(int code) const;  // 1 when none was bought

    /// The current ledger, made when there is none.
    WdBattleBook& NeedBattleBook();
    /// The story starts over; coins, leaves, pickaxe and party stay.
    void ResetScenarioStuff();
    /// What every player has.
    void ReadyDefault();
    void beforeWrite() { ReadyDefault(); }
    void afterRead() { ReadyDefault(); }
    void fields(rec::Fields& v);
};

class WdPlayerRepository : public Repository1<WdPlayerEntity> {};
