/*
 * Ties a building to its pooled view, from Boot to release. Hits, births and deaths are shown
 * through the core, with a camera shake for hits.
 */
#include "game/views/WdBuildingActor.hpp"

#include "game/presentation/WdCamera.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdBuildingActor);

void WdBuildingActor::Boot(WdBuilding& building, WdUnitActorCore& core) {
    this->building = &building;
    ready(building, core, "Building");
    building.SetActor(this);
}

void WdBuildingActor::release() {
    // Cleared first, so that recordPos gives null from here on, while the local still serves the
    // event and RemoveActor.
    const Ref<WdBuilding> gone = std::exchange(building, nullptr);
    gone->ws().eventBus->onBuildingActorReturn.Fire(gone);
    gone->RemoveActor();  // else its death would take the view from whoever has it by then
}

void WdBuildingActor::PlayBornAnim() {
    // Stops an earlier squash, so that two don't work on the same node.
    bornRoutine.stop();
    bornRoutine = run(PlaySquash(&unitCore->node()));
}

void WdBuildingActor::OnHit(const WdDamage& damage) {
    unitCore->Flash();
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayShake(0.8f, 0.1f, 1);
}

void WdBuildingActor::OnDead() {
    // Taken before the view goes back to the pool, so that the last call does not rely on the
    // member afterwards.
    const Ref<WdUnitActorCore> core = unitCore;
    goPooler->Return(this);
    core->OnDead();
}
