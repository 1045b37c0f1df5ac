#include "game/views/WdEnemyActor.hpp"

#include "engine/motion/Motion.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitCollisionRadar.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdEnemyActor);

void WdEnemyActor::fields(rec::Fields& v) { v("anchor", anchorNode); }

void WdEnemyActor::onCreate() {
    nav = get<Agent>();
    rbody = get<Body>();
    collider2D = get<CircleCollider>();
    touches = get<WdUnitCollisionRadar>();
    nav->setEnabled(false);
    orders = make<WdOrderQueue>(*this, WdOrderQueue::Rules{},
                                [this](Ref<WdUnitAction> order) { return actionHandler->PlayAction(order); });
}

void WdEnemyActor::OnGettingOutPool() { nav->setEnabled(false); }

// --- Binding

void WdEnemyActor::Boot(WdEnemy& enemy, WdUnitActorCore& core) {
    this->enemy = &enemy;
    unitCore = &core;
    ccDirty = true;
    doingDead = false;
    returnEasingDuration = 0.3f;
    SetBaseColor({1, 1, 1, 1}, 1);
    SetBaseTint({0, 0, 0, 1});
    node().setLocalPosition(Vec2(enemy.pos()));
    node().name = str("Enemy", enemy.entity->area.code(), ":", enemy.no());
    core.node().setLocalPosition({});
    core.onAnimEvent.Add(this, &WdEnemyActor::OnAnimEvent);
    core.Boot(enemy);
    enemy.SetActor(this);
    if (touches) touches->Boot();
    if (core.unitRadar) core.unitRadar->SetRange(4.5f);
    actionHandler = make<WdEnemyActionHandler>(enemy);  // its attacks listen to both radars
    orders->Boot(enemy);
    if (core.unitRadar) core.unitRadar->onUnitEnter().Add(this, &WdEnemyActor::OnUnitEnter);
    enemy.ws().eventBus->onScriptPlayStart.Add(this, &WdEnemyActor::OnScriptPlayStart);
    readyBody(core.moveMode == WdUnitMoveMode::Normal && !enemy.IsDead());
    TurnCollider(true);
    if (enemy.IsDead()) {  // it lay here when the area was left
        enemy.stats()->ccs.clear();
        core.SetAnimation(WdUnitState::Death, 1);
        MakeDeadBody(0);
    } else if (core.HasOverrideAnim(WdUnitState::Birth) && !enemy.entity->boss && enemy.playBirth) {
        run(PlayBirth());
    }
}

void WdEnemyActor::readyBody(bool canMove) {
    const RuleEnemy& rule = *enemy->rule;
    const bool flies = rule.body == WdEnemyBodyType::Fly;
    node().layer = flies ? 11 : 0;
    nav->type = flies ? 1 : 0;
    nav->setAreas(flies ? std::vector<std::string_view>{"Walkable", "Deck", "Sea"}
                        : std::vector<std::string_view>{"Walkable", "Deck"});
    nav->priority = enemy->entity->boss ? 30 : 50;
    nav->writePosition = true;  // a push may have been cut short in the view's last life
    rbody->setVelocity({});
    rbody->frozen = !canMove;
    rbody->mass = rule.mass;
    if (collider2D) {
        collider2D->radius = rule.radius;
        collider2D->offset = {0, 0.7f * rule.radius};
    }
    if (!canMove) return;
    runNextFrame([this] {
        if (enemy->IsDead()) return;
        nav->setEnabled(true);
        nav->warp(enemy->pos());
        UpdateNavSpeed();
    });
}

Routine<> WdEnemyActor::PlayBirth() {
    if (enemy->entity->isBorn) co_return;
    enemy->entity->isBorn = true;
    const Ref<WdUnitActorCore> core = unitCore;
    const float length = core->GetAnimLen(WdUnitState::Birth), hidden = std::max(length - 0.15f, 0.f);
    core->TurnCollider(false);
    enemy->SetState(WdUnitState::Birth);
    core->SetAnimation(WdUnitState::Birth, 0);
    co_await seconds(hidden);
    if (!enemy->IsDead()) core->TurnCollider(true);
    co_await seconds(length - hidden);
    enemy->SetState(WdUnitState::Idle);
}

void WdEnemyActor::OnGoingIntoPool() {
    const Ref<WdEnemy> gone = enemy;
    const Ref<WdUnitActorCore> core = unitCore;
    if (!gone) return;  // never booted
    core->onAnimEvent.Remove(this, &WdEnemyActor::OnAnimEvent);
    goPooler->Return(core);
    orders->Clear();
    side = WdUnitFaceSide::None;
    nextAnim = WdUnitState::None;
    gone->ws().eventBus->onScriptPlayStart.Remove(this, &WdEnemyActor::OnScriptPlayStart);
    gone->ws().eventBus->onEnemyActorReturn.Fire(gone);
    gone->RemoveActor();
    actionHandler = nullptr;
    debugBT = nullptr;
    enemy = nullptr;
    unitCore = nullptr;
}

// --- Every frame

void WdEnemyActor::onFrame() {
    if (!enemy) return;
    if (nextAnim != WdUnitState::None) unitCore->SetAnimation(std::exchange(nextAnim, WdUnitState::None), 0);
    enemy->entity->pos = pos();
    if (!ccDirty) return;
    DisplayCcEffect();
    UpdateNavSpeed();
}

void WdEnemyActor::DisplayCcEffect() {
    ccPresenter.DisplayAll(*this);
    ccDirty = false;
}

void WdEnemyActor::UpdateNavSpeed() {
    float boost = 0;
    if (enemy->ws().area && enemy->ws().area->key().IsParty())
        boost = enemy->entity->boss ? enemyService->GetPartyBossSpeedBoost()
                                    : enemyService->GetPartyEnemySpeedBoost();
    nav->speed =
        std::max(0.f, WdUtil::ValueFor(enemy->rule->walkSpeed) * (boost + enemy->stats()->moveSpdBoost));
}

// --- Orders

void WdEnemyActor::PlayActions(std::vector<Ref<WdUnitAction>> actions) { orders->Play(std::move(actions)); }
void WdEnemyActor::StopAction() { orders->Stop(); }

void WdEnemyActor::OnChangeState(WdUnitState, WdUnitState to) {
    nextAnim = to;
    if (to != WdUnitState::Walk && nav->enabled()) nav->stop();
}

void WdEnemyActor::WalkTo(WdVec to) {
    enemy->SetState(WdUnitState::Walk);
    LookAt(to);
    if (nav->enabled()) nav->setDestination(to);
}

void WdEnemyActor::AttackTo(WdHero& hero, WdUnitState state) {
    enemy->SetState(state);
    LookAt(hero.pos());
}

void WdEnemyActor::OnSetPosition(WdVec pos) {
    node().setLocalPosition(Vec2(pos));
    if (nav->enabled()) nav->warp(pos);
}

void WdEnemyActor::TurnCollider(bool on) {
    if (collider2D) collider2D->setEnabled(on);
    unitCore->TurnCollider(on);
}

Ref<Object> WdEnemyActor::collisionRadar() const { return touches; }

void WdEnemyActor::OnAnimEvent(std::string key) { actionHandler->OnAnimEvent(key); }

void WdEnemyActor::OnUnitEnter(Ref<WdUnit> unit) {
    if (unit->type() == WdUnitType::Hero) enemy->SetFoundHero(true);
}

// --- Hits

void WdEnemyActor::OnHit(WdDamageSet& damages) {
    damageRoutine.stop();
    damageRoutine = run(PlayDamageEffect());
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayShake(damages.shake);
    actionHandler->OnDamage(damages);
    if (damages.power > 0) knockBack(damages);
}

void WdEnemyActor::knockBack(WdDamageSet& damages) {
    float force = damages.power * (enemy->entity->boss ? 0.25f : 1);
    // Who flies already is pushed less.
    if (const float speed = rbody->velocity().length(); speed > 0.5f) force /= 2 * speed;
    nav->writePosition = false;
    rbody->push(Vec2(damages.direction) * force);
    recovery.stop();
    recovery = run(RecoverNavUpdatePosition());
}

Routine<> WdEnemyActor::RecoverNavUpdatePosition() {
    do {
        co_await seconds(0.05);
    } while (rbody->velocity().length2() >= 4);
    if (nav->enabled()) nav->warp(pos());
    nav->writePosition = true;
    rbody->setVelocity({});
}

void WdEnemyActor::OnCcAttached(WdCc& cc) {
    if (cc.type == WdCcType::Hurt && !WdUtil::IsSkillState(enemy->state())) StopAction();
    ccDirty = true;
}

// --- Death

void WdEnemyActor::OnDead() {
    Clear(false);
    const float length = unitCore->GetAnimLen(WdUnitState::Death);
    if (unitCore->deadEffect != WdEffectType::None)
        worldService->presenters->unitFactory()->effectFactory().PlayEffect(unitCore->deadEffect,
                                                                            unitCore->bodyAnchor->position());
    if (enemy->rule->body == WdEnemyBodyType::Incorruptible) MakeDeadBody(length);
    runAfter(length, [this] {
        enemy->stats()->ccs.clear();
        DisplayCcEffect();
    });
}

void WdEnemyActor::MakeDeadBody(float delay) {
    runAfter(delay, [this] {
        TurnCollider(false);
        nav->setEnabled(false);
    });
}

void WdEnemyActor::Clear(bool force) {
    if (doingDead) return;
    doingDead = true;
    nav->setEnabled(false);
    unitCore->OnDead();
    actionHandler->OnDead();
    const bool stays = enemy->rule->body == WdEnemyBodyType::Incorruptible && !enemy->entity->area.IsGym();
    if (stays && !force) return;
    const float length = unitCore->GetAnimLen(WdUnitState::Death);
    if (returnEasingDuration > 0)
        runAfter(length, [this] { run(SetOpacity(EaseType::easeOutQuad, returnEasingDuration, 0)); });
    run(goPooler->ReturnWithDelay(this, length + returnEasingDuration));
}
