/*
 * Throws a mine to its target, where it waits for a touch or the end of its life. Fire arms the
 * trigger, starts the flight and sets the timer. A touch goes through Attack, which deals the
 * damage, disarms the mine and calls end; end plays the death clip and sends it to the pool.
 */
#include "game/combat/WdProjectileMine.hpp"

#include "engine/animation/Animator.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdProjectileMine);

void WdProjectileMine::onCreate() {
    WdProjectile::onCreate();
    receive(radar);
}

void WdProjectileMine::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    take(owner, attack, from, to);
    node().setActive(true);
    // An earlier touch has switched the colliders off, and the object is used again.
    arm(true);
    BootDecorators(*this);
    PlayAnim(WdPixelAnimState::Birth);
    run(fly());
    runAfter(life(), [this] { end(); });
    play(_fireSound);
}

Routine<> WdProjectileMine::fly() {
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, (to - from).length() / _speed, [this](float v) {
        node().setLocalPosition(lerp(from, to, std::clamp(v, 0.f, 1.f)));
    });
}

/// Only the colliders: whoever stepped on it in the same moment feels it too.
void WdProjectileMine::arm(bool on) {
    for (Collider* trigger : radar->allInChildren<Collider>(true)) trigger->setEnabled(on);
}

void WdProjectileMine::PlayAnim(WdPixelAnimState state) {
    if (animator) animator->play(rec::enumName(state));
}

// Leaves time for the death clip; with no animator it goes at once.
float WdProjectileMine::GetReturnDelay() const { return animator ? animator->length("Death") : 0; }

void WdProjectileMine::end() {
    PlayAnim(WdPixelAnimState::Death);
    run(goPooler->ReturnWithDelay(this, GetReturnDelay()));
}

void WdProjectileMine::Attack(WdUnit& unit) {
    play(_hitSound);
    Hit(unit);
    playEffect(hitEffect, corePlace());
    arm(false);
    end();
    HitDecorators(true);
}

void WdProjectileMine::Hit(WdUnit& unit) {
    const double now = worldService->world->time.timestamp;
    // A unit not met before starts at 0 here. Hurt at 10 with an interval of 0.5, it is spared
    // until 10.5.
    double& until = invincible[unit.key()];
    if (now < until || !attack) return;
    deal(*attack, unit, pos());
    until = now + interval;
}

void WdProjectileMine::OnGoingIntoPool() {
    // The next throw must not spare units that this one has hurt.
    invincible.clear();
    DeadDecorators(nullptr);
}

void WdProjectileMine::fields(rec::Fields& v) {
    WdProjectile::fields(v);
    v("speed", _speed)("animator", animator)("radar", radar)("hitEffect", hitEffect)("interval", interval);
}
