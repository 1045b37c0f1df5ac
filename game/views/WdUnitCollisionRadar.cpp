/*
 * Turns collider touches into calls to whoever listens for walls or units. The collider stays off
 * until Boot, which also empties both callbacks, so a listener has to sign in after Boot;
 * onDisable takes all this back.
 */
#include "game/views/WdUnitCollisionRadar.hpp"

#include "engine/core/Log.hpp"
#include "game/views/WdUnitActor.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitCollisionRadar);

void WdUnitCollisionRadar::onCreate() {
    col = get<Collider>();
    if (col) col->setEnabled(false);
}

void WdUnitCollisionRadar::Boot() {
    onHitWall = {};
    onUnitEnter = {};
    if (col) col->setEnabled(true);
    if (worldService->world) ++eventRefCount;
    if (eventRefCount != 1) log::error("Event ref count has some bugs");
}

void WdUnitCollisionRadar::onDisable() {
    eventRefCount = 0;
    onHitWall = {};
    onUnitEnter = {};
    if (col) col->setEnabled(false);
}

void WdUnitCollisionRadar::onTouch(SceneNode& other, Vec2 point, Vec2 normal) {
    if (auto* actor = other.get<WdUnitActor>()) {
        // Called through a copy, so the listener may clear or replace onUnitEnter while it runs.
        if (auto handler = onUnitEnter) handler(actor->unit(), point, normal);
    } else if (auto* tag = other.get<WdColliderTag>(); tag && tag->colliderType == WdUnitColliderType::Wall) {
        if (auto handler = onHitWall) handler(point, normal);
    }
}
