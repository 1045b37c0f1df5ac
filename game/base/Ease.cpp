/*
 * Turns a time from 0 to 1 into a value between two ends by an easing curve, and computes points
 * on Bézier and Catmull-Rom curves. Run takes the number of the EaseType as the place in the
 * table, calls the factor found there, cuts the result as the row's limit says and then blends the
 * two ends with it. The small functions before the table are what many of its rows are built from.
 * Nothing here keeps state between calls.
 */
#include "game/base/Ease.hpp"

#include <numbers>

namespace {
constexpr float pi = std::numbers::pi_v<float>;

/// Eases in over the first half and out, its mirror image, over the second.
template <class In>
float inOut(float t, In in) {
    // The halves meet at 0.5 as long as in(1) is 1. With the square as in, t = 0.25 gives 0.25 / 2
    // = 0.125 and t = 0.75 gives 1 - 0.125 = 0.875.
    return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}
float cube(float t) { return t * t * t; }
float fourth(float t) { return t * t * t * t; }
float fifth(float t) { return t * t * t * t * t; }
float expoIn(float t) { return std::exp2(10 * (t - 1)); }
float circleIn(float t) { return 1 - std::sqrt(1 - t * t); }

float spring(float t) {
    // Past 1 the base 1 - c would be negative, and pow with a fractional exponent would give NaN.
    float c = std::clamp(t, 0.f, 1.f);
    float swing = std::pow(1 - c, 2.2f) * std::sin(c * pi * (2.5f * c * c * c + 0.2f));
    return (1 + 1.2f * (1 - c)) * (c + swing);
}
float bounceOut(float t) {
    auto arc = [&](float middle, float height) { return 7.5625f * (t - middle) * (t - middle) + height; };
    // Neighbouring arcs meet at 1: at t = 1 / 2.75 the first gives 7.5625 / 2.75² = 1 and the
    // second 0.25 + 0.75 = 1. A changed middle needs a matching height.
    if (t < 1 / 2.75f) return arc(0, 0);
    if (t < 2 / 2.75f) return arc(1.5f / 2.75f, 0.75f);
    if (t < 2.5f / 2.75f) return arc(2.25f / 2.75f, 0.9375f);
    return arc(2.625f / 2.75f, 0.984375f);
}
float backInOut(float t) {
    constexpr float s = 2.5949094f;
    const float u = 2 * t, v = u - 2;
    // Below 0 while u < s / (s + 1), about 0.72: the swing back before the start. At u = 1 both
    // branches give 0.5.
    if (u < 1) return u * u * ((s + 1) * u - s) / 2;
    return (v * v * ((s + 1) * v + s) + 2) / 2;
}
float elasticInOut(float t) {
    float u = 2 * t - 1, wave = std::sin((u - 0.1125f) * 2 * pi / 0.45f);
    // At u = 0 the wave is -1, so both branches meet at 0.5.
    return u < 0 ? -std::exp2(10 * u) * wave / 2 : 1 + std::exp2(-10 * u) * wave / 2;
}

// Where Run cuts a factor: Top at 1, Both at 0 as well. None keeps the overshoot of curves such as
// back and elastic.
enum class Limit { None, Top, Both };
/// How far from `from` to `to` the curves have come at a time, in the order of EaseType.
constexpr struct {
    float (*factor)(float t);
    Limit limit;
} curves[] = {
    // Quad: in, out, in and out
    {[](float t) { return t * t; }, Limit::Top},
    {[](float t) { return t * (2 - t); }, Limit::Both},
    {[](float t) { return inOut(t, [](float u) { return u * u; }); }, Limit::Both},
    // Cubic
    {cube, Limit::Both},
    {[](float t) { return cube(t - 1) + 1; }, Limit::Both},
    {[](float t) { return inOut(t, cube); }, Limit::Both},
    // Quart
    {fourth, Limit::Both},
    {[](float t) { return 1 - fourth(t - 1); }, Limit::Both},
    {[](float t) { return inOut(t, fourth); }, Limit::Both},
    // Quint
    {fifth, Limit::Both},
    {[](float t) { return fifth(t - 1) + 1; }, Limit::Both},
    {[](float t) { return inOut(t, fifth); }, Limit::Both},
    // Sine
    {[](float t) { return 1 - std::cos(t * pi / 2); }, Limit::Both},
    {[](float t) { return std::sin(t * pi / 2); }, Limit::Both},
    {[](float t) { return (1 - std::cos(t * pi)) / 2; }, Limit::Both},
    // Expo
    {expoIn, Limit::Top},
    {[](float t) { return 1 - std::exp2(-10 * t); }, Limit::Both},
    {[](float t) { return inOut(t, expoIn); }, Limit::Both},
    // Circ
    {circleIn, Limit::Both},
    {[](float t) { return std::sqrt(1 - (t - 1) * (t - 1)); }, Limit::Top},
    {[](float t) { return inOut(t, circleIn); }, Limit::Both},
    // Linear, spring
    {[](float t) { return t; }, Limit::Both},
    {spring, Limit::None},
    // Bounce
    {[](float t) { return 1 - bounceOut(1 - t); }, Limit::None},
    {bounceOut, Limit::None},
    {[](float t) { return inOut(t, [](float u) { return 1 - bounceOut(1 - u); }); }, Limit::None},
    // Back
    {[](float t) { return t * t * (2.70158f * t - 1.70158f); }, Limit::None},
    {[](float t) { return (t - 1) * (t - 1) * (2.70158f * (t - 1) + 1.70158f) + 1; }, Limit::None},
    {backInOut, Limit::None},
    // Elastic
    {[](float t) { return std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * -2 * pi / 0.3f); }, Limit::None},
    {[](float t) { return 1 + std::exp2(-10 * t) * std::sin((t - 0.075f) * 2 * pi / 0.3f); }, Limit::None},
    {elasticInOut, Limit::None}};
// Catches a missing or surplus row, but not two rows that changed places.
static_assert(std::size(curves) == size_t(EaseType::easeInOutElastic) + 1);
}  // namespace

float Ease::Run(EaseType type, float from, float to, float time) {
    // As size_t a negative number becomes huge, so one comparison covers both ends.
    if (size_t(type) >= std::size(curves)) return 0;
    const auto& [factor, limit] = curves[size_t(type)];
    float k = factor(time);
    // Cutting k and not the blended value works for falling ranges too: from 10 to 0, a k of 1.2
    // becomes 1 and gives 0, not -2.
    if (limit != Limit::None) k = std::min(k, 1.f);
    if (limit == Limit::Both) k = std::max(k, 0.f);
    return from + (to - from) * k;
}

Vec2 Ease::CalculateBezierPoint(std::span<const Vec2, 4> points, float t) {
    const float u = 1 - t;
    // The weights add up to 1; at t = 0.5 they are 1/8, 3/8, 3/8 and 1/8.
    return u * u * u * points[0] + 3 * u * u * t * points[1] + 3 * u * t * t * points[2] +
           t * t * t * points[3];
}

std::vector<Vec2> Ease::SimpleBezier(std::span<const Vec2, 4> points, int slice) {
    std::vector<Vec2> way;
    // Both ends are included, so 4 slices give 5 points. The slice count is the divisor and has to
    // be at least 1.
    for (int i = 0; i <= slice; ++i) way.push_back(CalculateBezierPoint(points, float(i) / float(slice)));
    return way;
}

Vec2 Ease::CatmullRom(Vec2 previous, Vec2 start, Vec2 end, Vec2 next, float elapsedTime, float duration) {
    const float p = elapsedTime / duration, p2 = p * p, p3 = p2 * p;
    // At p = 0 the weights leave just start, at p = 1 just end, so pieces join without a gap.
    return previous * (p2 - 0.5f * p3 - 0.5f * p) + start * (1.5f * p3 - 2.5f * p2 + 1) +
           end * (0.5f * p + 2 * p2 - 1.5f * p3) + next * (0.5f * p3 - 0.5f * p2);
}

std::vector<Vec2> Ease::NewCatmullRom(std::span<const Vec2> nodes, int slices, bool loop) {
    if (nodes.size() < 2) return {};
    const int count = int(nodes.size()), steps = slices + 1;
    auto node = [&](int i) {
        // Indices run from -1 to count + 1. A loop wraps them (of 4 nodes, -1 is node 3 and 5 is
        // node 1); an open way repeats its end nodes.
        return nodes[size_t(loop ? (i + count) % count : std::clamp(i, 0, count - 1))];
    };
    std::vector<Vec2> way{nodes[0]};
    // A piece adds its end but not its start, so no joint comes twice. Three nodes with one slice
    // give 1 + 2 * 2 = 5 points, or 7 with loop.
    for (int i = 0; i < (loop ? count : count - 1); ++i)
        for (int step = 1; step <= steps; ++step)
            way.push_back(
                CatmullRom(node(i - 1), node(i), node(i + 1), node(i + 2), float(step), float(steps)));
    return way;
}
