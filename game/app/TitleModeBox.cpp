/*
 * Runs the title's choice between story and party: the background opens, then the buttons fade in
 * and the strip of pages slides in. Whether the party is locked comes from the account's
 * partyOpen. The lock reports back through two callbacks: the first saves the unlocking, the
 * second plays it and frees the button. A choice goes through enter to Hide, which fades the
 * buttons, then the background, and changes the scene last. isHiding marks that a choice was made
 * and keeps a second one from taking effect.
 */
#include "engine/input/Input.hpp"
#include "engine/net/Desktop.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/TitleUIPresenter.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WorldSaveService.hpp"

REGISTER(TitleModeBox);
CALLABLE(TitleModeBox, OnClickStoryMode);
CALLABLE(TitleModeBox, OnClickSurvivalMode);
CALLABLE(TitleModeBox, OnClickLockHelp);
CALLABLE(TitleModeBox, OnClickOtherGame);

void TitleModeBox::fields(rec::Fields& v) {
    v("background", background)("anchor", anchor)("pageBox", pageBox)("lockBox", lockBox);
    v("lockItem", lockItem)("storyButton", storyButton)("partyButton", partyButton)("otherGame", otherGame);
}

void TitleModeBox::onCreate() {
    if (!App::ready) return;
    SceneNodeExtensions::SetActive(background, false);
    anchor->alpha = 0;
}

void TitleModeBox::onStart() {
    if (!App::ready) return;
    Display();
    App::mainUI->AddDemandRendering("ModeBox");
}

void TitleModeBox::onFrame() {
    // Renewed in each frame with an alert, so once it closes this holds the last moment it was up,
    // for enter to check.
    if (App::mainUI->currentCommonAlert) lastText = Time::real;
}

void TitleModeBox::onDestroy() {
    if (App::mainUI) App::mainUI->RemoveDemandRendering("ModeBox");
}

void TitleModeBox::Display() {
    pageBox->Ready();
    storyButton->select();
    anchor->alpha = 0;
    background->Display([this] {
        run(TweenExtensions::AlphaTo(anchor, EaseType::easeOutQuad, 0.2f, 1, {}, false));
        RefreshUI();
        pageBox->Display();
    });
}

void TitleModeBox::RefreshUI() {
    const bool locked = !accountService->account->partyOpen;
    SceneNodeExtensions::SetActive(lockBox, locked);
    SceneNodeExtensions::SetActive(lockItem, locked);
    if (locked) lockItem->Display([this] { OnStartUnlock(); }, [this] { OnUnlockDone(); });
    partyButton->setEnabled(!locked);
    otherGame->setActive(!environmentService->env->otherGame.empty());
}

void TitleModeBox::OnClickOtherGame() { Desktop::openAddress(environmentService->env->otherGame); }

void TitleModeBox::enter(WorldType type) {
    if (Bec::ReadsOn(lastText)) return;
    UiFocus::clear();
    // The type and the entrance method are set before the scene changes, and only once all is
    // hidden. On a second click Hide drops this callback, so the first type stands.
    Hide([this, type] {
        worldSaveService->ChangeType(type);
        settingService->value->shared.nextMethod = WdAreaEntranceMethod::Boot;
        App::mainUI->SwitchScene(SceneType::World);
    });
}

void TitleModeBox::Hide(TweenExtensions::OnDone onDone) {
    if (isHiding) return;
    isHiding = true;
    run(TweenExtensions::AlphaTo(
        anchor, EaseType::easeOutQuad, 0.1f, 0,
        [this, onDone = std::move(onDone)] { background->Hide(onDone); }, false));
}

/// Once the riddle is solved, a click on the lock that still fades means the party behind it.
void TitleModeBox::OnClickLockHelp() {
    if (accountService->account->partyOpen) return OnClickSurvivalMode();
    if (Bec::instance.Can()) App::mainUI->Run(lockHelp());
}

/// Nothing else can be pressed meanwhile.
Routine<> TitleModeBox::lockHelp() {
    // The states are kept because the party button is off while locked; enabling every button
    // afterwards would open the party.
    std::vector<std::pair<Ref<Button>, bool>> buttons;
    for (Button* button : node().allInChildren<Button>()) {
        buttons.emplace_back(button, button->enabled());
        button->setEnabled(false);
    }
    co_await App::mainUI->ShowAlertKey("party.unlock.help", AlertBoxType::Ok);
    for (const auto& [button, enabled] : buttons)
        if (button) button->setEnabled(enabled);
}

/// Kept at once: whoever can't wait for the lock to open needn't solve it again.
void TitleModeBox::OnStartUnlock() {
    PlayShake(4, 0.1f, 1, false);
    accountService->account->partyOpen = true;
    accountService->Save();
}

void TitleModeBox::OnUnlockDone() { run(unlock()); }

void TitleModeBox::PlayShake(float magnitude, float duration, int wave, bool scaleDown) {
    // Two shakes would pull at the same position. A new one starts wherever the old one was cut
    // off and still ends at the local origin, so no offset is left.
    shakeRoutine.stop();
    shakeRoutine = run(TweenExtensions::Shake(&node(), magnitude, duration, wave, scaleDown));
}

Routine<> TitleModeBox::unlock() {
    UiFocus::clear();
    const Color before = lockBox->color, white{1, 1, 1, 1};
    Ref<CanvasGroup> group = lockBox->get<CanvasGroup>();
    co_await TweenExtensions::ColorTo(lockBox, EaseType::easeOutQuad, 0.25f, white);
    co_await TweenExtensions::ColorTo(lockBox, EaseType::easeInQuad, 0.25f, before);
    // Not awaited, so the shake runs along with the second flash.
    PlayShake(4, 0.2f, 2, false);
    co_await TweenExtensions::ColorTo(lockBox, EaseType::easeOutQuad, 0.25f, white);
    co_await TweenExtensions::AlphaTo(group, EaseType::easeInQuad, 0.25f, 0, {}, false);
    while (Input::pointerHeld()) co_await nextFrame();  // it may still be pressed
    SceneNodeExtensions::SetActive(lockBox, false);
    partyButton->setEnabled(true);
    co_await seconds(0.5);
    // The player may have chosen the story during the pause; selecting now would bring back the
    // focus that enter cleared.
    if (!isHiding) partyButton->select();
}
