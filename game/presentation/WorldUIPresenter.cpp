/*
 * Sets up the common UI for the world scene, shows the developer message only in the development
 * phase, and saves everything on a scene change.
 */
#include "game/presentation/WorldUIPresenter.hpp"

#include "game/world/AccountService.hpp"

REGISTER(WorldUIPresenter);

void WorldUIPresenter::fields(rec::Fields& v) {
    UIPresenterBase::fields(v);
    v("devMessage", devMessage);
}

void WorldUIPresenter::onCreate() {
    if (!Initialize()) return;
    DefaultRenderFrameInterval(2);
    SceneNodeExtensions::SetActive(devMessage, App::phase == Phase::Development);
}

void WorldUIPresenter::OnChangeScene(SceneType) {
    // Before the app is ready nothing is saved.
    if (App::ready) accountService->SaveAll();
}
