/*
 * Lets the player turn buttons until each shows its answer, then opens the lock. A click turns its
 * button and calls back into the lock, which checks them all and starts Unlock; that routine
 * reports the start and the end through the callbacks given to Display.
 */
#include "game/app/WduPuzzleLock.hpp"

#include "engine/ui/Ui.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"

REGISTER(WduPuzzleLock);
REGISTER(WduRollingButton);
CALLABLE(WduRollingButton, OnClickButton);
REGISTER(WduRollingLock);

void WduRollingButton::fields(rec::Fields& v) {
    v("icon", icon)("sprites", sprites)("value", value)("answer", answer);
}

void WduRollingButton::OnClickButton() {
    soundService->PlayFx("click", true);
    // With three sprites the value runs 0, 1, 2, 0. The lower bound of 1 avoids a division by zero
    // when there are none.
    value = (value + 1) % int(std::max<size_t>(1, sprites.size()));
    Refresh();
    if (onClick) onClick();
}

void WduRollingButton::Refresh() {
    if (icon && size_t(value) < sprites.size()) icon->sprite = sprites[size_t(value)];
}

void WduRollingButton::StopButton() {
    if (Button* button = get<Button>()) button->interactable = false;
}

void WduRollingLock::fields(rec::Fields& v) { v("background", background)("buttons", buttons); }

void WduRollingLock::onCreate() {
    canvasGroup = get<CanvasGroup>();
    graphicRaycaster = get<HitTester>();
}

void WduRollingLock::Display(Action onStartUnlock, Action onUnlockDone) {
    this->onStartUnlock = std::move(onStartUnlock);
    this->onUnlockDone = std::move(onUnlockDone);
    for (const auto& button : buttons) button->Display([this] { OnClickButton(); });
    // Put away too soon after it was solved
    if (solved && !unlocking.running()) unlocking = run(Unlock());
}

bool WduRollingLock::IsUnlocked() const {
    return std::all_of(buttons.begin(), buttons.end(),
                       [](const auto& button) { return button->IsUnlocked(); });
}

void WduRollingLock::OnClickButton() {
    if (!IsUnlocked()) return;
    // Shut off at once, so no further click can turn a face while the lock opens.
    if (graphicRaycaster) graphicRaycaster->setEnabled(false);
    solved = true;
    unlocking = run(Unlock());
}

Routine<> WduRollingLock::Unlock() {
    for (const auto& button : buttons) button->StopButton();
    UiFocus::clear();
    soundService->PlayFx("unlock");
    if (onStartUnlock) onStartUnlock();
    const Color before = background->color;
    co_await TweenExtensions::ColorTo(background, EaseType::easeOutQuad, 0.25f, {1, 1, 1, 1});
    co_await TweenExtensions::ColorTo(background, EaseType::easeInQuad, 0.25f, before);
    co_await TweenExtensions::AlphaTo(canvasGroup, EaseType::easeInQuad, 0.5f, 0, {}, false);
    co_await seconds(0.5);
    // Reset before the callback, which may call Display again and must not find the lock still
    // waiting to open. The whole opening takes 0.25 + 0.25 + 0.5 + 0.5 = 1.5 seconds.
    solved = false;
    if (onUnlockDone) onUnlockDone();
}
