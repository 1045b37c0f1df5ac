/*
 * Keeps actors for the resources of the current area. PlayAll covers those already there, and the
 * birth event covers later ones; both go through PlayResource, which makes the actor and registers
 * it.
 */
#include "game/views/WdResourcePresenter.hpp"

#include "game/area/WdArea.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/views/WdResourceFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdResourceFactory);
REGISTER(WdResourcePresenter);

void WdResourcePresenter::Boot(World& world) {
    boot(world, world.eventBus->onResourceActorReturn);
    world.eventBus->onResourceBorn.Add(this, &WdResourcePresenter::OnResourceBorn);
    world.eventBus->onResourceDead.Add(this, &WdResourcePresenter::OnResourceDead);
}

void WdResourcePresenter::PlayAll() {
    for (const auto& [no, resource] : WdArea::Units<WdResource>(world->area->resources))
        PlayResource(*resource);
}

Ref<WdResourceActor> WdResourcePresenter::PlayResource(WdResource& resource) {
    const Ref<WdResourceActor> actor =
        worldService->presenters->unitFactory()->resourceFactory().Generate(resource);
    add(actor);
    return actor;
}

void WdResourcePresenter::OnResourceBorn(Ref<WdResource> resource) {
    // Just a resource born during play grows into view; those from PlayAll appear at full size.
    // Without an actor there is nothing to animate.
    if (Ref<WdResourceActor> actor = PlayResource(*resource)) actor->PlayBornAnim();
}

void WdResourcePresenter::OnResourceDead(Ref<WdResource> resource) {
    // Adds the camera's part alone; the actor sees to its own death clip and return.
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayZoomInAndBackEffect();
}
