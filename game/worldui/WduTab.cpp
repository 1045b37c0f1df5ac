/*
 * Switches a tab between its selected and unselected look. A change of state first tells the
 * decorators on the same node, then blends the target colours, at once or over 0.12 seconds. A
 * click only passes the tab's key to the callback; the state stays as it is until SetSelected is
 * called.
 */
#include "game/worldui/WduTab.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/TweenExtensions.hpp"

REGISTER(WduMenu);
REGISTER(WduMenuDecoratorBubble);
CALLABLE(WduMenu, OnClickItem);

void WduMenuDecoratorBubble::OnSelected(bool on) {
    if (!on) return;
    moveRoutine.stop();
    moveRoutine =
        run(TweenExtensions::RunBubble(magnitude, [this](Vec3 scale) { node().setLocalScale(scale); }));
}

void WduMenuDecoratorBubble::fields(rec::Fields& v) { v("magnitude", magnitude); }

void WduMenu::onCreate() {
    for (const Ref<Component>& part : node().components())
        if (Ref<WduMenuDecorator> decorator = cast<WduMenuDecorator>(part)) decorators.push_back(decorator);
}

void WduMenu::Display(OnClick onClick, bool selected) {
    this->onClick = std::move(onClick);
    SetSelected(selected, false, true);
}

void WduMenu::SetSelected(bool selected, bool easing, bool force) {
    const WduMenuState to = selected ? WduMenuState::On : WduMenuState::Off;
    // Display forces its way past this check, so decorators are told even if the state stays the
    // same.
    if (state == to && !force) return;
    state = to;
    for (const Ref<WduMenuDecorator>& decorator : decorators) decorator->OnSelected(selected);
    // Each step blends from the colour it finds, so a change halfway doesn't jump, and v = 1 sets
    // the target colour exactly.
    auto colour = [this, selected](float v) {
        for (const WduMenuTarget& t : targets)
            t.target->color =
                lerp(t.target->color, selected ? t.onColor : t.offColor, std::clamp(v, 0.f, 1.f));
    };
    easingRoutine.stop();
    if (easing) {
        easingRoutine = run(TweenExtensions::RunEaseUnscaled(EaseType::easeInOutQuad, 0.12f, colour));
    } else {
        colour(1);
    }
}

void WduMenu::OnClickItem() {
    if (onClick) onClick(key);
}

void WduMenu::fields(rec::Fields& v) { v("_key", key)("_targets", targets); }
