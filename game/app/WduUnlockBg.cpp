/*
 * Scrolls a backdrop's picture and fades the whole of it. Show, Display and Hide share
 * alphaRoutine and stop it first, so that two fades never pull at the same alpha.
 */
#include "game/app/WduUnlockBg.hpp"

#include "game/app/TweenExtensions.hpp"

REGISTER(WduUnlockBg);

void WduUnlockBg::fields(rec::Fields& v) { v("background", background)("velocity", velocity); }

void WduUnlockBg::onCreate() { canvasGroup = get<CanvasGroup>(); }

void WduUnlockBg::onFrame() {
    offset += velocity * Time::realDt;
    // Only the fraction is kept, so the offset stays small and exact: 1.25 becomes 0.25.
    offset = {std::fmod(offset.x, 1.f), std::fmod(offset.y, 1.f)};
    if (background) background->material.offset = offset;
}

void WduUnlockBg::Show() {
    alphaRoutine.stop();
    node().setActive(true);
    canvasGroup->alpha = 1;
}

void WduUnlockBg::Display(Action onDone) {
    alphaRoutine.stop();
    node().setActive(true);
    alphaRoutine = run(appear(std::move(onDone)));
}

void WduUnlockBg::Hide(Action onDone) {
    alphaRoutine.stop();
    alphaRoutine = run(disappear(std::move(onDone)));
}

Routine<> WduUnlockBg::appear(Action onDone) {
    // Clear before the short wait, as the node is already active.
    canvasGroup->alpha = 0;
    co_await realSeconds(0.1);
    co_await TweenExtensions::AlphaTo(canvasGroup, EaseType::easeOutQuad, 0.25f, 1, std::move(onDone), false);
}

Routine<> WduUnlockBg::disappear(Action onDone) {
    co_await TweenExtensions::AlphaTo(canvasGroup, EaseType::easeOutQuad, 0.25f, 0, {}, false);
    // Switched off before onDone, so the callback finds the backdrop gone and may show it again.
    node().setActive(false);
    if (onDone) onDone();
}
