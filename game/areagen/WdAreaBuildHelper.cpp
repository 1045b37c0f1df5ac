/*
 * Fills an area with things: services make the entities, and the result collects them by kind and
 * remembers which cells are taken. Simple calls put a thing at a given position; calls with a room
 * first look for a cell, or cut one into the map, and then do the same. The searches for resources
 * and ground torches skip occupied cells, so things with a fixed place belong before those strewn
 * at random. The choices share one random generator, so the order of calls also decides the
 * outcome.
 */
#include "game/areagen/WdAreaBuildHelper.hpp"

#include "game/area/WdBuildingService.hpp"
#include "game/area/WdPartyAreaHelper.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdResourceService.hpp"
#include "game/world/RuleService.hpp"

static WdVec CenterOf(WdVecInt cell) { return cell.ToWdVec() + WdVec::half; }
static bool IsVoid(const BpTile& tile) { return tile.type == BpTileType::None; }

// The cell and its eight neighbours, so that resources keep a distance from gates, chests and the
// like.
void WdAreaBuildResult::MarkOccupied9(WdVecInt pos) {
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) MarkOccupied(pos + WdVecInt{dx, dy});
}

void WdAreaBuildResult::Merge(const WdAreaBuildResult& sub) {
    auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    // Positions are taken over unchanged, so sub must already use the coordinates of this result.
    // Things are appended without a check: merging the same sub twice would list them twice, while
    // occupied keeps a cell once.
    bp->Merge(*sub.bp);
    append(enemies, sub.enemies);
    append(objects, sub.objects);
    append(resources, sub.resources);
    append(npcs, sub.npcs);
    append(buildings, sub.buildings);
    append(dropMaterials, sub.dropMaterials);
    append(created, sub.created);
    occupied.insert(sub.occupied.begin(), sub.occupied.end());
}

// --- Single things

Ref<WdObjectEntity> WdAreaBuildHelper::NewObject(Result& res, int code, WdVec pos, const std::string& value) {
    auto object = objectService->NewObject(key, code, pos);
    object->value = value;
    // No cells are marked here. The callers do it, as the space to keep free differs: the size
    // from the rule for AddObject, 3 x 3 for chests and gates.
    res.Add(res.objects, object, WdUnitType::Object);
    return object;
}

void WdAreaBuildHelper::NewResource(Result& res, int code, WdVec pos, const std::string& value) {
    auto resource = resourceService->NewResource(key, code, pos);
    resource->value = value;
    res.Add(res.resources, resource, WdUnitType::Resource);
    // Unlike NewObject, this marks the cell itself, so callers needn't.
    res.MarkOccupied(pos.Floor());
}

void WdAreaBuildHelper::MarkOccupied(Result& res, WdVec center, int width, int height) {
    // The position is the middle of the thing: 2 x 1 around (5, 3.5) has its corner at (4, 3) and
    // covers (4, 3) and (5, 3). A size of 0 marks nothing.
    WdVec corner = center - WdVec(float(width), float(height)) * 0.5f;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) res.MarkOccupied((corner + WdVec(float(x), float(y))).Floor());
}

void WdAreaBuildHelper::AddObject(Result& res, int code, WdVec pos, const std::string& value) {
    const auto& rule = ruleService->objets.at(code);
    NewObject(res, code, pos, value);
    MarkOccupied(res, pos, rule->width, rule->height);
}

void WdAreaBuildHelper::AddChest(Result& res, int code, WdVec pos,
                                 const std::vector<WdUnitRewardValue>& rewards, int locked) {
    WdChestValue value;
    value.rewards = rewards;
    value.locked = locked;
    NewObject(res, code, pos, value.Serialize());
    res.MarkOccupied9(pos.Floor());
}

void WdAreaBuildHelper::AddSwitch(Result& res, int code, WdVec pos, const WdSwitchValue& value) {
    NewObject(res, code, pos, value.Serialize());
    res.MarkOccupied9(pos.Floor());
}

void WdAreaBuildHelper::AddPortal(Result& res, int code, WdVec pos, const WdPortalValue& value) {
    NewObject(res, code, pos, value.Serialize());
    res.MarkOccupied9(pos.Floor());
}

void WdAreaBuildHelper::AddGate(Result& res, int code, WdVec pos, WdAreaKey linkTo, int keyRequired,
                                bool ignoreEnterCheck) {
    WdGateValue value;
    value.to = linkTo;
    value.keyRequired = keyRequired;
    value.ignoreEnterCheck = ignoreEnterCheck;
    NewObject(res, code, pos, value.Serialize());
    res.MarkOccupied9(pos.Floor());
}

void WdAreaBuildHelper::AddBossGateInside(Result& res, int code, WdVec pos, WdAreaKey linkTo) {
    AddGate(res, code, pos, linkTo, 0, false);
}

void WdAreaBuildHelper::AddWaypoint(Result& res, int code, WdVec pos, WdAreaKey linkTo) {
    AddGate(res, code, pos, linkTo, 0, false);
}

void WdAreaBuildHelper::AddUpStair(Result& res, int code, WdAreaKey linkTo, WdVecInt cell, bool isLocked) {
    WdGateValue value;
    value.to = linkTo;
    value.isLocked = isLocked;
    NewObject(res, code, CenterOf(cell), value.Serialize());
    res.MarkOccupied9(cell);
}

void WdAreaBuildHelper::AddSurvivalRewardsPlate(Result& res, WdVec pos, int code, const WdReward& reward) {
    WdPartyRewardPlateValue value;
    value.reward = reward;
    NewObject(res, code, pos, value.Serialize());
    res.MarkOccupied9(pos.Floor());
}

void WdAreaBuildHelper::AddResource(Result& res, int code, WdVec pos, const WdResourceValue& value) {
    NewResource(res, code, pos, value.Serialize());
}

void WdAreaBuildHelper::AddBarrel(Result& res, int code, WdVec pos, const WdResourceValue& reward) {
    NewResource(res, code, pos, reward.Serialize());
}

// Marks no cell, so something else may still be put in the same place.
void WdAreaBuildHelper::AddDropMaterial(Result& res, int code, WdVec pos) {
    res.Add(res.dropMaterials, dropMaterialService->NewMaterial(key, code, 1, pos), WdUnitType::DropMaterial);
}

Ref<WdEnemyEntity> WdAreaBuildHelper::AddEnemy(Result& res, int code, int level, WdVec pos, bool boss,
                                               float eliteRate) {
    int elite = ruleService->enemies.at(code)->elite;
    // The elite code replaces the normal one before the enemy is made. Without an elite form no
    // random number is drawn, so a change in the rules shifts later draws too.
    if (elite != 0 && random.NextFloat(1) < eliteRate) code = elite;
    auto enemy = enemyService->NewEnemy(key, code, level, 1, pos, boss);
    // Callers must expect null: then nothing was added and the cell isn't marked.
    if (!enemy) return nullptr;
    res.Add(res.enemies, enemy, WdUnitType::Enemy);
    res.MarkOccupied(pos.Floor());
    return enemy;
}

void WdAreaBuildHelper::AddNpc(Result& res, int code, WdVec pos) {
    // An NPC with this code may exist already, perhaps in another area; then it is moved here
    // instead of being made a second time.
    auto npc = npcService->Get(code);
    if (!npc) {
        npc = npcService->NewNpc(key, code, pos);
    } else if (npc->area != key) {
        npcService->ChangeArea(*npc, key);
    }
    npc->pos = pos;
    res.Add(res.npcs, npc, WdUnitType::Npc);
    res.MarkOccupied(pos.Floor());
}

void WdAreaBuildHelper::AddBuilding(Result& res, int code, WdVec pos) {
    const auto& rule = ruleService->buildings.at(code);
    res.Add(res.buildings, buildingService->NewBuilding(key, code, pos), WdUnitType::Building);
    MarkOccupied(res, pos, rule->width, rule->height);
}

// --- Gates in walls

WdVecInt WdAreaBuildHelper::GetAnchorPoint(const BpRoom& room, WdGateDirection direction) {
    // The results lie in the outermost row or column of the room, hence the - 1 where xMax or yMax
    // is used: from x = 10 and 5 wide, the right side is 14. Other directions give the middle.
    const RectInt& rect = room.rect;
    WdVecInt center = rect.center2Int();
    switch (direction) {
        case WdGateDirection::Up:
            return {center.x, rect.yMax() - 1};
        case WdGateDirection::Down:
            return {center.x, rect.yMin};
        case WdGateDirection::Left:
            return {rect.xMin, center.y};
        case WdGateDirection::Right:
            return {rect.xMax() - 1, center.y};
        default:
            return center;
    }
}

/// Cuts a short passage out of the room, which ends where the rock is closed on both sides.
void WdAreaBuildHelper::AddGate(Result& res, const BpRoom& room, int code, WdGateDirection direction,
                                bool wing, WdAreaKey linkTo, bool ignoreEnterCheck) {
    static const std::map<WdGateDirection, WdVecInt> steps = {{WdGateDirection::Up, WdVecInt::up},
                                                              {WdGateDirection::Down, WdVecInt::down},
                                                              {WdGateDirection::Left, WdVecInt::left},
                                                              {WdGateDirection::Right, WdVecInt::right}};
    BpMap& map = *res.bp->map;
    WdVecInt gate = GetAnchorPoint(room, direction), step;
    if (auto found = steps.find(direction); found != steps.end()) {
        step = found->second;
        const int floor = map.At(room.rect.center2Int()).code;
        int closed = 0;
        WdVecInt pos = gate;
        // Takes at most five steps. Tiles that are already open are passed over and don't count.
        // Going up from row 9 into solid rock, rows 10, 11 and 12 are cut, and the third closed
        // one ends the loop.
        for (int i = 0; i < 5 && closed < 3; ++i) {
            pos = pos + step;
            BpTile& tile = map.At(pos);
            if (!IsVoid(tile)) continue;
            tile = {BpTileType::Room, floor, room.no, 0};
            if (IsVoid(map.At(pos + WdVecInt::right)) && IsVoid(map.At(pos + WdVecInt::left))) ++closed;
            if (closed == 3 && wing) tile.type = BpTileType::Corridor;
        }
        // One step back from the last tile reached: after cutting rows 10 to 12 the gate stands in
        // row 11, with row 12 open behind it.
        gate = pos - step;
    }
    WdGateValue value;
    value.to = linkTo;
    value.ignoreEnterCheck = ignoreEnterCheck;
    NewObject(res, code, CenterOf(gate), value.Serialize());
    // The block is centred two steps back from the gate. For a gate in row 11 it covers rows 8 to
    // 10, the way in from the room.
    res.MarkOccupied9(gate - step - step);
}

void WdAreaBuildHelper::AddBossGateOutside(Result& res, const BpRoom& room, int code, WdAreaKey linkTo,
                                           int keyRequired) {
    BpMap& map = *res.bp->map;
    const int floor = map.At(room.rect.center2Int()).code;
    WdVecInt gate = GetAnchorPoint(room, WdGateDirection::Up);
    // Climbs from the top row of the room to the first cell that is void and has void on both
    // sides, and opens only that one.
    for (int i = 0; i < 5; ++i) {
        gate = gate + WdVecInt::up;
        if (!IsVoid(map.At(gate)) || !IsVoid(map.At(gate + WdVecInt::left)) ||
            !IsVoid(map.At(gate + WdVecInt::right)))
            continue;
        map.At(gate) = {BpTileType::Corridor, floor, room.no, 0};
        break;
    }
    // The three cells under the gate become floor of the room, so a gate further up, say in row 11
    // over a top row 9, still has ground in front of it.
    for (int x = gate.x - 1; x <= gate.x + 1; ++x) {
        BpTile& tile = map.At(x, gate.y - 1);
        if (tile.type != BpTileType::Room) tile = {BpTileType::Room, floor, room.no, 0};
    }
    AddGate(res, code, CenterOf(gate), linkTo, keyRequired, false);
}

void WdAreaBuildHelper::AddSurvivalGate(Result& res, const BpRoom& room, const std::vector<WdAreaGate>& gates,
                                        WdAreaKey linkTo, bool hasWall) {
    constexpr int bossKey = 429;
    BpMap& map = *res.bp->map;
    const WdVecInt center = room.rect.center2Int();
    const int floor = map.At(center).code;
    const int count = int(gates.size());
    // Gates stand two cells apart around the middle: with the middle at x = 20, three stand at 18,
    // 20 and 22, two at 19 and 21, one at 20. yMax is the row just above the room.
    const WdVecInt first{center.x - (count == 3 ? 2 : count == 2 ? 1 : 0), room.rect.yMax()};
    // With hasWall only the gate's own cell is opened; otherwise the passage runs two cells
    // further up.
    for (int i = 0; i < count; ++i)
        for (int y = 0; y < (hasWall ? 1 : 3); ++y)
            map.At(first.x + 2 * i, first.y + y) = {BpTileType::Corridor, floor, room.no, 0};
    for (int i = 0; i < count; ++i) {
        const WdAreaGate& gate = gates[size_t(i)];
        log::debug(str(rec::enumName(gate.type), " Gate"));
        WdGateValue value;
        value.to = {linkTo.act, linkTo.level, gate.type};
        value.rewards = gate.rewards;
        value.hasWall = hasWall;
        value.type = gate.type;
        value.keyRequired = gate.type == WdPartyAreaType::Boss ? bossKey : 0;
        WdVecInt cell = first + WdVecInt{2 * i, 0};
        // The object code follows from the number of the gate's type, so reordering
        // WdPartyAreaType would give gates other objects.
        NewObject(res, 260 + int(gate.type), CenterOf(cell), value.Serialize());
        res.MarkOccupied9(cell);
    }
}

void WdAreaBuildHelper::AddUpStair(Result& res, const BpRoom& room, int code, WdAreaKey linkTo,
                                   bool isLocked) {
    AddUpStair(res, code, linkTo, GetUpStairPos(room, *res.bp), isLocked);
}

WdVecInt WdAreaBuildHelper::GetUpStairPos(const BpRoom& room, const WdBluePrint& bp) {
    const RectInt& rect = room.rect;
    const WdVecInt center = rect.center2Int();
    Cells candidates;
    for (int y = center.y; y <= rect.yMax() + 2; ++y) {
        for (int x = center.x; x <= rect.xMax() + 2; ++x) {
            // Looks for the right-hand edge: an open cell with void to its right. Reads go up to
            // xMax + 3 and yMax + 3, so the room needs that much margin in the map.
            if (IsVoid(bp.map->At(x, y)) || !IsVoid(bp.map->At(x + 1, y))) continue;
            BpTileType left = bp.map->At(x - 1, y).type;
            if (left != BpTileType::Room && left != BpTileType::Corridor) continue;
            // A corner, with void above as well, wins at once and uses no random number. The other
            // edge cells are only drawn from when the scan meets no corner.
            if (IsVoid(bp.map->At(x, y + 1))) return {x, y};
            candidates.push_back({x, y});
        }
    }
    if (candidates.empty()) return center + WdVecInt::right;
    return candidates[size_t(random.Range(0, int(candidates.size())))];
}

// --- Torches

bool WdAreaBuildHelper::CanPlaceWallTorch(WdVecInt pos, const WdBluePrint& bp) {
    if (!bp.Contains(pos)) return false;
    const BpTile& tile = bp.map->At(pos);
    return IsVoid(tile) && tile.group == 1 && !IsVoid(bp.map->At(pos + WdVecInt::down));
}

bool WdAreaBuildHelper::IsEdge(WdVecInt pos, const WdBluePrint& bp) {
    for (WdVecInt step : WdVecInt::news)
        if (IsVoid(bp.map->At(pos + step))) return true;
    return false;
}

/// One of the cells in the upper half of the room and around it that pass a check; none when none does. Where
/// another room's lamp hangs there already, the next one.
template <class Check>
static std::optional<WdVecInt> ChooseTorchCell(const WdAreaBuildResult& res, const BpRoom& room,
                                               WdRandom& random, Check check) {
    const RectInt& rect = room.rect;
    const WdVecInt center = rect.center2Int();
    WdAreaBuildHelper::Cells candidates;
    // The middle column is left out, where GetAnchorPoint puts the upper gates. On both sides x
    // runs two columns beyond the room, as xMax itself already lies outside.
    for (int y = center.y; y <= rect.yMax() + 2; ++y)
        for (int x = rect.xMin - 2; x <= rect.xMax() + 1; ++x)
            if (x != center.x && check(WdVecInt{x, y})) candidates.push_back({x, y});
    if (candidates.empty()) return {};
    const auto chosen = candidates.begin() + random.Range(0, int(candidates.size()));
    // From the drawn cell on, the others follow in turn: of A, B, C, D with C drawn the order is
    // C, D, A, B. So one draw is enough, even when the first places are taken.
    std::rotate(candidates.begin(), chosen, candidates.end());
    const auto free = std::ranges::find_if(candidates, [&](WdVecInt cell) {
        return std::ranges::none_of(res.objects,
                                    [&](const auto& thing) { return thing->pos.Floor() == cell; });
    });
    return free == candidates.end() ? std::nullopt : std::optional(*free);
}

// Floor still gives the cell back, which ChooseTorchCell needs to recognise places in use.
static WdVec TorchPos(WdVecInt cell) { return {float(cell.x) + 0.5f, float(cell.y) + 0.495f}; }

bool WdAreaBuildHelper::AddWallTorch(Result& res, int code, const BpRoom& room) {
    if (code == 0) return false;
    auto cell =
        ChooseTorchCell(res, room, random, [&](WdVecInt pos) { return CanPlaceWallTorch(pos, *res.bp); });
    if (!cell) return false;
    // The lamp hangs in the cell above the ground, so the block to keep free is centred one cell
    // lower.
    res.MarkOccupied9(*cell + WdVecInt::down);
    NewObject(res, code, TorchPos(*cell), "");
    return true;
}

bool WdAreaBuildHelper::AddGroundTorch(Result& res, int code, const BpRoom& room) {
    if (code == 0) return false;
    auto cell = ChooseTorchCell(
        res, room, random, [&](WdVecInt pos) { return IsEdge(pos, *res.bp) && CanPlaceResource(res, pos); });
    if (!cell) {
        log::debug("can not place torch");
        return false;
    }
    res.MarkOccupied9(*cell);
    NewObject(res, code, TorchPos(*cell), "");
    return true;
}

void WdAreaBuildHelper::AddTorch(Result& res, int torchWall, int torchGround, const BpRoom& room) {
    if (!AddWallTorch(res, torchWall, room)) AddGroundTorch(res, torchGround, room);
}

// --- Free places

bool WdAreaBuildHelper::CanPlaceResource(const Result& res, WdVecInt pos) {
    const BpMap& map = *res.bp->map;
    if (map.At(pos).type != BpTileType::Room || res.occupied.contains(pos)) return false;
    // Next to a corridor nothing is placed, as it could block the way into the room.
    for (WdVecInt step : WdVecInt::news)
        if (map.At(pos + step).type == BpTileType::Corridor) return false;
    return true;
}

void WdAreaBuildHelper::AddResources(Result& res, const BpRoom& room, int code) {
    const RectInt& rect = room.rect;
    Cells candidates;
    for (int y = rect.yMin; y < rect.yMax(); ++y)
        for (int x = rect.xMin; x < rect.xMax(); ++x)
            if (CanPlaceResource(res, {x, y})) candidates.push_back({x, y});
    if (candidates.empty()) {
        log::error("there is no empty space");
        return;
    }
    // One resource per call: the shuffle only serves to draw its cell. NewResource marks that
    // cell, so the next call passes it over.
    Shuffle(candidates, random);
    NewResource(res, code, CenterOf(candidates.front()), "");
}

WdAreaBuildHelper::Cells WdAreaBuildHelper::GetEmptyEdges(const Result& res, const BpRoom& room) {
    const BpMap& map = *res.bp->map;
    const RectInt& rect = room.rect;
    std::array<Cells, 9> byWalls;  // by the number of closed neighbours
    // The three outermost rows and columns count as edge: with min 0 and max 10 the inner part is
    // 3 to 6. A cell is skipped only when it is inner in both directions.
    auto isInner = [](int v, int min, int max) { return v > min + 2 && v < max - 3; };
    for (int y = rect.yMin - 1; y <= rect.yMax(); ++y) {
        for (int x = rect.xMin - 1; x <= rect.xMax(); ++x) {
            if (isInner(x, rect.xMin, rect.xMax()) && isInner(y, rect.yMin, rect.yMax())) continue;
            WdVecInt pos{x, y};
            if (map.At(pos).type != BpTileType::Room || res.occupied.contains(pos)) continue;
            size_t walls = 0;
            bool isPassage = false;
            for (WdVecInt step : WdVecInt::news8) {
                BpTileType near = map.At(pos + step).type;
                isPassage |= near == BpTileType::Corridor || near == BpTileType::Smoothing;
                walls += near == BpTileType::None || near == BpTileType::Wall;
            }
            if (!isPassage) byWalls[walls].push_back(pos);
        }
    }
    Cells edges;
    // The most enclosed cells come first, such as corners and niches; cells without a closed
    // neighbour are left out.
    for (size_t walls = 8; walls > 0; --walls)
        edges.insert(edges.end(), byWalls[walls].begin(), byWalls[walls].end());
    return edges;
}

WdAreaBuildHelper::Cells WdAreaBuildHelper::GetCandidates(const Result& res, const BpRoom& room,
                                                          const WdBpResource& meta) {
    const WdVecInt center = room.rect.leftBottom().Floor() + meta.center;
    const int r = meta.radius;
    Cells candidates;
    for (int dy = -r; dy <= r; ++dy) {
        for (int dx = -r; dx <= r; ++dx) {
            WdVecInt pos = center + WdVecInt{dx, dy};
            // Keeps to a circle: with r = 2, the offset (1, 1) gives 2 <= 4 and belongs to it, (2,
            // 1) gives 5 and doesn't. The circle may reach off the map, so Contains comes before
            // At.
            if (dx * dx + dy * dy > r * r || !res.bp->Contains(pos) || res.occupied.contains(pos)) continue;
            int code = res.bp->map->At(pos).code;
            if (std::find(meta.targetCode.begin(), meta.targetCode.end(), code) != meta.targetCode.end())
                candidates.push_back(pos);
        }
    }
    return candidates;
}

void WdAreaBuildHelper::ReadyRegenResources(Result& res, const BpRoom& room,
                                            const std::vector<WdBpResource>& resources) {
    for (const WdBpResource& meta : resources) {
        Cells cells = GetCandidates(res, room, meta);
        Shuffle(cells, random);
        // Seven cells and a count of 10 give 7. A negative count becomes 0 before the cast, which
        // would turn -1 into a huge number and so use up all candidates.
        cells.resize(std::min(cells.size(), size_t(std::max(0, meta.count))));
        // NewResource marks the cell, so the next entry of resources can't get it again.
        for (WdVecInt cell : cells) NewResource(res, meta.code, CenterOf(cell), "");
    }
}
