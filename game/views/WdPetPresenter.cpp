/*
 * Gives the pets of the world their actors and brings them along when the hero changes area.
 * Leaving an area turns navigation off. On arrival, missing actors are created and colliders go
 * off; a frame later the pets are set down at the gate, and 0.1 s after that the living ones get
 * navigation and colliders back and gather.
 */
#include "game/views/WdPetPresenter.hpp"

#include "game/units/WdHero.hpp"
#include "game/units/WdObject.hpp"
#include "game/views/WdPetFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdPetFactory);
REGISTER(WdPetPresenter);

void WdPetPresenter::Boot(World& world) {
    boot(world, world.eventBus->onPetActorReturn);
    world.eventBus->onAreaEnd.Add(this, &WdPetPresenter::OnAreaEnd);
    world.eventBus->onNewPet.Add(this, &WdPetPresenter::OnNewPet);
}

void WdPetPresenter::PlayAll() {
    const WdAreaKey area = world->area->key();
    if (area.IsGym() || area.IsParty()) return;
    // Walks a copy of the list, so a change to world->pets during PlayPet can't upset the loop.
    for (const Ref<WdPet>& pet : std::vector(world->pets)) PlayPet(*pet);
}

void WdPetPresenter::PlayPet(WdPet& pet) {
    // A pet that still has its actor is skipped, so PlayAll can run at each area start without
    // doubling it.
    if (!pet.actor) add(worldService->presenters->unitFactory()->petFactory().Generate(pet));
}

void WdPetPresenter::OnAreaEnd(WdAreaKey from, WdAreaKey to) {
    for (const auto& actor : actors) actor->TurnNav(false);
}

void WdPetPresenter::OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) {
    PlayAll();
    for (const auto& actor : actors) actor->TurnCollider(false);
    runNextFrame([this, gate] { place(gate); });
}

void WdPetPresenter::place(Ref<WdUnit> gate) {
    // Without a gate object the pets stand half a unit below the hero and gather at the hero's own
    // place.
    WdVec pos = world->hero->pos() + WdVec(0, -0.5f), ahead = world->hero->pos();
    if (const Ref<WdObject> object = WdUnitUtil::ToObject<>(gate)) {
        pos = object->gatePos();
        if (const auto core = cast<WdUnitActorCore>(gate->core())) ahead = core->frontAnchor->position();
    }
    for (const auto& actor : std::vector(actors)) actor->pet->SetPosition(pos);
    runAfter(0.1, [this, ahead] {
        for (const auto& actor : actors) {
            // A dead pet was moved along with the others, but its navigation and collider stay
            // off.
            if (actor->pet->IsDead()) continue;
            actor->TurnNav(true);
            actor->TurnCollider(true);
        }
        world->GatherPets(ahead);
    });
}
