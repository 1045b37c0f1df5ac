#include "game/presentation/WdCamMask.hpp"

#include "game/app/TweenExtensions.hpp"

REGISTER(WdCamMask);

void WdCamMask::fields(rec::Fields& v) { v("rd", rd); }

void WdCamMask::FillColor(Color color) {
    node().setActive(true);
    rd->color = color;
}

void WdCamMask::FadeOut(float duration) {
    fadeRoutine.stop();
    node().setActive(true);
    fadeRoutine = run(fade(0, duration, {0, 0, 0, 1}));
}

void WdCamMask::FadeIn(float duration) {
    fadeRoutine.stop();
    fadeRoutine = run(fade(0.05f, duration, {0, 0, 0, 0}));
}

Routine<> WdCamMask::fade(float delay, float duration, Color to) {
    if (delay > 0) co_await realSeconds(delay);
    const Color from = rd->color;
    co_await TweenExtensions::RunEaseUnscaled(EaseType::easeOutQuad, duration,
                                              [this, from, to](float v) { rd->color = lerp(from, to, v); });
    if (to.a <= 0) node().setActive(false);
}
