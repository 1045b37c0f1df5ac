/*
 * Reads and changes the player's record in memory; payments and events are left to the service.
 * Unlocks, cards, heroes and waypoints are searched for before they are added, and levels are kept
 * as one entry per code, changed in place. The defaults go in when a record is made, before it is
 * written and after it is read, so adding them must bear repeating.
 */
#include "game/units/WdPlayerEntity.hpp"

namespace {
template <class T>
bool has(const std::vector<T>& list, const T& item) {
    return std::find(list.begin(), list.end(), item) != list.end();
}
template <class T>
void addOnce(std::vector<T>& list, const T& item) {
    // A repeat changes nothing and isn't reported. Whoever must know asks first, as
    // WdPlayerService::AddWaypoint does.
    if (!has(list, item)) list.push_back(item);
}
/// Of lists with one entry per code: the entry of a code, or none.
template <class List>
auto ofCode(List& list, int code) -> decltype(&list.front()) {
    // Goes by reference, since the address of the entry itself is the answer. That address holds
    // only until the list grows or is cleared.
    for (auto& entry : list)
        if (entry.code == code) return &entry;
    return nullptr;
}
template <class T>
void setLevel(std::vector<T>& list, int code, int level) {
    if (T* entry = ofCode(list, code)) {
        entry->level = level;
    } else {
        // Both kinds of entry take the code first and the level second. With 11 at level 2,
        // setting 11 to 3 changes that entry, while setting 12 to 1 adds another.
        list.push_back({code, level});
    }
}
}  // namespace

bool WdPlayerEntity::IsUnlockedInScenario(int no) const { return has(unlocked, no); }
void WdPlayerEntity::AddUnlockedInScenario(int no) { addOnce(unlocked, no); }
bool WdPlayerEntity::IsUnlockedInParty(int code) const { return has(partyUnlocked, code); }
void WdPlayerEntity::AddUnlockedInParty(int code) { addOnce(partyUnlocked, code); }
bool WdPlayerEntity::HasPartyCard(int code) const { return has(partyCards, code); }
void WdPlayerEntity::AddPartyCard(int code) { addOnce(partyCards, code); }
bool WdPlayerEntity::IsInPartyHero(int code) const { return has(partyHeroes, code); }
void WdPlayerEntity::AddPartyHero(int code) { addOnce(partyHeroes, code); }
bool WdPlayerEntity::IsVisited(WdAreaKey key) const { return has(waypoints, key); }
void WdPlayerEntity::AddWaypoint(WdAreaKey key) { addOnce(waypoints, key); }

void WdPlayerEntity::SetPartyUpgrade(int code, int level) { setLevel(partyUpgrades, code, level); }
WdSkillKey WdPlayerEntity::GetPartyUpgrade(int code) const {
    const WdSkillKey* bought = ofCode(partyUpgrades, code);
    // Level 0 makes the first purchase level 1, as the buyer adds one.
    return bought ? *bought : WdSkillKey{code, 0};
}
void WdPlayerEntity::SetPartyHeroStartingLv(int code, int level) {
    setLevel(partyHeroStartingLv, code, level);
}
int WdPlayerEntity::GetPartyHeroStartingLv(int code) const {
    const WdUnitStaringLevel* bought = ofCode(partyHeroStartingLv, code);
    // A hero has level 1 for nothing, so the first level to be bought is 2.
    return bought ? bought->level : 1;
}

WdBattleBook& WdPlayerEntity::NeedBattleBook() {
    if (!battleBook) battleBook = make<WdBattleBook>();
    return *battleBook;
}

void WdPlayerEntity::ResetScenarioStuff() {
    remainUnlockPoint = 1;
    exp = 0;
    level = 1;
    artifacts.clear();
    // Only the story's nodes go; the party's unlocks have a list of their own.
    unlocked.clear();
    waypoints.clear();
}

void WdPlayerEntity::ReadyDefault() {
    AddUnlockedInParty(11);
    AddUnlockedInParty(101);
    // Gives the list of heroes at least one entry, which WdPlayerService::GetHeroPurchaseCost
    // counts on when it subtracts one.
    AddPartyHero(11);
    if (partyUpgrades.empty() && asset.coin == 0) asset.coin = 300;
}

void WdPlayerEntity::fields(rec::Fields& v) {
    v("no", no)("asset", asset)("exp", exp)("level", level)("remainUnlockPoint", remainUnlockPoint);
    v("leaves", leaves)("groundLeaves", groundLeaves)("pickaxeLevel", pickaxeLevel);
    v("artifacts", artifacts)("unlocked", unlocked)("battleBook", battleBook)("waypoints", waypoints);
    v("partyUnlocked", partyUnlocked)("partyUpgrades", partyUpgrades)("partyCards", partyCards);
    v("partyHeroes", partyHeroes)("partyHeroStartingLv", partyHeroStartingLv);
}
