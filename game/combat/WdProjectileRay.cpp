/*
 * Fires a beam that stands still, fades in and out, and hurts what touches it. Fire lays it from
 * the muzzle towards the target, lets the decorators work, fits box and picture to each other and
 * starts Play, which ends in the pool. OnTouchUnit deals the damage while owner and attack are
 * set.
 */
#include "game/combat/WdProjectileRay.hpp"

#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/views/WdPxEffect.hpp"

REGISTER(WdProjectileRay);

void WdProjectileRay::onCreate() {
    WdProjectile::onCreate();
    receive(anchor);
}

void WdProjectileRay::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    take(owner, attack, from, to);
    Arrange();
    BootDecorators(*this);
    // After the decorators, since they may change the length of the box that is read here.
    stretch();
    node().setActive(true);
    run(Play());
    play(_fireSound);
}

void WdProjectileRay::Arrange() {
    // The muzzle replaces the start that was passed in, so the direction has to be worked out
    // after this.
    if (owner->core()) from = owner->core()->projAnchor(0);
    owner->LookAt(to);
    node().setLocalPosition(from);
    direction = Normalized(to - from);
    pointTo({anchor});
}

/// As long as a decorator has made the box, the beam begins at the muzzle.
void WdProjectileRay::stretch() {
    auto* box = anchor->getInChildren<BoxCollider>(true);
    if (!box) return;
    const float length = box->size.y;
    // Half the length forward: a box 8 long then reaches from 0 to 8 instead of from -4 to 4.
    box->offset = {0, length / 2};
    if (!rayRenderer->sprite) return;
    rayRenderer->node().setLocalPosition(box->offset);
    // The sprite's width in units is stretched to the length: if it is 2 units wide, a length of 8
    // gives a scale of 4.
    rayRenderer->node().setLocalScale({length * Sprite::pixelsPerUnit / rayRenderer->sprite->size.x, 1, 1});
}

Routine<> WdProjectileRay::Play() {
    // Clear at first, then 0.1 seconds in, 0.2 full and 0.1 out: 0.4 in all, whatever life() says.
    rayRenderer->color = color.withAlpha(0);
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, 0.1f,
                                      [this](float v) { rayRenderer->color = color.withAlpha(v); });
    co_await seconds(0.2f);
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, 0.1f,
                                      [this](float v) { rayRenderer->color = color.withAlpha(1 - v); });
    goPooler->Return(this);
}

void WdProjectileRay::OnTouchUnit(WdUnit& unit) {
    if (!owner || !attack) return;
    deal(*attack, unit, pos());
    playEffect(hitEffect, WdShotScene::bodyOf(unit));
}

void WdProjectileRay::OnGoingIntoPool() {
    // Makes OnTouchUnit ignore touches that still arrive afterwards.
    owner = nullptr;
    DeadDecorators(nullptr);
}

void WdProjectileRay::fields(rec::Fields& v) {
    WdProjectile::fields(v);
    v("anchor", anchor)("rayRenderer", rayRenderer)("hitEffect", hitEffect)("color", color);
}
