#include "game/units/WdPet.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPetAI.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

WdPet::WdPet(Ref<WdPetEntity> entity) : entity(entity) {}
WdPet::~WdPet() = default;

void WdPet::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    rule = ruleService->pets.at(code());
    state_ = WdUnitState::Idle;
    attached.clear();
}

void WdPet::SetActor(Ref<WdIPetActor> actor) {
    this->actor = actor;
    ai = WdPetAIFactory::GetAI(rule->ai);
    if (ai) ai->Boot(*this);
}

void WdPet::RemoveActor() {
    actor = nullptr;
    ai = nullptr;
}

Ref<WdHero> WdPet::GetOwner() const {
    for (const Ref<WdHero>& helper : ws_->helpers)
        if (helper->code() == entity->owner) return helper;
    return ws_->hero;
}

Ref<WdEnemy> WdPet::target() const {
    return attackCore.lastTarget ? attackCore.lastTarget : attackCore.nearest;
}

float WdPet::attackRange() const { return WdUtil::ValueFor(rule->attackRange); }
Ref<WdIUnitActorCore> WdPet::core() const { return actor ? actor->core() : nullptr; }
float WdPet::radius() const { return rule->radius; }
std::string WdPet::GetName() const { return sb->Get(str("pet.", code(), ".name")); }

// --- Orders

void WdPet::WalkTo(WdVec to) {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = to;
    PlayAction(walk);
    direction_ =
        WdUtil::Approximately((to - pos()).Len2(), 0) ? WdVec{} : WdUnitUtil::GetDirection(pos(), to);
}

void WdPet::SetState(WdUnitState state) {
    if (state == state_ || (IsDead() && state != WdUnitState::Death)) return;
    WdUnitState from = std::exchange(state_, state);
    if (actor) actor->OnChangeState(from, state);
    if (state == WdUnitState::Run) attackCore.Clear();
}

void WdPet::SetPosition(WdVec pos) {
    if (!actor) return;
    entity->pos = pos;
    actor->OnSetPosition(pos);
    actor->StopAction();
    SetState(WdUnitState::Idle);
}

void WdPet::SetFaceSide(WdUnitFaceSide side) {
    if (actor) actor->SetFaceSide(side);
}
void WdPet::LookAt(WdVec to) {
    if (actor) actor->LookAt(to);
}
void WdPet::OnUpdateSpeed() {
    if (actor) actor->OnUpdateSpeed();
}
void WdPet::PlayAction(Ref<WdUnitAction> action) {
    if (actor) actor->PlayAction(action);
}
void WdPet::PlayActions(std::vector<Ref<WdUnitAction>> actions) {
    if (actor) actor->PlayActions(std::move(actions));
}

// --- Every frame

void WdPet::OnTick(const WdTime& time) {
    if (IsDead()) {
        if (actor) tellDeath();
        return;
    }
    if (!actor || ws_->isScriptPlaying) return;
    if (ai) ai->OnTick(time);
    attackCore.FindNearestTarget(time);
    entity->stats.OnTick(time);
    showEffects();
    countDown(time);
}

void WdPet::showEffects() {
    const WdStats& stats = entity->stats;
    if (!attached.empty()) {
        for (const Ref<WdCc>& cc : std::exchange(attached, {})) actor->OnCcAttached(*cc);
        if (stats.HasCc(WdCcType::Hurt)) SetState(WdUnitState::Hurt);
    }
    if (!stats.removed.empty()) {
        actor->OnCcRemoved(stats.removed);
        if (!stats.HasCc(WdCcType::Hurt) && state_ == WdUnitState::Hurt) SetState(WdUnitState::Idle);
    }
}

void WdPet::countDown(const WdTime& time) {
    if (rule->type != WdPetType::TimeLimit) return;
    entity->ttl -= time.deltaTime;
    if (entity->ttl <= 0) Kill();
}

void WdPet::Attack(WdUnit& target, WdDamageSet& damages) {
    float dealt = std::abs(target.Hit(damages));
    if (ws_->type() != WorldType::Party) return;
    WdBattleBook& book = ws_->player()->NeedBattleBook();
    book.GetOrCreateStats(entity->owner, ws_->area->key().level)->damage += dealt;
}

void WdPet::AddCc(Ref<WdCc> cc) {
    if (entity->stats.AddCc(cc)) attached.push_back(cc);
}

void WdPet::Kill() {
    entity->stats.Kill();
    SetState(WdUnitState::Death);
    tellDeath();
}

/// Once, in the next frame.
void WdPet::tellDeath() {
    if (std::exchange(deathTold, true)) return;
    ws_->tickHelper->RunNextFrame([me = Ref<WdPet>(this)] {
        if (!me) return;
        if (me->actor) me->actor->OnDead();
        me->ws_->eventBus->onPetDead.Fire(me);
    });
}
