/*
 * Draws a frame around whatever has the focus. WduUITarget compares the focus with the last one in
 * every frame and passes a change on to the core; a change of device shows or hides the frame as
 * well. The core then runs two endless routines, one that measures the target and one that moves
 * the corners, which share targetSize.
 */
#include "game/app/WduUITarget.hpp"

#include "engine/core/Log.hpp"
#include "engine/input/Input.hpp"
#include "game/app/App.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"

REGISTER(WduUITarget);
REGISTER(WduUITargetCore);

void WduUITargetCore::fields(rec::Fields& v) {
    v("parent", parent)("rt", rt)("tl", tl)("tr", tr)("bl", bl)("br", br);
}

void WduUITargetCore::SetTarget(Ref<UiRect> target) {
    this->target = target;
    // Measured before the corners are placed, so they fit the new target at once. The old routines
    // must stop, or two pairs would move the same corners.
    CalculateSize();
    spread(targetSize / 2);
    idleRoutine.stop();
    updateSizeRoutine.stop();
    idleRoutine = run(IdleRoutine());
    updateSizeRoutine = run(UpdateSizeRoutine());
}

/// What is framed may move, grow and go.
void WduUITargetCore::CalculateSize() {
    if (!target || !target->alive()) {
        target = nullptr;
        node().setActive(false);
        return;
    }
    targetSize = target->size();
    // The target may hang elsewhere in the tree, so its centre goes through world space into the
    // parent's.
    rt->setAnchoredPosition(parent->toLocal(target->worldBounds().center()));
}

void WduUITargetCore::spread(Vec2 half) {
    // Offsets from the centre, with y upwards: a target of 100 by 40 puts `tl` at {-50, 20} and
    // `br` at {50, -20}.
    tl->setAnchoredPosition({-half.x, half.y});
    tr->setAnchoredPosition(half);
    bl->setAnchoredPosition(-half);
    br->setAnchoredPosition({half.x, -half.y});
}

Routine<> WduUITargetCore::UpdateSizeRoutine() {
    for (;; co_await nextFrame()) CalculateSize();
}

Routine<> WduUITargetCore::IdleRoutine() {
    for (;;) {
        // `from` is fixed when the tween starts, but the goal is read anew at each step, so the
        // frame follows a target that grows. A half width of 50 goes to 60 and back in half a
        // second, even while the game's clock stands still.
        co_await TweenExtensions::RunEaseUnscaled(
            EaseType::easeOutQuad, 0.25f, [this, from = targetSize / 2](float v) {
                spread(lerp(from, targetSize / 2 + Vec2{10, 10}, std::clamp(v, 0.f, 1.f)));
            });
        co_await TweenExtensions::RunEaseUnscaled(
            EaseType::easeInQuad, 0.25f, [this, from = targetSize / 2 + Vec2{10, 10}](float v) {
                spread(lerp(from, targetSize / 2, std::clamp(v, 0.f, 1.f)));
            });
    }
}

void WduUITarget::fields(rec::Fields& v) { v("core", core); }

void WduUITarget::onStart() {
    if (!App::ready) return;
    inputService->onDeviceChange.Add(this, &WduUITarget::OnDeviceChange);
    // The topic tells only of changes, so the present device is applied by hand.
    OnDeviceChange(inputService->type);
}

void WduUITarget::OnDeviceChange(WdInputType type) {
    SceneNode* focused = UiFocus::get();
    SetTarget(type != WdInputType::None && focused ? focused->get<UiRect>() : nullptr);
}

void WduUITarget::SetTarget(Ref<UiRect> target) {
    const bool shown = target && inputService->type != WdInputType::None;
    // Switched on first, since the core may switch itself off again in SetTarget when the target
    // is gone.
    SceneNodeExtensions::SetActive(core, shown);
    if (shown) core->SetTarget(target);
}

void WduUITarget::onFrame() {
    Ref<SceneNode> focused = UiFocus::get();
    // A focused node that was hidden loses the focus, or the frame would surround something
    // invisible.
    if (focused && !focused->activeInScene()) {
        UiFocus::clear();
        focused = nullptr;
    }
    if (focused == currentSelectedSceneNode) return;
    // Not for what a popup selects when it opens
    const bool isMoved = focused && currentSelectedSceneNode && Input::move().length() > 0.5f;
    if (isMoved) soundService->PlayFx("focus", true);
    // Must be set before OnUpdateTarget, which reads it.
    currentSelectedSceneNode = focused;
    if (focused) log::debug("focused: " + focused->name);
    OnUpdateTarget();
}

void WduUITarget::OnUpdateTarget() {
    Ref<UiRect> rect = currentSelectedSceneNode ? currentSelectedSceneNode->get<UiRect>() : nullptr;
    SetTarget(rect);
    // Fires with none too, and also when the device keeps the frame hidden.
    onUpdateTarget.Fire(rect);
}
