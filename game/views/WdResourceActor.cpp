/*
 * Shows a resource from Boot to its return to the pool. Boot ties actor, resource and core
 * together, and release undoes those ties in turn. In between, hits flash and shake the camera,
 * and death plays its clip and effect before the actor goes back.
 */
#include "game/views/WdResourceActor.hpp"

#include "game/presentation/WdCamera.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdResourceActor);

void WdResourceActor::Boot(WdResource& resource, WdUnitActorCore& core) {
    this->resource = &resource;
    doingDead = false;
    anchorNode->setLocalScale({1, 1, 1});  // its last life may have ended while it grew
    // Paired with the Remove in release; without that the core would go on calling an actor that
    // has finished with it.
    core.onAnimDone.Add(this, &WdResourceActor::OnAnimDone);
    ready(resource, core, "Resource");
    resource.SetActor(this);
}

void WdResourceActor::release() {
    // Emptied first, so recordPos already answers none while listeners are told; the local
    // reference keeps the resource for the steps below.
    const Ref<WdResource> gone = std::exchange(resource, nullptr);
    unitCore->onAnimDone.Remove(this, &WdResourceActor::OnAnimDone);
    gone->ws().eventBus->onResourceActorReturn.Fire(gone);
    gone->RemoveActor();
}

void WdResourceActor::PlayBornAnim() {
    unitCore->Flash();
    anchorNode->setLocalScale({0.5f, 0.5f, 0.5f});
    run(PlaySquash(anchorNode));
}

void WdResourceActor::OnHit(WdDamageSet& damages) {
    unitCore->Flash();
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayShake(0.8f, 0.05f, 1);
}

void WdResourceActor::OnDead() {
    // A second message would plan a second return to the pool for the same copy.
    if (doingDead) return log::error("duplicated dead message");
    doingDead = true;
    // The wait is as long as the death clip, so the actor stays until that has played.
    run(goPooler->ReturnWithDelay(this, unitCore->GetAnimLen(WdUnitState::Death)));
    unitCore->OnDead();
    if (unitCore->deadEffect != WdEffectType::None)
        worldService->presenters->unitFactory()->effectFactory().PlayEffect(unitCore->deadEffect,
                                                                            unitCore->bodyAnchor->position());
}

void WdResourceActor::OnAnimDone(WdUnitAnimInfo) {
    // A finished clip leads back to Idle, but a dead resource must keep its state until the actor
    // is returned.
    if (!resource->IsDead()) resource->SetState(WdUnitState::Idle);
}
