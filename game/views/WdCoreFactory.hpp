#pragma once
#include "engine/scene/Molds.hpp"
#include "game/views/WdUnitActorCore.hpp"

class WorldService;

/// Makes the views of one kind of unit. Its children are the templates of the cores: each for its `code` or
/// `codes`, and one without any for code 0 and all others that the art kit knows.
class WdCoreFactory : public Component {
  protected:
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;

  public:
    Ref<Mold> view;         // of the unit
    std::string kind, art;  // "Enemy" as the log says it, "enemy" as the art kit does

    bool HasCore(int code) { return coreFor(code); }
    /// From the pool. None, and a line in the log, for an unknown code.
    Ref<WdUnitActorCore> NewCore(int code, SceneNode* parent);

    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    /// A booted view with its core. None when the unit's code has no core.
    template <class Actor, class Unit>
    Ref<Actor> newActor(Unit& unit);
    SceneNode* bucket(WdUnitType type) const;
    WdUnitActorCore* coreFor(int code);
    /// The template of one code's core was made: what the data tables say about it may go in.
    virtual void ready(WdUnitActorCore& mold) {}
    /// It stands on so many cells.
    static void cover(WdUnitActorCore& mold, int width, int height);

  private:
    std::map<int, Ref<WdUnitActorCore>> molds;  // as authored
    std::map<int, Ref<WdUnitActorCore>> cores;  // each with the looks of its code
    Ref<WdUnitActorCore> common;
};

template <class Actor, class Unit>
Ref<Actor> WdCoreFactory::newActor(Unit& unit) {
    Ref<Actor> actor = goPooler->Get<Actor>(view, bucket(unit.type()));
    Ref<WdUnitActorCore> core = NewCore(unit.code(), actor->anchor());
    if (core) {
        actor->Boot(unit, *core);
        return actor;
    }
    goPooler->Return(actor);
    return nullptr;
}
