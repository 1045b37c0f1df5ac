#pragma once
#include "engine/scene/Component.hpp"
#include "game/world/WdUnit.hpp"

class WdBuildingWork;
class WdUnitActorCore;

ENUM(WdSeasonalEventType, None, Halloween, Christmas)

/// What a thing does: a component on its core or below it. The core calls all of them in their order.
class WdUnitCoreDecorator : public Component {
  public:
    Ref<WdUnit> unit;

    virtual void OnReturn() {}
    virtual void OnBoot() {}
    virtual void OnTouch(WdHero& hero) {}
    /// What OnTouch is good for now; of all parts of a thing, the one that offers least has its say.
    virtual WdUnitUse use() const { return WdUnitUse::Work; }
    virtual void OnWorkStart(WdBuildingWork& work) {}
    virtual void OnWorkDone(WdBuildingWork& work) {}
    /// Every colour and tint that the core gets passes through here.
    virtual Color OnSetColor(Color color) { return color; }
    virtual Color OnSetTint(Color color) { return color; }

    void Boot(WdUnit& unit);
    /// The unit as its own class, or none. Callers include that class.
    template <class T = WdObject>
    Ref<T> obj() const {
        return WdUnitUtil::ToObject<T>(unit);
    }
    template <class T = WdBuilding>
    Ref<T> building() const {
        return WdUnitUtil::ToBuilding<T>(unit);
    }
    WdUnitActorCore& core() const;

    /// By the month of the device's calendar.
    static WdSeasonalEventType GetSeasonalEvent();
    /// "_HW", "_XM" or nothing: ending of the names of seasonal animations.
    static std::string GetAnimPostfix();

  protected:
    /// Sends the hero to the unit; what follows happens only if nothing else is ordered on the way.
    void walkHere(WdHero& hero, float range, std::function<void()> onDone);
};
