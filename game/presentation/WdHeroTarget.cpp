#include "game/presentation/WdHeroTarget.hpp"

#include "game/app/TweenExtensions.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/WdEventBus.hpp"

REGISTER(WdHeroTargetArrow);
REGISTER(WdHeroTargetRect);
REGISTER(WdHeroTargetMarker);

static Ref<WdUnitActorCore> coreOf(const Ref<WdUnit>& unit) {
    return unit ? cast<WdUnitActorCore>(unit->core()) : nullptr;
}

// --- Following

void WdHeroTarget::onEnable() {
    traceRoutine.stop();
    traceRoutine = run(TraceTarget());
}

Vec2 WdHeroTarget::GetTargetPosition() const {
    if (!target) return {0, 1000};
    const Ref<WdUnitActorCore> core = coreOf(target);
    const SceneNode& hero = *node().parent()->parent()->parent();
    return Vec2(target->pos()) + (core ? core->targetAnchor : Vec2{}) - hero.localPosition().xy();
}

Routine<> WdHeroTarget::TraceTarget() {
    while (true) {
        node().setLocalPosition(GetTargetPosition());
        co_await nextFrame();
    }
}

void WdHeroTarget::SetTarget(Ref<WdUnit> unit) {
    const Ref<WdUnit> before = std::exchange(target, unit);
    if (!unit || unit == before) return;
    traceRoutine.stop();
    const Vec2 from = coreOf(before) ? node().localPosition().xy() : GetTargetPosition();
    beginMove();
    traceRoutine = run(moveOver(from));
}

Routine<> WdHeroTarget::moveOver(Vec2 from) {
    co_await TweenExtensions::RunEase(EaseType::easeInOutQuad, 0.3f, [this, from](float v) {
        v = std::clamp(v, 0.f, 1.f);
        node().setLocalPosition(lerp(from, GetTargetPosition(), v));
        onMove(v);
    });
    co_await TraceTarget();
}

void WdHeroTarget::fade(EaseType ease, float duration, float to) {
    opacityRoutine.stop();
    opacityRoutine = run(fadeTo(ease, duration, to));
}

Routine<> WdHeroTarget::fadeTo(EaseType ease, float duration, float to) {
    const auto all = sprites();
    const float from = all.front()->color.a;
    co_await TweenExtensions::RunEase(ease, duration, [all, from, to](float v) {
        for (const auto& sprite : all) sprite->color = {1, 1, 1, lerp(from, to, v)};
    });
}

// --- Looks

void WdHeroTargetArrow::fields(rec::Fields& v) { v("arrow", arrow); }

void WdHeroTargetRect::fields(rec::Fields& v) { v("tl", tl)("tr", tr)("bl", bl)("br", br); }

void WdHeroTargetRect::onEnable() {
    WdHeroTarget::onEnable();
    run(PlayIdle());
}

void WdHeroTargetRect::beginMove() {
    fromSize = targetSize;
    const Ref<WdUnitActorCore> core = coreOf(target);
    toSize = core ? core->targetSize : Vec2{1, 1};
}

void WdHeroTargetRect::onMove(float v) { targetSize = lerp(fromSize, toSize, v); }

void WdHeroTargetRect::spread(Vec2 distance) {
    tl->node().setLocalPosition({-distance.x, distance.y});
    tr->node().setLocalPosition({distance.x, distance.y});
    bl->node().setLocalPosition({-distance.x, -distance.y});
    br->node().setLocalPosition({distance.x, -distance.y});
}

Routine<> WdHeroTargetRect::PlayIdle() {
    auto distance = [this](float margin) { return targetSize * 0.5f + Vec2{margin, margin}; };
    auto go = [this, distance](EaseType ease, float fromMargin, float toMargin) {
        const Vec2 from = distance(fromMargin);
        return TweenExtensions::RunEase(ease, 0.25f, [this, distance, from, toMargin](float v) {
            spread(lerp(from, distance(toMargin), v));
        });
    };
    while (true) {
        co_await go(EaseType::easeOutQuad, 0.1f, 0.2f);
        co_await go(EaseType::easeInQuad, 0.2f, 0.1f);
    }
}

// --- Marker

void WdHeroTargetMarker::fields(rec::Fields& v) { v("anchor", anchor)("rectTarget", rectTarget); }

void WdHeroTargetMarker::Boot(WdHero& hero) {
    WdEventBus& bus = *hero.ws().eventBus;
    bus.onScriptPlayStart.Remove(this, &WdHeroTargetMarker::OnScriptPlayStart);
    bus.onScriptPlayDone.Remove(this, &WdHeroTargetMarker::OnScriptPlayDone);
    bus.onScriptPlayStart.Add(this, &WdHeroTargetMarker::OnScriptPlayStart);
    bus.onScriptPlayDone.Add(this, &WdHeroTargetMarker::OnScriptPlayDone);
    this->hero = &hero;
    rectTarget->node().setActive(hero.main);
    runAfter(0.1, [this] { SetTarget(this->hero->target); });
}

void WdHeroTargetMarker::SetTarget(Ref<WdUnit> unit) {
    if (hero && hero->main) rectTarget->SetTarget(unit);
}
