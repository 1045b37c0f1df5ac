#pragma once
#include "game/area/WdBuilding.hpp"
#include "game/views/WdThingActor.hpp"

/// View of a building. Its menus, works and looks are up to the decorators of its core.
class WdBuildingActor : public WdThingActorOf<WdIBuildingActor> {
  public:
    Ref<WdBuilding> building;

    void Boot(WdBuilding& building, WdUnitActorCore& core);

    void OnHit(const WdDamage& damage) override;
    void OnDead() override;
    void OnTouch(WdHero& hero) override { unitCore->OnTouch(hero); }
    void OnWorkStart(WdBuildingWork& work) override { unitCore->OnWorkStart(work); }
    void OnWorkDone(WdBuildingWork& work) override { unitCore->OnWorkDone(work); }
    void PlayBornAnim() override;

  protected:
    WdVec* recordPos() override { return building ? &building->entity->pos : nullptr; }
    void release() override;

  private:
    Handle<> bornRoutine;
};
