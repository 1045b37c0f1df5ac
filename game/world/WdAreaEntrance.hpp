#pragma once
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdReward.hpp"

/// A request to enter an area.
struct WdAreaEntrance {
    std::optional<WdAreaKey> to;
    WdAreaEntranceMethod method{};
    std::vector<WdReward> rewards;  // for the target area
};
