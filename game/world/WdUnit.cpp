/*
 * Answers questions about units without changing them: where a speech balloon stands, which state
 * belongs to an attack order, and how far away and in which direction another unit is.
 */
#include "game/world/WdUnit.hpp"

#include "game/world/WdUtil.hpp"

Vec3 WdUnit::talkBoxPos() const {
    auto view = core();
    return view ? view->balloonAnchor().value_or(Vec3{}) : Vec3{};
}

bool WdUnitUtil::IsSkill(WdUnitState state) { return WdUtil::IsSkillState(state); }

WdUnitState WdUnitUtil::GetAttackState(WdUnitActionType type) {
    // Keeps the offset within the group: Attack3 is two after Attack1 and so gives the state two
    // after Attack1. Both enums must list these values in the same unbroken order.
    auto from = [&](WdUnitState first, WdUnitActionType firstType) {
        return WdUnitState(int(first) + int(type) - int(firstType));
    };
    if (type >= WdUnitActionType::Attack1 && type <= WdUnitActionType::Attack4)
        return from(WdUnitState::Attack1, WdUnitActionType::Attack1);
    if (type >= WdUnitActionType::Skill1 && type <= WdUnitActionType::Skill4)
        return from(WdUnitState::Skill1, WdUnitActionType::Skill1);
    return WdUnitState::None;
}

float WdUnitUtil::GetDistance(const WdUnit& from, const WdUnit& to) {
    // Centres 3 apart with radii of 0.5 each leave 2.
    return to.pos().Subtract(from.pos()).Len() - from.radius() - to.radius();
}
WdVec WdUnitUtil::GetDirection(const WdUnit& from, const WdUnit& to) {
    return GetDirection(from.pos(), to.pos());
}
WdVec WdUnitUtil::GetDirection(WdVec from, WdVec to) {
    WdVec way = to.Subtract(from);
    // A way of length 0 has no direction, and normalizing it would divide by zero.
    return way.Len() > 0 ? way.Normalize() : WdVec::zero;
}
