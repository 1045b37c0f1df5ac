/*
 * Shows the id of the signed-in account while the world is paused, and deletes the account on
 * request. Deletion runs as a routine on the main UI: it asks the player, lets the server delete
 * first, then erases the local data through EraseAll and hides the popup.
 */
#include "game/worldui/WduAccountPopup.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduAccountPopup);
CALLABLE(WduAccountPopup, OnClickDelete);

void WduAccountPopup::OnDisplay(const PopupParam& param) {
    // Paused under the key "Account"; OnHide sends Play with the same key, so the two must be
    // changed together.
    world()->SetState(WorldState::Pause, "Account");
    WduPopup::OnDisplay(param);
    oauthId->text = accountService->account->oauthId;
}

void WduAccountPopup::OnHide() {
    WduPopup::OnHide();
    world()->SetState(WorldState::Play, "Account");
}

void WduAccountPopup::OnClickDelete() { App::mainUI->Run(deleteAccount()); }

Routine<> WduAccountPopup::deleteAccount() {
    const AlertBoxResult answer =
        co_await App::mainUI->ShowAlertKey("menu.account.deletion.message", AlertBoxType::YesNo);
    const Ref<WduIAuthPresenter> server = worldService->presenters->ui()->dashboard->_authPresenter;
    // The order of the tests matters: the server is asked only after a Yes and when there is a
    // presenter, and local data is erased only once the server has reported success. A refusal or
    // a failed request leaves the device as it was.
    if (answer != AlertBoxResult::Yes || !server || !co_await server->Delete()) co_return;
    EraseAll();
    Hide();
}

void WduAccountPopup::EraseAll() {
    // Leaving the scene saves once more: by then there must be nothing left to save, but still the folder.
    AutoWired<AccountService>()->DeleteLocalAccount();
    AutoWired<WorldSaveService>()->Clear();
    AutoWired<SettingService>()->Clear();
    AutoWired<WdPlayerService>()->Clear();
    AutoWired<WdHistoryService>()->Clear();
    App::mainUI->SwitchScene(SceneType::Intro);
    PersistenceUtil::DeleteFolder(URL::localRoot());
}

void WduAccountPopup::fields(rec::Fields& v) { v("oauthId", oauthId); }
