/*
 * Finds or creates the record of a world, makes the world from it and drives it frame by frame.
 * ReadyWorld has to come before Boot, which ties the world to a new machine and then tells the
 * listeners. The machine's container holds the tick and the delayed actions, so drop ends them by
 * killing it before another world is made.
 */
#include "game/world/WorldService.hpp"

#include "game/base/SettingService.hpp"
#include "game/base/TimeService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WorldSaveService.hpp"

BEAN(Service, WorldService);

// --- The driver

void WdMachine::Boot(Ref<World> world) {
    this->world = world;
    // Made before the world boots, so that the world can already schedule actions while it does.
    container = createContainer();
    world->Boot(this);
    run(container, tick(world));
}

/// An error ends the frame, not the game. One that comes back every frame is told once.
Routine<> WdMachine::tick(Ref<World> world) {
    std::string lastError;
    for (co_await nextFrame(); world; co_await nextFrame()) {
        try {
            world->OnTick(Time::dt, Time::realDt);
        } catch (const std::exception& e) {
            // Compared with the last message alone: A, A, B, A is logged as A, B, A.
            if (e.what() != lastError) log::exception(std::current_exception());
            lastError = e.what();
        }
    }
}

void WdMachine::RunAfter(float delay, std::function<void()> action) {
    runAfter(container, delay, std::move(action));
}
void WdMachine::RunNextFrame(std::function<void()> action) { runNextFrame(container, std::move(action)); }
Handle<> WdMachine::Run(Routine<> routine) { return run(container, std::move(routine)); }

// --- The service

void WorldService::drop() {
    if (machine) machine->container.kill();
    world = nullptr;
    machine = nullptr;
    WdWorldObject::EndAll();
}

bool WorldService::Initialize() {
    drop();
    eventBus = make<EventBus>();
    return true;
}

void WorldService::ReadyWorld(WorldType type) {
    drop();
    // Before the world is made, so that it finds its own bag.
    worldSaveService->ChangeRun(type);
    Ref<WorldEntity> record;
    for (const Ref<WorldEntity>& row : repository->ReadAll())
        if (row->type == type && (!record || row->lastPlay > record->lastPlay)) record = row;
    if (!record) {
        world = NewWorld(type, WdAreaKey::empty);
        return;
    }
    world = make<World>(record);
    if (record->version != 1) return;
    record->activeArea = WdAreaKey::village;
    for (const Ref<WorldMigrationService>& service : migrationServices) service->Migrate();
    // Set after the last service, so a migration that throws leaves the version at 1.
    record->version = 2;
}

Ref<World> WorldService::NewWorld(WorldType type, WdAreaKey area) {
    drop();
    bool party = type == WorldType::Party;
    auto record = make<WorldEntity>();
    // The party has one fixed number; with 3 scenarios counted, the next gets 4.
    record->no = party ? partyWorldNo : accountService->account->GetScenarioCount() + 1;
    record->type = type;
    record->mode = settingService->value->shared.nextGameMode;
    record->lastPlay = timeService->GetServerUnixTime();
    record->activeArea = area;
    record->version = 2;
    record->activeHero = World::firstHero(type);
    repository->Create(record);
    return make<World>(record);
}

void WorldService::Boot() {
    machine = make<WdMachine>();
    machine->Boot(world);
    eventBus->onBoot.Fire();
}
void WorldService::PostBoot() { eventBus->onPostBoot.Fire(); }
