/*
 * Moves the pages of the unlock tree sideways and keeps marks, buttons and focus in step. The tree
 * opens and closes the pager and passes on the wheel, the pad and the news of an unlock; dragging
 * goes to the pager directly. `tabs` holds the x at which each page is in view, and `currentTab`
 * is the shared state that mark() sets. In a narrow window the pager slides from page to page, in
 * a wide one it rests in the middle. While something moves, a key asks the main UI to keep
 * rendering.
 */
#include "game/progression/WduUnlockPager.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/Bec.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

CALLABLE(WduUnlockTree, OnClickPrev);
CALLABLE(WduUnlockTree, OnClickNext);

void WduUnlockCellBase::Refresh() {
    if (CanvasGroup* look = get<CanvasGroup>()) look->alpha = 1;  // it may have been left while it appeared
    node().setLocalScale({1, 1, 1});
    // The effect plays when UpdateState reports a change, and the new look appears in the middle
    // of it.
    if (UpdateState()) jelly = run(PlayJellyEffect([this] { RefreshUI(); }, {}));
}

// Starts at 0.9, grows to 1.08 and settles at 1. The first step runs at the largest point after
// 0.25 seconds, the second at the end after 0.5.
Routine<> WduUnlockCellBase::PlayJellyEffect(Action onStep1, Action onStep2) {
    node().setLocalScale({0.9f, 0.9f, 1});
    co_await TweenExtensions::ScaleTo(&node(), EaseType::easeOutSine, 0.25f, {1.08f, 1.08f, 1});
    if (onStep1) onStep1();
    co_await TweenExtensions::ScaleTo(&node(), EaseType::easeInSine, 0.25f, {1, 1, 1});
    if (onStep2) onStep2();
}

void WduUnlockCellBase::fields(rec::Fields& v) { v("icon", icon)("background", background); }

// Pages are turned one by one when the window is higher than wide.
bool WduUnlockPager::canScroll() const {
    const Vec2 screen = App::mainUI->GetSceneOriginSize();
    return screen.x < screen.y;
}

void WduUnlockPager::onCreate() {
    eventTrigger->beginDrag.Add(this, &WduUnlockPager::OnBeginDrag);
    eventTrigger->drag.Add(this, &WduUnlockPager::OnDrag);
    eventTrigger->endDrag.Add(this, &WduUnlockPager::OnEndDrag);
    Input::onResize.Add(this, &WduUnlockPager::OnResize);
}

// A slide cut off here may never reach the callback that releases the key. The main UI may already
// be gone at the end of the program.
void WduUnlockPager::onDisable() {
    if (App::mainUI) App::mainUI->RemoveDemandRendering(renderingKey);
}

// Waits off to the side at 1100 until Display slides it in.
void WduUnlockPager::Ready() {
    get<UiRect>()->setAnchoredPosition({1100, 0});
    node().setActive(true);
    takeShape();
}

void WduUnlockPager::takeShape() {
    eventTrigger->setEnabled(canScroll());
    turner->setActive(canScroll());
}

// The window may have turned from narrow to wide or back, which changes both the controls and the
// resting place.
void WduUnlockPager::OnResize() {
    if (!node().active()) return;
    takeShape();
    slide(placeOf(currentTab), 0.25f);
}

/// A wide window shows all pages at once: the middle of them in its own middle.
float WduUnlockPager::placeOf(size_t tab) const {
    return canScroll() ? tabs[tab] : (tabs.front() + tabs.back()) / 2;
}

void WduUnlockPager::Display(bool atOnce) {
    Refresh(atOnce);
    // The first page shown is the one whose place is 0, so `tabs` must contain a 0; placeOf would
    // read past the end without it.
    const auto middle = std::find(tabs.begin(), tabs.end(), 0.f);
    mark(size_t(middle - tabs.begin()));
    slide(placeOf(currentTab), atOnce ? 0 : 0.5f);
}

// The slides share one key and the latest one releases it, so an earlier slide may be stopped
// without its callback.
void WduUnlockPager::slide(float x, float duration) {
    App::mainUI->AddDemandRendering(renderingKey);
    moveRoutine.stop();
    moveRoutine =
        run(TweenExtensions::MoveTo(get<UiRect>(), EaseType::easeOutQuad, duration, Vec2{x, 0}, false, {},
                                    [this] { App::mainUI->RemoveDemandRendering(renderingKey); }));
}

void WduUnlockPager::mark(size_t tab) {
    currentTab = tab;
    for (size_t i = 0; i < marks.size(); ++i) marks[i]->setActive(i == tab);
    prev->interactable = tab > 0;
    next->interactable = tab + 1 < tabs.size();
}

// An index past the end is ignored. That also covers turning back from the first page, where the
// unsigned index wraps to a huge number. A wide window moves the mark but not the pages.
void WduUnlockPager::SetTab(size_t index) {
    if (index >= tabs.size()) return;
    mark(index);
    if (!canScroll()) return;
    // The time grows with the way: 460 units take half a second, 230 take a quarter.
    const float way = std::abs(get<UiRect>()->anchoredPosition().x - tabs[index]);
    slide(tabs[index], way / 460 * 0.5f);
}

void WduUnlockPager::OnSelect() {
    if (Button* first = getInChildren<Button>()) first->select();
}

// Climbs from the focused item to the page it lies on, a direct child of the pager. The children
// must be in the order of `tabs`, as their index is used as the tab. The current page is skipped,
// so moving within it starts no slide.
void WduUnlockPager::OnNavigate(const UiRect& item) {
    const SceneNode* at = &item.node();
    while (at && at->parent() != &node()) at = at->parent();
    const auto& pages = node().children();
    for (size_t i = 0; at && i < pages.size(); ++i)
        if (pages[i].get() == at && i != currentTab) return SetTab(i);
}

void WduUnlockPager::OnBeginDrag(const PointerEvent& e) {
    // A slide still running would pull against the finger.
    moveRoutine.stop();
    dragAnchor = e.position.x;
    dragAnchorPos = get<UiRect>()->anchoredPosition().x;
}

void WduUnlockPager::OnDrag(const PointerEvent& e) {
    UiRect& rt = *get<UiRect>();
    // Measured from where the drag began, not from the last event, so small errors don't add up.
    // The scale turns the pointer's way into units of the canvas.
    const float x = dragAnchorPos + (e.position.x - dragAnchor) * App::mainUI->canvasScaler->GetScale();
    // Must come before the new position is set, since the step is the difference from the old one.
    dragVelocity.Filter(x - rt.anchoredPosition().x);
    rt.setAnchoredPosition({x, 0});
}

void WduUnlockPager::OnEndDrag(const PointerEvent&) {
    // Where it would come to rest
    const float x = get<UiRect>()->anchoredPosition().x + 10 * dragVelocity.value();
    // The borders lie at 240 and -240, and `tabs` must run from right to left. With 460, 0 and
    // -460 an x of 300 stays on the first page, 100 gives the second and -300 the third. A quick
    // swipe gets further: at 100 with a speed of -40 it counts as -300.
    size_t tab = 0;
    while (tab + 1 < tabs.size() && x < (tabs[tab + 1] < 0 ? -240.f : 240.f)) ++tab;
    SetTab(tab);
    // The next drag must not start with the speed of this one.
    dragVelocity.Clear();
}

void WduUnlockPager::fields(rec::Fields& v) {
    v("eventTrigger", eventTrigger)("tabs", tabs)("turner", turner);
    v("marks", marks)("prev", prev)("next", next);
}

static const std::string opening = "unlock";

Ref<World> WduUnlockTree::world() const { return worldService->world; }

// Listens for unlocks while it is open; OnHide removes the listener again.
void WduUnlockTree::OnDisplay(const PopupParam& param) {
    CurtainPopup::OnDisplay(param);
    pager().Ready();
    App::mainUI->AddDemandRendering(opening);
    world()->eventBus->onUnlock.Add(this, &WduUnlockTree::OnUnlock);
}

void WduUnlockTree::OnOpened() {
    App::mainUI->RemoveDemandRendering(opening);
    pager().Display(atOnce);
    // The focus waits until the slide is over. By then another popup may lie on top, and its focus
    // must not be taken away.
    runAfter(
        atOnce ? 0.1 : 0.5,
        [this] {
            if (App::mainUI->IsTopPopup(this)) pager().OnSelect();
        },
        false);
    // The pages slide in the first time and are simply there from then on.
    atOnce = true;  // the next time
}

void WduUnlockTree::OnTop() {
    RestoreButtons();
    pager().OnSelect();
}

void WduUnlockTree::OnNavigate(Ref<UiRect> item) {
    if (item) pager().OnNavigate(*item);
}

void WduUnlockTree::OnHide() {
    CurtainPopup::OnHide();
    // Needed when the tree is closed before OnOpened could release the key.
    App::mainUI->RemoveDemandRendering(opening);
    pager().node().setActive(false);
    world()->eventBus->onUnlock.Remove(this, &WduUnlockTree::OnUnlock);
}

void WduUnlockTree::OnUnlock(int) { pager().Refresh(true); }

// A step of -1 wraps when made unsigned, and the sum wraps back: from page 2 it gives 1.
void WduUnlockTree::turn(int pages) { pager().SetTab(pager().currentTab + size_t(pages)); }

void WduUnlockTree::onFrame() {
    CurtainPopup::onFrame();
    if (onTop && Input::wentDown(PadButton::Menu)) Hide();
    // Turning the wheel up goes to the previous page, and one event turns one page however far the
    // wheel moved.
    if (const float steps = Input::wheel().y; steps != 0 && onTop && Bec::instance.Can())
        turn(steps > 0 ? -1 : 1);
}
