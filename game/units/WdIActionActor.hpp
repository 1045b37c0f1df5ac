#pragma once
#include "game/units/BehaviorTree.hpp"
#include "game/world/WdActors.hpp"

/// Views that play orders, one after the other.
class WdIActionActor : public WdIUnitActor {
  public:
    virtual EventBusTopic<Ref<WdUnitAction>>& onActionStart() = 0;
    virtual EventBusTopic<Ref<WdUnitAction>>& onActionDone() = 0;
    /// Replaces what the view plays, unless that is irrevocable.
    virtual void PlayAction(Ref<WdUnitAction> action) = 0;
    virtual void PlayActions(std::vector<Ref<WdUnitAction>> actions) = 0;
    virtual void OnChangeState(WdUnitState from, WdUnitState to) = 0;
    /// For inspection only.
    virtual void AssignDebugBT(Ref<BehaviorTree> tree) = 0;
};
