/*
 * Keeps stacks of materials in two stores, chest and bag, with shared helpers that get the store
 * as a parameter. Adding merges into the stack of a code or creates one; taking first checks the
 * amount and then goes through take. Successful reductions fire onMaterialUpdate themselves, while
 * for additions the caller decides with needFire.
 */
#include "game/units/WdMaterialService.hpp"

#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

BEAN(Repository, WdChestMaterialRepository);
BEAN(Repository, WdBagMaterialRepository);
BEAN(Service, WdMaterialService);

void WdMaterialService::fireUpdate() const { worldService->world->eventBus->onMaterialUpdate.Fire(); }

void WdMaterialService::add(Store& store, int code, int amount, bool needFire) {
    if (auto held = store.Read(code)) {
        // Changes the held record in place, so a code keeps a single stack: 3 held and 2 added
        // make 5.
        held->amount += amount;
    } else {
        store.Create(WdMaterialEntity::Build(code, amount));
    }
    if (needFire) fireUpdate();
}

void WdMaterialService::AddToBag(int code, int amount, bool needFire) {
    add(*bagRepository, code, amount, needFire);
}
void WdMaterialService::AddToChest(int code, int amount, bool needFire) {
    add(*chestRepository, code, amount, needFire);
}

bool WdMaterialService::HasEnough(const Materials& materials) const {
    return std::all_of(materials.begin(), materials.end(), [&](const Ref<WdMaterialEntity>& wanted) {
        auto held = GetAtChest(wanted->code);
        return held && held->amount >= wanted->amount;
    });
}

bool WdMaterialService::hasCategory(WdResourceCategory category) const {
    const Materials all = GetChestAll();
    return std::any_of(all.begin(), all.end(), [&](const Ref<WdMaterialEntity>& held) {
        // Relies on GetChestAll having dropped the codes that the rules don't know, as each code
        // left is looked up here.
        return ruleService->materials.at(held->code)->category == category;
    });
}

WdMaterialService::Materials WdMaterialService::GetChestAll() const {
    return OnlyKnown(chestRepository->ReadAll(), ruleService->materials);
}

// The stack must exist and hold enough, which both callers check before. Taking 5 of 5 leaves 0
// and deletes the stack, so GetAtChest then gives none instead of an empty one.
void WdMaterialService::take(Store& store, int code, int amount) {
    auto held = store.Read(code);
    held->amount -= amount;
    if (held->amount <= 0) store.Delete(code);
}

bool WdMaterialService::ReduceMaterialAtChest(const Materials& materials) {
    // The whole list is checked before the first take, so a refusal leaves the chest as it was. An
    // empty list passes and still fires the update.
    if (!HasEnough(materials)) return false;
    for (const auto& wanted : materials) take(*chestRepository, wanted->code, wanted->amount);
    fireUpdate();
    return true;
}

// Unlike the list form, a refusal is logged here; it changes nothing and fires nothing.
bool WdMaterialService::reduce(Store& store, int code, int amount) {
    auto held = store.Read(code);
    if (!held || held->amount < amount) {
        log::error(str(held ? "not enough material " : "no material ", code));
        return false;
    }
    take(store, code, amount);
    fireUpdate();
    return true;
}

bool WdMaterialService::ReduceMaterialAtChest(int code, int amount) {
    return reduce(*chestRepository, code, amount);
}
bool WdMaterialService::ReduceMaterialAtBag(int code, int amount) {
    return reduce(*bagRepository, code, amount);
}
