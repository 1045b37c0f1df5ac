/*
 * Connects the world's drop events to views. A birth runs through OnBorn() to Play(), which has
 * the factory build the actor and registers it, and then to the pop; PlayAll() shows what the area
 * already holds, without a pop. Dead materials of certain categories also enter a queue, which one
 * endless routine empties alert by alert.
 */
#include "game/views/WdDropPresenter.hpp"

#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/views/WdDropFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleItemRows.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdDropMaterialPresenter);
REGISTER(WdDropItemPresenter);

// --- Materials

void WdDropMaterialPresenter::Boot(World& world) {
    boot(world, world.eventBus->onDropMaterialActorReturn);
    world.eventBus->onDropMaterialBorn.Add(this, &WdDropMaterialPresenter::OnBorn);
    world.eventBus->onDropMaterialDead.Add(this, &WdDropMaterialPresenter::OnDropMaterialDead);
    // One routine per Boot() serves all alerts; OnDropMaterialDead() only fills its queue.
    run(alert());
}

void WdDropMaterialPresenter::PlayAll() {
    for (const auto& [no, mat] : WdArea::Units<WdDropMaterial>(world->area->dropMaterials)) Play(*mat);
}

Ref<WdDropMaterialActor> WdDropMaterialPresenter::Play(WdDropMaterial& mat) {
    const auto actor = worldService->presenters->unitFactory()->dropMaterialFactory().Generate(mat);
    add(actor);
    return actor;
}

void WdDropMaterialPresenter::OnDropMaterialDead(Ref<WdDropMaterial> mat) {
    // Categories not listed here, such as Coin, end without an alert.
    switch (mat->rule->category) {
        case WdResourceCategory::Key:
        case WdResourceCategory::Book:
        case WdResourceCategory::Artifact:
        case WdResourceCategory::Scroll:
        case WdResourceCategory::Tube:
        case WdResourceCategory::Potion:
        case WdResourceCategory::PartyCard:
            // The record is queued instead of the unit, so the alert doesn't need the unit any
            // more when its turn comes.
            toAlert.push_back(mat->entity);
            break;
        default:
            break;
    }
}

Routine<> WdDropMaterialPresenter::alert() {
    while (true) {
        while (toAlert.empty()) co_await seconds(0.2);
        const Ref<WdDropMaterialEntity> found = toAlert.front();
        // Taken out before the wait: materials that die while an alert is open line up behind it
        // and are shown in order of death.
        toAlert.pop_front();
        co_await worldService->presenters->alerts()->OpenAlertWait(WduAlertType::Material, found);
    }
}

// --- Items

void WdDropItemPresenter::Boot(World& world) {
    boot(world, world.eventBus->onDropItemActorReturn);
    world.eventBus->onDropItemBorn.Add(this, &WdDropItemPresenter::OnBorn);
}

void WdDropItemPresenter::PlayAll() {
    for (const auto& [no, item] : WdArea::Units<WdDropItem>(world->area->dropItems)) Play(*item);
}

Ref<WdDropItemActor> WdDropItemPresenter::Play(WdDropItem& item) {
    const auto actor = worldService->presenters->unitFactory()->dropItemFactory().Generate(item);
    add(actor);
    return actor;
}
