/*
 * Keeps the base colour, opacity, speed and side of a moving unit's view and passes them to its
 * core. Colours go through SetColor(), which replaces their alpha with baseOpacity, so a passing
 * colour cannot undo a fade.
 */
#include "game/views/WdUnitActor.hpp"

#include "engine/draw/Light2D.hpp"
#include "game/app/TweenExtensions.hpp"

void WdUnitActor::SetForward(Vec2 to) {
    const float x = pos().x;
    if (to.x > x) SetFaceSide(WdUnitFaceSide::Right);
    if (to.x < x) SetFaceSide(WdUnitFaceSide::Left);
}

void WdUnitActor::SetFaceSide(WdUnitFaceSide side) {
    if (side == this->side) return;
    this->side = side;
    unitCore->SetSide(side);
}

void WdUnitActor::SetColor(Color color) { unitCore->SetColor(color.withAlpha(baseOpacity)); }

void WdUnitActor::SetBaseColor(Color color) {
    baseColor = color;
    SetColor(color);
}

void WdUnitActor::SetBaseColor(Color color, float opacity) {
    baseOpacity = opacity;
    SetBaseColor(color);
}

void WdUnitActor::SetOpacity(float opacity) {
    baseOpacity = opacity;
    SetColor(baseColor);
}

// The start is read once, because each step overwrites baseOpacity. From 1 to 0.5, a value v of
// 0.5 gives 0.75.
Routine<> WdUnitActor::SetOpacity(EaseType ease, float duration, float opacity) {
    const float from = baseOpacity;
    co_await TweenExtensions::RunEase(ease, duration, [this, from, opacity](float v) {
        SetOpacity(lerp(from, opacity, std::clamp(v, 0.f, 1.f)));
    });
}

void WdUnitActor::SetBaseAnimSpeed(float speed) {
    baseAnimSpeed = speed;
    unitCore->SetAnimSpeed(speed);
}

void WdUnitActor::looksAsAlways() {
    SetBaseColor({1, 1, 1, 1}, 1);
    SetBaseTint({0, 0, 0, 1});
}

// Brightness is the mean of the sky's channels times its alpha. Opaque white gives 1 and a light
// of alpha 0; black gives 0 and alpha 0.4.
Routine<> WdUnitActor::shine(Ref<Light2D> light, Color sky, float easing) {
    const float brightness = sky.a * (sky.r + sky.g + sky.b) / 3;
    const Color from = light->color, to{1, 1, 1, 0.4f * (1 - brightness)};
    co_await TweenExtensions::RunEase(EaseType::easeInOutQuad, easing, [light, from, to](float v) {
        light->color = lerp(from, to, std::clamp(v, 0.f, 1.f));
    });
}
