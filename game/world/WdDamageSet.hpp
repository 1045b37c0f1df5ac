#pragma once
// What one hit does to a unit.
#include <vector>

#include "engine/core/Record.hpp"
#include "game/world/WdUnitAction.hpp"
#include "game/world/WdVec.hpp"

ENUM(WdCcType, None, Slow, Fast, AttackSpeedUp, MoveSpeedUp, Freeze, AttackBuff, DefenseNuff, DotDamage, Hurt,
     Ghost)
ENUM(WdCcEffectType, None, Cold, Poison, Ghost, Blood, SquidInk)
ENUM(WdCamShake, None, Lower, Low, Normal, High, Higher)

/// A crowd-control effect. Once added it belongs to the stat block of its target and is saved with it.
struct WdCc : Object {
    WdCcType type{};
    WdCcEffectType effect{};
    float v1 = 0;  // change of speed, or damage per second
    float v2 = 0;
    float remain = 0;     // seconds
    double nextTick = 0;  // world time of the next damage over time; 0 before the first
    void fields(rec::Fields& v);
};

struct WdDamage {
    WdUnitKey from, to;  // empty for damage over time
    float amount = 0;    // already reduced by defence and resistance
    Ref<WdCc> cc;
};

/// Belongs to one hit on one target, which may change it in place.
struct WdDamageSet : Object {
    std::vector<WdDamage> damages;
    float power = 0;  // knock-back
    float delay = 0;  // seconds
    WdCamShake shake{};
    WdVec direction;
    float GetTotalDamage() const;
};
