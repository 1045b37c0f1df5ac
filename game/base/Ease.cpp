#include "game/base/Ease.hpp"

#include <numbers>

namespace {
constexpr float pi = std::numbers::pi_v<float>;

float pow2(float x) { return std::exp2(x); }
/// Eases in over the first half and out, its mirror image, over the second.
template <class In>
float inOut(float t, In in) {
    return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}
float cube(float t) { return t * t * t; }
float fourth(float t) { return t * t * t * t; }
float fifth(float t) { return t * t * t * t * t; }

float springFactor(float t) {
    float c = std::clamp(t, 0.f, 1.f);
    float swing = std::pow(1 - c, 2.2f) * std::sin(c * pi * (2.5f * c * c * c + 0.2f));
    return (1 + 1.2f * (1 - c)) * (c + swing);
}
float bounceOut(float t) {
    auto arc = [&](float middle, float height) { return 7.5625f * (t - middle) * (t - middle) + height; };
    if (t < 1 / 2.75f) return arc(0, 0);
    if (t < 2 / 2.75f) return arc(1.5f / 2.75f, 0.75f);
    if (t < 2.5f / 2.75f) return arc(2.25f / 2.75f, 0.9375f);
    return arc(2.625f / 2.75f, 0.984375f);
}
float backInOut(float u) {
    constexpr float s = 2.5949094f;
    if (u < 1) return u * u * ((s + 1) * u - s) / 2;
    float v = u - 2;
    return (v * v * ((s + 1) * v + s) + 2) / 2;
}
float elasticInOut(float t) {
    float u = 2 * t - 1, wave = std::sin((u - 0.1125f) * 2 * pi / 0.45f);
    return u < 0 ? -pow2(10 * u) * wave / 2 : 1 + pow2(-10 * u) * wave / 2;
}

enum class Limit { None, Top, Both };
struct Factor {
    float k;
    Limit limit;
};

/// How far from `from` to `to` a curve has come.
Factor factor(EaseType type, float t) {
    float r = t - 1;
    switch (type) {
        case EaseType::easeInQuad:
            return {t * t, Limit::Top};
        case EaseType::easeOutQuad:
            return {t * (2 - t), Limit::Both};
        case EaseType::easeInOutQuad:
            return {inOut(t, [](float u) { return u * u; }), Limit::Both};
        case EaseType::easeInCubic:
            return {cube(t), Limit::Both};
        case EaseType::easeOutCubic:
            return {cube(r) + 1, Limit::Both};
        case EaseType::easeInOutCubic:
            return {inOut(t, cube), Limit::Both};
        case EaseType::easeInQuart:
            return {fourth(t), Limit::Both};
        case EaseType::easeOutQuart:
            return {1 - fourth(r), Limit::Both};
        case EaseType::easeInOutQuart:
            return {inOut(t, fourth), Limit::Both};
        case EaseType::easeInQuint:
            return {fifth(t), Limit::Both};
        case EaseType::easeOutQuint:
            return {fifth(r) + 1, Limit::Both};
        case EaseType::easeInOutQuint:
            return {inOut(t, fifth), Limit::Both};
        case EaseType::easeInSine:
            return {1 - std::cos(t * pi / 2), Limit::Both};
        case EaseType::easeOutSine:
            return {std::sin(t * pi / 2), Limit::Both};
        case EaseType::easeInOutSine:
            return {(1 - std::cos(t * pi)) / 2, Limit::Both};
        case EaseType::easeInExpo:
            return {pow2(10 * r), Limit::Top};
        case EaseType::easeOutExpo:
            return {1 - pow2(-10 * t), Limit::Both};
        case EaseType::easeInOutExpo:
            return {inOut(t, [](float u) { return pow2(10 * (u - 1)); }), Limit::Both};
        case EaseType::easeInCirc:
            return {1 - std::sqrt(1 - t * t), Limit::Both};
        case EaseType::easeOutCirc:
            return {std::sqrt(1 - r * r), Limit::Top};
        case EaseType::easeInOutCirc:
            return {inOut(t, [](float u) { return 1 - std::sqrt(1 - u * u); }), Limit::Both};
        case EaseType::linear:
            return {t, Limit::Both};
        case EaseType::spring:
            return {springFactor(t), Limit::None};
        case EaseType::easeInBounce:
            return {1 - bounceOut(1 - t), Limit::None};
        case EaseType::easeOutBounce:
            return {bounceOut(t), Limit::None};
        case EaseType::easeInOutBounce:
            return {t < 0.5f ? (1 - bounceOut(1 - 2 * t)) / 2 : 0.5f + bounceOut(2 * t - 1) / 2, Limit::None};
        case EaseType::easeInBack:
            return {t * t * (2.70158f * t - 1.70158f), Limit::None};
        case EaseType::easeOutBack:
            return {r * r * (2.70158f * r + 1.70158f) + 1, Limit::None};
        case EaseType::easeInOutBack:
            return {backInOut(2 * t), Limit::None};
        case EaseType::easeInElastic:
            return {pow2(10 * r) * std::sin((r - 0.075f) * -2 * pi / 0.3f), Limit::None};
        case EaseType::easeOutElastic:
            return {1 + pow2(-10 * t) * std::sin((t - 0.075f) * 2 * pi / 0.3f), Limit::None};
        case EaseType::easeInOutElastic:
            return {elasticInOut(t), Limit::None};
    }
    return {NAN, Limit::None};
}
}  // namespace

float Ease::Run(EaseType type, float from, float to, float time) {
    auto [k, limit] = factor(type, time);
    if (type < EaseType::easeInQuad || type > EaseType::easeInOutElastic) return 0;
    if (limit != Limit::None) k = std::min(k, 1.f);
    if (limit == Limit::Both) k = std::max(k, 0.f);
    return from + (to - from) * k;
}
