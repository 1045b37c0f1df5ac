/*
 * Throws a projectile out to its target in the first half of its life and back to its owner in the
 * second. Fire sets it up and starts Play, which moves it and hands it back to the pool. Touches
 * on the way deal damage but do not stop the flight.
 */
#include "game/combat/WdProjectileBoomerang.hpp"

#include "engine/draw/Trail.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/views/WdPxEffect.hpp"

REGISTER(WdProjectileBoomerang);

void WdProjectileBoomerang::onCreate() {
    WdProjectile::onCreate();
    if (!_trans) _trans = &node();
    for (Trail* trail : node().allInChildren<Trail>(true)) trailRenderers.emplace_back(trail);
}

void WdProjectileBoomerang::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    take(owner, attack, from, to);
    node().setActive(true);
    pointTo(_autoAngleTargets);
    BootDecorators(*this);
    run(Play());
    playFireSound();
}

Routine<> WdProjectileBoomerang::Play() {
    _trans->setLocalPosition(from);
    // After the move to the start; otherwise the trail would draw a streak from where the last
    // flight ended.
    for (const Ref<Trail>& trail : trailRenderers) trail->clear();
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, _life / 2, [this](float v) {
        _trans->setLocalPosition(lerp(from, to, std::clamp(v, 0.f, 1.f)));
    });
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, _life / 2, [this](float v) {
        // The owner's place is read anew at each step, so it comes home even to an owner who has
        // walked on.
        _trans->setLocalPosition(lerp(to, Vec2(owner->pos()), std::clamp(v, 0.f, 1.f)));
    });
    DeadDecorators(nullptr);
    goPooler->Return(this);
}

void WdProjectileBoomerang::OnTouchUnit(WdUnit& unit) {
    if (!attack) return;
    play(_hitSound);
    // A copy for each touch, so that the shot's own attack stays as it was for the next one.
    deal(*attack->Clone(), unit, behind());
    HitDecorators(false);
    playEffect(_hitEffect, corePlace());
}

void WdProjectileBoomerang::fields(rec::Fields& v) {
    WdProjectile::fields(v);
    v("trans", _trans)("hitEffect", _hitEffect)("autoAngleTargets", _autoAngleTargets);
}
