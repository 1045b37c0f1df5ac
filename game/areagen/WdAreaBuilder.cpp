/*
 * Turns an area's profile into a finished result: first the map, then the things in its rooms, and
 * last a pass that opens blocked ways. Build chooses by the profile's type between a cave sketched
 * at random and an authored cell grid set in the middle of its map. Both paths leave the sketch in
 * bp and put the result, with its own random generator, in res, which the later steps fill. Draws
 * from res->random depend on their order, so a draw that is added, dropped or moved changes what
 * follows it under the same seed.
 */
#include "game/areagen/WdAreaBuilder.hpp"

#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/areagen/BluePrintSketcher.hpp"
#include "game/base/TimeService.hpp"
#include "game/world/RuleService.hpp"

WdAreaBuilder::WdAreaBuilder() { ReadyHandlers(); }

Ref<WdAreaBuildResult> WdAreaBuilder::Build(WdAreaKey key, int id, const WdAreaBuildOption& option) {
    log::debug("build area " + key.ToString());
    this->key = key;
    this->option = option;
    profile = areaService->GetAreaProfile(key);
    // A key without a profile becomes the village. The member key changes along with the profile,
    // because gate targets and enemy levels are worked out from it; the parameter still holds the
    // key that was asked for.
    if (!profile) {
        log::error("no area profile for : " + key.ToString());
        this->key = WdAreaKey::village;
        profile = areaService->GetAreaProfile(this->key);
    }
    // Has to be ready before the map is built, since DynamicBuild copies the list into the
    // blueprint.
    dropMatInfo = GetDropMaterials();
    switch (need(profile.get(), "no profile for the village").type) {
        case WdActBuildType::Dynamic:
            DynamicBuild();
            break;
        case WdActBuildType::Static:
            StaticBuild(id);
            break;
        default:
            throw std::out_of_range(str("there is no way to build areas of type ", profile->type));
    }
    OpenWays();
    return res;
}

std::vector<WdDropMatInfo> WdAreaBuilder::GetDropMaterials() {
    constexpr int unlocksMaterials = 8;  // a building
    AutoWired<RuleService> ruleService;
    AutoWired<WdBuildingService> buildingService;
    std::vector<WdDropMatInfo> materials;
    auto add = [&](int code) {
        auto usage = ruleService->matUsage.find(code);
        if (usage == ruleService->matUsage.end())
            throw std::out_of_range(str("nothing needs material ", code));
        materials.push_back(WdDropMatInfo::Build(code, usage->second));
    };
    // These three are there from the start, the others depend on the player's buildings. A code
    // that matUsage does not know throws and ends the build.
    for (int code : {13, 21, 31}) add(code);
    for (const auto& building : buildingService->GetAllBuildings()) {
        if (building->code != unlocksMaterials) continue;
        add(41);
        if (building->level == 2) add(51);
    }
    return materials;
}

// --- Caves

void WdAreaBuilder::DynamicBuild() {
    auto sketch = profile->GetBlock<WdApBpSketchCave>();
    // Cloned because the room count may be overwritten below, while the profile's own option must
    // keep its value for later builds.
    auto sketchOption = need(sketch.get(), "a dynamic area needs WdApBpSketchCave").GetOption().Clone();
    if (option.roomCount > 0) sketchOption->roomCount = option.roomCount;
    bp = BluePrintSketcher().Build(sketchOption);
    if (!bp) throw std::runtime_error("can not sketch area " + key.ToString());

    res = make<WdAreaBuildResult>();
    res->bp = WdBluePrint::From(*bp);
    res->random = WdRandom(bp->seed);  // goes on where the sketch stopped
    for (const BpCliff& cliff : sketchOption->cliffs) res->bp->AttachCliff(cliff, res->random);
    res->bp->dropMatInfo = dropMatInfo;
    res->painterIndex = SelectPainter();
    PaintFloor();
    DecorateAllRooms();
}

int WdAreaBuilder::SelectPainter() {
    auto painters = profile->GetBlock<WdApPainters>();
    if (painters) return WdRandomUtil::NextIndex(painters->profiles, &res->random);
    log::error("It needs WdApPainters");
    return 0;
}

static constexpr int floorCode = 1, rugCode = 2;

void WdAreaBuilder::PaintFloor() {
    BpMap& map = *res->bp->map;
    for (int y = 0; y < map.height(); ++y)
        for (int x = 0; x < map.width(); ++x)
            if (map.At(x, y).no >= 1) map.At(x, y).code = floorCode;
    // Rugs have to wait until the floor is painted, because they spread over cells that carry
    // floorCode.
    if (!profile->autoRug) return;
    for (const auto& room : res->bp->rooms) PaintRug(*room);
}

/// Grows a rug from a cell inside the room, rather round than long.
void WdAreaBuilder::PaintRug(const BpRoom& room) {
    struct RugInfo {
        WdVecInt pos;
        int rate;
    };
    BpMap& map = *res->bp->map;
    std::set<WdVecInt> closed, opened;
    auto open = [&](WdVecInt around) {
        for (WdVecInt step : WdVecInt::news) {
            WdVecInt pos = around + step;
            if (map.Contains(pos) && map.At(pos).code == floorCode && !closed.contains(pos))
                opened.insert(pos);
        }
    };
    const RectInt& rect = room.rect;
    if (rect.width <= 4 || rect.height <= 4) return;  // nowhere to begin
    // Keeps the start two cells away from the border of the rect: with a width of 7, x is 0 to 2
    // and the start lies in column 2, 3 or 4 of 0 to 6.
    int x = res->random.NextInt(rect.width - 4), y = res->random.NextInt(rect.height - 4);
    WdVecInt start{rect.xMin + x + 2, rect.yMin + y + 2};
    closed.insert(start);
    open(start);
    // Between 16 and 21 cells with the start counted, or fewer if the floor around runs out. The
    // size comes from the seed but the growth below does not, so the shape of a rug never shifts
    // the seeded draws after it.
    const size_t size = size_t(res->random.Range(16, 22));
    while (closed.size() < size && !opened.empty()) {
        std::vector<RugInfo> candidates;
        for (WdVecInt pos : opened) {
            // Each side that touches the rug multiplies the weight by 8: a cell with one such side
            // weighs 8, one in a corner between two weighs 64. That fills notches before it grows
            // arms.
            candidates.push_back({pos, 1});
            for (WdVecInt step : WdVecInt::news)
                if (closed.contains(pos + step)) candidates.back().rate *= 8;
        }
        WdVecInt next = WdRandomUtil::Next(candidates).pos;
        opened.erase(next);
        closed.insert(next);
        open(next);
    }
    for (WdVecInt pos : closed) map.At(pos).code = rugCode;
}

// --- Fixed layouts

static const WdRoomProfile& GetRoomProfile(const BpStaticOption& option, int id) {
    // An id of 0 or less takes the first profile; an id that matches none throws.
    for (const auto& profile : option.profiles)
        if (id <= 0 || profile->id == id) return *profile;
    throw std::out_of_range(str("the layout has no room ", id));
}

static const WdRpRoom& GetRoom(const WdRoomProfile& profile) {
    return need(profile.GetBlock<WdRpRoom>().get(), "a fixed layout needs WdRpRoom");
}

/// Where the lower left cell of a grid lies that stands in the middle of the map.
static WdVecInt GetOffset(const BpStaticOption& option, const std::vector<std::vector<int>>& cells) {
    // A grid 7 wide on a map 20 wide starts at column 6, with the odd spare column on the right.
    // The grid needs at least one row and must not be larger than the map, or the offset turns
    // negative.
    return {(option.width - int(cells.front().size())) / 2, (option.height - int(cells.size())) / 2};
}

void WdAreaBuilder::StaticBuild(int id) {
    auto sketch = profile->GetBlock<WdApBpSketchStatic>();
    const BpStaticOption& layout = *need(sketch.get(), "a static area needs WdApBpSketchStatic").option;
    res = BuildStaticRoom(*sketch, id, layout.seed);
    // The helper keeps a reference to this result's generator, so it is made after res and must be
    // made anew for another result.
    helper = make<WdAreaBuildHelper>(key, res->random);
    BpRoom& room = *bp->rooms.front();
    Decorate(room, room.deco);
}

Ref<WdAreaBuildResult> WdAreaBuilder::BuildStaticRoom(const WdApBpSketchStatic& sketch, int id, int seed) {
    const BpStaticOption& layout = *sketch.option;
    bp = make<BluePrint>();
    bp->width = layout.width;
    bp->height = layout.height;
    bp->seed = seed != 0 ? seed : timeService->GetLocalUnixTimeMilli();
    bp->rooms.push_back(GetStaticRoom(sketch, id));
    bp->map = BuildStaticRoomMap(sketch, id);
    return AttackCliff(layout);
}

Ref<BpRoom> WdAreaBuilder::GetStaticRoom(const WdApBpSketchStatic& sketch, int id) {
    const WdRoomProfile& roomProfile = GetRoomProfile(*sketch.option, id);
    const WdRpRoom& ground = GetRoom(roomProfile);
    const WdVecInt offset = GetOffset(*sketch.option, ground.GetCells());
    // Moved by the same offset as the tiles in BuildStaticRoomMap, so that the room's rect and its
    // floor stay on top of each other.
    auto room = make<BpRoom>(id, ground.GetRoomRect().Translate(offset.x, offset.y));
    room->deco = roomProfile.name;
    return room;
}

Ref<BpMap> WdAreaBuilder::BuildStaticRoomMap(const WdApBpSketchStatic& sketch, int id) {
    const BpStaticOption& layout = *sketch.option;
    const auto cells = GetRoom(GetRoomProfile(layout, id)).GetCells();
    const WdVecInt offset = GetOffset(layout, cells);
    auto map = make<BpMap>(layout.width, layout.height, BpTile{BpTileType::None, 0, 0, 1});
    // Row 0 of the grid is the lowest. The first row sets the width: a shorter row throws in at(),
    // and what a longer one has beyond it is left out. Code 0 leaves the cell empty.
    for (int y = 0; y < int(cells.size()); ++y)
        for (int x = 0; x < int(cells.front().size()); ++x)
            if (int code = cells[y].at(x))
                map->At(offset.x + x, offset.y + y) = {BpTileType::Room, code, 1, 0};
    return map;
}

Ref<WdAreaBuildResult> WdAreaBuilder::AttackCliff(const BpStaticOption& layout) {
    auto result = make<WdAreaBuildResult>();
    result->bp = WdBluePrint::From(*bp);
    result->random = WdRandom(result->bp->seed);  // only half of the clock's bits
    for (const BpCliff& cliff : layout.cliffs) result->bp->AttachCliff(cliff, result->random);
    return result;
}
