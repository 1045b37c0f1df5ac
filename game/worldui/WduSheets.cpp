/*
 * Sheets that slide up from below and can be pulled down again by their own list. The list, the
 * board and the sheet work together: a drag begins in the list, moves the board once the list is
 * at its top, and on release either closes the sheet or lets the board spring back. Sheets with
 * several pages put a WduBodyScroll beneath, whose topics decide which tabs are drawn and which
 * button is lit. Lists need Display() with board and sheet before the first drag.
 */
#include "game/worldui/WduSheets.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/UIPresenterBase.hpp"

REGISTER(WduBottomUpPopupScrollBoard);
REGISTER(WduBottomUpPopupScroll);
REGISTER(WduSingleBottomUpPopupBase);
REGISTER(WduBottomUpTab);
REGISTER(WduBottomUpTabButton);
REGISTER(WduBottomUpPopupBase);
CALLABLE(WduBottomUpPopupScrollTarget, HidePanel);
CALLABLE(WduBottomUpPopupBase, ShowTab);

// --- The board

void WduBottomUpPopupScrollBoard::onCreate() {
    if (!anchor) anchor = get<UiRect>();
}

void WduBottomUpPopupScrollBoard::setAnchoredPosition(Vec2 position) {
    // A move still running would overwrite the position in its next step; a finger that takes hold
    // of the board thus wins over the animation.
    moveRoutine.stop();
    anchor->setAnchoredPosition(position);
}

void WduBottomUpPopupScrollBoard::MoveTo(EaseType ease, Vec2 to, float seconds,
                                         TweenExtensions::OnEase onEase, TweenExtensions::OnDone onDone) {
    moveRoutine.stop();
    moveRoutine = App::mainUI->Run(
        TweenExtensions::MoveTo(anchor, ease, seconds, to, true, std::move(onEase), std::move(onDone)));
}

void WduBottomUpPopupScrollBoard::fields(rec::Fields& v) { v("anchor", anchor); }

// --- The sheet

namespace {
/// The board comes from below the screen, the sheet itself from a little below its place.
class SheetEaser : public PopupPanelEaser {
  public:
    explicit SheetEaser(WduBottomUpPopupScrollTarget& sheet) : sheet(&sheet) {}
    void Show() override {
        // Must come before moveTo(), which reads the present position as its start. Halfway the
        // sheet then stands at -165.
        sheet->rt()->setAnchoredPosition(low);
        sheet->anchor->setAnchoredPosition(hidden());
        sheet->anchor->MoveTo(EaseType::easeInQuad, {}, 0.3f, moveTo({}));
    }
    void Hide(Action onDone) override {
        sheet->anchor->MoveTo(EaseType::easeOutQuad, hidden(), 0.3f, moveTo(low), std::move(onDone));
    }
    bool IsWorking() const override { return false; }

  private:
    static constexpr Vec2 low{0, -330};
    // The board lies one full height below its place: with a height of 1280 it starts at y =
    // -1280.
    Vec2 hidden() const { return {0, -sheet->anchor->sizeDelta().y}; }
    TweenExtensions::OnEase moveTo(Vec2 to) const {
        // Start and target are fixed when the function is made. It holds its own Ref and tests it,
        // since the move runs on App::mainUI and may outlast the sheet.
        return [rt = Ref<UiRect>(sheet->rt()), from = sheet->rt()->anchoredPosition(), to](float v) {
            if (rt) rt->setAnchoredPosition(lerp(from, to, std::clamp(v, 0.f, 1.f)));
        };
    }
    Ref<WduBottomUpPopupScrollTarget> sheet;
};
}  // namespace

void WduBottomUpPopupScrollTarget::onCreate() {
    anchor = getInChildren<WduBottomUpPopupScrollBoard>();
    WduPopup::onCreate();
}

Ref<PopupPanelEaser> WduBottomUpPopupScrollTarget::GetPopupEaser() { return make<SheetEaser>(*this); }

void WduBottomUpPopupScrollTarget::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    anchor->setSizeDelta({0, App::mainUI->GetSceneSize().y});
}

void WduSingleBottomUpPopupBase::onCreate() {
    scroll = getInChildren<WduBottomUpPopupScroll>();
    WduBottomUpPopupScrollTarget::onCreate();
}

void WduSingleBottomUpPopupBase::OnDisplay(const PopupParam& param) {
    WduBottomUpPopupScrollTarget::OnDisplay(param);
    if (scroll) scroll->Display(anchor, this);
}

// --- Its lists

void WduBottomUpPopupScroll::onCreate() { scrollV = getInChildren<WduManualScroll>(); }

void WduBottomUpPopupScroll::Display(Ref<WduBottomUpPopupScrollBoard> anchor,
                                     Ref<WduBottomUpPopupScrollTarget> target) {
    this->anchor = anchor;
    this->target = target;
}

// The limits for dragging below are in these canvas units, not in pixels of the screen.
static Vec2 inUnits(const PointerEvent& e) { return e.position * App::mainUI->canvasScaler->GetScale(); }

// The board is placed by the whole distance from these starting points, not step by step, so no
// error adds up during a drag.
void WduBottomUpPopupScroll::ReadyDrag(Vec2 position) {
    startingPos = lastPos = position;
    startingTargetAnchorPos = anchor->anchoredPosition();
    outVelocity = {};
}

void WduBottomUpPopupScroll::onBeginDrag(const PointerEvent& e) {
    isDraggingAnchor = OutDraggingState::None;
    // The list counts as at its top within the first 2%: with 2000 units to scroll, that is less
    // than 40.
    if (scrollV->GetScrollRate() < 0.02f) {
        ReadyDrag(inUnits(e));
        isDraggingAnchor = OutDraggingState::Ready;
    }
    ScrollRectEx::onBeginDrag(e);
    // Asked only after the base class has seen the start of the drag. A drag that goes to the
    // parent, such as a swipe between pages, must not move the board.
    if (routeToParent) isDraggingAnchor = OutDraggingState::None;
}

void WduBottomUpPopupScroll::onDrag(const PointerEvent& e) {
    const Vec2 position = inUnits(e);
    if (!routeToParent) {
        if (isDraggingAnchor == OutDraggingState::On) return pull(position);
        // Up to 5 units the list still takes the drag. Beyond that the board does, in either
        // direction; if the finger went up, the next pull() hands it back.
        if (isDraggingAnchor == OutDraggingState::Ready && std::abs(position.y - startingPos.y) > 5) {
            isDraggingAnchor = OutDraggingState::On;
            return;
        }
        // A negative rate means that the list was dragged past its top. It is put back to 0, and
        // the board starts from where the finger is now, so nothing jumps.
        if (isDraggingAnchor == OutDraggingState::None && scrollV->GetScrollRate() < 0) {
            scrollV->SetScroll(0);
            // For 0.1 seconds after pull() has handed the drag back the board can't take it again,
            // or the two could alternate from event to event.
            if (Time::real - lastModeChangingTime > 0.1) {
                ReadyDrag(position);
                isDraggingAnchor = OutDraggingState::On;
                return;
            }
        }
    }
    ScrollRectEx::onDrag(e);
}

void WduBottomUpPopupScroll::pull(Vec2 position) {
    // Negative when the finger is below its start, as y grows upwards: from 600 to 450 gives -150,
    // and the board goes down by 150.
    const float down = position.y - startingPos.y;
    if (down > 0) {  // back above where it began: the list scrolls again
        anchor->setAnchoredPosition(startingTargetAnchorPos);
        isDraggingAnchor = OutDraggingState::None;
        lastModeChangingTime = Time::real;
        return;
    }
    if (Time::dt > 0) outVelocity = (position - lastPos) * (1 / Time::dt);
    anchor->setAnchoredPosition(startingTargetAnchorPos + Vec2{0, down});
    lastPos = position;
}

void WduBottomUpPopupScroll::onEndDrag(const PointerEvent& e) {
    // Read and cleared in one step, so the next drag starts fresh on both ways out.
    const bool pulled = std::exchange(isDraggingAnchor, OutDraggingState::None) == OutDraggingState::On;
    ScrollRectEx::onEndDrag(e);
    if (!pulled) return;
    stopMovement();
    // The speed counts for at most 300 downwards, so even a fast flick closes the sheet only from
    // below -100. At -150 with a speed of -900 the sum is -450 and it closes; with -200 it is -350
    // and the board returns.
    if (std::max(outVelocity.y, -300.f) + anchor->anchoredPosition().y < -400) {
        target->HidePanel();
    } else {
        anchor->MoveTo(EaseType::easeInQuad, {}, 0.1f);
    }
}

// --- Pages

void WduBottomUpTab::onCreate() {
    if (!canvas) canvas = get<Canvas>();
    if (!scroll) scroll = getInChildren<WduBottomUpPopupScroll>();
}

void WduBottomUpTab::Show(bool show) {
    // OnDrag() calls this at each step of a swipe; OnShow() and OnHide() must run only when
    // something changes.
    if (isShown == show) return;
    isShown = show;
    canvas->setEnabled(show);
    show ? OnShow() : OnHide();
}

void WduBottomUpTab::fields(rec::Fields& v) { v("canvas", canvas)("index", index)("scroll", scroll); }

void WduBottomUpTabButton::onCreate() {
    if (!canvas) canvas = get<CanvasGroup>();
}

void WduBottomUpTabButton::Show(bool show, bool ease) {
    isShown = show;
    // Starts from the present look, so a button interrupted halfway doesn't jump. The Refs are
    // copied and tested because the button may be gone before the ease ends.
    auto change = [canvas = canvas, icon = icon, from = canvas->alpha, scale = icon->node().localScale(),
                   show](float v) {
        if (!canvas || !icon) return;
        v = std::clamp(v, 0.f, 1.f);
        canvas->alpha = lerp(from, show ? 1.f : 0.5f, v);
        icon->node().setLocalScale(lerp(scale, show ? Vec3{1.28f, 1.28f, 1} : Vec3{1, 1, 1}, v));
    };
    easing.stop();
    if (ease) {
        App::mainUI->RunOnce(easing, TweenExtensions::RunEase(EaseType::easeOutQuad, 0.25f, change));
    } else {
        change(1);
    }
}

void WduBottomUpTabButton::fields(rec::Fields& v) { v("canvas", canvas)("icon", icon); }

void WduBottomUpPopupBase::onCreate() {
    bodyScroll = getInChildren<WduBodyScroll>();
    // With a single tab the body scroll ignores drags altogether.
    bodyScroll->SetTabSize(int(tabs.size()));
    bodyScroll->onStartMoveTo.Add(this, &WduBottomUpPopupBase::OnStartMoveTo);
    bodyScroll->onDragPage.Add(this, &WduBottomUpPopupBase::OnDrag);
    bodyScroll->onEndDragPage.Add(this, &WduBottomUpPopupBase::OnEndDrag);
    for (const Ref<WduBottomUpTab>& tab : tabs) tab->popup = this;
    WduBottomUpPopupScrollTarget::onCreate();
}

void WduBottomUpPopupBase::OnDisplay(const PopupParam& param) {
    WduBottomUpPopupScrollTarget::OnDisplay(param);
    // The parameter may carry the page to open as an int; anything else, or nothing, opens page 0.
    const int* page = std::any_cast<int>(&param);
    ChangeTab(page ? *page : 0);
}

void WduBottomUpPopupBase::ChangeTab(int tabIdx) {
    for (const Ref<WduBottomUpTab>& tab : tabs) {
        if (tab->scroll) tab->scroll->Display(anchor, this);
        tab->Display();
    }
    // Without easing, and before ScrollTo(): with 0 seconds that fires the arrival within the
    // call, and OnEndDrag() then eases from a look that is already final.
    showButtons(tabIdx, false);
    bodyScroll->ScrollTo(tabIdx, 0);
}

void WduBottomUpPopupBase::showButtons(int tabIdx, bool ease) {
    for (int i = 0; i < int(tabButtons.size()); ++i) tabButtons[size_t(i)]->Show(i == tabIdx, ease);
}

/// Only the pages in view are drawn.
void WduBottomUpPopupBase::OnDrag(int tabIdx) {
    // tabIdx is the right one of two neighbours: 2 shows pages 1 and 2. This goes by tab->index,
    // OnEndDrag() by the place in tabs, so the two must agree.
    for (const Ref<WduBottomUpTab>& tab : tabs) tab->Show(tab->index == tabIdx - 1 || tab->index == tabIdx);
}

void WduBottomUpPopupBase::OnEndDrag(int tabIdx) {
    lastTabIndex = tabIdx;
    for (int i = 0; i < int(tabs.size()); ++i) tabs[size_t(i)]->Show(i == tabIdx);
    showButtons(tabIdx, true);
    // Comes last, when lastTabIndex and the shown tab are already the new ones.
    RefreshUI();
}

void WduBottomUpPopupBase::OnHide() {
    // All tabs are told, also those not in view, before the sheet's own OnHide() runs.
    for (const Ref<WduBottomUpTab>& tab : tabs) tab->PrepareHide();
    WduBottomUpPopupScrollTarget::OnHide();
}

void WduBottomUpPopupBase::fields(rec::Fields& v) { v("tabs", tabs)("tabButtons", tabButtons); }
