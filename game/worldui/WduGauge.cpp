/*
 * Sets a slider and lays an overlay over the part that changed. SetValue compares with lastValue,
 * mark places the overlay, and shrink narrows it to nothing after a short delay.
 */
#include "game/worldui/WduGauge.hpp"

#include "game/app/TweenExtensions.hpp"

REGISTER(WduGauge);

void WduGauge::onCreate() {
    rt = get<UiRect>();
    slider = get<Slider>();
    parent = rt->parentRect();
}

// A pooled gauge may come back under another parent, so the one from onCreate can be stale.
void WduGauge::OnGettingOutPool() { parent = rt->parentRect(); }

void WduGauge::SetValue(float value, bool easing) {
    slider->value = value;
    if (!easing) {
        lastValue = value;
        gaugeRoutine.stop();
        overlay->node().setActive(false);
        return;
    }
    // At a width of 200, a fall from 0.8 to 0.5 gives 60: the mark starts at x 100 and is 60 wide.
    const float width = rt->size().x, change = (lastValue - value) * width;
    lastValue = value;
    // Less than a pixel shows no mark, and a running one goes on.
    if (std::abs(change) < 1) return;
    if (change > 0) {
        mark({0, 0.5f}, width * value, change, {});
    } else {
        const Color c = foreground->color;
        mark({1, 0.5f}, 0, -change, {c.r + 0.8f, c.g + 0.8f, c.b + 0.8f, 1});
    }
    // Two routines would pull at the same size.
    gaugeRoutine.stop();
    gaugeRoutine = run(shrink());
}

void WduGauge::mark(Vec2 side, float x, float width, Color color) {
    UiRect& area = *overlay->get<UiRect>();
    area.setAnchors(side, side);
    area.setPivot(side);
    area.setAnchoredPosition({x, 0});
    area.setSize({width, area.size().y});
    overlay->color = color;
    overlay->node().setActive(true);
}

Routine<> WduGauge::shrink() {
    co_await seconds(overlayDelay);
    Ref<UiRect> area = overlay->get<UiRect>();
    co_await TweenExtensions::ScaleTo(area, EaseType::easeOutQuad, overlayDuration, Vec2{0, area->size().y});
}

void WduGauge::fields(rec::Fields& v) {
    v("foreground", foreground)("overlay", overlay)("overlayDelay", overlayDelay)("overlayDuration",
                                                                                  overlayDuration);
}
