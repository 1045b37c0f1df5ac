/*
 * Joins a thing of the world to its view. Orders pass through a queue of its own, whose topics are
 * handed out as the actor's, and the attack is there only for things that have one.
 */
#pragma once
#include "game/units/WdObject.hpp"
#include "game/views/WdOrderQueue.hpp"
#include "game/views/WdThingActor.hpp"

class WdIWpAttack;

/// View of a thing of an area: gate, chest, trap, lever … What a touch does, the decorators of its core know.
class WdObjectActor : public WdThingActorOf<WdIObjectActor> {
  public:
    Ref<WdObject> obj;
    // Made once in onCreate and booted anew for each object.
    Ref<WdOrderQueue> orders;

    void Boot(WdObject& obj, WdUnitActorCore& core);

    // Listeners are dropped whenever the queue is cleared, so they must subscribe after Boot.
    EventBusTopic<Ref<WdUnitAction>>& onActionStart() override { return orders->onActionStart; }
    EventBusTopic<Ref<WdUnitAction>>& onActionDone() override { return orders->onActionDone; }
    // Replaces what is still waiting, as a list of one.
    void PlayAction(Ref<WdUnitAction> action) override { PlayActions({action}); }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) override;
    void AssignDebugBT(Ref<BehaviorTree> tree) override { debugBT = tree; }
    void OnChangeState(WdUnitState from, WdUnitState to) override { WdThingActor::OnChangeState(from, to); }
    void OnHit(WdDamageSet& damages) override { unitCore->Flash(); }
    void OnTouch(WdHero& hero) override;
    void OnDead() override;

    void onCreate() override;

  protected:
    // Points into the object's own record; null before Boot and after release.
    WdVec* recordPos() override { return obj && obj->entity ? &obj->entity->pos : nullptr; }
    void release() override;

  private:
    Routine<> play(Ref<WdUnitAction> action);
    void OnAnimEvent(std::string key);

    Ref<WdIWpAttack> attack;  // of traps
    Ref<BehaviorTree> debugBT;
};
