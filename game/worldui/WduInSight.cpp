/*
 * Fades HUD boxes that would cover something important. Each enabled WduInSight stands in a shared
 * list and reports its screen rectangle; each WduMakingRoom tests its own box against that list
 * every frame and moves its alpha accordingly.
 */
#include "game/worldui/WduInSight.hpp"

#include "engine/draw/Camera.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/ui/Canvas.hpp"

REGISTER(WduInSight);
REGISTER(WduMakingRoom);

void WduInSight::onEnable() { all.push_back(this); }
void WduInSight::onDisable() { std::erase(all, this); }

/// Boxes wait on canvases that are switched off.
static bool isDrawn(const UiRect& rect) {
    const Canvas* canvas = rect.get<Canvas>();
    if (canvas && !canvas->enabled()) return false;
    // One canvas switched off anywhere above is enough to hide the rect.
    const UiRect* above = rect.parentRect();
    return !above || isDrawn(*above);
}

Rect WduInSight::bounds() const {
    if (const UiRect* rect = get<UiRect>()) return isDrawn(*rect) ? rect->worldBounds() : Rect{};
    const Camera* camera = Camera::main();
    // Starts inside out, so the first picture sets both corners. If none counts, low stays above
    // high and the result is empty.
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    for (const SpriteRenderer* picture : node().allInChildren<SpriteRenderer>()) {
        const Rect place = picture->sprite ? picture->cover(0) : Rect{};
        if (!camera || place.w <= 0) continue;
        const Vec2 from = camera->worldToScreen(place.min()), to = camera->worldToScreen(place.max());
        low = {std::min(low.x, from.x), std::min(low.y, from.y)};
        high = {std::max(high.x, to.x), std::max(high.y, to.y)};
    }
    return low.x < high.x ? Rect{low.x, low.y, high.x - low.x, high.y - low.y} : Rect{};
}

void WduMakingRoom::onCreate() { group = get<CanvasGroup>(); }

bool WduMakingRoom::covers() const {
    Rect own = need(get<UiRect>()).worldBounds();
    // A box 80 high reaches 10 pixels further on each side.
    const float early = own.h / 8;  // it is gone before they meet
    own = {own.x - early, own.y - early, own.w + 2 * early, own.h + 2 * early};
    return std::ranges::any_of(WduInSight::all,
                               [&](const Ref<WduInSight>& seen) { return own.overlaps(seen->bounds()); });
}

void WduMakingRoom::onFrame() {
    constexpr float duration = 0.15f;
    // Clicks pass through as soon as something is covered, while the fade still takes 0.15 s of
    // real time.
    group->hits = !covers();
    const float step = Time::realDt / duration;
    group->alpha = std::clamp(group->alpha + (group->hits ? step : -step), 0.f, 1.f);
}
