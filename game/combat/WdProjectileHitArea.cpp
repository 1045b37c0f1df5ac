/*
 * Shows a warning, then strikes all that touch its area for a short time. Fire takes a copy of the
 * attack and sets timers for the sound, the strike and the return to the pool. The strike switches
 * the radar on, whose touches reach Hit through OnTouchUnit. With SetTraceTarget the area follows
 * a node until it goes back to the pool.
 */
#include "game/combat/WdProjectileHitArea.hpp"

#include "game/views/WdPxEffect.hpp"

REGISTER(WdProjectileHitArea);

void WdProjectileHitArea::onCreate() {
    WdProjectile::onCreate();
    radar->setActive(false);
    receive(radar);
}

void WdProjectileHitArea::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    // A copy, because loseCc changes it and the caller's attack must keep its effects.
    take(owner, attack->Clone(), from, to);
    if (removeCc) loseCc(this->attack);
    node().setLocalPosition(staring == WdProjectileHitAreaStarting::To ? to : from);
    BootDecorators(*this);
    runAfter(fireSoundAt, [this] { play(_fireSound); });
    FireEffect(owner);
    radar->setActive(false);
    // With fireAt 0.5 and radarDuration 0.2 the trigger is live from 0.5 to 0.7 seconds. life()
    // has to be longer than that, since the return to the pool switches the radar off.
    runAfter(fireAt, [this] { strike(); });
    runAfter(life(), [this] { goPooler->Return(this); });
    if (rotateToTarget) node().setLocalAngles({0, 0, angle()});
}

void WdProjectileHitArea::FireEffect(WdUnit& owner) {
    auto warn = [&](const Ref<WdPxEffect>& mold) {
        Ref<WdPxEffect> effect = playEffect(mold, pos());
        if (auto animated = cast<WdPxEffectAnimator>(effect); animated && traceActor)
            animated->SetTraceTarget(WdShotScene::bodyNodeOf(owner));
    };
    warn(prjEffect);
    // These come on top of prjEffect, for entries whose option matches the attack's opt1.
    for (const WdPtDcOptionalEffect& effect : prjOptionEffect)
        if (effect.option == attack->opt1) warn(effect.mold);
}

void WdProjectileHitArea::strike() {
    play(_hitSound);
    WdShotScene::PlayShake(attack->shake);
    for (const Ref<WdPxEffect>& effect : hitEffects) playEffect(effect, pos());
    WdShotScene::PlayShake(fireShake);
    radar->setActive(true);
    node().setLocalPosition(pos() - Vec2{0, 0.05f});
    runAfter(radarDuration, [this] { radar->setActive(false); });
}

void WdProjectileHitArea::Hit(WdUnit& unit) {
    Ref<WdAttack> hit = attack->Clone();
    // On the copy, so that units do not weaken the hit for each other: at 0.5 the third one still
    // gets 0.5, not 0.125.
    hit->attackRate *= attackRate;
    if (overridePower) hit->power = power;
    deal(*hit, unit, owner->pos());
    HitDecorators(true);
    PlayDamageEffect(unit);
}

void WdProjectileHitArea::PlayDamageEffect(WdUnit& unit) {
    playEffect(damageEffect, WdShotScene::bodyOf(unit));
}

void WdProjectileHitArea::SetTraceTarget(Ref<SceneNode> target) {
    traceActor = target;
    // Moves it at once, without waiting a frame in the old place.
    onFrame();
}

void WdProjectileHitArea::onFrame() {
    if (traceActor) node().setLocalPosition(traceActor->position());
}

void WdProjectileHitArea::OnGoingIntoPool() {
    radar->setActive(false);
    // Otherwise the next shot made from this object would cling to the old node.
    traceActor = nullptr;
    DeadDecorators(nullptr);
}

void WdProjectileHitArea::fields(rec::Fields& v) {
    WdProjectile::fields(v);
    v("fireAt", fireAt)("radarDuration", radarDuration)("attackRate", attackRate)("power", power)(
        "overridePower", overridePower)("radar", radar)("prjEffect", prjEffect)(
        "prjOptionEffect", prjOptionEffect)("hitEffects", hitEffects)("damageEffect", damageEffect)(
        "fireShake", fireShake)("staring", staring)("fireSoundAt", fireSoundAt)(
        "rotateToTarget", rotateToTarget)("removeCc", removeCc);
}
