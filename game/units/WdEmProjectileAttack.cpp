#include "game/units/WdEmProjectileAttack.hpp"

#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"

WdEmProjectileAttack::WdEmProjectileAttack(WdEnemy& enemy)
    : enemy(&enemy), helper(WdIEmProjectileHelper::make(enemy)) {}

Routine<> WdEmProjectileAttack::Run(Ref<WdUnitAction> action) {
    this->action = action;
    hasGuide = false;
    co_await OnBeforeRun();
    state = WdUnitUtil::GetAttackState(action->type);
    enemy->actor->AttackTo(*enemy->ws().hero, state);
    co_await enemy->core()->WaitForAnimDone(state, 1);
    co_await OnAfterRun();
    enemy->SetState(WdUnitState::Idle);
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
    Ref<WdHero> hero = enemy->ws().hero;
    if (!hero || hero->IsDead()) return;
    FireProjectile(FireRate(), hasGuide ? targetPos : hero->pos());
    if (!CustomNotifyAttackFired() && action) enemy->NotifyAttackFired(*action);
}

void WdEmProjectileAttack::FireProjectile(float rate, WdVec toPos) {
    if (action) helper->Fire(action->type, rate, toPos);
}
