#include "game/app/PopupBase.hpp"

#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"

void PopupBase::onCreate() {
    canvas_ = get<Canvas>();
    rt_ = get<UiRect>();
    node().setActive(false);
}

void PopupBase::Display(const PopupParam& param) {
    RestoreButtons();
    lastFocused = nullptr;
    try {
        OnDisplay(param);
    } catch (...) {
        // What it holds by now, such as a pause of the world, has to be let go.
        if (!easer) easer = GetPopupEaser();
        isShown_ = true;
        Hide();
        throw;
    }
    Show();
    runNextFrame([this] {
        if (buttons.empty()) OnSelect();  // otherwise it is covered already
    });
}

Ref<PopupPanelEaser> PopupBase::GetPopupEaser() { return make<PopupPanelEaserDefault>(this); }

void PopupBase::Show() {
    if (isShown_) return;
    if (!easer) easer = GetPopupEaser();
    easer->Show();
    isShown_ = true;
    if (App::mainUI) App::mainUI->AddPopup(this);
}

bool PopupBase::CanHide() const { return isShown_ && (!easer || !easer->IsWorking()); }

bool PopupBase::Hide() {
    if (!CanHide()) return false;
    OnHide();
    if (App::mainUI) App::mainUI->RemovePopup(this);
    isShown_ = false;
    if (!easer) easer = make<PopupPanelEaserDefault>(this);
    easer->Hide([this] { node().setActive(false); });
    return true;
}

void PopupBase::OnHide() { UiFocus::clear(); }

void PopupBase::OnSelect() {
    if (Button* first = getInChildren<Button>()) first->select();
}

void PopupBase::OnBack() {
    RestoreButtons();  // it may be covered twice
    for (Button* button : node().allInChildren<Button>()) {
        buttons.emplace_back(button, button->enabled());
        button->setEnabled(false);
    }
    if (SceneNode* focused = UiFocus::get()) lastFocused = focused;
    UiFocus::clear();
}

void PopupBase::OnTop() {
    RestoreButtons();
    if (lastFocused && lastFocused->activeInScene()) {
        UiFocus::set(lastFocused);
    } else {
        OnSelect();
    }
}

void PopupBase::RestoreButtons() {
    for (const auto& [button, enabled] : buttons)
        if (button) button->setEnabled(enabled);
    buttons.clear();
}

Routine<> PopupBase::WaitForClose() {
    while (isShown_) co_await nextFrame();
}

void PopupBaseBP::onCreate() {
    panel = get<CanvasGroup>();
    raycaster = get<HitTester>();
    PopupBase::onCreate();
}

void PopupBaseBP::OnDisplay(const PopupParam&) {
    node().setActive(true);
    if (App::mainUI) App::mainUI->ShowBlackPanel(this);
}

void PopupBaseBP::Show() {
    PopupBase::Show();
    if (raycaster) raycaster->setEnabled(true);
}

bool PopupBaseBP::Hide() {
    if (!PopupBase::Hide()) return false;
    if (App::mainUI) App::mainUI->HideBlackPanel(this);
    if (raycaster) raycaster->setEnabled(false);
    return true;
}

void PopupBaseBP::OnAndroidBack() {
    const Ref<UIPresenter> ui = App::mainUI;
    const bool meant = ui && !ui->currentCommonAlert && !ui->IsWaiting() && ui->IsTopPopup(this);
    if (meant && Hide()) BeanContainer::GetBean<SoundService>()->PlayFx("click", true);
}
