#pragma once
#include "engine/core/Object.hpp"

enum class WdCcType : int;
enum class WdCcEffectType : int;

/// The crowd control that a stat line may carry. Rows build one from their columns, attacks build their own.
struct RuleCc : Object {
    WdCcType type{};
    WdCcEffectType effect{};
    float fireRate = 0;  // chance that a hit applies it, 0 to 1
    float duration = 0;  // seconds
    float v1 = 0, v2 = 0, v3 = 0;
};
