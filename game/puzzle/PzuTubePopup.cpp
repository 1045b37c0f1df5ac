/*
 * Lets the player pour by tapping two glasses, and plays what the board reports. Taps wait in a
 * queue until their glass is free; choose() then selects a glass or asks the service to pour. The
 * service changes the board and fires its events, and the handlers here start the animations.
 * Clearing the board starts a routine that shows the closing popup and then hides this one.
 */
#include "game/puzzle/PzuTubePopup.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/online/AdsService.hpp"
#include "game/puzzle/PzTubeService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(PzuTubePopup);
REGISTER(PzuTubeClearPopup);
CALLABLE(PzuTubePopup, OnClickUndo);
CALLABLE(PzuTubePopup, OnClickReset);

// --- Coming and going

PzTubeBoard& PzuTubePopup::board() const { return *tubeService->board; }

void PzuTubePopup::OnDisplay(const PopupParam& param) {
    board();  // without one there is nothing to open
    CurtainPopup::OnDisplay(param);
    PzTubeEventBus& bus = *tubeService->eventBus;
    bus.onNewGameStart.Add(this, &PzuTubePopup::OnNewGame);
    bus.onClearGame.Add(this, &PzuTubePopup::OnClearGame);
    bus.onUndo.Add(this, &PzuTubePopup::OnUndo);
    bus.onPour.Add(this, &PzuTubePopup::OnPour);
    App::mainUI->AddDemandRendering("Tube");
}

void PzuTubePopup::OnHide() {
    // Takes back the same four handlers and the rendering demand that OnDisplay() added; the two
    // lists have to stay in step.
    PzTubeEventBus& bus = *tubeService->eventBus;
    bus.onNewGameStart.Remove(this, &PzuTubePopup::OnNewGame);
    bus.onClearGame.Remove(this, &PzuTubePopup::OnClearGame);
    bus.onUndo.Remove(this, &PzuTubePopup::OnUndo);
    bus.onPour.Remove(this, &PzuTubePopup::OnPour);
    App::mainUI->RemoveDemandRendering("Tube");
}

// --- The board

void PzuTubePopup::RefreshUI() {
    // The selection and the waiting taps point to views that are about to return to the pool, so
    // they are dropped first.
    selected = nullptr;
    taps.clear();
    for (const auto& [no, tube] : tubes) goPooler->Return(tube);
    tubes.clear();
    RefreshUndo();
    for (const Ref<PzTube>& tube : board().tubes) {
        const Ref<PzuTube> view = goPooler->Get(mold, &anchor->node());
        view->Display(tube, this);
        // The same number finds the view here and the glass in the board's list, so `no` must
        // equal the place in that list.
        tubes[tube->no] = view;
    }
    if (!tubes.empty()) tubes.begin()->second->button->select();
}

void PzuTubePopup::RefreshUndo() {
    const size_t left = size_t(std::max(0, board().remainUndo));
    // The number left is the index, and the last picture stands for anything above: with six
    // pictures, 10 left shows the one at index 5. There must be at least one picture.
    undoBtn->sprite = undoSprites.at(std::min(left, undoSprites.size() - 1));
}

void PzuTubePopup::select(Ref<PzuTube> tube) {
    if (selected) selected->SetSelect(false);
    selected = tube;
    if (selected) selected->SetSelect(true);
}

void PzuTubePopup::SetTargeted(PzuTube& tube) {
    // Heeded at once if the glass is free, otherwise tried again each frame.
    taps.push_back(&tube);
    heedTaps();
}

void PzuTubePopup::onFrame() {
    CurtainPopup::onFrame();
    heedTaps();
}

bool PzuTubePopup::isBusy(const PzuTube& tube) const {
    // A glass still being filled can take more water, but it can't be lifted as a source before
    // its units are on show. It is therefore busy only while nothing is selected.
    return tube.isPouring() || (!selected && tube.isPushing());
}

void PzuTubePopup::heedTaps() {
    // Taps keep their order: one that has to wait also holds back those behind it.
    while (!taps.empty() && !isBusy(*taps.front())) {
        const Ref<PzuTube> tube = taps.front();
        taps.erase(taps.begin());
        choose(*tube);
    }
}

void PzuTubePopup::choose(PzuTube& tube) {
    if (board().isCleared) return;
    const Ref<PzuTube> source = selected;
    if (source == &tube) return select(nullptr);
    if (source && tubeService->Pour(source->tube->no, tube.tube->no)) {
        // Not through select(), since PopColors() has already taken over the lifted glass and a
        // move back would disturb it.
        selected = nullptr;  // on its way, and back again
    } else if (!tube.isPushing()) {
        // A pour that was refused makes the tapped glass the new selection. If that one is still
        // filling, the old selection is merely put down.
        select(&tube);
    } else if (source) {
        select(nullptr);
    }
}

void PzuTubePopup::OnAndroidBack() {
    // The first press only puts the lifted glass down; the next one goes to the base class.
    if (selected) {
        select(nullptr);
    } else {
        CurtainPopup::OnAndroidBack();
    }
}

bool PzuTubePopup::Hide() {
    taps.clear();
    // While the clearing plays, this reports true without closing anything.
    return clearing.running() || CurtainPopup::Hide();
}

void PzuTubePopup::OnPour(int from, int to) {
    tubes.at(from)->PopColors(*tubes.at(to));
    tubes.at(to)->PushColors();
}

void PzuTubePopup::OnClickReset() {
    if (Bec::instance.Can()) tubeService->ResetGame();
}

void PzuTubePopup::OnClickUndo() {
    if (!Bec::instance.Can()) return;
    if (board().remainUndo > 0) {
        tubeService->Undo();
    } else {
        run(earnUndo());
    }
}

Routine<> PzuTubePopup::earnUndo() {
    const bool earned = co_await adsService->ShowRewardInSilence();
    if (earned) {
        tubeService->FillUndo(5);
        // The popup doesn't listen to onFillUndo, so the picture is renewed here.
        RefreshUndo();
    } else {
        App::mainUI->ShowAlertKey("ads.loading.failed", AlertBoxType::Ok);
    }
}

// --- The chord

void PzuTubePopup::OnClearGame() {
    clearing = run(PlayClear());
    WdMaterialService::Materials vials;
    for (int code = firstVial; code <= lastVial; ++code) vials.push_back(WdMaterialEntity::Build(code, 1));
    // The exchange happens as soon as the board is cleared, not after the show. It needs one of
    // each vial, and the reward is added only if they were really taken.
    if (materialService->HasEnough(vials) && materialService->ReduceMaterialAtChest(vials))
        materialService->AddToChest(sortDone, 1, true);
}

Routine<> PzuTubePopup::PlayClear() {
    co_await seconds(0.5);
    co_await worldService->presenters->popups()->OpenPopupWait(WduPopupType::TubeClear);
    // Calls the base directly, because the popup's own Hide() does nothing as long as this routine
    // runs.
    CurtainPopup::Hide();
}

void PzuTubePopup::fields(rec::Fields& v) {
    CurtainPopup::fields(v);
    v("mold", mold)("undoBtn", undoBtn)("undoSprites", undoSprites);
}

// --- Cleared

void PzuTubeClearPopup::fields(rec::Fields& v) { v("tubeIcon", tubeIcon); }

Ref<PopupPanelEaser> PzuTubeClearPopup::GetPopupEaser() { return make<PopupPanelEaserPop>(this); }

void PzuTubeClearPopup::OnDisplay(const PopupParam&) {
    node().setActive(true);
    // Starts below its place, keeping its x; Play() brings it up to 0.
    tubeIcon->setAnchoredPosition({tubeIcon->anchoredPosition().x, -750});
    run(Play());
}

Routine<> PzuTubeClearPopup::Play() {
    run(TweenExtensions::MoveTo(tubeIcon, EaseType::easeOutQuad, 0.25f,
                                Vec2{tubeIcon->anchoredPosition().x, 0}, false));
    // The move isn't awaited, so its 0.25 seconds are part of this pause and the icon rests for
    // about 0.85.
    co_await seconds(1.1);
    for (const char* line : {"tube.clear1", "tube.clear2"}) {
        // Each line waits for the alert before it, so the two never overlap.
        co_await worldService->presenters->alerts()->OpenAlertWait(WduAlertType::System,
                                                                   sbService->Get(line));
        co_await seconds(0.25);
    }
    PopupBase::Hide();
}
