/*
 * Moves scroll content by code, either as a share of the scrollable length or by whole pages. The
 * base class works along one direction vector, so that the same arithmetic serves both axes. The
 * page view drives a horizontal scroll and reports through its topics: a move fires its start,
 * then pages in passing, then the arrival. A new move or a new drag stops the one before it.
 */
#include "game/worldui/WduScrolls.hpp"

#include "game/app/UIPresenterBase.hpp"
#include "game/world/WdUtil.hpp"

REGISTER(WduManualScroll);
REGISTER(WduManualScrollH);
REGISTER(WduBodyScroll);

void WduManualScrollBase::onCreate() {
    if (!scrollRect) scrollRect = get<ScrollView>();
}

void WduManualScrollBase::AutoScrollTo(float to, float seconds) {
    // With a content of 2000 and a view of 800, the place 1000 ends at 1000 - 400 = 600, and 100
    // would give -300 and is held at 0.
    const float end = std::clamp(to - along(viewPort().size()) / 2, 0.f, length());
    run(TweenExtensions::MoveTo(Ref<UiRect>(&content()), EaseType::easeOutQuad, seconds, forward * end,
                                false));
}

void WduManualScrollBase::startAutoMove(WduAutoMoveState state, float speed) {
    // The same direction again changes nothing, even with another speed; stop first to change the
    // speed.
    if (moveState == state) return;
    StopAutoMove();
    moveState = state;
    moveRoutine = App::mainUI->Run(autoMove(state == WduAutoMoveState::On ? speed : -speed));
}

Routine<> WduManualScrollBase::autoMove(float speed) {
    // This runs on App::mainUI, not on the component, so it has to ask each frame whether the
    // scroll still exists. At either end it keeps running, held by the clamp.
    for (const Ref<WduManualScrollBase> self = this; self; co_await nextFrame())
        place(std::clamp(way() + Time::dt * speed, 0.f, length()));
}

void WduManualScrollBase::StopAutoMove() {
    moveState = WduAutoMoveState::None;
    moveRoutine.stop();
}

void WduManualScrollBase::fields(rec::Fields& v) { v("scrollRect", scrollRect); }

// --- Pages

void WduBodyScroll::onCreate() {
    if (!scrollRect) scrollRect = get<ScrollView>();
    if (!scrollH) scrollH = get<WduManualScrollH>();
}

void WduBodyScroll::onStart() {
    if (App::ready) screenWidth = App::mainUI->GetSceneSize().x;
}

void WduBodyScroll::EnableScroll(bool enabled) {
    setEnabled(enabled);
    scrollH->setEnabled(enabled);
    scrollRect->setEnabled(enabled);
}

void WduBodyScroll::ScrollTo(int tabIndex, float seconds) {
    const float width = scrollH->GetScrollWidth();
    const float rate = width < 0.01f ? 0 : std::abs(screenWidth * float(tabIndex)) / width;
    onStartMoveTo.Fire(tabIndex);
    if (seconds > 0) return move(tabIndex, rate, seconds);
    moveRoutine.stop();
    scrollH->SetScroll(rate);
    onEndDragPage.Fire(tabIndex);
}

void WduBodyScroll::move(int index, float toRate, float seconds) {
    const float fromRate = scrollH->GetScrollWidth() < 0.01f ? 0 : scrollH->GetScrollRate();
    const Ref<WduBodyScroll> self = this;
    auto step = [self, fromRate, toRate](float v) {
        if (!self) return;
        self->scrollH->SetScroll(lerp(fromRate, toRate, std::clamp(v, 0.f, 1.f)));
        self->reportDrag();
    };
    auto arrive = [self, index] {
        if (!self) return;
        self->onEndDragPage.Fire(index);
        self->scrollRect->elasticity = 0.1f;
        self->scrollRect->inertia = true;
    };
    moveRoutine.stop();
    moveRoutine = App::mainUI->Run(TweenExtensions::RunEase(EaseType::easeOutQuad, seconds, step, arrive));
}

// At x = -1000 and a width of 720 the quotient is -1.39, floored to -2: page 2 is the right one of
// the two in view.
void WduBodyScroll::reportDrag() { onDragPage.Fire(int(std::abs(std::floor(x() / screenWidth)))); }

int WduBodyScroll::nearest(float x) const { return std::abs(WdUtil::RoundToEven(x / screenWidth)); }

void WduBodyScroll::onBeginDrag(const PointerEvent&) {
    if (!listens()) return;
    moveRoutine.stop();
    velocity = {};
    dragStartingIndex = nearest(x());
    onBeginDragPage.Fire(dragStartingIndex);
}

void WduBodyScroll::onDrag(const PointerEvent& e) {
    if (!listens()) return;
    if (Time::dt > 0) velocity = e.delta * (App::mainUI->canvasScaler->GetScale() / Time::dt);
    reportDrag();
}

void WduBodyScroll::onEndDrag(const PointerEvent&) {
    if (!listens()) return;
    const float width = scrollH->GetScrollWidth();
    // Begun on page 1, at x = -900 with a velocity of -600, this gives -1500 / 720, so page 2 is
    // wanted.
    const int wanted = nearest(std::clamp(x() + velocity.x, -width, 0.f));  // a second later
    int index = dragStartingIndex;
    // Needs no lower limit, because wanted is never below 0.
    if (wanted < index) --index;
    if (wanted > dragStartingIndex) index = std::min(index + 1, tabSize - 1);

    const float to = std::clamp(float(index) * screenWidth, 0.f, width);
    const float flick = std::min(std::abs(velocity.x), screenWidth) / screenWidth;
    onStartMoveTo.Fire(index);
    // In that example 540 units remain and flick is 0.83, so the move takes 0.75 * 0.7 * 0.58,
    // about 0.3 seconds.
    move(index, width < 0.01f ? 0 : to / width, std::abs(x() + to) / screenWidth * 0.7f * (1 - 0.5f * flick));
    scrollRect->stopMovement();
    scrollRect->elasticity = 0.1f;
    // The view's own coasting would work against move(); arrive() turns it on again.
    scrollRect->inertia = false;
}

void WduBodyScroll::fields(rec::Fields& v) {
    v("scrollH", scrollH)("scrollRect", scrollRect)("tabSize", tabSize);
}
