/*
 * Keeps the views of an area's buildings in step with the world's events. Boot subscribes to
 * births and deaths and hands the base the event that a view fires on its release. PlayAll shows
 * the buildings already there without the birth animation, which only OnBuildingBorn plays.
 */
#include "game/views/WdBuildingPresenter.hpp"

#include "game/area/WdArea.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/views/WdBuildingFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdBuildingFactory);
REGISTER(WdBuildingPresenter);

void WdBuildingPresenter::Boot(World& world) {
    boot(world, world.eventBus->onBuildingActorReturn);
    world.eventBus->onBuildingBorn.Add(this, &WdBuildingPresenter::OnBuildingBorn);
    world.eventBus->onBuildingDead.Add(this, &WdBuildingPresenter::OnBuildingDead);
}

void WdBuildingPresenter::PlayAll() {
    for (const auto& [no, building] : WdArea::Units<WdBuilding>(world->area->buildings)) Play(*building);
}

Ref<WdBuildingActor> WdBuildingPresenter::Play(WdBuilding& building) {
    const Ref<WdBuildingActor> actor =
        worldService->presenters->unitFactory()->buildingFactory().Generate(building);
    add(actor);
    return actor;
}

void WdBuildingPresenter::OnBuildingBorn(Ref<WdBuilding> building) {
    // Play gives null for a code without a core, and then there is nothing to animate.
    if (Ref<WdBuildingActor> actor = Play(*building)) actor->PlayBornAnim();
}

void WdBuildingPresenter::OnBuildingDead(Ref<WdBuilding> building) {
    // The building knows its view through the actor set at the view's Boot.
    goPooler->Return(cast<WdBuildingActor>(building->actor));
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayShake(1.5f, 0.15f, 3);
}
