// Which room becomes what, under which conditions, and what every room gets.
#include "game/area/WdAreaService.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/base/Shuffle.hpp"
#include "game/base/TimeService.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleItemTypes.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"

// --- Who gets which room

void WdAreaBuilder::DecorateAllRooms() {
    helper = make<WdAreaBuildHelper>(key, res->random);
    // freeRooms holds the places in bp->rooms that no step has claimed yet. It is emptied first so
    // that nothing from an earlier call stays in it.
    freeRooms.clear();
    for (int i = 0; i < int(bp->rooms.size()); ++i) freeRooms.insert(freeRooms.end(), i);
    // The order matters: rooms with a fixed place are claimed first, optional ones draw from what
    // is left, and normal ones use up the rest. The steps share res->random, so a draw that is
    // added, dropped or moved changes the results of the draws after it.
    DecorateRoomFundamentals();
    DecorateRoomOptional();
    DecorateNormalRooms();
    DecorateWeather();
}

void WdAreaBuilder::DecorateRoomFundamentals() {
    for (const auto& block : profile->GetBlocks<WdApRoomFundamentals>()) {
        for (const WdApRoomFundamental& fundamental : block->rooms) {
            const std::string& deco = fundamental.profile->name;
            // A negative result is logged and only this entry is skipped; the other entries still
            // get their rooms.
            int i = GetRoomIndex(fundamental.order, fundamental.index);
            if (i < 0) {
                log::error("can not found room for:" + deco);
                continue;
            }
            BpRoom& room = *bp->rooms.at(size_t(i));
            // Without multiDecorate the first entry to claim a room keeps it. With it, Decorate
            // runs again on the same room: deco is overwritten, while what was added before stays.
            if (!profile->multiDecorate && !freeRooms.contains(i)) {
                log::error(str("room ", i, " is already decorated by ", room.deco));
                continue;
            }
            freeRooms.erase(i);
            Decorate(room, deco);
        }
    }
}

/// Below 0 when there is no such room.
int WdAreaBuilder::GetRoomIndex(WdApRoomOrder order, int index) {
    const int count = int(bp->rooms.size());
    switch (order) {
        case WdApRoomOrder::Start:
            return index;
        case WdApRoomOrder::End:
            // Index 0 is the last room. With 5 rooms, index 1 gives 3 and index 5 gives -1, which
            // the caller treats as no room.
            return count - 1 - index;
        case WdApRoomOrder::Left:
            return GetRoomFrom(true, index);
        case WdApRoomOrder::Right:
            return GetRoomFrom(false, index);
        case WdApRoomOrder::Random:
            return res->random.Range(0, count - 1);
        default:
            return -1;
    }
}

// Sorts pairs of edge and list place, then returns the place found at the index. For the right
// side the edge is negated, so the same ascending sort puts the largest first. With right edges
// 10, 30 and 20, left gives the order 0, 2, 1 and right gives 1, 2, 0. Rooms with equal edges keep
// their list order, because the second value of the pair decides.
int WdAreaBuilder::GetRoomFrom(bool left, int index) const {
    std::vector<std::pair<int, int>> order;  // right edge, place in the list
    for (const auto& room : bp->rooms)
        order.emplace_back(left ? room->rect.xMax() : -room->rect.xMax(), int(order.size()));
    std::sort(order.begin(), order.end());
    return order.at(size_t(index)).second;
}

void WdAreaBuilder::DecorateRoomOptional() {
    for (const auto& block : profile->GetBlocks<WdApRoomOptionals>()) {
        // Conditions are judged once for the block, before its count is drawn, so either the whole
        // block applies or none of it.
        if (!AreSatisfied(block->conditions)) continue;
        // The + 1 lets maxCount itself be drawn; the defaults 1 and 1 become Range(1, 2).
        const int count = res->random.Range(block->minCount, block->maxCount + 1);
        for (int n = 0; n < count; ++n) {
            const std::string& deco = WdRandomUtil::Next(block->rooms, &res->random).profile->name;
            // Checked in each round, as every round uses up one room. The break ends only this
            // block; later blocks are still looked at.
            if (freeRooms.empty()) {
                log::error("no free room for " + deco);
                break;
            }
            std::vector<int> rooms(freeRooms.begin(), freeRooms.end());
            // Shuffling a copy and taking its front picks one free room, since a set can't be
            // indexed by a random number.
            Shuffle(rooms, res->random);
            freeRooms.erase(rooms.front());
            Decorate(*bp->rooms[size_t(rooms.front())], deco);
        }
    }
}

// The first block furnishes all rooms still free, with a new draw for each, so a second block of
// this kind finds none left.
void WdAreaBuilder::DecorateNormalRooms() {
    for (const auto& block : profile->GetBlocks<WdApRoomNormals>()) {
        // The loop walks freeRooms itself, so nothing that Decorate calls may erase from it; the
        // set is emptied only afterwards.
        for (int i : freeRooms)
            Decorate(*bp->rooms[size_t(i)], WdRandomUtil::Next(block->rooms, &res->random).profile->name);
        freeRooms.clear();
    }
}

void WdAreaBuilder::DecorateWeather() {
    // Without a weather block res->weather keeps the value it had.
    if (auto block = profile->GetBlock<WdApWeather>())
        res->weather = WdRandomUtil::Next(block->weathers, &res->random).type;
}

// --- What every room gets

void WdAreaBuilder::Decorate(BpRoom& room, const std::string& deco) {
    // Set before the profile is looked up, so a room with an unknown deco keeps the name but gets
    // no contents.
    room.deco = deco;
    auto roomProfile = areaService->GetRoomProfile(deco);
    if (!roomProfile) {
        log::error("can not found room deco:" + deco);
        return;
    }
    if (roomProfile->hasTorch) helper->AddTorch(*res, profile->torch.wall, profile->torch.ground, room);
    for (const Ref<WdRpBlock>& part : roomProfile->blocks) {
        const WdRpBlock& block = *part;
        // The lookup uses the block's runtime type and matches it exactly: a class derived from a
        // handled one needs its own entry in rpHandlers. A block without a handler is passed over
        // silently.
        auto handler = rpHandlers.find(typeid(block));
        if (handler != rpHandlers.end()) handler->second(room, block);
    }
    // The base sets of the area come after the room's own blocks, so the edges they ask for are
    // those still empty by then.
    if (roomProfile->hasBaseObstacle) AddObstacle(room, profile->baseObstacle);
    if (roomProfile->hasBaseResource) AddResources(room, profile->baseResource);
    if (roomProfile->hasBaseBarrel) AddBarrels(room, profile->baseBarrel);
}

// May return fewer cells than count, when the room has fewer empty edges; callers loop over the
// result and not up to count.
WdAreaBuildHelper::Cells WdAreaBuilder::ChooseEdges(const BpRoom& room, int count) {
    // A negative count has to stop here: cast to size_t it would become huge, and min would then
    // keep every cell.
    if (count <= 0) return {};
    auto cells = WdAreaBuildHelper::GetEmptyEdges(*res, room);
    cells.resize(std::min(cells.size(), size_t(count)));
    Shuffle(cells, res->random);
    return cells;
}

void WdAreaBuilder::AddObstacle(const BpRoom& room, const WdRpObstacleSet& set) {
    const int count = res->random.Range(set.minCount, set.maxCount + 1);
    for (WdVecInt cell : ChooseEdges(room, count)) {
        const WdRpObstacle& obstacle = WdRandomUtil::Next(set.obstacles, &res->random);
        helper->AddObject(*res, obstacle.code, cell.ToWdVec() + WdVec::half);
        // Remembers the object just added, which relies on AddObject appending to res->objects.
        // OpenWays may later remove what is listed here.
        obstacles.push_back(res->objects.back());
    }
}

void WdAreaBuilder::AddBarrels(const BpRoom& room, const WdRpBarrelSet& set) {
    const int count = res->random.Range(set.minCount, set.maxCount + 1);
    for (WdVecInt cell : ChooseEdges(room, count)) {
        const WdRpBarrel& barrel = WdRandomUtil::Next(set.barrels, &res->random);
        WdResourceValue value;
        if (!barrel.rewards.empty()) {
            const WdUnitRewardValue& reward = WdRandomUtil::Next(barrel.rewards, &res->random);
            // A None entry in the list works as a blank: when it is drawn, the barrel is placed
            // with no reward.
            if (reward.type != WdResourceType::None) value.rewards.push_back(reward);
        }
        helper->AddBarrel(*res, barrel.code, cell.ToWdVec() + WdVec::half, value);
    }
}

// The set gives only the number; what is dropped is drawn from dropMatInfo anew for each piece.
void WdAreaBuilder::AddResources(const BpRoom& room, const WdRpResourceSet& set) {
    const int count = res->random.Range(set.minCount, set.maxCount + 1);
    for (int i = 0; i < count; ++i)
        helper->AddResources(*res, room, WdRandomUtil::Next(dropMatInfo, &res->random).code);
}

// --- Conditions

bool WdAreaBuilder::AreSatisfied(const std::vector<WdApRoomCondition>& conditions) {
    // An empty list holds. The first failing condition ends the check, so a Dice after it makes no
    // draw.
    for (const WdApRoomCondition& condition : conditions)
        if (!IsSatisfy(condition)) return false;
    return true;
}

// Throws on text that can't be read as a whole number, so a mistyped time in a profile is not
// taken for 0.
static int64_t ToSeconds(const std::string& text) {
    int64_t seconds = 0;
    if (!rec::readText(text, &seconds, rec::typeOf<int64_t>()))
        throw std::invalid_argument("\"" + text + "\" is no time in seconds");
    return seconds;
}

bool WdAreaBuilder::IsSatisfy(const WdApRoomCondition& c) {
    auto inChest = [&](int material) { return bool(materialService->GetAtChest(material)); };
    // Kept as a lambda so that v3Str is turned into an action type only for the two history
    // conditions; the time conditions use the same field for seconds.
    auto isKnown = [&] {
        return historyService->HasActionHistory(EnumUtil::To<WdActionHistoryType>(c.v3Str));
    };
    switch (c.type) {
        case WdApRoomConditionType::NoActionHistory:
            return !isKnown();
        case WdApRoomConditionType::HasActionHistory:
            return isKnown();
        case WdApRoomConditionType::NoBuilding:
            return buildingService->GetBuildingsByCode(c.v1).empty();
        case WdApRoomConditionType::HasBuilding:
            // A v2 of 0 accepts any level; otherwise one building of exactly that level is enough.
            for (const auto& building : buildingService->GetBuildingsByCode(c.v1))
                if (c.v2 == 0 || building->level == c.v2) return true;
            return false;
        case WdApRoomConditionType::NoMaterial:
            return !inChest(c.v1);
        case WdApRoomConditionType::HasMaterial:
            return inChest(c.v1);
        case WdApRoomConditionType::NoMaterialAorB:
            return !inChest(c.v1) || !inChest(c.v2);
        case WdApRoomConditionType::Dice:
            // v1 is a chance in percent: with 30, draws below 30 hold.
            return res->random.NextInt(100) < c.v1;
        case WdApRoomConditionType::NoArtifact:
            return artifactService->GetArtifacts().empty();
        case WdApRoomConditionType::IsStarting:
            return profile->isStaring;
        case WdApRoomConditionType::TimeAfter:
            // Both time checks are strict, so at the exact second neither TimeAfter nor TimeBefore
            // holds.
            return ToSeconds(c.v3Str) < timeService->GetLocalUnixTime();
        case WdApRoomConditionType::TimeBefore:
            return timeService->GetLocalUnixTime() < ToSeconds(c.v3Str);
        default:
            return IsInWorld(c);
    }
}

/// Conditions on the running world and its player. Those that a tool without a world can't judge hold.
bool WdAreaBuilder::IsInWorld(const WdApRoomCondition& c) {
    const Ref<World>& world = worldService->world;
    Ref<WdPlayerEntity> player = world ? world->player() : nullptr;
    // Without a world the type comes from the area key, so the count conditions can still be
    // judged.
    const WorldType type = world ? world->type() : key.GetWorldType();
    auto hasLand = [&] {
        auto village = areaService->GetArea(WdAreaKey::village);
        // With no village area no land counts as unlocked: HasLand fails and NoLand holds.
        if (!village) return false;
        return std::find(village->unlocked.begin(), village->unlocked.end(), c.v1) != village->unlocked.end();
    };
    switch (c.type) {
        case WdApRoomConditionType::BattleCount:
            return historyService->GetPlayLevel(type, c.v2) >= c.v1;
        case WdApRoomConditionType::LevelCount:
            return historyService->GetClearLevel(type, c.v2) >= c.v1;
        case WdApRoomConditionType::BattleCountModular: {
            int level = historyService->GetPlayLevel(type, c.v2);
            // Holds at each multiple of v1: with 5, levels 0, 5 and 10 pass and 7 fails. A v1 of 0
            // would divide by zero, so then the level itself must be 0.
            return (c.v1 == 0 ? level : level % c.v1) == 0;
        }
        case WdApRoomConditionType::NoWaypoint:
            // Without a player both this and its opposite hold, so a pair of conditions meant to
            // exclude each other can both pass.
            return !player || !player->IsVisited(WdAreaKey::From(c.v1));
        case WdApRoomConditionType::HasWaypoint:
            return !player || player->IsVisited(WdAreaKey::From(c.v1));
        case WdApRoomConditionType::NoLand:
            return !hasLand();
        case WdApRoomConditionType::HasLand:
            return hasLand();
        case WdApRoomConditionType::IsLocked:
            return !player || !player->IsUnlockedInScenario(c.v1);
        case WdApRoomConditionType::IsUnlocked:
            return !player || player->IsUnlockedInScenario(c.v1);
        case WdApRoomConditionType::WorldNoEq:
            return !world || world->entity->no == c.v1;
        case WdApRoomConditionType::WorldNoGe:
            return !world || world->entity->no >= c.v1;
        default:
            // A condition type that neither switch handles ends here and counts as met.
            return true;
    }
}
