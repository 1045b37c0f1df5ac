#pragma once
#include "game/app/GoPooler.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/World.hpp"

class WorldService;

/// Shows all units of one kind: those that stand in an area when it starts, and those born later. All views
/// go back to their pool when the area is left.
template <class Actor, class Unit>
class WdUnitPresenter : public Component {
  protected:
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;

  public:
    Ref<World> world;
    std::vector<Ref<Actor>> actors;  // shown

    /// Views for all that the current area holds.
    virtual void PlayAll() = 0;

    virtual void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { PlayAll(); }
    /// The view is still bound to its unit.
    void OnActorReturn(Ref<Unit> unit) {
        std::erase_if(actors, [&](auto& actor) { return !actor || actor == cast<Actor>(unit->actor); });
    }
    void OnAreaTearDown(WdAreaKey area) {
        auto shown = actors;  // each return removes one
        for (auto& actor : shown) goPooler->Return(actor);
        actors.clear();
    }

  protected:
    /// Shows what there is and listens from now on.
    void boot(World& world, EventBusTopic<Ref<Unit>>& onReturn) {
        this->world = &world;
        PlayAll();
        onReturn.Add(this, &WdUnitPresenter::OnActorReturn);
        world.eventBus->onAreaTearDown.Add(this, &WdUnitPresenter::OnAreaTearDown);
        world.eventBus->onAreaStart.Add(this, &WdUnitPresenter::OnAreaStart);
    }
    void add(const Ref<Actor>& actor) {
        if (actor) actors.push_back(actor);
    }
};
