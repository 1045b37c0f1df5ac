#include "game/app/CommonAlertBox.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/Utilities.hpp"

REGISTER(CommonAlertBox);
CALLABLE(CommonAlertBox, OnClickOk);
CALLABLE(CommonAlertBox, OnClickCancel);
CALLABLE(CommonAlertBox, OnClickYes);
CALLABLE(CommonAlertBox, OnClickNo);
CALLABLE(CommonAlertBox, OnClickRetry);
CALLABLE(CommonAlertBox, OnClickUpdate);
REGISTER(CommonToastMessage);
REGISTER(PushAlert);
CALLABLE(PushAlert, OnClickHide);

void CommonAlertBox::fields(rec::Fields& v) { v("textLabel", textLabel)("bottom", bottom); }

void CommonAlertBox::onCreate() {
    panel = get<CanvasGroup>();
    rectTransform = get<UiRect>();
    for (const Ref<SceneNode>& row : bottom->children()) {
        AlertBoxType type{};
        if (!rec::enumValue(row->name, type)) throw DataError("no alert has buttons " + row->name);
        footers[type] = row;
    }
}

Routine<AlertBoxResult> CommonAlertBox::Show(std::string message, AlertBoxType type) {
    node().setActive(true);
    this->type = type;
    openedAt = Time::real;
    textLabel->text = StringUtil::Trim(message);
    for (const auto& [of, row] : footers) row->setActive(of == type);
    if (auto row = footers.find(type); row != footers.end())
        if (auto buttons = row->second->allInChildren<Button>(); !buttons.empty()) {
            focused = &buttons.back()->node();
            onFrame();
        }
    FitSize();
    panel->alpha = 0;
    node().setLocalScale({0.95f, 0.95f, 0.95f});
    co_await nextFrame();

    if (App::mainUI) App::mainUI->ShowBlackPanel(this);
    run(TweenExtensions::AlphaTo(panel, EaseType::easeOutQuad, 0.1f, 1, {}, false));
    co_await TweenExtensions::ScaleTo(&node(), EaseType::easeOutQuad, 0.2f, {1, 1, 1}, false);
    while (result == AlertBoxResult::None) co_await nextFrame();
    co_await TweenExtensions::ScaleTo(&node(), EaseType::easeInQuad, 0.1f, {0.95f, 0.95f, 0.95f}, false);
    UiFocus::set(before);
    node().destroy();
    co_return result;
}

/// Keyboard and pad stay inside the box until it closes.
void CommonAlertBox::onFrame() {
    if (result != AlertBoxResult::None) return;
    if (UiFocus::isIn(node())) {
        focused = UiFocus::get();
    } else {
        before = UiFocus::get();
        UiFocus::set(focused);
    }
}

void CommonAlertBox::onDisable() {
    if (!App::mainUI) return;
    // Another box may have taken its place already.
    if (App::mainUI->currentCommonAlert == this) App::mainUI->currentCommonAlert = nullptr;
    App::mainUI->HideBlackPanel(this);
}

/// As high as the text needs; what a screen can't hold scrolls above the buttons.
void CommonAlertBox::FitSize() {
    constexpr float buttons = 200, margin = 80, shortest = 100;
    const float text = textLabel->preferredHeight();
    const float room = App::mainUI->GetSceneSize().y - margin;
    rectTransform->setSize({rectTransform->size().x, std::min(std::max(shortest, text) + buttons, room)});
    UiRect& label = *textLabel->get<UiRect>();
    label.setSize({label.size().x, std::max(text, label.parentRect()->size().y)});
}

/// A question may be about the whole bag: it has to be read first.
void CommonAlertBox::answer(AlertBoxResult given) {
    if (type == AlertBoxType::YesNo && !Bec::Means(openedAt)) return;
    soundService->PlayFx("click", true);
    result = given;
}

void CommonAlertBox::cancel() {
    if (type != AlertBoxType::YesNo) answer(AlertBoxResult::Cancel);
}

void CommonAlertBox::OnClickUpdate() {
    environmentService->OpenPage(App::config ? App::config->GetDownloadUrl() : "");
    answer(AlertBoxResult::Cancel);
}

void CommonToastMessage::fields(rec::Fields& v) { v("message", message)("background", background); }

void CommonToastMessage::onCreate() {
    panel = get<CanvasGroup>();
    rectTransform = get<UiRect>();
}

void CommonToastMessage::OnGettingOutPool() { showRoutine = hideRoutine = nullptr; }

void CommonToastMessage::Show(const std::string& text, Color bgColor, Color txtColor) {
    if (showRoutine.running() || hideRoutine.running()) return;
    background->color = bgColor;
    message->color = txtColor;
    message->text = text;
    showRoutine = run(appear());
}

void CommonToastMessage::Hide() {
    if (!node().active() || hideRoutine.running()) return;
    hideRoutine = run(disappear());
    showRoutine.stop();
}

Routine<> CommonToastMessage::appear() {
    rectTransform->setAnchoredPosition({0, -100});
    panel->alpha = 0;
    co_await TweenExtensions::AlphaTo(panel, EaseType::easeInQuad, 0.1f, 1, {}, false);
    co_await seconds(0.8);
    Hide();
}

Routine<> CommonToastMessage::disappear() {
    run(TweenExtensions::MoveTo(rectTransform, EaseType::easeInQuad, 0.7f, Vec2{0, 110}, false));
    co_await seconds(0.5);
    co_await TweenExtensions::AlphaTo(panel, EaseType::easeInQuad, 0.3f, 0, {}, false);
    if (pool) pool->Return(this);
}

void PushAlert::fields(rec::Fields& v) { v("titleText", titleText)("bodyText", bodyText)("body", body); }

void PushAlert::Display(const std::string& title, const std::string& message) {
    isShown = true;
    titleText->text = title;
    bodyText->text = message;
    get<UiRect>()->setAnchoredPosition({});
    body->setAnchoredPosition({0, 310});
    moveRoutine =
        App::mainUI->Run(TweenExtensions::MoveTo(body, EaseType::easeOutQuad, 0.5f, Vec2{0, 0}, false));
}

void PushAlert::OnClickHide() {
    if (!isShown) return;
    isShown = false;
    moveRoutine.stop();
    App::mainUI->Run(Hide());
}

Routine<> PushAlert::Hide() {
    co_await TweenExtensions::MoveTo(body, EaseType::easeOutQuad, 0.5f, Vec2{0, 310}, false);
    if (pool) pool->Return(this);
}
