/*
 * Shows one enemy from Boot() until it returns to the pool. Boot() binds unit, core, radars and
 * body and makes the action handler; from then on the order queue passes orders to that handler,
 * while onFrame() picks between walking and idle clips and sorts corpses. Hits and conditions may
 * shake, push or interrupt the enemy. Death goes through Clear(), which either leaves the body
 * lying or fades it and returns the actor. OnGoingIntoPool() undoes the binding, so the same actor
 * can be booted for another enemy.
 */
#include "game/views/WdEnemyActor.hpp"

#include "engine/motion/Motion.hpp"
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

void WdEnemyActor::onCreate() {
    WdFighterActorOf::onCreate();
    touches = get<WdUnitCollisionRadar>();
    givesUp = false;
    // The lambda looks up actionHandler when an order runs, so the queue made once here works with
    // the new handler of each Boot().
    orders = make<WdOrderQueue>(*this, WdOrderQueue::Rules{},
                                [this](Ref<WdUnitAction> order) { return actionHandler->PlayAction(order); });
}

// --- Binding

// Whoever stays where he fell lies behind all else, even drains: a large one would hide them. Only while a
// story is told his face matters more.
static constexpr int standing = 10, fallen = 0;

void WdEnemyActor::Boot(WdEnemy& enemy, WdUnitActorCore& core) {
    this->enemy = &enemy;
    // The actor is reused: without this reset a former death would make Clear() return at once and
    // keep the new enemy sorted as a corpse.
    doingDead = lies = false;
    core.SetSortingOrder(standing);
    // SetReturnEasingDuration() may have changed this for the enemy shown before.
    returnEasingDuration = 0.3f;
    node().name = str("Enemy", enemy.entity->area.code(), ":", enemy.no());
    core.onAnimEvent.Add(this, &WdEnemyActor::OnAnimEvent);
    // Settled cores and enemies already dead get a frozen body.
    const bool canMove = core.moveMode == WdUnitMoveMode::Normal && !enemy.IsDead();
    ready(enemy, core, canMove);
    enemy.SetActor(this);
    if (touches) touches->Boot();
    if (core.unitRadar) core.unitRadar->SetRange(4.5f);
    actionHandler = make<WdEnemyActionHandler>(enemy);  // its attacks listen to both radars
    if (core.unitRadar) core.unitRadar->onUnitEnter().Add(this, &WdEnemyActor::OnUnitEnter);
    enemy.ws().eventBus->onScriptPlayStart.Add(this, &WdEnemyActor::OnScriptPlayStart);
    readyBody(canMove);
    TurnCollider(true);
    // A body found dead skips the dying: no effect, no Clear(), only the death clip and the state
    // of a corpse without delay.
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
    rbody->frozen = !canMove;
    rbody->mass = rule.mass;
    if (collider2D) {
        collider2D->radius = rule.radius;
        // The circle is raised by most of its radius, so that it reaches only a little below the
        // feet: radius 1 gives an offset of 0.7.
        collider2D->offset = {0, 0.7f * rule.radius};
    }
}

Routine<> WdEnemyActor::PlayBirth() {
    // The mark is kept in the record, not in the view, so a view made later for the same enemy
    // doesn't play the birth again.
    if (enemy->entity->isBorn) co_return;
    enemy->entity->isBorn = true;
    const Ref<WdUnitActorCore> core = unitCore;
    // The collider stays off until 0.15 seconds before the end: a clip of 1 second gives 0.85 off
    // and 0.15 on. Clips shorter than 0.15 seconds give 0, not a negative wait.
    const float length = core->GetAnimLen(WdUnitState::Birth), hidden = std::max(length - 0.15f, 0.f);
    core->TurnCollider(false);
    enemy->SetState(WdUnitState::Birth);
    core->SetAnimation(WdUnitState::Birth, 0);
    co_await seconds(hidden);
    // The enemy may have been killed during the wait; a dead one must not get its collider back.
    if (!enemy->IsDead()) core->TurnCollider(true);
    co_await seconds(length - hidden);
    // Another state set in the meantime is left alone.
    if (enemy->state() == WdUnitState::Birth) enemy->SetState(WdUnitState::Idle);
}

void WdEnemyActor::OnGoingIntoPool() {
    const Ref<WdEnemy> gone = enemy;
    if (!gone) return;  // never booted
    // Listeners are removed while core and unit are still known; both fields are emptied at the
    // end, after which onFrame() stops early.
    unitCore->onAnimEvent.Remove(this, &WdEnemyActor::OnAnimEvent);
    leave();
    gone->ws().eventBus->onScriptPlayStart.Remove(this, &WdEnemyActor::OnScriptPlayStart);
    gone->ws().eventBus->onEnemyActorReturn.Fire(gone);
    gone->RemoveActor();
    actionHandler = nullptr;
    enemy = nullptr;
    unitCore = nullptr;
}

void WdEnemyActor::onFrame() {
    WdFighterActorOf::onFrame();
    if (!enemy) return;
    rest();
    // Checked each frame, since a story can start or end while the body lies there.
    if (lies) unitCore->SetSortingOrder(enemy->ws().isScriptPlaying ? standing : fallen);
}

/// Who can't come any nearer to the hero doesn't run on the spot. In a crowd he is pushed about: only a real
/// step forward makes him walk again.
void WdEnemyActor::rest() {
    const bool walks = enemy->state() == WdUnitState::Walk && nav->enabled();
    if (!walks) {
        // Starts from full speed, so that an enemy who sets out isn't taken for one who is stuck
        // before it has moved.
        pace = {nav->speed, 0};
        rests = false;
    } else if (Time::dt > 0) {
        // The velocity is averaged as a vector, so pushes back and forth cancel out. At 0.02
        // seconds a frame each new value counts for a tenth; an enemy blocked completely rests
        // after about 0.4 seconds. Frames without elapsed time are left out, as they would divide
        // by zero.
        constexpr float memory = 0.2f;  // seconds
        const float share = std::min(1.f, Time::dt / memory);
        pace = lerp(pace, (pos() - lastPos) / Time::dt, share);
        // Two limits keep the clip from flickering: at speed 2 the enemy rests at a pace of 0.3 or
        // less, but walks again only above 1.
        rests = pace.length() <= nav->speed * (rests ? 0.5f : 0.15f);
    }
    lastPos = pos();
    const WdUnitState shown = rests ? WdUnitState::Idle : WdUnitState::Walk;
    const WdUnitState other = rests ? WdUnitState::Walk : WdUnitState::Idle;
    // Some skills play their clip on the way
    if (walks && unitCore->currentAnim == other) unitCore->SetAnimation(shown, 0);
}

void WdEnemyActor::updateSpeed() {
    float boost = 0;
    if (enemy->ws().area && enemy->ws().area->key().IsParty())
        boost = enemy->entity->boss ? enemyService->GetPartyBossSpeedBoost()
                                    : enemyService->GetPartyEnemySpeedBoost();
    // The boosts are added before they multiply: walk value 2, party boost 0.2 and own boost 1
    // give 2.4. A negative sum stops the enemy instead of turning it round.
    nav->speed =
        std::max(0.f, WdUtil::ValueFor(enemy->rule->walkSpeed) * (boost + enemy->stats()->moveSpdBoost));
}

// --- Orders

void WdEnemyActor::AttackTo(WdHero& hero, WdUnitState state) {
    enemy->SetState(state);
    LookAt(hero.pos());
}

Ref<Object> WdEnemyActor::collisionRadar() const { return touches; }

void WdEnemyActor::OnAnimEvent(std::string key) { actionHandler->OnAnimEvent(key); }

void WdEnemyActor::OnUnitEnter(Ref<WdUnit> unit) {
    if (unit->type() != WdUnitType::Hero) return;
    // Must precede SetFoundHero(), so that a boss roars at the first meeting only.
    if (enemy->entity->boss && !enemy->foundHero) unitCore->OnSoundFx("roar");
    enemy->SetFoundHero(true);
}

// --- Hits

void WdEnemyActor::OnHit(WdDamageSet& damages) {
    unitCore->Flash();
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayShake(damages.shake);
    actionHandler->OnDamage(damages);
    knockBack(damages, enemy->entity->boss ? 0.25f : 1);
}

void WdEnemyActor::OnCcAttached(WdCc& cc) {
    // Hurt breaks off the current order, but not a skill.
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
        // Conditions stay visible through the death clip and are cleared when it ends.
        enemy->stats()->ccs.clear();
        showCc();
    });
}

void WdEnemyActor::MakeDeadBody(float delay) {
    runAfter(delay, [this] {
        TurnCollider(false);
        nav->setEnabled(false);
        lies = true;
    });
}

void WdEnemyActor::Clear(bool force) {
    // Keeps the death handling and the return to the pool from being started twice in one life.
    if (doingDead) return;
    doingDead = true;
    nav->setEnabled(false);
    unitCore->OnDead();
    actionHandler->OnDead();
    // In the gym even incorruptible bodies go back to the pool.
    const bool stays = enemy->rule->body == WdEnemyBodyType::Incorruptible && !enemy->entity->area.IsGym();
    if (stays && !force) return;
    const float length = unitCore->GetAnimLen(WdUnitState::Death);
    if (returnEasingDuration > 0)
        runAfter(length, [this] { run(SetOpacity(EaseType::easeOutQuad, returnEasingDuration, 0)); });
    // The return waits for clip and fade: with a clip of 1.2 seconds and easing of 0.3 the fade
    // starts at 1.2 and the actor leaves at 1.5.
    run(goPooler->ReturnWithDelay(this, length + returnEasingDuration));
}
