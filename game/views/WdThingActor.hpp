#pragma once
#include "game/app/GoPooler.hpp"
#include "game/views/WdUnitActorCore.hpp"

class WorldService;

/// View of something that stands or lies in an area: carries the core of its unit, and flashes when hit.
class WdThingActor : public GoItem {
  protected:
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;

  public:
    Ref<SceneNode> anchorNode;  // carries the core
    Ref<WdUnitActorCore> unitCore;

    SceneNode* anchor() const { return anchorNode; }
    Vec2 pos() const { return node().localPosition().xy(); }
    void SetBaseColor(Color color) { unitCore->SetColor(color); }
    void SetBaseTint(Color color) { unitCore->SetBaseTint(color); }
    /// The core plays it in the next frame; the last one wins.
    void OnChangeState(WdUnitState from, WdUnitState to) { nextAnim = to; }

    void OnGoingIntoPool() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  protected:
    /// The usual looks, at the place of the unit. `kind` names the node.
    void ready(WdUnit& unit, WdUnitActorCore& core, std::string_view kind);
    /// Something new settles on the ground.
    static Routine<> PlaySquash(Ref<SceneNode> node);
    /// Of the record that follows the view; none while no unit is bound.
    virtual WdVec* recordPos() = 0;
    /// Tells the world that the view is gone, then lets go of the unit.
    virtual void release() = 0;

  private:
    WdUnitState nextAnim{};
};

/// The same with what the models' interfaces have in common.
template <class Interface, class Base = WdThingActor>
class WdThingActorOf : public Base, public Interface {
  public:
    Ref<Object> body() const override { return Ref<Object>(&this->node()); }
    Ref<WdIUnitActorCore> core() const override { return this->unitCore; }
    Ref<WdIUnitRadar> radar() const override { return this->unitCore ? this->unitCore->radar() : nullptr; }
    void OnSetPosition(WdVec pos) override { this->node().setLocalPosition(Vec2(pos)); }
};
