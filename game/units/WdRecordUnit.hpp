#pragma once
// What the classes of units have in common. `Entity` is the saved record of a kind, `Actor` what it asks of
// its view.
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdUnit.hpp"

/// A unit with a record. Calls to its view do nothing while none is bound.
template <class Entity, class Actor>
class WdRecordUnit : public WdUnit {
  protected:
    Ref<WdISharedRes> ws_;  // since its boot

  public:
    Ref<Entity> entity;
    Ref<Actor> actor;  // the bound view, or none

    explicit WdRecordUnit(Ref<Entity> entity) : entity(entity) {}

    int no() const override { return entity->no; }
    int code() const override { return entity->code; }
    WdVec pos() const override { return entity->pos; }
    Ref<WdIUnitActorCore> core() const override { return actor ? actor->core() : nullptr; }
    WdISharedRes& ws() const override { return *ws_; }
    void SetPosition(WdVec pos) override {
        entity->pos = pos;
        if (actor) actor->OnSetPosition(pos);
    }
};

/// One that lies on the ground until it is picked up.
template <class Entity, class Actor>
class WdDroppedUnit : public WdRecordUnit<Entity, Actor> {
    int hp_ = 100;  // 0 once somebody has it

  public:
    using WdRecordUnit<Entity, Actor>::WdRecordUnit;

    WdUnitState state() const override { return WdUnitState::Idle; }
    int hp() const override { return hp_; }
    float hpRate() const override { return float(hp_) / 100; }
    bool IsDead() const override { return hp_ == 0; }
    void Kill() override {
        hp_ = 0;
        if (this->actor) this->actor->OnDead();
    }
};

/// One that does things: its view shows its state and carries out its orders.
template <class Entity, class Actor>
class WdActingUnit : public WdRecordUnit<Entity, Actor> {
  protected:
    WdUnitState state_ = WdUnitState::Idle;

  public:
    using WdRecordUnit<Entity, Actor>::WdRecordUnit;
    using WdRecordUnit<Entity, Actor>::actor;

    WdUnitState state() const override { return state_; }
    void SetState(WdUnitState state) override {
        if (state == state_ || (this->IsDead() && state != WdUnitState::Death)) return;
        WdUnitState from = std::exchange(state_, state);
        if (actor) actor->OnChangeState(from, state);
    }
    void PlayAction(Ref<WdUnitAction> action) override {
        if (actor) actor->PlayAction(action);
    }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) override {
        if (actor) actor->PlayActions(std::move(actions));
    }
};

/// One with hit points and effects on it: heroes, enemies and pets.
template <class Entity, class Actor>
class WdFightingUnit : public WdActingUnit<Entity, Actor> {
  protected:
    std::vector<Ref<WdCc>> attached;  // accepted, not yet shown by the view

  public:
    using WdActingUnit<Entity, Actor>::WdActingUnit;
    using WdActingUnit<Entity, Actor>::actor;
    using WdActingUnit<Entity, Actor>::entity;

    WdStats* stats() override { return &entity->stats; }
    float hpRate() const override { return entity->stats.hpRate; }
    int hp() const override { return int(entity->stats.hp()); }
    int totalLife() const override { return int(entity->stats.totalLife); }
    bool IsDead() const override { return entity->stats.IsDead(); }

    void SetFaceSide(WdUnitFaceSide side) override {
        if (actor) actor->SetFaceSide(side);
    }
    void LookAt(WdVec to) override {
        if (actor) actor->LookAt(to);
    }
    void OnUpdateSpeed() override {
        if (actor) actor->OnUpdateSpeed();
    }
    void AddCc(Ref<WdCc> cc) override {
        if (entity->stats.AddCc(cc)) attached.push_back(cc);
    }

  protected:
    /// The view shows the effects that came and those that ended with this tick.
    void ShowCcs() {
        if (!attached.empty()) OnCcAttached();
        if (actor && !entity->stats.removed.empty()) OnCcRemoved();
    }
    void OnCcAttached() {
        float hurt = 0;
        for (const Ref<WdCc>& cc : std::exchange(attached, {})) {
            if (actor) actor->OnCcAttached(*cc);
            if (cc->type == WdCcType::Hurt) hurt = cc->remain;
        }
        if (!entity->stats.HasCc(WdCcType::Hurt)) return;
        this->SetState(WdUnitState::Hurt);
        OnHurt(hurt);
    }
    void OnCcRemoved() {
        if (actor) actor->OnCcRemoved(entity->stats.removed);
        if (this->state_ == WdUnitState::Hurt && !entity->stats.HasCc(WdCcType::Hurt))
            this->SetState(WdUnitState::Idle);
    }
    /// The effect that came last holds it for that long.
    virtual void OnHurt(float seconds) {}
};
