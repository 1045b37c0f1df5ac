/*
 * Lets a light breathe in size and drift about its place, and dims it as the area gets brighter.
 * onCreate() stores the light's first size, place and intensity; the routines that onEnable()
 * starts take their targets from these, so the changes don't add up over time. Each routine writes
 * a different property, which lets them run side by side.
 */
#include "game/views/WdUnitWiggleLight.hpp"

#include <numbers>

#include "engine/core/Random.hpp"
#include "engine/draw/Light2D.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/scenery/WdAreaLightBox.hpp"

REGISTER(WdUnitWiggleLight);

void WdUnitWiggleLight::fields(rec::Fields& v) {
    v("sizeWiggle", sizeWiggle)("positionWiggle", positionWiggle);
}

void WdUnitWiggleLight::onCreate() {
    lit = getInChildren<Light2D>(true);
    baseSize = lit->size;
    basePos = lit->node().localPosition();
    baseIntensity = lit->color.a;
}

void WdUnitWiggleLight::onEnable() {
    run(watch());
    if (sizeWiggle) run(breathe());
    if (positionWiggle) run(drift());
}

WdAreaLightBox* WdUnitWiggleLight::GetLightBox() const { return WdAreaLightBox::instance; }

Routine<> WdUnitWiggleLight::watch() {
    co_await nextFrame();
    // Without a light box after the first frame the routine ends, and the intensity stays as it
    // was.
    if (!GetLightBox()) co_return;
    lastAreaLightColor = GetLightBox()->lightColor;
    RefreshIntensity(false);
    while (true) {
        co_await seconds(0.5);
        if (!GetLightBox()) co_return;
        const Color now = GetLightBox()->lightColor, change = now - lastAreaLightColor,
                    square = change * change;
        // Squares keep rises and falls from cancelling out. A single channel has to move by about
        // 0.00001 to count.
        if (square.r + square.g + square.b + square.a < 1e-10f) continue;
        lastAreaLightColor = now;
        RefreshIntensity(true);
    }
}

void WdUnitWiggleLight::RefreshIntensity(bool easing) {
    const Color& ambient = lastAreaLightColor;
    const float value = std::max({ambient.r, ambient.g, ambient.b});
    const float compensation = GetLightBox() ? GetLightBox()->exposureCompensation : 0;
    // With a brightest channel of 0.5, a base of 1 and no compensation this gives 0.6; full light
    // of 1 still leaves 0.2.
    const float to = (1 - 0.8f * value) * (baseIntensity + compensation);
    // A running ease would go on writing the alpha against the new value.
    colorRoutine.stop();
    if (easing) {
        colorRoutine = run(ease(to));
    } else {
        lit->color.a = to;
    }
}

Routine<> WdUnitWiggleLight::ease(float to) {
    // Starts at the present alpha, so a fade that was cut short goes on without a jump.
    const float from = lit->color.a;
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, 0.2f,
                                      [this, from, to](float v) { lit->color.a = lerp(from, to, v); });
}

// Between 0.27 and 0.33 seconds, drawn anew for each round.
static float breath() { return 0.3f * Random::range(0.9f, 1.1f); }

Routine<> WdUnitWiggleLight::breathe() {
    while (true) {
        const float time = breath();
        // A size of 2 swells to 2.2 and returns to 2, with the same time for each half.
        for (float to : {baseSize * 1.1f, baseSize}) {
            const float from = lit->size;
            co_await TweenExtensions::RunEase(EaseType::easeInOutQuad, time,
                                              [this, from, to](float v) { lit->size = lerp(from, to, v); });
        }
    }
}

Routine<> WdUnitWiggleLight::drift() {
    while (true) {
        const float time = breath(), r = Random::range(-0.1f, 0.1f),
                    angle = Random::range(0.f, 2 * std::numbers::pi_v<float>);
        // Measured from basePos, not from the present place, so the light stays within 0.1 of its
        // origin.
        const Vec2 to = basePos.xy() + Vec2{r, 0}.rotated(angle);
        co_await TweenExtensions::MoveTo(&lit->node(), EaseType::easeInOutQuad, time, to);
    }
}
