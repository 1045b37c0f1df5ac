// The area's units: how they come in, tick and leave.
#include "game/area/WdArea.hpp"

#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/area/WdDropItem.hpp"
#include "game/area/WdDropItemService.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/units/WdResourceService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

WdArea::WdArea(Ref<WdAreaEntity> entity, Ref<WdAreaProfile> profile) : entity(entity), profile(profile) {
    rule = ruleService->acts.find(entity->key.act);
}

// --- Boot

/// None for a record that can't live, such as a kind that only another version of the game knows. It stays
/// in the save.
template <class Unit, class Record>
static Ref<Unit> NewUnit(const Ref<Record>& record, WdISharedRes& ws) {
    try {
        auto unit = make<Unit>(record);
        unit->Boot(ws);
        return unit;
    } catch (const std::exception& e) {
        log::error(str(rec::typeName<Unit>(), ' ', record->no, " is left out: ", e.what()));
        return {};
    }
}

static bool IsIncorruptible(const WdEnemy& enemy) {
    return enemy.rule->body == WdEnemyBodyType::Incorruptible;
}

void WdArea::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    if (key().IsVillage()) ReadyVillageMap();
    FindSolidCells();
    BringBackStory();
    BootEnemies();
    // Everybody and every building exists once; saves may hold more.
    std::set<int> seen;
    for (const auto& record : npcService->GetNpcs(key())) {
        if (seen.insert(record->code).second) {
            if (auto unit = NewUnit<WdNpc>(record, ws)) AddNpc(unit, false);
        } else {
            npcService->Delete(record->no);
        }
    }
    for (const auto& record : resourceService->GetResources(key()))
        if (auto unit = NewUnit<WdResource>(record, ws)) AddResource(unit, false);
    for (const auto& record : dropMaterialService->GetDropMaterials(key()))
        if (auto unit = NewUnit<WdDropMaterial>(record, ws)) AddDropMaterial(unit, false, record->pos);
    for (const auto& record : dropItemService->GetDropItems(key()))
        if (auto unit = NewUnit<WdDropItem>(record, ws)) AddDropItem(unit, false, record->pos);
    std::map<int, int> counts;
    const std::map<int, WdVec> places = PlannedPlaces();
    for (const auto& record : objectService->GetObjects(key())) {
        if (auto place = places.find(record->code); place != places.end()) record->pos = place->second;
        if (CanAddObject(record->code, counts[record->code])) {
            ++counts[record->code];
            if (auto unit = NewUnit<WdObject>(record, ws)) AddObject(unit, false);
        } else {
            objectService->Delete(record->no);
        }
    }
    for (const auto& [code, place] : places)
        if (counts[code] == 0)  // the plan has got it since then
            if (auto unit = NewUnit<WdObject>(objectService->NewObject(key(), code, place), ws))
                AddObject(unit, false);
    seen.clear();
    for (const auto& record : buildingService->GetBuildings(key())) {
        if (seen.insert(record->code).second) {
            if (auto unit = NewUnit<WdBuilding>(record, ws)) AddBuilding(unit, false);
        } else {
            buildingService->Delete(record->no);
        }
    }
    BootPulsar();
}

/// A boss lies where he fell and has his say in the scene after it. The last one didn't always stay: who beat
/// him then finds him again.
void WdArea::BringBackBodies() {
    auto sketch = profile->GetBlock<WdApBpSketchStatic>();
    if (!sketch || !key().IsDungeon() || bp().rooms.empty()) return;
    std::set<int> known;
    for (const auto& record : enemyService->GetEnemies(key())) known.insert(record->code);
    const WdVec corner = bp().rooms.front()->rect.leftBottom();
    for (const auto& part : sketch->option->profiles.front()->GetBlocks<WdRpBoss>())
        for (const WdRpEnemy& boss : part->bosses) {
            if (known.contains(boss.code) ||
                ruleService->enemies.at(boss.code)->body != WdEnemyBodyType::Incorruptible)
                continue;
            auto body = enemyService->NewEnemy(key(), boss.code, 1, 0, corner + boss.pos + WdVec::half, true);
            body->stats.hpRate = 0;
            body->isBorn = true;
        }
}

/// At home there are always the people and the ways that the story needs, whatever became of their records.
void WdArea::BringBackStory() {
    if (!key().IsShelter()) return;
    for (const Ref<BpRoom>& room : bp().rooms) {
        const Ref<WdRoomProfile> plan = AutoWired<WdAreaService>()->GetRoomProfile(room->deco);
        if (!plan) continue;
        const WdVec corner = room->rect.leftBottom() + WdVec::half;
        for (const auto& part : plan->GetBlocks<WdRpNpcs>())
            for (const auto& npc : part->npcs)
                if (npc.condition == WdNpcCondition::Always) BringBackNpc(npc.code, corner + npc.pos);
        for (const auto& gate : plan->GetBlocks<WdRpGateDownStair>())
            if (gate->target == WdGateTarget::Area) BringBackGate(*gate, corner + gate->pos);
    }
}

/// Whoever is in another area stays there, if there is one.
void WdArea::BringBackNpc(int code, WdVec pos) {
    const Ref<WdNpcEntity> record = npcService->Get(code);
    if (!record) {
        npcService->NewNpc(key(), code, pos);
    } else if (!AutoWired<WdAreaService>()->GetAreaProfile(record->area)) {
        record->pos = pos;
        npcService->ChangeArea(*record, key());
    }
}

void WdArea::BringBackGate(const WdRpGateDownStair& plan, WdVec pos) {
    Ref<WdObjectEntity> gate;
    for (const auto& record : objectService->GetObjects(key())) {
        if (record->code != plan.gate) continue;
        if (WdGateValue::From(record->value).to == plan.area) return;
        if ((record->pos - pos).Len() < 1) gate = record;  // it has forgotten where it leads
    }
    if (!gate) gate = objectService->NewObject(key(), plan.gate, pos);
    WdGateValue value;
    value.to = plan.area;
    value.keyRequired = plan.keyRequired;
    value.ignoreEnterCheck = plan.ignoreEnterCheck;
    gate->value = value.Serialize();
}

void WdArea::BootEnemies() {
    BringBackBodies();
    const bool isSurvival = key().IsParty() && key().type == WdPartyAreaType::Survival;
    for (const auto& record : enemyService->GetEnemies(key())) {
        auto enemy = NewUnit<WdEnemy>(record, *ws_);
        if (!enemy) continue;
        AddEnemy(enemy, false);
        if (enemy->IsDead() && IsIncorruptible(*enemy)) {
            RemoveEnemy(*enemy);
            deadBodies.push_back(enemy);
        }
        if (isSurvival) enemy->SetFoundHero(false);
    }
}

/// The tiles and rooms of villages are made from the profile, with the lands opened so far and what the
/// player laid.
void WdArea::ReadyVillageMap() {
    auto sketch = profile->GetBlock<WdApBpSketchStatic>();
    const BpStaticOption& layout = *need(sketch.get(), "a village needs WdApBpSketchStatic").option;
    if (key().IsParty()) {
        entity->bp = make<WdAreaBuilder>()->BuildStaticRoom(*sketch, 0, layout.seed)->bp;
    } else {
        entity->bp->map = WdAreaBuilder::BuildStaticRoomMap(*sketch, 0);
        entity->bp->rooms = {WdAreaBuilder::GetStaticRoom(*sketch, 0)};
        entity->bp->width = layout.width;
        entity->bp->height = layout.height;
        for (size_t i = 1; i < layout.profiles.size(); ++i) {
            const int id = layout.profiles[i]->id;
            if (std::find(entity->unlocked.begin(), entity->unlocked.end(), id) == entity->unlocked.end())
                continue;
            const Ref<BpMap> land = WdAreaBuilder::BuildStaticRoomMap(*sketch, id);
            AutoWired<WdAreaService>()->TakeUpFloor(*entity, *land);
            entity->bp->MergeMap(*land);
            entity->bp->rooms.push_back(WdAreaBuilder::GetStaticRoom(*sketch, id));
        }
    }
    for (const BpOverlayTile& tile : entity->laidTiles)
        if (bp().Contains(tile.pos)) bp().map->At(tile.pos) = {BpTileType::Room, tile.code, 0, 0};
}

void WdArea::FindSolidCells() {
    for (const BpOverlayTile& wall : bp().overlayWalls) solid.insert(wall.pos);
    for (const Ref<BpRoom>& room : bp().rooms) {
        const Ref<WdRoomProfile> deco =
            room->deco.empty() ? nullptr : AutoWired<WdAreaService>()->GetRoomProfile(room->deco);
        if (!deco) continue;
        for (const auto& part : deco->GetBlocks<WdRpTilemap>())
            if (part->IsSolid())
                for (WdVecInt cell : part->GetCellsIn(*room)) solid.insert(cell);
    }
}

bool WdArea::CanAddObject(int code, int count) const {
    if (!key().IsVillage()) return true;
    const auto& rule = ruleService->objets.find(code);
    return !rule || rule->mostInVillage == 0 || count < rule->mostInVillage;
}

/// Saves remember where things stood when the village was new. What it has once stands where its plan has it
/// now.
std::map<int, WdVec> WdArea::PlannedPlaces() const {
    std::map<int, WdVec> places;
    if (!key().IsVillage() || entity->bp->rooms.empty()) return places;
    const WdVec corner = entity->bp->rooms.front()->rect.leftBottom();
    const BpStaticOption& layout = *profile->GetBlock<WdApBpSketchStatic>()->option;
    for (const auto& part : layout.profiles.front()->GetBlocks<WdRpObjects>())
        for (const WdRpObject& object : part->objects)
            if (ruleService->objets.at(object.code)->mostInVillage == 1)
                places[object.code] = corner + object.pos + WdVec::half;
    return places;
}

void WdArea::BootPulsar() {
    auto add = [&](auto pulsar) {
        pulsar->Boot(*this);
        pulsars.push_back(pulsar);
    };
    for (const WdBpResource& resource : bp().resources)
        if (ruleService->resources.find(resource.code))  // another version may know more of them
            add(make<WdAreaResourcePulsar>(resource, entity->PulsarValue(resource.key())));
    if (!key().IsParty()) return;
    constexpr int partyPulsar = 1;
    switch (key().type) {
        case WdPartyAreaType::Battle:
            add(make<WdPartyBattlePulsar>(ws_, entity->PulsarValue(partyPulsar)));
            break;
        case WdPartyAreaType::Survival:
        case WdPartyAreaType::MiddleBoss:
        case WdPartyAreaType::Boss: {
            const bool isBoss =
                profile->areaType == WdAreaType::Boss || profile->areaType == WdAreaType::MultiBoss;
            float boost = 1;
            if (isBoss)
                boost += ruleService->GetVariable(WdVariableKey::PartyBossEnemyGenBoost)->GetFloatValue();
            add(make<WdPartySurvivalPulsar>(ws_, entity->PulsarValue(partyPulsar), boost));
            break;
        }
        default:
            break;
    }
}

void WdArea::StopPulsar() {
    for (const auto& pulsar : pulsars) pulsar->Stop();
}

void WdArea::OnTearDown(WdAreaKey key) { ws_->eventBus->onAreaTearDown.Fire(key); }

// --- Units come in

void WdArea::AddEnemy(Ref<WdEnemy> enemy, bool needEventFire) {
    enemies[enemy->no()] = enemy;
    bossCount += enemy->entity->boss;
    if (needEventFire) ws_->eventBus->onEnemyBorn.Fire(enemy);
}

void WdArea::AddNpc(Ref<WdNpc> npc, bool needEventFire) {
    npcs[npc->no()] = npc;
    if (needEventFire) ws_->eventBus->onNpcBorn.Fire(npc);
}

void WdArea::AddResource(Ref<WdResource> resource, bool needEventFire) {
    resources[resource->no()] = resource;
    occupied[resource->pos().Floor()] = resource;
    if (needEventFire) ws_->eventBus->onResourceBorn.Fire(resource);
}

void WdArea::AddObject(Ref<WdObject> obj, bool needEventFire) {
    SetOccupied(obj->pos(), obj->rule->width, obj->rule->height, obj);
    objects[obj->no()] = obj;
    if (needEventFire) ws_->eventBus->onObjectBorn.Fire(obj);
}

void WdArea::AddBuilding(Ref<WdBuilding> bd, bool needEventFire) {
    buildings[bd->no()] = bd;
    SetOccupied(bd->pos(), bd->rule->width, bd->rule->height, bd);
    if (needEventFire) ws_->eventBus->onBuildingBorn.Fire(bd);
}

void WdArea::AddDropMaterial(Ref<WdDropMaterial> mat, bool needEventFire, WdVec from) {
    dropMaterials[mat->no()] = mat;
    if (needEventFire && ws_->area.get() == this) ws_->eventBus->onDropMaterialBorn.Fire(from, mat);
}

void WdArea::AddDropItem(Ref<WdDropItem> item, bool needEventFire, WdVec from) {
    dropItems[item->no()] = item;
    if (needEventFire) ws_->eventBus->onDropItemBorn.Fire(from, item);
}

/// The cells of a footprint around its middle.
template <class Use>
static void ForCells(WdVec center, int width, int height, Use use) {
    WdVecInt corner = (center - WdVec(float(width), float(height)) * 0.5f).Floor();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) use(corner + WdVecInt{x, y});
}

void WdArea::SetOccupied(WdVec center, int width, int height, Ref<WdUnit> unit) {
    ForCells(center, width, height, [&](WdVecInt cell) { occupied[cell] = unit; });
}

// --- Tick

/// Ticks the units that are there now, then handles those that are dead.
template <class T>
void WdArea::TickUnits(const Units<T>& units, const WdTime& time, void (WdArea::*onDead)(T&)) {
    std::vector<Ref<WdUnit>> pass = std::move(passBuffer);  // keeps its memory from frame to frame
    pass.clear();
    for (const auto& [no, unit] : units) pass.push_back(unit);
    std::vector<Ref<T>> dead;
    for (const Ref<WdUnit>& unit : pass) {
        if (!unit) continue;
        unit->OnTick(time);
        if (unit->IsDead()) dead.push_back(static_cast<T*>(unit.get()));
    }
    pass.clear();
    passBuffer = std::move(pass);
    for (const Ref<T>& unit : dead)
        if (units.contains(unit->no())) (this->*onDead)(*unit);
}

void WdArea::OnTick(const WdTime& time) {
    for (const auto& pulsar : pulsars) pulsar->OnTick(time);
    TickUnits(buildings, time, &WdArea::OnBuildingDead);
    TickUnits(npcs, time, &WdArea::OnNpcDead);
    TickUnits(enemies, time, &WdArea::OnEnemyDead);
    TickUnits(objects, time, &WdArea::OnObjectDead);
    TickUnits(resources, time, &WdArea::OnResourceDead);
    TickUnits(dropMaterials, time, &WdArea::OnDropMaterialDead);
    TickUnits(dropItems, time, &WdArea::OnDropItemDead);
    entity->playTime += time.deltaTime;
}

void WdArea::OnBuildingDead(WdBuilding& bd) {
    Ref<WdBuilding> building = &bd;
    buildingService->Delete(bd.no());
    buildings.erase(bd.no());
    ws_->eventBus->onBuildingDead.Fire(building);
    ForCells(bd.pos(), bd.rule->width, bd.rule->height, [&](WdVecInt cell) { occupied.erase(cell); });
}

void WdArea::OnNpcDead(WdNpc& npc) {
    Ref<WdNpc> dead = &npc;
    npcService->Delete(npc.no());
    npcs.erase(npc.no());
    ws_->eventBus->onNpcDead.Fire(dead);
}

void WdArea::RemoveNpc(int code) {
    Ref<WdNpc> npc = GetNpc(code);
    npcs.erase(code);
    ws_->eventBus->onNpcRemoved.Fire(npc);
}

void WdArea::OnObjectDead(WdObject& obj) {
    Ref<WdObject> dead = &obj;
    objectService->Delete(obj.no());
    objects.erase(obj.no());
    ws_->eventBus->onObjectDead.Fire(dead);
}

void WdArea::RemoveEnemy(WdEnemy& enemy) {
    if (enemies.erase(enemy.no()) > 0) bossCount -= enemy.entity->boss;
}

void WdArea::OnEnemyDead(WdEnemy& enemy) {
    Ref<WdEnemy> dead = &enemy;
    const int exp = WdUtil::Round(enemy.entity->rewardRate * float(enemy.rule->exp));
    if (!key().IsGym()) heroService->AddExp(ws_->hero->code(), exp);
    RemoveEnemy(enemy);
    if (IsIncorruptible(enemy)) {
        deadBodies.push_back(dead);
    } else {
        enemyService->Delete(enemy.no());
    }
    if (Ref<WdPlayerEntity> player = ws_->player(); player && player->battleBook)
        ++player->battleBook->killCount;
    ws_->eventBus->onEnemyDead.Fire(dead);
    DropItem(enemy, false);
    DropCoin(enemy, false, WdVec::zero);
    DropHeart(enemy, false);
    if (enemy.rule->category == WdEnemyCategory::Elite) OnKillElite(enemy);
}

// --- Look-ups

template <class T>
static Ref<T> Find(const std::map<int, Ref<T>>& units, int no) {
    auto found = units.find(no);
    return found == units.end() ? nullptr : found->second;
}

Ref<WdEnemy> WdArea::GetEnemy(int no) const { return Find(enemies, no); }
Ref<WdObject> WdArea::GetObject(int no) const { return Find(objects, no); }
Ref<WdResource> WdArea::GetResource(int no) const { return Find(resources, no); }
Ref<WdDropMaterial> WdArea::GetDropMaterial(int no) const { return Find(dropMaterials, no); }
Ref<WdDropItem> WdArea::GetDropItem(int no) const { return Find(dropItems, no); }
Ref<WdNpc> WdArea::GetNpc(int no) const { return Find(npcs, no); }
Ref<WdBuilding> WdArea::GetBuilding(int no) const { return Find(buildings, no); }

Ref<WdBuilding> WdArea::GetBuildingByCode(int code) const {
    for (const auto& [no, building] : buildings)
        if (building->code() == code) return building;
    return nullptr;
}

Ref<WdUnit> WdArea::GetUnit(WdUnitKey key) const {
    switch (key.type) {
        case WdUnitType::Hero:
            return ws_->hero;
        case WdUnitType::Enemy:
            return GetEnemy(key.no);
        case WdUnitType::Npc:
            return GetNpc(key.no);
        case WdUnitType::Object:
            return GetObject(key.no);
        case WdUnitType::Resource:
            return GetResource(key.no);
        case WdUnitType::DropMaterial:
            return GetDropMaterial(key.no);
        case WdUnitType::Building:
            return GetBuilding(key.no);
        default:
            return nullptr;
    }
}

// --- Ways out

bool WdArea::IsCleared() const {
    if (!enemies.empty()) return false;
    if (key().type == WdPartyAreaType::Survival && entity->remainTime() > 0) return false;
    for (const auto& pulsar : pulsars)
        if (!pulsar->IsDone()) return false;
    return true;
}

WdEnterAreaError WdArea::CanEnterArea(WdAreaKey to) const {
    const WdAreaKey from = key();
    if (from.act == 0 || from.IsGym()) return WdEnterAreaError::None;
    if (to.IsShelter() || to.level < from.level) return WdEnterAreaError::Locked;
    if (to.level > from.level && !enemies.empty()) return WdEnterAreaError::ClearEnemyFirst;
    return WdEnterAreaError::None;
}
