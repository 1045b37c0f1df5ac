/*
 * Names an area by act, level and type and packs the three into one integer. Equality, hashing,
 * text and the empty test all go through that integer, and From takes it apart again. The packing
 * holds only while act stays below 1000 and level below 100, which afterRead enforces for keys
 * that were read.
 */
#pragma once
// The name of an area and the request to enter one.
#include <string>
#include <vector>

#include "engine/core/Record.hpp"
#include "game/base/WorldTypes.hpp"

ENUM(WdPartyAreaType, None = 0, Battle = 1, Survival = 2, Challenge = 3, Pain = 4, MiddleBoss = 5, Boss = 6,
     Campfire = 11, Heal = 12, Shop = 13, Gold = 14, Rebirth = 15, Dice = 19)

struct WdAreaKey {
    int act = 0;    // 0 village, 1 and up dungeons, 99 gym, 100 party village, above party floors; below 1000
    int level = 0;  // below 100
    WdPartyAreaType type{};

    static const WdAreaKey empty, village, partyVillage, tutorial;
    static constexpr WdAreaKey Build(int act, int level, WdPartyAreaType type = WdPartyAreaType::None) {
        return {act, level, type};
    }
    // Undoes GetCode: 310507 gives type 3, act 3105 - 3000 = 105 and level 7.
    static WdAreaKey From(int code);
    // Below act 100 the type is dropped, so two such keys that differ only in type are equal.
    int GetCode() const { return (act < 100 ? 0 : int(type) * 100000) + act * 100 + level; }
    int code() const { return GetCode(); }

    bool IsEmpty() const { return GetCode() == 0; }
    // True for the party village too, because act 100 is also a shelter.
    bool IsVillage() const { return IsShelter() && level == 1; }
    bool IsParty() const { return act >= 100; }
    bool IsGym() const { return act == 99; }
    bool IsShelter() const { return act == 0 || act == 100; }
    // The gym counts as a dungeon; the empty key doesn't, as its act is 0.
    bool IsDungeon() const { return !IsShelter(); }
    bool IsTutorialDungeon() const { return act == 1 && level == 0; }
    bool IsPartyVillage() const { return act == 100 && level == 1; }
    WorldType GetWorldType() const { return IsParty() ? WorldType::Party : WorldType::Scenario; }
    std::string ToString() const { return std::to_string(GetCode()); }

    friend bool operator==(const WdAreaKey& a, const WdAreaKey& b) { return a.GetCode() == b.GetCode(); }
    void fields(rec::Fields& v) { v("act", act)("level", level)("type", type); }
    void afterRead();
};

template <>
struct std::hash<WdAreaKey> {
    // Must rest on the same code as operator==, or equal keys could land in different buckets.
    size_t operator()(const WdAreaKey& key) const { return size_t(key.GetCode()); }
};
