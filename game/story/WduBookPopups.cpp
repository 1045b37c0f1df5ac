/*
 * Runs books whose papers are turned by buttons, by focus moves to the left and right and by the
 * wheel, which all end in OnClickPrev or OnClickNext. A book opens at its first paper and fits
 * itself to the shape of the screen, again at each change of orientation until it is hidden. The
 * guide book also records its milestone in the history. Single pages fold and unfold by scaling
 * their width.
 */
#include "game/story/WduBookPopups.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/app/MyCanvasScaler.hpp"
#include "game/app/TextLocale.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/story/PaperBook.hpp"
#include "game/world/WdHistoryService.hpp"

REGISTER(WduBook1Popup);
REGISTER(WduBook2Popup);
REGISTER(WduBook3Popup);
REGISTER(WduBookPage);
CALLABLE(WduBookPopup, OnClickPrev);
CALLABLE(WduBookPopup, OnClickNext);
CALLABLE(WduBookPage, Ready);
CALLABLE(WduBookPage, Next);
CALLABLE(WduBookPage, Rewind);

void WduBookPopup::fields(rec::Fields& v) {
    v("papers", papers)("anchor", anchor)("cover", cover)("book", book);
}

void WduBookPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    papers->setCurrentPaper(0);
    Refresh();
    // Must be matched by the Remove in OnHide, or a hidden book would still be laid out at each
    // turn of the screen.
    MyCanvasScaler::main->onChangeOrientation.Add(this, &WduBookPopup::Refresh);
    runAfter(0.1, [this] { RefreshLocales(); });
}

void WduBookPopup::OnHide() {
    MyCanvasScaler::main->onChangeOrientation.Remove(this, &WduBookPopup::Refresh);
    WduPopup::OnHide();
}

void WduBookPopup::Refresh() {
    const Vec2 screen = MyCanvasScaler::main->GetOriginSize();
    // A wide screen gets the full 960. Otherwise, and on a square one too, the anchor is 480 wide
    // and cover and book move left by 240, half of that width.
    const bool wide = screen.x > screen.y;
    anchor->setSize({wide ? 960.f : 480.f, 720});
    const Vec2 place{wide ? 0.f : -240.f, 0};
    cover->setAnchoredPosition(place);
    book->setAnchoredPosition(place);
}

void WduBookPopup::RefreshLocales() {
    for (TextLocale* locale : papers->node().allInChildren<TextLocale>(true)) {
        UiRect& rect = need(locale->get<UiRect>());
        const Vec2 size = rect.sizeDelta();
        // The text is refreshed at a slightly different width, 200.1 for 200, and then gets its
        // exact size back, so repeated calls don't make it grow.
        rect.setSizeDelta({size.x + 0.1f, size.y});
        locale->Refresh();
        rect.setSizeDelta(size);
    }
}

void WduBookPopup::OnClickPrev() {
    if (Bec::instance.Can()) papers->TurnLeft();
}

void WduBookPopup::OnClickNext() {
    if (!Bec::instance.Can()) return;
    // The count itself is a valid position: a book of 3 papers turns from 0 to 3. Only there does
    // a further press move the focus to "Close", and only if Bec::Means accepts the time since the
    // last turn.
    if (papers->currentPaper() < papers->papers()) {
        turnedAt = Time::real;
        papers->TurnRight();
    } else if (Bec::Means(turnedAt)) {  // not in haste: his next press would shut the book
        UiFocus::set(node().find("Close"));
    }
}

bool WduBookPopup::onMove(UiFocus::Direction direction) {
    if (direction == UiFocus::Direction::Left) {
        OnClickPrev();
        OnSelect();  // at the end the cross had the focus
    } else if (direction == UiFocus::Direction::Right) {
        OnClickNext();
    } else {
        return false;
    }
    // True for left and right even if no paper was turned; other directions are left to the
    // caller.
    return true;
}

void WduBookPopup::onFrame() {
    const float steps = Input::wheel().y;
    // Turns one paper per frame at most, however large the wheel's step.
    if (steps != 0 && isShown()) steps > 0 ? OnClickPrev() : OnClickNext();
}

// --- Quillwort's

void WduGuideBookPopup::OnDisplay(const PopupParam& param) {
    WduBookPopup::OnDisplay(param);
    historyService->AddActionHistory(milestone);
}

Ref<PopupPanelEaser> WduGuideBookPopup::GetPopupEaser() {
    auto easer = make<PopupPanelEaserPop>(this, covered());
    easer->SetMinimumDisplay(1);
    return easer;
}

// --- A page

void WduBookPage::Ready() {
    // Stopped first, as a fold still running would go on changing the scale set here.
    moveRoutine.stop();
    node().setLocalScale({1, 1, 1});
    node().setActive(true);
}

void WduBookPage::Next() {
    // Ends a Rewind that is still under way, so that two routines don't pull at the same scale.
    // The new one starts from the width reached so far.
    moveRoutine.stop();
    moveRoutine = run(TweenExtensions::ScaleTo(&node(), EaseType::easeInOutSine, 0.5f, {0, 1, 1}));
}

void WduBookPage::Rewind() {
    // The page may have been switched off, and its unfolding would not be seen then.
    node().setActive(true);
    moveRoutine.stop();
    moveRoutine = run(TweenExtensions::ScaleTo(&node(), EaseType::easeInOutSine, 0.5f, {1, 1, 1}));
}
