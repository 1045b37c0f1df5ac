#pragma once
// What every unit of the world offers to the rest of the game.
#include <string>
#include <vector>

#include "game/world/WdActors.hpp"
#include "game/world/WdDamageSet.hpp"
#include "game/world/WdUnitAction.hpp"
#include "game/world/WdWorldObject.hpp"

class WdArea;
class WdBuilding;
class WdEnemy;
class WdHero;
class WdISharedRes;
class WdNpc;
class WdObject;
class WdPet;
class WdResource;
class WdStats;
class WdTime;
class WdUnit;

/// The camera follows it, speech balloons stand above it.
class WdICamTarget {
  public:
    virtual ~WdICamTarget() = default;
    virtual Vec3 camFocusPos() const = 0;
    /// Zero while no view is bound.
    virtual Vec3 talkBoxPos() const = 0;
};

class WdUnit : public WdWorldObject, public WdICamTarget {
  public:
    virtual int no() const = 0;    // of its record
    virtual int code() const = 0;  // of its row in the data tables
    virtual WdUnitType type() const = 0;
    WdUnitKey key() const { return {type(), no()}; }
    virtual WdVec pos() const = 0;
    virtual WdVec gatePos() const { return pos(); }  // where a hero walks to that goes to the unit
    virtual WdVec direction() const { return {}; }
    virtual WdVec size() const { return WdVec::one; }  // footprint in cells
    virtual WdStats* stats() { return nullptr; }       // of fighting units
    virtual Ref<WdIUnitActorCore> core() const = 0;    // none while no view is bound
    virtual WdISharedRes& ws() const = 0;              // the world, given at boot
    virtual WdUnitState state() const = 0;
    virtual float radius() const { return 0.5f; }
    virtual float hpRate() const { return 1; }
    virtual int hp() const { return 100; }
    virtual int totalLife() const { return 100; }

    virtual void WalkTo(WdVec to) {}
    /// Whether the unit is to be removed.
    virtual bool IsDead() const { return false; }
    virtual void SetState(WdUnitState state) {}
    /// Moves record and view at once.
    virtual void SetPosition(WdVec pos) = 0;
    virtual void SetFaceSide(WdUnitFaceSide side) {}
    virtual void OnTick(const WdTime& time) {}
    /// What it offers the hero now. The marker passes over what offers nothing.
    virtual WdUnitUse use() const { return WdUnitUse::None; }
    /// Whether the player can mean it: there is somebody to fight or something to use.
    bool IsUseful() const { return type() == WdUnitType::Enemy || use() != WdUnitUse::None; }
    /// The player chose this unit for the hero.
    virtual void OnTarget(WdHero& hero) {}
    virtual void OnUpdateSpeed() {}
    virtual void PlayAction(Ref<WdUnitAction> action) {}
    virtual void PlayActions(std::vector<Ref<WdUnitAction>> actions) {}
    virtual void Kill() {}
    virtual void LookAt(WdVec to) {}
    virtual std::string GetName() const { return {}; }
    /// Answers the change of hit points, 0 or less.
    virtual float Hit(WdDamageSet& damages) { return 0; }
    virtual void Attack(WdUnit& enemy, WdDamageSet& damages) {}
    virtual void AddCc(Ref<WdCc> cc) {}

    Vec3 camFocusPos() const override { return {pos().x, pos().y, 0}; }
    Vec3 talkBoxPos() const override;
};

// What drives a unit while its view is bound.
class WdIPetAI : public Object {
  public:
    virtual void Boot(WdPet& pet) = 0;
    virtual void OnTick(const WdTime& time) = 0;
};
class WdINpcAI : public Object {
  public:
    virtual void Boot(WdNpc& npc) = 0;
    virtual void OnTick(const WdTime& time) = 0;
    virtual void Pause() = 0;
    virtual void Resume() = 0;
};
class WdIObjectAI : public Object {
  public:
    virtual void Boot(WdObject& object) = 0;
    virtual void OnTick(const WdTime& time) = 0;
};
class WdIResourceCore : public Object {
  public:
    virtual void OnDead() = 0;
};
class WdIEnemyAI : public Object {
  public:
    virtual void Boot(WdEnemy& enemy) = 0;
    virtual void OnTick(const WdTime& time) = 0;
};
class WdIHelperAI : public Object {
  public:
    virtual void Boot(WdHero& helper) = 0;
    virtual void OnTick(const WdTime& time) = 0;
};

struct WdUnitUtil {
    static bool IsSkill(WdUnitState state);
    /// None for an order that is no attack.
    static WdUnitState GetAttackState(WdUnitActionType type);
    /// Between the rims: negative when the units overlap.
    static float GetDistance(const WdUnit& from, const WdUnit& to);
    /// Length 1, or zero when both stand on the same point.
    static WdVec GetDirection(const WdUnit& from, const WdUnit& to);
    static WdVec GetDirection(WdVec from, WdVec to);

    // The unit as its own class, or none when it is of another kind. Callers include that class.
    template <class T = WdHero>
    static Ref<T> ToHero(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Hero);
    }
    template <class T = WdEnemy>
    static Ref<T> ToEnemy(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Enemy);
    }
    template <class T = WdNpc>
    static Ref<T> ToNpc(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Npc);
    }
    template <class T = WdObject>
    static Ref<T> ToObject(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Object);
    }
    template <class T = WdResource>
    static Ref<T> ToResource(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Resource);
    }
    template <class T = WdBuilding>
    static Ref<T> ToBuilding(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Building);
    }
    template <class T = WdPet>
    static Ref<T> ToPet(const Ref<WdUnit>& unit) {
        return as<T>(unit, WdUnitType::Pet);
    }

  private:
    template <class T>
    static Ref<T> as(const Ref<WdUnit>& unit, WdUnitType type) {
        return unit && unit->type() == type ? Ref<T>(static_cast<T*>(unit.get())) : Ref<T>{};
    }
};
