/*
 * Lays rows out one after another and scrolls them. startOver resets the cursor, each place call
 * puts a row there and moves it on, and fit keeps the content as long as its rows. ToStart and
 * Reveal move the view.
 */
#include "game/worldui/WduList.hpp"

#include "game/app/SceneNodeExtensions.hpp"
#include "game/base/Ease.hpp"

void WduList::onCreate() {
    if (!scrollRect) scrollRect = get<ScrollView>();
    if (!content) content = scrollRect ? scrollRect->content : Ref<UiRect>(get<UiRect>());
}

void WduList::ToStart() {
    // A glide still running would pull the list away again.
    scrollRoutine.stop();
    scrollRect->stopMovement();
    scrollRect->setNormalizedPosition({0, 1});
}

void WduList::Reveal(const UiRect& row) {
    if (!scrollRect) return;
    scrollRoutine.stop();
    scrollRoutine = run(scrollTo(SceneNodeExtensions::GetSafeNormalizedPosition(*scrollRect, row)));
}

Routine<> WduList::scrollTo(Vec2 place) {
    const Vec2 from = scrollRect->normalizedPosition();
    Vec2 left = content->anchoredPosition();
    scrollRect->stopMovement();
    for (EaseRunner runner(EaseType::easeInOutQuad, 0.15f); runner.IsPlaying(); co_await nextFrame()) {
        // A gap of over half a pixel from where the last step left the content means somebody else
        // moved it, so the glide gives up.
        if (scrollRect->dragging() || (content->anchoredPosition() - left).length() > 0.5f) co_return;
        scrollRect->setNormalizedPosition(lerp(from, place, std::clamp(runner.Run(false), 0.f, 1.f)));
        left = content->anchoredPosition();
    }
}

void WduList::startOver() {
    next = end = margin;
    inLine = 0;
    fit();
}

void WduList::place(UiRect& row) {
    // With 2 columns, margin 10, gap 5 and rows of 100 by 40, the third row wraps to x 10, y 55.
    if (inLine == cols && !sideways()) {
        next = {margin.x, end.y + gap.y};
        inLine = 0;
    }
    row.setAnchoredPosition({next.x, -next.y});
    end = next + row.size();
    next.x = end.x + gap.x;
    ++inLine;
    fit();
}

/// Only what scrolls needs to know how long it is.
void WduList::fit() {
    if (!scrollRect) return;
    const Vec2 size = content->size();
    content->setSize(sideways() ? Vec2{extent().x, size.y} : Vec2{size.x, extent().y});
}

void WduList::fields(rec::Fields& v) {
    v("scrollRect", scrollRect)("content", content)("cols", cols)("gap", gap)("margin", margin);
}
