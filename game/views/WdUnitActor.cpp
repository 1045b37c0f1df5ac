#include "game/views/WdUnitActor.hpp"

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
void WdUnitActor::SetTint(Color color) { unitCore->SetTint(color); }

void WdUnitActor::SetBaseColor(Color color) {
    baseColor = color;
    SetColor(color);
}

void WdUnitActor::SetBaseColor(Color color, float opacity) {
    baseOpacity = opacity;
    SetBaseColor(color);
}

void WdUnitActor::SetBaseTint(Color color) {
    baseTint = color;
    unitCore->SetTint(color);
}

void WdUnitActor::SetOpacity(float opacity) {
    baseOpacity = opacity;
    SetColor(baseColor);
}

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

Routine<> WdUnitActor::PlayDamageEffect() {
    const Color white{1, 1, 1, 1};
    SetTint(white);
    co_await seconds(0.1);
    co_await TweenExtensions::RunEase(EaseType::linear, 0.1f, [this, white](float v) {
        SetTint(lerp(white, baseTint, std::clamp(v, 0.f, 1.f)));
    });
}
