#include "game/app/PopupPanelEaser.hpp"

#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"

void PopupPanelEaserDefault::Show() { target->GetMono().node().setActive(true); }

void PopupPanelEaserDefault::Hide(Action onDone) {
    target->GetMono().node().setActive(false);
    if (onDone) onDone();
}

void PopupPanelEaserDelay::Show() {
    showRoutine.stop();
    PopupPanelEaserDefault::Show();
}

void PopupPanelEaserDelay::Hide(Action onDone) {
    Component& popup = target->GetMono();
    Ref<PopupPanelEaserDelay> self = this;
    showRoutine = popup.runAfter(
        delay, [self, onDone = std::move(onDone)] { self->PopupPanelEaserDefault::Hide(onDone); }, false);
}

PopupPanelEaserMoving::PopupPanelEaserMoving(Ref<IPopupPanel> target, Ref<UiRect> parent, float duration)
    : target(target),
      parent(parent),
      parentCg(parent ? parent->get<CanvasGroup>() : nullptr),
      duration(duration) {}

void PopupPanelEaserMoving::Show() {
    popupRoutine.stop();
    target->GetMono().node().setActive(true);
    target->canvas()->setEnabled(true);
    popupRoutine = target->GetMono().run(animate(true, {}));
}

void PopupPanelEaserMoving::Hide(Action onDone) {
    popupRoutine.stop();
    popupRoutine = target->GetMono().run(animate(false, std::move(onDone)));
}

Routine<> PopupPanelEaserMoving::animate(bool show, Action onDone) {
    start();
    EaseRunner runner(EaseType::easeOutQuad, duration);
    while (runner.IsPlaying()) {
        move(show, std::clamp(runner.Run(false), 0.f, 1.f));
        co_await nextFrame();
    }
    popupRoutine = nullptr;
    if (show) co_return;
    target->canvas()->setEnabled(false);
    if (onDone) onDone();
}

PopupPanelEaserBottomUp::PopupPanelEaserBottomUp(Ref<IPopupPanel> target, Ref<UiRect> anchor,
                                                 Ref<UiRect> parent, Vec2 toPos)
    : PopupPanelEaserMoving(target, parent, 0.25f),
      anchor(anchor),
      toPos(toPos),
      hiddenPos{0, -App::mainUI->GetSceneOriginSize().y} {
    anchor->setAnchoredPosition(hiddenPos);
}

void PopupPanelEaserBottomUp::start() { fromPos = anchor->anchoredPosition(); }

void PopupPanelEaserBottomUp::move(bool show, float v) {
    anchor->setAnchoredPosition(lerp(fromPos, show ? toPos : hiddenPos, v));
    if (!parentCg) return;
    parentCg->alpha = show ? 1 - v : v;
    const float scale = show ? 1 - 0.1f * v : 0.9f + 0.1f * v;
    parent->node().setLocalScale({scale, scale, 1});
}

PopupPanelEaserPop::PopupPanelEaserPop(Ref<IPopupPanel> target, Ref<UiRect> parent)
    : PopupPanelEaserMoving(target, parent, 0.15f), cg(target->rt()->get<CanvasGroup>()) {}

void PopupPanelEaserPop::Show() {
    lastShow = Time::real;
    cg->alpha = 0;
    target->GetMono().node().setLocalScale({0.95f, 0.95f, 1});
    PopupPanelEaserMoving::Show();
}

bool PopupPanelEaserPop::IsWorking() const {
    return PopupPanelEaserMoving::IsWorking() || Time::real - lastShow < minimumDisplay;
}

void PopupPanelEaserPop::start() {
    fromAlpha = cg->alpha;
    fromScale = target->GetMono().node().localScale().x;
}

void PopupPanelEaserPop::move(bool show, float v) {
    cg->alpha = lerp(fromAlpha, show ? 1.f : 0.f, v);
    const float scale = lerp(fromScale, show ? 1 : 0.95f, v);
    target->GetMono().node().setLocalScale({scale, scale, 1});
    if (!parentCg) return;
    const float beneath = show ? 1 - 0.05f * v : 0.95f + 0.05f * v;
    parent->node().setLocalScale({beneath, beneath, 1});
}
