/*
 * Runs a building in the world: it takes paid work into a queue, finishes it by world time and
 * drops the product at its gate. Boot must come first, because it sets the shared resources, the
 * rule and the gate position that the other methods use. The actor is optional and is told of
 * touches, starts and completions only while one is set.
 */
#include "game/area/WdBuilding.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"

void WdBuilding::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    rule = ruleService->buildings.at(entity->code);
    gatePos_ = entity->pos + rule->gatePos;
    size_ = {float(rule->width), float(rule->height)};
}

void WdBuilding::OnTarget(WdHero& hero) {
    if (actor) actor->OnTouch(hero);
}

void WdBuilding::Kill() { ws_->area->RemoveBuilding(entity->code); }

std::string WdBuilding::GetName() const { return sb->Get(str("building.", entity->code, ".name")); }

// --- Works

bool WdBuilding::AddWork(Ref<WdBuildingWork> work) {
    // Payment comes first, so a refused work leaves the queue, the actor and the listeners
    // untouched.
    if (!ReadyWork(*work)) return false;
    entity->works.push_back(work);
    if (actor) actor->OnWorkStart(*work);
    ws_->eventBus->onBuildingWorkStart.Fire(this, work);
    return true;
}

bool WdBuilding::ReadyWork(WdBuildingWork& work) {
    if (work.type == WdBuildingWorkType::MaterialCrafting)
        return materialService->ReduceMaterialAtChest(ruleService->materials.at(work.code)->recipe);
    log::error(str("Not ready to building work: ", rec::enumName(work.type)));
    return false;
}

/// One work a tick. Those behind the first run their time in parallel.
void WdBuilding::OnTick(const WdTime& time) {
    // Only the front is checked. If the first is due at 10 and the second at 5, the second waits
    // and comes out on the tick after the first.
    if (entity->works.empty() || time.timestamp < entity->works.front()->completeAt()) return;
    // This reference keeps the work alive for the event after the queue lets go of it.
    Ref<WdBuildingWork> work = entity->works.front();
    CompleteWork(*work);
    if (actor) actor->OnWorkDone(*work);
    ws_->eventBus->onBuildingWorkComplete.Fire(this, work);
    std::erase(entity->works, work);
    if (!entity->works.empty()) ws_->eventBus->onBuildingWorkStart.Fire(this, entity->works.front());
}

/// The product falls to the ground in front of the building.
void WdBuilding::CompleteWork(WdBuildingWork& work) {
    if (work.type != WdBuildingWorkType::MaterialCrafting) return;
    // Below the gate by half the height and a little more: gate at y 5 and height 2 give 5 - 1 -
    // 0.4 = 3.6.
    WdVec from{entity->pos.x, gatePos_.y - float(rule->height) * 0.5f - 0.4f};
    float dx = WdEngineRandom::Range(-0.25f, 0.25f), dy = WdEngineRandom::Range(-0.1f, 0.1f);
    ws_->area->DropMaterial(work.code, work.amount, from + WdVec(dx, dy), from);
}
