#pragma once
// Who a unit is and what a model may order its view to do.
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Record.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/world/WdVec.hpp"

enum class WdSkillType : int;

ENUM(WdUnitType, None = 0, Hero = 1, Enemy = 2, Npc = 4, Object = 8, Resource = 16, DropMaterial = 32,
     DropItem = 64, Building = 128, Pet = 256, Helper = 512)
/// Also the names of the animations.
ENUM(WdUnitState, None, Idle, Run, Jump, Walk, CarryIdle, Carry, Hurt, Death, Doing, Roll, Axe, Mining, Swim,
     Hammer, Water, Deprecated1, Deprecated2, Deprecated3, Dig, Attack1, Attack2, Attack3, Attack4, Skill1,
     Skill2, Skill3, Skill4, Sp1, Sp2, Sp3, Sp4, Birth)
ENUM(WdUnitActionType, Walk, Stop, Attack1, Attack2, Attack3, Attack4, Pickaxe, Talk, Wait, Jump, EnterArea,
     Popup, WrapUp, Hurt, Skill1, Skill2, Skill3, Skill4, Doing, CarryIdle)
ENUM(WdUnitFaceSide, None, Left, Right)

struct WdUnitKey {
    WdUnitType type{};
    int no = 0;

    static const WdUnitKey empty;
    bool IsEmpty() const { return type == WdUnitType::None || no == 0; }
    /// "Enemy-12"
    std::string ToString() const;
    /// Throws when the text is no key.
    static WdUnitKey From(std::string_view text);

    friend auto operator<=>(const WdUnitKey&, const WdUnitKey&) = default;
    void fields(rec::Fields& v) { v("type", type)("no", no); }
};

template <>
struct std::hash<WdUnitKey> {
    size_t operator()(const WdUnitKey& key) const { return size_t(key.no) * 1024 + size_t(key.type); }
};

/// An order to a view, which owns it once it has it.
struct WdUnitAction : Object {
    WdUnitActionType type{};
    WdSkillKey skill;  // of heroes' attacks; code 0: none
    WdSkillType skillType{};
    bool irrevocable = false;  // new orders are refused until this one is done
    WdUnitKey target;
    WdVec to;
    float range = 0;  // a walk has arrived within this distance
    int param1 = 0;
    int param2 = 0;  // EnterArea: 0 checks the conditions, 1 doesn't, 2 the gate is locked
    std::vector<WdReward> rewards;
    std::function<void()> onStart, onDone;

    explicit WdUnitAction(WdUnitActionType type = {}) : type(type) {}
};
