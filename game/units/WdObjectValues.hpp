#pragma once
// What chests, gates and other things remember: a text inside their records, written by whoever changes them.
#include "engine/core/Log.hpp"
#include "engine/core/Salvage.hpp"
#include "game/world/RuleItemTypes.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdReward.hpp"

/// Gives a record its text form. `T::From(text)` takes from a damaged text what can be read.
template <class T>
struct WdStateValue {
    std::string Serialize() const { return rec::toJson(static_cast<const T&>(*this)); }
    static T From(const std::string& text) {
        T value;
        for (const std::string& fault : rec::salvage(text, value).faults) log::error(fault + " in " + text);
        return value;
    }
};

/// One line of what a chest or a resource gives.
struct WdUnitRewardValue {
    WdResourceType type{};
    int code = 0;
    int amount = 0;

    WdUnitRewardValue Clone() const { return *this; }
    friend bool operator==(const WdUnitRewardValue&, const WdUnitRewardValue&) = default;
    void fields(rec::Fields& v) { v("type", type)("code", code)("amount", amount); }
};

struct WdChestValue : WdStateValue<WdChestValue> {
    int locked = 0;  // the key material it needs, 0 or less: none
    bool opened = false;
    std::vector<WdUnitRewardValue> rewards;
    void fields(rec::Fields& v) { v("locked", locked)("opened", opened)("rewards", rewards); }
};

struct WdGateValue : WdStateValue<WdGateValue> {
    WdAreaKey to;
    int keyRequired = 0;            // the key material it needs, 0: none
    bool isLocked = false;          // refuses entry
    bool ignoreEnterCheck = false;  // skips the conditions of the area behind it
    std::vector<WdReward> rewards;  // shown on the gate and handed over with the entry
    bool hasWall = false;
    WdPartyAreaType type{};
    void fields(rec::Fields& v) {
        v("to", to)("keyRequired", keyRequired)("isLocked", isLocked)("ignoreEnterCheck", ignoreEnterCheck);
        v("rewards", rewards)("hasWall", hasWall)("type", type);
    }
};

struct WdPackValue : WdStateValue<WdPackValue> {
    int selected = 0;  // picture
    void fields(rec::Fields& v) { v("selected", selected); }
};

struct WdPartyRewardPlateValue : WdStateValue<WdPartyRewardPlateValue> {
    WdReward reward;
    bool received = false;
    void fields(rec::Fields& v) { v("reward", reward)("received", received); }
};

/// Used: closes after the hero came through it. WayPoint: once the player owns the waypoint of its target.
ENUM(WdPortalCloseType, None, Used, WayPoint)

struct WdPortalValue : WdStateValue<WdPortalValue> {
    WdAreaKey to;
    WdPortalCloseType closeType{};
    WdAreaKey closeTarget;
    void fields(rec::Fields& v) { v("to", to)("closeType", closeType)("closeTarget", closeTarget); }
};

struct WdSwitchValue : WdStateValue<WdSwitchValue> {
    int act = 0;  // whose unlocking it shows
    void fields(rec::Fields& v) { v("act", act); }
};

struct WdTrapValue : WdStateValue<WdTrapValue> {
    float offset = 0;  // of its movement
    void fields(rec::Fields& v) { v("offset", offset); }
};

struct WdResourceValue : WdStateValue<WdResourceValue> {
    std::vector<WdUnitRewardValue> rewards;
    void fields(rec::Fields& v) { v("rewards", rewards); }
};
