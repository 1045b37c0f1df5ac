#pragma once
#include "engine/scene/Molds.hpp"
#include "game/views/WdUnitActorCore.hpp"

class WorldService;

/// Makes the views of one kind of unit. A core's template is looked for among the factory's children (by the
/// core's code), then in the file `Units/<kind>/<code>`; all others are made from `Units/<kind>/Core` and the
/// picture of that code.
class WdCoreFactory : public Component {
  protected:
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;

  public:
    Ref<Mold> view;         // of the unit
    std::string kind, art;  // "Enemy", "enemy"

    bool HasCore(int code);
    /// From the pool. None, and a line in the log, for an unknown code.
    Ref<WdUnitActorCore> NewCore(int code, SceneNode* parent);

    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    WdUnitActorCore* coreFor(int code);
    /// A booted view with its core. None when the unit's code has no core.
    template <class Actor, class Unit>
    Ref<Actor> newActor(Unit& unit);
    SceneNode* bucket(WdUnitType type) const;

    std::map<int, Ref<WdUnitActorCore>> cores;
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
