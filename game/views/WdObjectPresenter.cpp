/*
 * Gives the things of an area their views. Those already there come from PlayAll, later ones from
 * the born event.
 */
#include "game/views/WdObjectPresenter.hpp"

#include "game/area/WdArea.hpp"
#include "game/views/WdObjectFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdObjectFactory);
REGISTER(WdObjectPresenter);

void WdObjectPresenter::Boot(World& world) {
    // The topic is the one WdObjectActor fires in release.
    boot(world, world.eventBus->onObjectActorReturn);
    world.eventBus->onObjectBorn.Add(this, &WdObjectPresenter::OnObjectBorn);
}

void WdObjectPresenter::PlayAll() {
    for (const auto& [no, obj] : WdArea::Units<WdObject>(world->area->objects)) PlayObject(*obj);
}

void WdObjectPresenter::PlayObject(WdObject& obj) {
    add(worldService->presenters->unitFactory()->objectFactory().NewActor(obj));
}
