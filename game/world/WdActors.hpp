#pragma once
// What models know of the views. The views implement these; tests use stubs.
#include <vector>

#include "engine/core/Routine.hpp"
#include "game/world/WdUnitAction.hpp"

class WdUnit;
class WdResource;

/// The units near a view, in sets by kind that keep the order in which units came.
class WdIUnitRadar {
  public:
    virtual ~WdIUnitRadar() = default;
    virtual const std::vector<Ref<WdUnit>>& enemies() const = 0;
    /// The living enemy nearest to the point half a direction ahead of `me`; the first one wins ties.
    virtual Ref<WdUnit> GetNearestEnemy(WdUnit& me) const = 0;
    virtual Ref<WdResource> GetNearestResource(WdUnit& me) const = 0;
    /// Dead ones included. `types`: a mask of WdUnitType.
    virtual std::vector<Ref<WdUnit>> GetUnits(int types) const = 0;
    virtual bool IsInRadar(WdUnit& unit) const = 0;
    /// No wall stops a shot on its way there.
    virtual bool Sees(WdVec place) const { return true; }
    // Topics, since listeners come and go
    virtual EventBusTopic<Ref<WdUnit>>& onUnitEnter() = 0;
    virtual EventBusTopic<Ref<WdUnit>>& onUnitExit() = 0;
};

/// What a touch is good for, the least first: nothing (any more), the end of the game, a way that is closed,
/// a remark, another area, whatever the thing does, a quest or story.
ENUM(WdUnitUse, None, Leave, Closed, Remark, Way, Work, Story)

/// What the views of all units share: animation, body, anchors.
class WdIUnitActorCore {
  public:
    virtual ~WdIUnitActorCore() = default;
    virtual void SetAnimation(WdUnitState state, float normalizedTimeOffset) = 0;
    /// Seconds; 0 when the unit has no such clip.
    virtual float GetAnimLen(WdUnitState state) const = 0;
    /// Counts the clip's length down by game time and the unit's attack speed.
    virtual Routine<> WaitForAnimDone(WdUnitState state, float rate) = 0;
    virtual void SetOverrideController(int index) = 0;
    virtual void TurnCollider(bool on) = 0;
    /// Where projectiles leave, in world units. An unknown index answers the unit's position.
    virtual Vec2 projAnchor(int index) const = 0;
    /// Anchors that a view may lack.
    virtual std::optional<Vec3> balloonAnchor() const = 0;
    virtual std::optional<Vec3> gateAnchor() const = 0;
    virtual Ref<WdIUnitRadar> radar() const = 0;
    virtual WdUnitUse use() const { return WdUnitUse::Work; }
    /// Starts a routine that ends when the view goes back to its pool.
    virtual Handle<> Run(Routine<> routine) = 0;
};

/// What the views of all kinds of units offer to their models.
class WdIUnitActor {
  public:
    virtual ~WdIUnitActor() = default;
    virtual Ref<Object> body() const = 0;  // the scene object
    virtual Ref<WdIUnitRadar> radar() const = 0;
    virtual Ref<WdIUnitActorCore> core() const = 0;
    virtual void OnSetPosition(WdVec pos) = 0;
    virtual void OnDead() = 0;
};
