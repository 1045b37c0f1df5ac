#pragma once
#include "game/world/WdTime.hpp"

/// From when the next cool-down runs after a shot now. Shots that come on time keep a steady rhythm, a late
/// one starts a new one.
inline double NextAttackTime(double lastAttack, float cool, const WdTime& time) {
    return time.timestamp - lastAttack > cool + time.deltaTime ? time.timestamp : lastAttack + cool;
}
