#include "game/app/CurtainPopup.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduUnlockBg.hpp"

CALLABLE(CurtainPopup, OnClickHide);

void CurtainPopup::fields(rec::Fields& v) {
    v("transitionPanel", transitionPanel)("background", background)("anchor", anchor);
}

void CurtainPopup::onCreate() {
    PopupBase::onCreate();
    if (background) background->node().setActive(false);
    if (anchor) anchor->alpha = 0;
}

void CurtainPopup::OnDisplay(const PopupParam&) {
    node().setActive(true);
    canvas()->setEnabled(true);
    closing = false;
    anchor->alpha = 0;
    anchor->node().setActive(true);
    easing.stop();
    easing = run(appear());
    UiFocus::clear();
}

void CurtainPopup::OnSelect() {
    runNextFrame([this] {
        if (App::mainUI->IsTopPopup(this)) UiFocus::clear();
    });
}

void CurtainPopup::onFrame() {
    const Ref<UIPresenter> ui = App::mainUI;
    const bool isOnTop = isShown() && ui->IsTopPopup(this) && !ui->currentCommonAlert && !ui->IsWaiting();
    // The press that closed what lay over it isn't meant for it.
    onTop = std::exchange(wasOnTop, isOnTop) && isOnTop;
    if (onTop && Input::wentBack()) OnAndroidBack();
}

Routine<> CurtainPopup::appear() {
    co_await nextFrame();
    if (atOnce) {
        if (background) background->Show();
        anchor->alpha = 1;
        co_return OnOpened();
    }
    transitionPanel->Display([this] {
        if (background) {
            background->Display([this] { showContent(); });
        } else {
            showContent();
        }
    });
}

void CurtainPopup::showContent() {
    if (closing) return;
    easing = run(TweenExtensions::AlphaTo(anchor, EaseType::easeOutQuad, 0.2f, 1, {}, false));
    OnOpened();
}

bool CurtainPopup::Hide() {
    if (closing || !isShown()) return isShown();
    closing = true;
    UiFocus::clear();
    easing.stop();
    easing = run(disappear());
    return true;
}

Routine<> CurtainPopup::disappear() {
    co_await TweenExtensions::AlphaTo(anchor, EaseType::easeOutQuad, 0.1f, 0, {}, false);
    auto uncover = [this] {
        transitionPanel->Hide(true, [this] {
            anchor->node().setActive(false);
            PopupBase::Hide();
        });
    };
    if (background && background->node().active()) {
        background->Hide(uncover);
    } else {  // there is none, or it had not come yet
        uncover();
    }
}

void CurtainPopup::OnClickHide() {
    if (Bec::instance.Can()) Hide();
}
