/*
 * Lets game code direct a hero's view without knowing how it is drawn. Orders go in as actions,
 * either in the main line or beside it, while the On... calls pass on what has already happened to
 * the hero, such as a hit, a new state or an effect.
 */
#pragma once
#include "engine/core/Vec.hpp"
#include "game/units/BehaviorTree.hpp"
#include "game/world/WdActors.hpp"
#include "game/world/WdDamageSet.hpp"

/// The hero's view, as models, attacks and scripts see it.
class WdIHeroActor : public WdIUnitActor {
  public:
    virtual Ref<Object> carry() const = 0;  // the icon of a carried material
    virtual Ref<WdUnitAction> currentAction() const = 0;
    virtual void PlayAction(Ref<WdUnitAction> action) = 0;
    /// Beside the current action.
    virtual void PlayParallelAction(Ref<WdUnitAction> action) = 0;
    // The main attack comes through here as a list of one action, whereas other attack skills use
    // PlayParallelAction and leave the main line alone.
    virtual void PlayActions(std::vector<Ref<WdUnitAction>> actions) = 0;
    virtual void PlaySimpleTalk(std::string text) = 0;
    virtual bool HasAction(WdUnitActionType type) const = 0;
    // Unless a view overrides this, every place counts as reachable.
    virtual bool CanReach(WdVec place) const { return true; }
    virtual void SetForward(Vec2 forward) = 0;
    virtual void SetFaceSide(WdUnitFaceSide side) = 0;
    virtual void LookAt(Vec2 to) = 0;
    virtual void OnChangeState(WdUnitState from, WdUnitState to) = 0;
    virtual void OnHit(WdDamageSet& damages) = 0;
    virtual void OnBack() = 0;
    virtual void OnSetTarget(Ref<WdUnit> target) = 0;
    virtual void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) = 0;
    virtual void OnUpdateSpeed() = 0;
    virtual void OnCcAttached(WdCc& cc) = 0;
    virtual void Refresh() = 0;
    virtual Handle<> Run(Routine<> routine) = 0;
    virtual void TurnCollider(bool on) = 0;
    virtual void AssignDebugBT(Ref<BehaviorTree> tree) = 0;
    virtual void OnSkillUpdated(WdSkillKey key) = 0;
    virtual void SetBaseTint(Color color) = 0;
    virtual void SetBaseColor(Color color) = 0;
};
