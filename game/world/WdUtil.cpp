/*
 * Rounds floats, grades ranges and speeds, shortens counts, classifies unit states and scatters
 * points in a circle. Nothing here keeps state between calls; the time comes from the TimeService
 * bean.
 */
#include "game/world/WdUtil.hpp"

#include "game/base/BeanContainer.hpp"
#include "game/base/Shuffle.hpp"
#include "game/base/TimeService.hpp"
#include "game/base/Utilities.hpp"
#include "game/world/RuleUnitTypes.hpp"

int WdUtil::Ceil(float v) {
    // The cast drops the fraction: 2.1 becomes 2 and then 3, -2.1 becomes -2 and then -3.
    int whole = int(v);
    if (float(whole) == v) return whole;
    return v > 0 ? whole + 1 : whole - 1;
}

// The enum's number is the index; one outside the table gives 0 instead of reading past its end.
template <size_t N>
static float grade(const float (&values)[N], int grade) {
    return grade >= 0 && size_t(grade) < N ? values[grade] : 0;
}
float WdUtil::ValueFor(WdAttackRange range) { return grade({0, 1, 2, 3, 4, 5, 6}, int(range)); }
float WdUtil::ValueFor(WdAttackSpeed speed) {
    return grade({0, 3, 2, 1.5f, 1, 0.7f, 0.4f, 0.4f}, int(speed));
}
float WdUtil::ValueFor(WdWalkSpeed speed) { return grade({0, 1.4f, 2.2f, 3, 3.8f, 4.6f, 5.4f}, int(speed)); }

std::string WdUtil::CountToString(int count) {
    // Negative counts leave here too, in full.
    if (count < 1000) return std::to_string(count);
    float thousands = float(count) / 1000;
    return StringUtil::Fixed(thousands, thousands < 10 ? 2 : thousands < 100 ? 1 : 0) + "K";
}

bool WdUtil::IsAttackState(WdUnitState state) {
    // Relies on the order of the enum: a state inserted between Attack1 and Skill4 would count as
    // an attack.
    return state >= WdUnitState::Attack1 && state <= WdUnitState::Skill4;
}
bool WdUtil::IsSkillState(WdUnitState state) {
    return state >= WdUnitState::Skill1 && state <= WdUnitState::Skill4;
}

std::vector<WdVec> WdUtil::RandomCirclePositions(int count, int step) {
    std::vector<WdVec> points;
    for (int x = -step; x <= step; ++x)
        for (int y = -step; y <= step; ++y) {
            // Scales the grid to -1 to 1. Step 1 leaves four points, as the corner (1, 1) has the
            // squared length 2.
            WdVec point{float(x) / float(step), float(y) / float(step)};
            if ((x != 0 || y != 0) && point.Len2() <= 1) points.push_back(point);
        }
    Shuffle(points);
    // A negative count gives an empty list.
    if (count < int(points.size())) points.resize(size_t(std::max(count, 0)));
    return points;
}

int64_t WdUtil::CurrentTimeMillis() {
    return BeanContainer::GetBean<TimeService>()->GetServerUnixTimeMilli();
}
