/*
 * Plays the title's music and turns the Escape key into the question whether to quit, which ends
 * the program on a yes.
 */
#include "game/app/TitleUIPresenter.hpp"

#include "engine/app/Engine.hpp"
#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/SoundService.hpp"
#include "game/base/StringBundleService.hpp"

REGISTER(TitleUIPresenter);
REGISTER(TitleDashboard);
REGISTER(TitleExitButton);
CALLABLE(TitleExitButton, OnClickButton);

void TitleUIPresenter::fields(rec::Fields& v) {
    UIPresenterBase::fields(v);
    v("exitButton", exitButton)("modeBox", modeBox);
}

void TitleUIPresenter::onStart() {
    if (App::ready) soundService->PlayBGM("Bgm/mode");
}

void TitleUIPresenter::onFrame() {
    if (!App::ready) return;
    // Not over an open alert, nor once a mode is chosen and the scene is about to change.
    if (Input::wentDown(Key::Escape) && !currentCommonAlert && !modeBox->isLeaving())
        exitButton->OnClickButton();
}

void TitleDashboard::onCreate() {
    if (!App::ready) return;
    settingService->value->shared.nextScene = SceneType::Title;
    settingService->Sync(false);
}

void TitleExitButton::onStart() { node().setActive(false); }

void TitleExitButton::OnClickButton() {
    // This button's own node is inactive from onStart on, so mainUI runs the question.
    if (App::mainUI) App::mainUI->Run(ask());
}

Routine<> TitleExitButton::ask() {
    if (co_await App::mainUI->ShowAlertKey("applicaiton.quit", AlertBoxType::YesNo) == AlertBoxResult::Yes)
        Engine::quit();
}
