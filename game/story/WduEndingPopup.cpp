/*
 * Plays the ending as one routine: once the popup has opened, the scenes run strictly in list
 * order, then an alert and the review popup follow, and the routine closes the popup itself.
 * Displaying it again stops an old run before the scenes are made ready.
 */
#include "game/story/WduEndingPopup.hpp"

#include "game/app/ReviewPresenter.hpp"
#include "game/app/SoundService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduEndingPopup);

void WduEndingPopup::fields(rec::Fields& v) {
    CurtainPopup::fields(v);
    v("scenes", scenes);
}

void WduEndingPopup::OnDisplay(const PopupParam& param) {
    playRoutine.stop();
    CurtainPopup::OnDisplay(param);
    for (const Ref<WduEndingScene>& scene : scenes) scene->Ready();
}

void WduEndingPopup::OnOpened() { playRoutine = run(PlayScene()); }

Routine<> WduEndingPopup::PlayScene() {
    for (const Ref<WduEndingScene>& scene : scenes) co_await scene->Play();
    co_await seconds(1);
    co_await worldService->presenters->alerts()->OpenAlertWait(WduAlertType::System,
                                                               sbService->Get("review.1"));
    co_await ReviewPresenter::ShowReviewPopup();
    Hide();
}

// Stopping here also ends a run cut short, so no later scene can start its music over this one.
void WduEndingPopup::OnHide() {
    playRoutine.stop();
    soundService->PlayBGM("Bgm/chillout");
    CurtainPopup::OnHide();
}
