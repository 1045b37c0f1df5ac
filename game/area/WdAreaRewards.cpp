// What the rest of the game asks of an area: rewards, where somebody arrives, free places, laid floor.
#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdDropItem.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

// --- Rewards

void WdArea::ReceiveReward(WdUnit& from, const std::vector<WdUnitRewardValue>& rewards) {
    // Recorded at once, so that it is saved, also when it pops out later.
    auto give = [&](int code) {
        // The list remembers what was given, so that HandOverRewards can deliver what still lies
        // about.
        givenMaterials.push_back(dropMaterialService->NewMaterial(key(), code, 1, GetRandomDropPos(from)));
        return givenMaterials.back();
    };
    // Those that follow later keep this area alive, even when the hero has left it.
    auto drop = [area = Ref<WdArea>(this), unit = Ref<WdUnit>(&from)](Ref<WdDropMaterialEntity> record) {
        // By the time a delayed drop runs, the record may be gone, for example because it was
        // handed over; then nothing must appear.
        if (!unit || !area->dropMaterialService->repository->Read(record->no)) return;
        // The place is drawn again, since the unit may have moved during the delay.
        record->pos = area->GetRandomDropPos(*unit);
        area->DropMaterial(record, unit->pos());
    };
    for (const WdUnitRewardValue& line : rewards) {
        switch (line.type) {
            case WdResourceType::Material:
            case WdResourceType::Artifact:
                // Pieces pop out one after another: three come after 0, 0.1 and 0.2. The capture
                // calls give() while the timer is being set, so the records exist before the first
                // piece appears.
                for (int i = 0; i < line.amount; ++i)
                    ws_->tickHelper->RunAfter(float(i) * 0.1f,
                                              [drop, record = give(line.code)] { drop(record); });
                break;
            case WdResourceType::RandomMaterial:
                // Each piece draws its own code, so an amount of 3 can bring three different
                // materials.
                for (int i = 0; i < line.amount; ++i) drop(give(GetRandomMaterialCode()));
                break;
            case WdResourceType::RandomArtifact:
                for (int i = 0; i < line.amount; ++i) drop(give(GetRandomArtifactCode()));
                break;
            case WdResourceType::Item:
            case WdResourceType::RandomItem:
            case WdResourceType::RandomWeapons:
            case WdResourceType::RandomArmors:
            case WdResourceType::RandomRing:
            case WdResourceType::RandomAccessories:
                // The result may be null; HandOverRewards checks for that.
                givenItems.push_back(DropRewardItem(line, GetRandomDropPos(from), from.pos()));
                break;
            default:
                log::error("not implemented yet");
        }
    }
}

void WdArea::HandOverRewards() {
    // Takes the record off the list before it is handled, so the loops below also end when a
    // record is skipped with continue.
    auto takeLast = [](auto& records) {
        auto last = records.back();
        records.pop_back();
        return last;
    };
    while (!givenMaterials.empty()) {
        const Ref<WdDropMaterialEntity> record = takeLast(givenMaterials);
        if (!dropMaterialService->repository->Read(record->no)) continue;  // he has it
        // A piece whose timer hasn't run yet isn't in the area, so it is put down first, at the
        // place stored in its record.
        if (!GetDropMaterial(record->no)) DropMaterial(record, record->pos);
        const Ref<WdDropMaterial> material = GetDropMaterial(record->no);
        material->Kill();
        // Called right here, so each piece is settled before the next is taken.
        OnDropMaterialDead(*material);
    }
    while (!givenItems.empty()) {
        const Ref<WdDropItemEntity> record = takeLast(givenItems);
        // Unlike materials, items aren't put down again: one that no longer lies in the area is
        // skipped.
        const Ref<WdDropItem> item = record ? GetDropItem(record->no) : nullptr;
        if (!item) continue;
        item->Kill();
        OnDropItemDead(*item);
    }
}

int WdArea::GetRandomArtifactCode() {
    int code = artifactService->GetRandomArtifactCode();
    // A code of 0 means that no artifact came up, and a material takes its place.
    return code != 0 ? code : GetRandomMaterialCode();
}

void WdArea::ReadItems() {
    // Cleared before the event, so listeners already read the new state.
    ws_->hero->entity->hasNewItem = false;
    ws_->eventBus->onHeroUpdated.Fire();
}

// --- Gates

OrderedMap<int, std::vector<Ref<WdObject>>> WdArea::GetGates() const {
    OrderedMap<int, std::vector<Ref<WdObject>>> gates;
    for (const auto& [no, object] : objects) {
        // Stays 0 for objects that lead nowhere, which are then left out. Several gates to one
        // area share an entry, in the order of the objects.
        int target = 0;
        if (object->rule->type == WdObjectType::Gate) {
            target = WdGateValue::From(object->entity->value).to.code();
        } else if (object->rule->type == WdObjectType::Portal) {
            target = WdPortalValue::From(object->entity->value).to.code();
        }
        if (target != 0) gates[target].push_back(object);
    }
    return gates;
}

Ref<WdUnit> WdArea::GetWaypoint() const {
    constexpr int waypointBuilding = 20;
    for (const auto& [no, object] : objects)
        if (object->rule->type == WdObjectType::Waypoint) return object;
    // Areas without a waypoint object can have a building that serves as one; with neither, the
    // result may be null.
    return GetBuildingByCode(waypointBuilding);
}

// Looks for the place to arrive at in steps: the waypoint, then a gate or portal leading back to
// `from`, then a building tied to that area. Callers must expect null when none fits.
Ref<WdUnit> WdArea::GetGate(WdAreaKey from, Ref<WdAreaProfile> fromProfile, WdAreaKey to,
                            WdAreaEntranceMethod method) const {
    if (method == WdAreaEntranceMethod::Waypoint && from.IsShelter()) return GetWaypoint();
    // Whoever comes home arrives at the gate through which the run began, not at one to the last
    // floor. When the profile names no such key, the act's key with 1 is used. Portals are left
    // out, as they lead straight to `from`.
    if (method != WdAreaEntranceMethod::Portal && to.IsShelter()) {
        const bool hasKey = fromProfile && !fromProfile->fromKey.IsEmpty();
        from = hasKey ? fromProfile->fromKey : WdAreaKey{from.act, 1};
    }
    const auto gates = GetGates();
    std::vector<int> codes;
    for (const auto& [code, objects] : gates) codes.push_back(code);
    log::debug(rec::toJson(codes));
    log::debug("try to find gates from: " + from.ToString());
    for (const auto& [code, objects] : gates) {
        const WdAreaKey target = WdAreaKey::From(code);
        // Only act and level are compared, so other parts of the key may differ. The first fitting
        // gate wins.
        if (target.act == from.act && target.level == from.level) return objects.front();
    }
    log::debug("try to find building");
    for (const auto& [no, building] : buildings) {
        const int area = building->rule->area;
        // For a party any building with an area of 1 or more will do; otherwise the code has to
        // match exactly.
        if ((to.IsParty() && area >= 1) || area == from.code()) return building;
    }
    log::debug("no gate found");
    return nullptr;
}

// --- Places

bool WdArea::GetMarkerPos(const std::string& key, WdVec& pos) const {
    // A caller that ignores a false result gets zero, not an old position.
    pos = WdVec::zero;
    auto sketch = profile->GetBlock<WdApBpSketchStatic>();
    if (!sketch) return false;
    for (const auto& roomProfile : sketch->option->profiles) {
        auto room = roomProfile->GetBlock<WdRpRoom>();
        if (!room) continue;
        for (const WdBpMarker& marker : room->markers) {
            if (marker.key != key) continue;
            const auto cells = room->GetCells();
            const RectInt rect = room->GetRoomRect();
            // The room sits in the middle of the blueprint: a width of 41 and a room 20 wide give
            // (41 - 20) / 2 = 10, rounded down. There must be at least one row of cells.
            const int dx = (entity->bp->width - int(cells.front().size())) / 2;
            const int dy = (entity->bp->height - int(cells.size())) / 2;
            // Markers are stored relative to the room's corner, so the shifted corner is added.
            // The first marker with the key ends the search.
            pos = marker.pos + rect.Translate(dx, dy).leftBottom();
            return true;
        }
    }
    return false;
}

// Needs a blueprint with at least one room.
WdVec WdArea::GetFirstRoomCenter() const { return entity->bp->rooms.at(0)->rect.center(); }

WdVec WdArea::GetStartingPos() const {
    WdVec pos;
    return GetMarkerPos("S", pos) ? pos : GetFirstRoomCenter();
}

WdVec WdArea::GetEmptyPlace() const {
    const WdBluePrint& map = *entity->bp;
    const WdVecInt center = ws_->hero->pos().Floor();
    std::set<WdVecInt> taken;
    auto takeAround = [&](WdVecInt pos) {
        // The eight neighbours are taken as well, so the new object doesn't stand right beside the
        // hero or an NPC.
        taken.insert(pos);
        for (WdVecInt step : WdVecInt::news8) taken.insert(pos + step);
    };
    takeAround(center);
    for (const auto& [no, npc] : npcs) takeAround(npc->pos().Floor());

    int nearest = 9999;
    std::vector<WdVecInt> candidates;  // at that distance
    for (int dy = -10; dy <= 10; ++dy) {
        for (int dx = -15; dx <= 15; ++dx) {
            const WdVecInt pos = center + WdVecInt{dx, dy};
            if (!map.Contains(pos) || pos.y < 1 || map.map->At(pos).type != BpTileType::Room) continue;
            if (!IsFree(pos) || taken.contains(pos)) continue;
            // Steps along both axes are added: 3 right and 2 up make 5.
            const int distance = std::abs(dx) + std::abs(dy);
            // CanReach is asked last, and only for cells that can still win.
            if (distance > nearest || !ws_->hero->CanReach(pos.ToWdVec() + WdVec::half)) continue;
            // A nearer cell throws out the earlier ones, while an equally near one joins them for
            // the draw below.
            if (distance < nearest) candidates.clear();
            nearest = distance;
            candidates.push_back(pos);
        }
    }
    // With no fitting cell, the hero's own cell is the answer, although it is taken.
    if (candidates.empty()) return center.ToWdVec() + WdVec::half;
    const int chosen = WdRandom::instance().NextInt(int(candidates.size()));
    return candidates[size_t(chosen)].ToWdVec() + WdVec::half;
}

// --- The village changes

void WdArea::OpenPortal(int code, const WdPortalValue& value) {
    const auto& rule = ruleService->materials.at(code);
    auto material = materialService->GetAtChest(code);
    // Uses up the whole stock of this code, and nothing is built unless that worked.
    if (!material || !materialService->ReduceMaterialAtChest(code, material->amount)) return;
    const WdVec place = GetEmptyPlace();
    // The record belongs to the village, while the place and the object belong to this area, so
    // call this only on the village.
    auto record = objectService->NewObject(WdAreaKey::village, WdUtil::Round(rule->v1), place);
    // Set before Boot, so the portal starts with its target known; GetGates reads it from here
    // too.
    record->value = value.Serialize();
    auto portal = make<WdObject>(record);
    portal->Boot(*ws_);
    AddObject(portal, true);
}

void WdArea::FillArea(WdApTilemap tilemap, int code, const std::vector<WdVecInt>& cells) {
    const bool isFloor = tilemap == WdApTilemap::Floor || tilemap == WdApTilemap::Wall;
    for (WdVecInt cell : cells) {
        if (!bp().Contains(cell)) continue;
        if (isFloor) {
            bp().map->At(cell) = {BpTileType::Room, code, 0, 0};
            // Keeps one entry per cell, so the tile laid last counts. The list is needed because a
            // village's map isn't saved.
            std::erase_if(entity->laidTiles, [&](const BpOverlayTile& tile) { return tile.pos == cell; });
            entity->laidTiles.push_back({cell, code});
        } else if (tilemap == WdApTilemap::Deck) {
            // Deck tiles only pile up: an earlier one on the same cell stays.
            bp().deck.push_back({cell, code});
        }
    }
    // Fired once after all cells, so listeners see the finished floor.
    ws_->eventBus->onAreaLandUpdate.Fire();
}
