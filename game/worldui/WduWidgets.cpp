/*
 * Animates small pieces of UI: popups that bounce in and fade out, blinking buttons, a bounce on a
 * click and a sliding switch. Each keeps the handle of its routine and stops it before starting
 * another, so a new animation replaces the old one. The popup easer splits its work: born swings
 * the panel's scale, while move handles the fade, the shrinking on hiding and the panel beneath.
 */
#include "game/worldui/WduWidgets.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"

REGISTER(WduAnimButton);
REGISTER(WduButtonBubble);
REGISTER(Radio);
CALLABLE(Radio, OnClickItem);

PopupPanelEaserBubble::PopupPanelEaserBubble(Ref<IPopupPanel> target, Ref<UiRect> parent)
    : PopupPanelEaserMoving(target, parent, 0.15f), cg(target->rt()->get<CanvasGroup>()) {}

void PopupPanelEaserBubble::Show() {
    bornRoutine.stop();
    // The panel has to be transparent before the base class begins, since start takes the alpha it
    // finds as the beginning of the fade.
    cg->alpha = 0;
    PopupPanelEaserMoving::Show();
    bornRoutine = target->GetMono().run(born(&target->rt()->node(), target->rt()->size()));
}

void PopupPanelEaserBubble::Hide(Action onDone) {
    // A swing still under way would write the same scale that move shrinks on hiding.
    bornRoutine.stop();
    PopupPanelEaserMoving::Hide(std::move(onDone));
}

Routine<> PopupPanelEaserBubble::born(Ref<SceneNode> panel, Vec2 size) {
    // Dividing by the size makes panels of any size swing by the same distance. At a width of 800,
    // sx is 0.5 and a part of 0.03 scales to 1.015, which is 12 units wider.
    const float sx = 400 / size.x, sy = 400 / size.y;
    auto stretch = [&](float part, float duration) {
        return TweenExtensions::ScaleTo(panel, EaseType::easeOutQuad, duration,
                                        {1 + part * sx, 1 - part * sy, 1});
    };
    co_await stretch(0.03f, 0.1f);
    co_await stretch(-0.025f, 0.05f);
    co_await stretch(0.02f, 0.03f);
    co_await stretch(0, 0.02f);
}

void PopupPanelEaserBubble::start() {
    fromAlpha = cg->alpha;
    fromScale = target->rt()->node().localScale();
}

void PopupPanelEaserBubble::move(bool show, float v) {
    cg->alpha = lerp(fromAlpha, show ? 1.f : 0.f, v);
    if (!show) target->rt()->node().setLocalScale(lerp(fromScale, Vec3{0.95f, 0.95f, 0.95f}, v));
    if (!parentCg) return;
    // The panel beneath shrinks to 0.95 on showing and grows back to 1 on hiding; halfway it is at
    // 0.975 both ways.
    const float beneath = show ? 1 - 0.05f * v : 0.95f + 0.05f * v;
    parent->node().setLocalScale({beneath, beneath, 1});
}

void WduAnimButton::onCreate() {
    if (!cg) cg = get<CanvasGroup>();
}

void WduAnimButton::TurnON() {
    node().setActive(true);
    animRoutine.stop();
    animRoutine = run(animType == WduAnimType::Light ? Light() : Flicker());
}

void WduAnimButton::TurnOff() {
    animRoutine.stop();
    // The routine can be stopped at any alpha, so full opacity is restored; the node stays active.
    cg->alpha = 1;
}

Routine<> WduAnimButton::Flicker() {
    for (;;) {
        cg->alpha = 1;
        co_await seconds(0.25);
        cg->alpha = 0.01f;
        co_await seconds(0.25);
    }
}

Routine<> WduAnimButton::Light() {
    for (;;) {
        co_await TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 0.5f, 1, {}, false);
        co_await TweenExtensions::AlphaTo(cg, EaseType::easeInQuad, 0.5f, 0.5f, {}, false);
    }
}

void WduAnimButton::fields(rec::Fields& v) { v("cg", cg)("animType", animType); }

void WduButtonBubble::onCreate() { get<Button>()->clicked.Add(this, &WduButtonBubble::OnClickItem); }

void WduButtonBubble::OnClickItem() {
    moveRoutine.stop();
    moveRoutine =
        run(TweenExtensions::RunBubble({1.2f, 1.2f}, [this](Vec3 scale) { node().setLocalScale(scale); }));
}

void Radio::Display(bool isChecked, OnChanged onChanged) {
    this->onChanged = std::move(onChanged);
    SetChecked(isChecked, false);
}

void Radio::SetChecked(bool on, bool easing) {
    isChecked = on;
    UiRect* knob = core->get<UiRect>();
    // Colour and position start from their present values, so a click during the slide turns it
    // round without a jump.
    auto move = [this, knob = Ref<UiRect>(knob), fromC = background->color, toC = on ? onColor : offColor,
                 fromPos = knob->anchoredPosition(), toPos = Vec2{on ? 20.f : -20.f, 0}](float v) {
        v = std::clamp(v, 0.f, 1.f);
        background->color = lerp(fromC, toC, v);
        knob->setAnchoredPosition(lerp(fromPos, toPos, v));
    };
    changeRoutine.stop();
    if (easing) {
        changeRoutine = run(TweenExtensions::RunEaseUnscaled(EaseType::easeInOutQuad, 0.2f, move));
    } else {
        move(1);
    }
}

void Radio::OnClickItem() {
    soundService->PlayFx("click", true);
    // SetChecked doesn't call onChanged itself, so only clicks are reported, with the new value.
    SetChecked(!isChecked, true);
    if (onChanged) onChanged(isChecked);
}

void Radio::fields(rec::Fields& v) {
    v("offColor", offColor)("onColor", onColor)("background", background)("core", core);
}
