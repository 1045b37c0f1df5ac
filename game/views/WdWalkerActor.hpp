#pragma once
#include "engine/motion/Agent.hpp"
#include "engine/motion/Body.hpp"
#include "engine/motion/Collider.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/BehaviorTree.hpp"
#include "game/views/WdCcEffectPresenter.hpp"
#include "game/views/WdOrderQueue.hpp"
#include "game/views/WdUnitActor.hpp"

// What the views of moving units share. Their interfaces differ, so nothing here says `override`: what an
// interface lacks is simply a method of the view.

/// View of somebody of one kind of unit who walks by himself and does what he is ordered to. It decides where
/// he stands: the record follows.
template <class Interface, class Unit>
class WdWalkerActorOf : public WdUnitActorOf<Interface> {
  public:
    Ref<SceneNode> anchorNode;  // carries the core
    Ref<WdOrderQueue> orders;
    Ref<Agent> nav;

    SceneNode* anchor() const { return anchorNode; }
    WdVecInt posInt() const { return WdVecInt::From(this->node().localPosition()); }
    EventBusTopic<Ref<WdUnitAction>>& onActionStart() { return orders->onActionStart; }
    EventBusTopic<Ref<WdUnitAction>>& onActionDone() { return orders->onActionDone; }
    void PlayAction(Ref<WdUnitAction> action) { PlayActions({action}); }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) { orders->Play(std::move(actions)); }
    void StopAction() { orders->Stop(); }
    void AssignDebugBT(Ref<BehaviorTree> tree) { debugBT = tree; }

    void OnChangeState(WdUnitState from, WdUnitState to) {
        nextAnim = to;
        if (to != WdUnitState::Walk && nav->enabled()) nav->stop();
    }
    void WalkTo(WdVec to) {
        if (model().IsDead()) return;
        model().SetState(WdUnitState::Walk);
        this->LookAt(to);
        if (nav->enabled()) nav->setDestination(to);
    }
    void OnSetPosition(WdVec pos) {
        this->node().setLocalPosition(Vec2(pos));
        if (nav->enabled()) nav->warp(pos);
    }
    /// Carries out an order that everybody understands: to walk or to stop.
    Routine<> Move(Ref<WdUnitAction> action) {
        if (action->type == WdUnitActionType::Walk) {
            co_await walk(action);
        } else if (action->type != WdUnitActionType::Stop) {
            log::error("no handler for " + std::string(rec::enumName(action->type)));
            co_return;
        }
        model().SetState(WdUnitState::Idle);
    }
    void TurnNav(bool on) { nav->setEnabled(on); }
    void TurnCollider(bool on) {
        if (collider2D) collider2D->setEnabled(on);
        this->unitCore->TurnCollider(on);
    }

    void OnGettingOutPool() { nav->setEnabled(false); }
    void onCreate() {
        nav = this->template get<Agent>();
        collider2D = this->template get<CircleCollider>();
        nav->setEnabled(false);
    }
    void onFrame() {
        if (!this->unit()) return;
        if (nextAnim != WdUnitState::None)
            this->unitCore->SetAnimation(std::exchange(nextAnim, WdUnitState::None), 0);
        model().entity->pos = this->pos();
    }
    void fields(rec::Fields& v) { v("anchor", anchorNode); }

  protected:
    /// Place, looks and picture of a unit. From the next frame on it walks, if it `canMove`.
    void ready(Unit& unit, WdUnitActorCore& core, bool canMove = true) {
        this->unitCore = &core;
        nextAnim = WdUnitState::None;
        orders->Boot(unit);
        this->looksAsAlways();
        this->node().setLocalPosition(Vec2(unit.pos()));
        core.node().setLocalPosition({});
        core.Boot(unit);
        if (!canMove) return;
        this->runNextFrame([this] {
            if (model().IsDead()) return;
            nav->setEnabled(true);
            nav->warp(model().pos());
            updateSpeed();
        });
    }
    /// The unit's core goes back to its pool, its orders are forgotten.
    void leave() {
        goPooler->Return(this->unitCore);
        orders->Clear();
        this->side = WdUnitFaceSide::None;
        nextAnim = WdUnitState::None;
        debugBT = nullptr;
    }
    virtual void updateSpeed() = 0;
    Unit& model() const { return static_cast<Unit&>(*this->unit()); }

    AutoWired<GoPooler> goPooler;
    Ref<CircleCollider> collider2D;
    bool givesUp = true;     // a walk that gets no nearer
    WdUnitState nextAnim{};  // shown in the next frame

  private:
    /// Follows the target unit or goes to a place.
    Routine<> walk(Ref<WdUnitAction> action) {
        const float range = std::max(action->range, 0.1f);
        while (!model().IsDead()) {
            const WdVec to = aim(*action);
            if ((model().pos() - to).Len2() < range * range) break;
            this->WalkTo(to);
            co_await seconds(0.1);
            if (givesUp && nav->enabled() && !nav->walking()) break;
        }
    }
    WdVec aim(const WdUnitAction& action) const {
        if (!action.target.IsEmpty() && model().ws().area)
            if (Ref<WdUnit> target = model().ws().area->GetUnit(action.target)) return target->pos();
        return action.to;
    }

    Ref<BehaviorTree> debugBT;
};

/// View of somebody who also fights: crowd control shows on him, and heavy blows knock him back.
template <class Interface, class Unit>
class WdFighterActorOf : public WdWalkerActorOf<Interface, Unit> {
    using Base = WdWalkerActorOf<Interface, Unit>;

  public:
    void OnCcAttached(WdCc& cc) {
        if (cc.type == WdCcType::Hurt) {
            this->nextAnim = WdUnitState::Hurt;
            this->StopAction();
        }
        ccDirty = true;
    }
    void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) { ccDirty = true; }
    void OnUpdateSpeed() { this->updateSpeed(); }

    void onCreate() {
        Base::onCreate();
        rbody = this->template get<Body>();
    }
    void onFrame() {
        if (!this->unit()) return;
        Base::onFrame();
        if (!ccDirty) return;
        showCc();
        this->updateSpeed();
    }

  protected:
    void ready(Unit& unit, WdUnitActorCore& core, bool canMove = true) {
        ccDirty = true;
        this->nav->writePosition = true;  // a push may have been cut short in the view's last life
        rbody->setVelocity({});
        Base::ready(unit, core, canMove);
    }
    void showCc() {
        ccPresenter.DisplayAll(*this);
        ccDirty = false;
    }
    void knockBack(WdDamageSet& damages, float share = 1) {
        float force = damages.power * share;
        if (force <= 0) return;
        // Who flies already is pushed less.
        if (const float speed = rbody->velocity().length(); speed > 0.5f) force /= 2 * speed;
        this->nav->writePosition = false;
        rbody->push(Vec2(damages.direction) * force);
        if (recovery.done()) recovery = this->run(RecoverNavUpdatePosition());
    }

    Ref<Body> rbody;
    bool ccDirty = false;  // its looks and speed aren't what crowd control makes of them

  private:
    /// Walks again as soon as it is slow enough.
    Routine<> RecoverNavUpdatePosition() {
        do {
            co_await seconds(0.05);
        } while (rbody->velocity().length2() >= 4);
        if (this->nav->enabled()) this->nav->warp(this->pos());
        this->nav->writePosition = true;
        rbody->setVelocity({});
    }

    WdCcEffectPresenter ccPresenter;
    Handle<> recovery;
};
