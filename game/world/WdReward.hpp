#pragma once
#include "engine/core/Record.hpp"

ENUM(WdRewardType, None, Artifact, Coin, Material, Leaf, Skill, Pickaxe, BuildingLvUp, Potion, Heal, Hero,
     PartyCard)

/// What the player gets. Saved wherever a record holds rewards.
struct WdReward {
    WdRewardType type{};
    int code = 0;  // of the material, artifact, skill …, by type
    int amount = 0;

    static WdReward Build(WdRewardType type, int code, int amount) { return {type, code, amount}; }
    WdReward Clone() const { return *this; }
    friend bool operator==(const WdReward&, const WdReward&) = default;
    void fields(rec::Fields& v) { v("type", type)("code", code)("amount", amount); }
};
