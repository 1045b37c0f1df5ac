/*
 * Lays out the pages in a row and, on upright screens where they don't fit, slides the whole strip
 * to bring a page into view. Ready puts it off to the right and must come before Display, which
 * slides it in. The end of a drag and a change of focus both go through SetTab to slide, which
 * stops the running routine before it starts another, so that two never move the strip at once.
 */
#include "engine/input/Input.hpp"
#include "game/app/TitleUIPresenter.hpp"

REGISTER(TitleModePageBox);

void TitleModePageBox::fields(rec::Fields& v) {
    v("uiTarget", uiTarget)("eventTrigger", eventTrigger)("pageA", pageA)("pageB", pageB)("pageC", pageC);
    v("startingA", startingA)("distanceA", distanceA)("startingB", startingB)("distanceB", distanceB);
}

void TitleModePageBox::onCreate() {
    if (!App::ready) return;
    rt = get<UiRect>();
    for (const Ref<UiRect>& page : {pageA, pageB, pageC})
        if (page) pages.push_back(page);
    takeShape();
    Input::onResize.Add(this, &TitleModePageBox::OnResize);
    if (!eventTrigger) return;
    eventTrigger->beginDrag.Add(this, &TitleModePageBox::OnBeginDrag);
    eventTrigger->drag.Add(this, &TitleModePageBox::OnDrag);
    eventTrigger->endDrag.Add(this, &TitleModePageBox::OnEndDrag);
}

/// Puts the pages side by side: in the middle of a wide window, from the left in an upright one.
void TitleModePageBox::takeShape() {
    const Vec2 screen = App::mainUI->GetSceneOriginSize();
    const bool upright = screen.x < screen.y;
    const float distance = upright ? distanceA : distanceB;
    // In a wide window three pages 510 apart start at -510, so they lie at -510, 0 and 510.
    float x = upright ? startingA : -distanceB * float(pages.size() - 1) / 2, right = 0;
    for (const Ref<UiRect>& page : pages) {
        page->setAnchoredPosition({x, 0});
        right = x + page->size().x / 2;
        x += distance;
    }
    // Nothing to slide where all pages are in view.
    needScroll = upright && right > screen.x / 2;
    if (eventTrigger) eventTrigger->setEnabled(needScroll);
}

void TitleModePageBox::OnResize() {
    takeShape();
    if (node().active() && !moveRoutine.running()) rt->setAnchoredPosition({});
}

void TitleModePageBox::onDisable() { moveRoutine = nullptr; }

void TitleModePageBox::Ready() {
    rt->setAnchoredPosition({1100, 0});
    node().setActive(true);
}

void TitleModePageBox::Display() {
    slide(0, 0.5f, [this] {
        // Listening starts only after the entrance, so a selection made before can't cut it short.
        if (uiTarget) uiTarget->onUpdateTarget.Add(this, &TitleModePageBox::OnEventTarget);
    });
}

void TitleModePageBox::slide(float x, float duration, TweenExtensions::OnDone onDone) {
    moveRoutine.stop();
    moveRoutine = run(TweenExtensions::MoveTo(rt, EaseType::easeOutQuad, duration, Vec2{x, 0}, false, {},
                                              std::move(onDone)));
}

/// Where the strip lies while the whole page is in view.
float TitleModePageBox::placeOf(const UiRect& page) const {
    constexpr float margin = 24;
    const float right = page.anchoredPosition().x + page.size().x / 2;
    // On a screen 720 wide, a page 440 wide at 450 ends at 670, so the strip lies at 360 - 24 -
    // 670 = -334. A page that fits already gives 0, never a shift to the right.
    return std::min(0.f, App::mainUI->GetSceneOriginSize().x / 2 - margin - right);
}

void TitleModePageBox::SetTab(int index) {
    if (!needScroll) return;
    const float target = placeOf(*pages.at(size_t(index)));
    // The same mean speed for any distance: 460 units take half a second, 334 take 0.36.
    slide(target, std::abs(rt->anchoredPosition().x - target) / 460 * 0.5f);
}

void TitleModePageBox::OnBeginDrag(const PointerEvent& e) {
    moveRoutine.stop();
    dragAnchor = e.position;
    dragAnchorPos = rt->anchoredPosition();
}

void TitleModePageBox::OnDrag(const PointerEvent& e) {
    const float scale = App::mainUI->canvasScaler->GetScale();
    const float x = dragAnchorPos.x + (e.position.x - dragAnchor.x) * scale;
    // Before the strip moves, as the difference would be 0 afterwards.
    dragVelocity.Filter(x - rt->anchoredPosition().x);
    rt->setAnchoredPosition({x, 0});
}

void TitleModePageBox::OnEndDrag(const PointerEvent&) {
    // Ten more steps at the filtered speed decide the page: at -200 with -15 a step this is -350,
    // nearest to a page whose place is -334.
    const float projected = rt->anchoredPosition().x + dragVelocity.value() * 10;
    dragVelocity.Clear();
    const auto nearest = std::ranges::min_element(
        pages, {}, [&](const Ref<UiRect>& page) { return std::abs(placeOf(*page) - projected); });
    SetTab(int(nearest - pages.begin()));
}

void TitleModePageBox::OnEventTarget(Ref<UiRect> rt) {
    // Climbs from the target to the page around it; with no target or no such page the strip
    // stays.
    for (SceneNode* node = rt ? &rt->node() : nullptr; node; node = node->parent())
        for (size_t i = 0; i < pages.size(); ++i)
            if (node == &pages[i]->node()) return SetTab(int(i));
}
