/*
 * Common life of views for standing or lying things: ready() dresses and boots the core, onFrame()
 * passes on state changes and writes the view's position into the unit's record, and
 * OnGoingIntoPool() undoes the binding.
 */
#include "game/views/WdThingActor.hpp"

#include "game/app/TweenExtensions.hpp"

void WdThingActor::fields(rec::Fields& v) { v("anchor", anchorNode); }

void WdThingActor::ready(WdUnit& unit, WdUnitActorCore& core, std::string_view kind) {
    unitCore = &core;
    nextAnim = WdUnitState::None;
    SetBaseColor({1, 1, 1, 1});
    SetBaseTint({0, 0, 0, 1});
    node().setLocalPosition(Vec2(unit.pos()));
    node().name = str(kind, unit.no());
    core.node().setLocalPosition({});
    core.Boot(unit);
}

void WdThingActor::onFrame() {
    WdVec* record = recordPos();
    // While unbound, a requested animation stays waiting in nextAnim.
    if (!record) return;
    if (nextAnim != WdUnitState::None) unitCore->SetAnimation(std::exchange(nextAnim, WdUnitState::None), 0);
    *record = pos();
}

void WdThingActor::OnGoingIntoPool() {
    if (!unitCore) return;  // never booted
    goPooler->Return(unitCore);
    nextAnim = WdUnitState::None;
    release();
    // Cleared last, so release() can still reach the core, and a second return stops at the check
    // above.
    unitCore = nullptr;
}

Routine<> WdThingActor::PlaySquash(Ref<SceneNode> node) {
    struct Step {
        float seconds;
        Vec2 scale;
    };
    constexpr Step steps[] = {
        {0.1f, {1.03f, 0.875f}}, {0.05f, {1, 1.03f}}, {0.03f, {1, 0.97f}}, {0.02f, {1, 1}}};
    for (const Step& step : steps)
        co_await TweenExtensions::ScaleTo(node, EaseType::easeOutQuad, step.seconds, {step.scale, 1});
}
