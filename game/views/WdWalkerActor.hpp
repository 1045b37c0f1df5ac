#pragma once
#include "engine/motion/Agent.hpp"
#include "engine/motion/Collider.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/BehaviorTree.hpp"
#include "game/views/WdOrderQueue.hpp"
#include "game/views/WdUnitActor.hpp"

/// View of somebody of one kind of unit who walks by himself and does what he is ordered to.
template <class Interface, class Unit>
class WdWalkerActorOf : public WdUnitActorOf<Interface> {
  public:
    Ref<SceneNode> anchorNode;  // carries the core
    Ref<WdOrderQueue> orders;

    SceneNode* anchor() const { return anchorNode; }
    EventBusTopic<Ref<WdUnitAction>>& onActionStart() override { return orders->onActionStart; }
    EventBusTopic<Ref<WdUnitAction>>& onActionDone() override { return orders->onActionDone; }
    void PlayAction(Ref<WdUnitAction> action) override { PlayActions({action}); }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) override { orders->Play(std::move(actions)); }
    void AssignDebugBT(Ref<BehaviorTree> tree) override { debugBT = tree; }

    void OnChangeState(WdUnitState from, WdUnitState to) override {
        nextAnim = to;
        if (to != WdUnitState::Walk && nav->enabled()) nav->stop();
    }
    void WalkTo(WdVec to) override {
        this->unit()->SetState(WdUnitState::Walk);
        this->LookAt(to);
        if (nav->enabled()) nav->setDestination(to);
    }
    void OnSetPosition(WdVec pos) override {
        this->node().setLocalPosition(Vec2(pos));
        if (nav->enabled()) nav->warp(pos);
    }
    void TurnCollider(bool on) override {
        if (collider2D) collider2D->setEnabled(on);
        this->unitCore->TurnCollider(on);
    }

    void OnGettingOutPool() override { nav->setEnabled(false); }
    void onCreate() override {
        nav = this->template get<Agent>();
        collider2D = this->template get<CircleCollider>();
        nav->setEnabled(false);
    }
    void fields(rec::Fields& v) override { v("anchor", anchorNode); }

  protected:
    /// Place, looks and picture of a unit. From the next frame on it can walk.
    void ready(Unit& unit, WdUnitActorCore& core) {
        this->unitCore = &core;
        nextAnim = WdUnitState::None;
        this->SetBaseColor({1, 1, 1, 1}, 1);
        this->SetBaseTint({0, 0, 0, 1});
        this->node().setLocalPosition(Vec2(unit.pos()));
        core.node().setLocalPosition({});
        core.Boot(unit);
        this->runNextFrame([this, unit = Ref<Unit>(&unit)] {
            if (this->unit() != unit.get() || unit->IsDead()) return;
            nav->setEnabled(true);
            nav->warp(unit->pos());
            updateSpeed();
        });
    }
    virtual void updateSpeed() = 0;
    void showState() {
        if (nextAnim != WdUnitState::None)
            this->unitCore->SetAnimation(std::exchange(nextAnim, WdUnitState::None), 0);
    }
    void flash() {
        damageRoutine.stop();
        damageRoutine = this->run(this->PlayDamageEffect());
    }
    /// Of the order to walk: follows the target unit or goes to a place, until it is near enough or as near
    /// as one gets.
    Routine<> walk(Ref<WdUnitAction> action) {
        const float range = std::max(action->range, 0.1f);
        while (true) {
            const WdVec to = aim(*action);
            if ((this->unit()->pos() - to).Len2() < range * range) break;
            WalkTo(to);
            co_await seconds(0.1);
            if (nav->enabled() && !nav->walking()) break;
        }
        this->unit()->SetState(WdUnitState::Idle);
    }

    Ref<Agent> nav;
    WdUnitState nextAnim{};  // shown in the next frame

  private:
    WdVec aim(const WdUnitAction& action) const {
        if (!action.target.IsEmpty() && this->unit()->ws().area)
            if (Ref<WdUnit> target = this->unit()->ws().area->GetUnit(action.target)) return target->pos();
        return action.to;
    }

    Ref<CircleCollider> collider2D;
    Ref<BehaviorTree> debugBT;
    Handle<> damageRoutine;
};
