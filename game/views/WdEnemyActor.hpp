#pragma once
#include "game/units/WdEnemy.hpp"
#include "game/views/WdCcEffectPresenter.hpp"
#include "game/views/WdEnemyActionHandler.hpp"
#include "game/views/WdOrderQueue.hpp"
#include "game/views/WdUnitActor.hpp"

class Agent;
class Body;
class CircleCollider;
class RuleScript;
class WdEnemyService;
class WdUnitCollisionRadar;
class WorldService;

/// View of an enemy.
class WdEnemyActor : public WdUnitActorOf<WdIEnemyActor> {
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;
    AutoWired<WdEnemyService> enemyService;

  public:
    Ref<SceneNode> anchorNode;  // carries the core
    Ref<WdEnemy> enemy;
    Ref<WdOrderQueue> orders;

    SceneNode* anchor() const { return anchorNode; }
    void Boot(WdEnemy& enemy, WdUnitActorCore& core);
    void StopAction();
    /// Ends the view's life. Bodies that stay do so unless `force` is set.
    void Clear(bool force);

    Ref<WdUnit> unit() const override { return enemy; }
    Ref<Object> collisionRadar() const override;
    EventBusTopic<Ref<WdUnitAction>>& onActionStart() override { return orders->onActionStart; }
    EventBusTopic<Ref<WdUnitAction>>& onActionDone() override { return orders->onActionDone; }
    void PlayAction(Ref<WdUnitAction> action) override { PlayActions({action}); }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) override;
    void OnChangeState(WdUnitState from, WdUnitState to) override;
    void AssignDebugBT(Ref<BehaviorTree> tree) override { debugBT = tree; }
    void OnSetPosition(WdVec pos) override;
    WdVec GetPosition() const override { return pos(); }
    void OnHit(WdDamageSet& damages) override;
    void OnDead() override;
    void AttackTo(WdHero& hero, WdUnitState state) override;
    void WalkTo(WdVec to) override;
    void OnCcAttached(WdCc& cc) override;
    void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) override { ccDirty = true; }
    void OnUpdateSpeed() override { UpdateNavSpeed(); }
    void SetReturnEasingDuration(float len) override { returnEasingDuration = len; }
    void TurnCollider(bool on) override;

    void OnGettingOutPool() override;
    void OnGoingIntoPool() override;
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void readyBody(bool canMove);
    void UpdateNavSpeed();
    void DisplayCcEffect();
    void MakeDeadBody(float delay);
    void knockBack(WdDamageSet& damages);
    Routine<> PlayBirth();
    Routine<> RecoverNavUpdatePosition();
    void OnAnimEvent(std::string key);
    void OnUnitEnter(Ref<WdUnit> unit);
    void OnScriptPlayStart(Ref<RuleScript> script) { StopAction(); }

    Ref<Agent> nav;
    Ref<Body> rbody;
    Ref<CircleCollider> collider2D;
    Ref<WdUnitCollisionRadar> touches;
    Ref<WdEnemyActionHandler> actionHandler;
    Ref<BehaviorTree> debugBT;
    WdCcEffectPresenter ccPresenter;
    Handle<> damageRoutine, recovery;
    WdUnitState nextAnim{};  // shown in the next frame
    bool ccDirty = false, doingDead = false;
    float returnEasingDuration = 0.3f;
};
