/*
 * Shows and closes a popup that covers the screen, through two coroutines that share the handle
 * easing. Showing waits a frame, then chains transition panel, background and the fade of anchor
 * through callbacks; hiding runs that chain backwards and calls PopupBase::Hide() at its very end.
 * The flag closing holds from Hide() to the next OnDisplay().
 */
#include "game/worldui/WduScreenPopup.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"

CALLABLE(WduScreenPopup, OnClickHide);

void WduScreenPopup::onCreate() {
    PopupBase::onCreate();
    background->node().setActive(false);
    anchor->alpha = 0;
}

void WduScreenPopup::OnDisplay(const PopupParam&) {
    node().setActive(true);
    canvas()->setEnabled(true);
    closing = false;
    anchor->alpha = 0;
    App::mainUI->AddDemandRendering(node().name);
    UiFocus::clear();
    easing = run(appear());
}

Routine<> WduScreenPopup::appear() {
    co_await nextFrame();
    transitionPanel->Display([this] {
        background->Display([this] {
            App::mainUI->RemoveDemandRendering(node().name);
            // appear() has already ended when this callback comes, so easing.stop() in Hide()
            // can't hold it back. Without the check a closing popup would still fade in.
            if (closing) return;
            OnAppear();
            easing = run(TweenExtensions::AlphaTo(anchor, EaseType::easeOutQuad, 0.2f, 1, {}, false));
        });
    });
}

bool WduScreenPopup::Hide() {
    // A repeated call starts no second fade; it returns true for as long as the popup is still
    // shown.
    if (closing || !isShown()) return isShown();
    closing = true;
    UiFocus::clear();
    easing.stop();
    easing = run(disappear());
    return true;
}

Routine<> WduScreenPopup::disappear() {
    co_await TweenExtensions::AlphaTo(anchor, EaseType::easeOutQuad, 0.1f, 0, {}, false);
    auto uncover = [this] { transitionPanel->Hide(true, [this] { PopupBase::Hide(); }); };
    if (background->node().active()) {
        background->Hide(uncover);
    } else {  // it had not come yet
        uncover();
    }
}

void WduScreenPopup::OnHide() {
    PopupBase::OnHide();
    App::mainUI->RemoveDemandRendering(node().name);
}

void WduScreenPopup::OnClickHide() {
    if (Bec::instance.Can()) Hide();
}

void WduScreenPopup::onFrame() {
    if (isShown() && Input::wentDown(Key::Escape) && App::mainUI->IsTopPopup(this)) Hide();
}

void WduScreenPopup::fields(rec::Fields& v) {
    v("transitionPanel", transitionPanel)("background", background)("anchor", anchor);
}
