/*
 * Runs a pet that fights for its owner. Boot sets the rule and an idle state, and SetActor, which
 * needs that rule, adds the view and the AI. A living pet's tick then drives the AI, the search
 * for targets, the stats and the time limit. Every death ends in tellDeath, which reports it once.
 */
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

WdPet::WdPet(Ref<WdPetEntity> entity) : WdFightingUnit(entity) {}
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

// The player's hero is the fallback, also when no helper carries the owner's code.
Ref<WdHero> WdPet::GetOwner() const {
    for (const Ref<WdHero>& helper : ws_->helpers)
        if (helper->code() == entity->owner) return helper;
    return ws_->hero;
}

Ref<WdEnemy> WdPet::target() const {
    // The target it last dealt with goes before the nearest one.
    return attackCore.lastTarget ? attackCore.lastTarget : attackCore.nearest;
}

float WdPet::attackRange() const { return WdUtil::ValueFor(rule->attackRange); }
float WdPet::radius() const { return rule->radius; }
std::string WdPet::GetName() const { return sb->Get(str("pet.", code(), ".name")); }

// --- Orders

void WdPet::WalkTo(WdVec to) {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = to;
    PlayAction(walk);
    // A goal at the pet's own place has no direction, so it is left empty.
    direction_ =
        WdUtil::Approximately((to - pos()).Len2(), 0) ? WdVec{} : WdUnitUtil::GetDirection(pos(), to);
}

void WdPet::SetState(WdUnitState state) {
    const WdUnitState from = state_;
    WdFightingUnit::SetState(state);
    // Compared after the base class has set the state: only a real change into Run clears the
    // core, while a repeated Run leaves it alone.
    if (state_ != from && state_ == WdUnitState::Run) attackCore.Clear();
}

void WdPet::SetPosition(WdVec pos) {
    // Without an actor the pet isn't moved at all.
    if (!actor) return;
    WdFightingUnit::SetPosition(pos);
    actor->StopAction();
    SetState(WdUnitState::Idle);
}

// --- Every frame

void WdPet::OnTick(const WdTime& time) {
    if (IsDead()) {
        // Catches deaths that didn't come through Kill. Without an actor it waits until there is
        // one.
        if (actor) tellDeath();
        return;
    }
    if (!actor || ws_->isScriptPlaying) return;
    // The AI runs before the search, so it works with the nearest target of an earlier tick.
    if (ai) ai->OnTick(time);
    attackCore.FindNearestTarget(time);
    entity->stats.OnTick(time);
    ShowCcs();
    countDown(time);
}

void WdPet::countDown(const WdTime& time) {
    if (rule->type != WdPetType::TimeLimit) return;
    entity->ttl -= time.deltaTime;
    // With 0.01 left and a frame of 0.02 the rest is below 0, and the pet dies in this tick.
    if (entity->ttl <= 0) Kill();
}

void WdPet::Attack(WdUnit& target, WdDamageSet& damages) {
    // Counts the size of the hit whatever its sign. The hit lands in every world, but only a party
    // books it, under the owner and the level of the area.
    float dealt = std::abs(target.Hit(damages));
    if (ws_->type() != WorldType::Party) return;
    WdBattleBook& book = ws_->player()->NeedBattleBook();
    book.GetOrCreateStats(entity->owner, ws_->area->key().level)->damage += dealt;
}

void WdPet::Kill() {
    entity->stats.Kill();
    SetState(WdUnitState::Death);
    tellDeath();
}

/// Once, in the next frame.
void WdPet::tellDeath() {
    // The first call finds false and goes on; later ones, such as the tick after Kill, stop here.
    if (std::exchange(deathTold, true)) return;
    ws_->tickHelper->RunNextFrame([me = Ref<WdPet>(this)] {
        if (!me) return;
        // The actor is looked up only in the next frame and may be gone by then; the event fires
        // all the same.
        if (me->actor) me->actor->OnDead();
        me->ws_->eventBus->onPetDead.Fire(me);
    });
}
