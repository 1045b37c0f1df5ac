/*
 * Runs an attack whose animation sets the moment of the shot: Run waits for the clip while the
 * clip's events reach OnAnimEvent, which aims or fires. Subclasses change the steps through the
 * virtual methods.
 */
#include "game/units/WdEmProjectileAttack.hpp"

WdEmProjectileAttack::WdEmProjectileAttack(WdEnemy& enemy)
    : WdEmAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}

Routine<> WdEmProjectileAttack::Run(Ref<WdUnitAction> action) {
    this->action = action;
    // A guide from the previous attack must not count, or this shot would go to the old targetPos.
    hasGuide = false;
    co_await OnBeforeRun();
    co_await attackHero();
    co_await OnAfterRun();
    idle();
}

Routine<> WdEmProjectileAttack::OnBeforeRun() { co_await nextFrame(); }
Routine<> WdEmProjectileAttack::OnAfterRun() { co_await nextFrame(); }

void WdEmProjectileAttack::OnAnimEvent(const std::string& key) {
    if (key == "fire") {
        OnFire();
    } else if (key == "guide") {
        OnGuide();
        hasGuide = true;
    }
}

void WdEmProjectileAttack::OnGuide() {
    helper->PlayGuide(0.5f, [me = Ref<WdEmProjectileAttack>(this)](WdVec pos) {
        if (me) me->targetPos = pos;
    });
}

void WdEmProjectileAttack::OnFire() {
    // With the hero dead there is neither a shot nor a report of one.
    if (!heroLives()) return;
    FireProjectile(FireRate(), hasGuide ? targetPos : hero().pos());
    if (!CustomNotifyAttackFired()) notifyFired();
}

void WdEmProjectileAttack::FireProjectile(float rate, WdVec toPos) {
    if (action) helper->Fire(action->type, rate, toPos);
}
