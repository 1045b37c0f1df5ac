#pragma once
// Roundings, tolerances and the grades of speed and range.
#include <string>
#include <vector>

#include "game/world/WdUnitAction.hpp"
#include "game/world/WdVec.hpp"

enum class WdAttackRange : int;
enum class WdAttackSpeed : int;
enum class WdWalkSpeed : int;

struct WdUtil {
    static constexpr float epsilon = 0.001f;

    static int Min(int a, int b) { return a < b ? a : b; }
    static int Max(int a, int b) { return a > b ? a : b; }
    static int Abs(int v) { return v < 0 ? -v : v; }
    static float Min(float a, float b) { return a < b ? a : b; }
    static float Max(float a, float b) { return a > b ? a : b; }
    static float Abs(float v) { return v < 0 ? -v : v; }
    static bool Approximately(float a, float b) { return Abs(a - b) < epsilon; }

    /// Halves away from zero.
    static int Round(float v) { return int(v > 0 ? v + 0.5f : v - 0.5f); }
    /// Truncates toward zero.
    static int Floor(float v) { return int(v); }
    /// Away from zero on both sides.
    static int Ceil(float v);
    /// Halves to even.
    static int RoundToEven(float v) { return int(std::nearbyint(v)); }

    static float ValueFor(WdAttackRange grade);
    static float ValueFor(WdAttackSpeed grade);
    static float ValueFor(WdWalkSpeed grade);

    /// 999, 1.23K, 12.3K, 123K.
    static std::string CountToString(int count);
    /// Attack1 to Attack4 and Skill1 to Skill4.
    static bool IsAttackState(WdUnitState state);
    static bool IsSkillState(WdUnitState state);
    /// At most `count` different offsets inside the unit circle, never its centre.
    static std::vector<WdVec> RandomCirclePositions(int count, int step);
    /// The server's Unix time.
    static int64_t CurrentTimeMillis();
};
