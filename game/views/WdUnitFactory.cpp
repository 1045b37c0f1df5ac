/*
 * Announces the scene's factories to the world's presenters and finds projectile agencies by unit
 * type. The table for that is built once at creation, from the list that the scene fills in.
 */
#include "game/views/WdUnitFactory.hpp"

#include "engine/core/Log.hpp"
#include "game/app/App.hpp"
#include "game/views/WdProjectileAgency.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitFactory);

void WdUnitFactory::fields(rec::Fields& v) {
    v("hero", hero)("pet", pet)("enemy", enemy)("dropMaterial", dropMaterial)("dropItem", dropItem)(
        "resource", resource)("npc", npc)("object", object)("building", building)("effect", effect)(
        "projectileAgencies", projectileAgencies);
}

void WdUnitFactory::onCreate() {
    // Until the app is ready the node neither becomes the singleton nor fills its table.
    if (!App::ready) return;
    SingletonSceneNode::onCreate();
    // If two agencies have the same unit type, the later one in the list wins.
    for (const Ref<WdProjectileAgency>& agency : projectileAgencies) prjAgencies[agency->unitType()] = agency;
    if (worldService->presenters) worldService->presenters->SetUnitFactory(this);
}

Ref<WdProjectileAgency> WdUnitFactory::GetProjectileAgency(WdUnitType type) const {
    if (auto found = prjAgencies.find(type); found != prjAgencies.end()) return found->second;
    log::error("No projectile agency for " + std::string(rec::enumName(type)));
    return nullptr;
}
