/*
 * Sketches a random map on a large working grid and cuts the used part out as a blueprint. Build
 * runs the steps in a fixed order, because each reads what earlier ones left in the members:
 * places become rooms, room centers become links, links become corridors, and caves are smoothed
 * at the end. A step that cannot go on throws, which ends the attempt, and Reset clears the shared
 * state for the next. Nearly every choice draws from the one generator, so adding, removing or
 * reordering draws changes the map that a given seed yields.
 */
#include "game/areagen/BluePrintSketcher.hpp"

#include "game/areagen/BpRoomPathFinder.hpp"
#include "game/base/Shuffle.hpp"
#include "game/world/WdUtil.hpp"

Ref<BluePrint> BluePrintSketcher::Build(Ref<BpSketchOption> option) {
    this->option = option;
    // A fixed seed repeats the same draws and would fail the same way again, so it gets a single
    // attempt.
    const int attempts = option->seed == 0 ? 32 : 1;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        try {
            Reset(attempt);
            GenerateRoomSeed();
            BuildRoom(SelectRoomSeed());
            BuildTree();
            SelectLine();
            BuildCorridor();
            CellularAutomataSmoothing();
            return Finish();
        } catch (const std::exception& e) {
            log::error(e.what());
        }
    }
    // Reached when each attempt has thrown, so callers must expect null.
    return nullptr;
}

void BluePrintSketcher::Reset(int attempt) {
    // Attempts follow each other within a millisecond: without its number they would all fail the same way.
    random = WdRandom(option->seed != 0 ? option->seed : WdUtil::CurrentTimeMillis() + attempt);
    map = make<BpMap>(width, height);
    corMap = make<Grid<int>>(width, height);
    roomSeeds.clear();
    rooms.clear();
    corridors.clear();
    delaunay.clear();
    mst.clear();
    edges.clear();
    edgeKeys.clear();
}

// --- Rooms

void BluePrintSketcher::GenerateRoomSeed() {
    roomSeeds = {{0, 0.45000002f}, {-0.47631398f, -0.47500002f}, {0.47631398f, -0.57500005f}};
    // The three fixed places above are part of the total: 8 rooms at an emptyRoomRate of 0.5 need
    // 12 places, so 9 are added. A negative count adds none.
    int count = WdUtil::RoundToEven((option->emptyRoomRate + 1) * float(option->roomCount)) - 3;
    float d = 1;
    Vec2 p{1, 0};
    for (int i = 0; i < count; ++i) {
        // The places follow a spiral. A turn by 1/d radians at radius d moves about one unit along
        // the arc, and adding angle / 2π to d widens the spiral by one unit per full turn, so
        // places keep roughly even distances.
        float angle = 1 / d;
        d += angle / 6.2831855f;
        float c = float(std::cos(double(angle))), s = float(std::sin(double(angle)));
        p = {p.x * c - p.y * s, p.x * s + p.y * c};
        roomSeeds.push_back(p * (d + 0.1f));
    }
}

std::vector<Vec2> BluePrintSketcher::SelectRoomSeed() {
    // Works on a copy, since Finish hands the full list of places to the blueprint.
    auto seeds = roomSeeds;
    Shuffle(seeds, random);
    if (int(seeds.size()) < option->roomCount)
        throw std::invalid_argument(
            str(seeds.size(), " places are too few for ", option->roomCount, " rooms"));
    seeds.resize(size_t(std::max(0, option->roomCount)));
    return seeds;
}

void BluePrintSketcher::BuildRoom(const std::vector<Vec2>& seeds) {
    const bool isCave = option->mapType == BpMapType::Cave;
    for (Vec2 seed : seeds) {
        // Numbers start at 1 because 0 marks a tile without owner.
        auto room = make<BpRoom>(int(rooms.size()) + 1, FindPlace(seed));
        Fill(room->rect, room->no, isCave);
        rooms.push_back(room);
    }
    auto unused = rooms;  // its draws belong to the sequence
    Shuffle(unused, random);
    if (option->extendRoom) ExtendRooms(isCave);
    if (isCave) AddRoomNoise();
    for (const auto& room : rooms)
        for (RectInt strip : room->noise) Fill(strip, room->no, false);
}

/// The room's square around the seed, or one that is a tile narrower or lower.
RectInt BluePrintSketcher::FindPlace(Vec2 seed) const {
    const int s = option->roomSize;
    const float distance = option->roomDistance * float(s);
    const int cx = WdUtil::RoundToEven(distance * seed.x + width / 2);
    const int cy = WdUtil::RoundToEven(distance * seed.y + height / 2);
    // The center stays while the size shrinks. With roomSize 8 the full width covers cx - 4 to cx
    // + 3, and width 7 gives up column cx - 4. If none of the four sizes is free, the attempt
    // fails.
    for (auto [w, h] : {std::pair{s, s}, {s - 1, s}, {s, s - 1}, {s - 1, s - 1}}) {
        RectInt rect{cx - w / 2, cy - h / 2, w, h};
        if (IsFree(rect)) return rect;
    }
    throw std::runtime_error("Can not place room");
}

/// The strips of one tile along a room: left, right, below, above.
static std::array<RectInt, 4> Sides(RectInt r) {
    return {{{r.xMin - 1, r.yMin, 1, r.height},
             {r.xMax(), r.yMin, 1, r.height},
             {r.xMin, r.yMin - 1, r.width, 1},
             {r.xMin, r.yMax(), r.width, 1}}};
}

// Widens rooms on the map only; rect stays as it was, so centers and later Sides calls are
// unaffected. With cutCorners a strip loses both end tiles, as they count as corners: a strip of 7
// fills 5.
void BluePrintSketcher::ExtendRooms(bool cutCorners) {
    for (const auto& room : rooms)
        for (RectInt strip : Sides(room->rect))
            if (Roll(0.8f) && IsFree(strip)) Fill(strip, room->no, cutCorners);
}

void BluePrintSketcher::AddRoomNoise() {
    // From here on a room's index no longer follows its number, so later code has to use room->no.
    // The sort is stable, which keeps rooms of equal yMin in a defined order for a given seed.
    std::stable_sort(rooms.begin(), rooms.end(),
                     [](const auto& a, const auto& b) { return a->rect.yMin < b->rect.yMin; });
    for (const auto& room : rooms) {
        auto sides = Sides(room->rect);
        for (size_t side = 0; side < sides.size(); ++side) {
            if (!Roll(option->roomNoiseRate)) continue;
            // Relies on the sort above: the last room is the one with the greatest yMin. Its upper
            // side spends a roll but gets no strip.
            const bool isTopOfAll = side == 3 && room == rooms.back();
            if (!isTopOfAll) room->noise.push_back(RandomPart(sides[side]));
        }
    }
}

RectInt BluePrintSketcher::RandomPart(RectInt strip) {
    int w = random.Range(strip.width > 1 ? 2 : 1, strip.width - 2);
    int h = random.Range(strip.height > 1 ? 2 : 1, strip.height - 2);
    int x = random.Range(w > 1 ? 1 : 0, strip.width - w - 2);
    int y = random.Range(h > 1 ? 1 : 0, strip.height - h - 2);
    return {strip.xMin + x, strip.yMin + y, w, h};
}

bool BluePrintSketcher::IsFree(RectInt rect) const {
    for (int y = rect.yMin; y < rect.yMax(); ++y)
        for (int x = rect.xMin; x < rect.xMax(); ++x)
            if (!map->At(x, y).IsEmpty()) return false;
    return true;
}

void BluePrintSketcher::Fill(RectInt rect, int no, bool cutCorners) {
    for (int y = rect.yMin; y < rect.yMax(); ++y) {
        for (int x = rect.xMin; x < rect.xMax(); ++x) {
            bool isCorner =
                (x == rect.xMin || x == rect.xMax() - 1) && (y == rect.yMin || y == rect.yMax() - 1);
            BpTile& tile = map->At(x, y);
            // Tiles that already have an owner keep it, so overlapping strips go to whichever room
            // was filled first.
            if ((isCorner && cutCorners) || !tile.IsEmpty()) continue;
            tile.type = BpTileType::Room;
            tile.no = no;
        }
    }
}

// --- Links

void BluePrintSketcher::BuildTree() {
    std::vector<WdVec> centers;
    for (const auto& room : rooms) centers.push_back(room->rect.center());
    Triangulation triangulation(centers);
    // The triangulation speaks in indexes of centers, which match rooms only as long as the order
    // of rooms is not changed in between.
    auto link = [&](Triangulation::Edge e) {
        return DgRoomEdge{rooms[e.from], rooms[e.to], (centers[e.to] - centers[e.from]).Len()};
    };
    for (auto e : triangulation.edges) delaunay.push_back(link(e));
    for (auto e : triangulation.tree) mst.push_back(link(e));
}

bool BluePrintSketcher::AddEdge(const DgRoomEdge& edge) {
    if (!edgeKeys.insert(edge.key()).second) return false;
    edges.push_back(edge);
    return true;
}

/// The tree's links and a few more, rather short ones.
void BluePrintSketcher::SelectLine() {
    // The tree goes in first so that the limit on extra links below cannot cost a connection
    // between rooms.
    for (const DgRoomEdge& edge : mst) AddEdge(edge);
    std::vector<DgRoomEdge> candidates;
    for (const DgRoomEdge& edge : delaunay)
        if (!edgeKeys.contains(edge.key())) candidates.push_back(edge);
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const auto& a, const auto& b) { return a.distance < b.distance; });
    // Five candidates split into the 2 shortest and the 3 others. Each half is shuffled by itself,
    // so a longer link is tried only after the shorter half is used up.
    auto middle = candidates.begin() + int(candidates.size() / 2);
    std::vector<DgRoomEdge> shorter(candidates.begin(), middle), longer(middle, candidates.end());
    Shuffle(shorter, random);
    Shuffle(longer, random);
    shorter.insert(shorter.end(), longer.begin(), longer.end());

    // Rounded up: a rate of 0.25 with 10 rooms allows 3 extra links.
    int extra = int(std::ceil(option->addingLineRate * float(option->roomCount)));
    for (const DgRoomEdge& edge : shorter) {
        if (extra <= 0) break;
        if (AddEdge(edge)) --extra;
    }
}

// --- Corridors

void BluePrintSketcher::BuildCorridor() {
    BpRoomPathFinder pathFinder(*map, *corMap, width, height);
    for (const DgRoomEdge& edge : edges) {
        auto path = pathFinder.BuildPath(*edge.from, *edge.to);
        if (path.empty()) throw std::runtime_error("no path: it should be exist!");
        auto corridor = make<BpCorridor>();
        corridor->from = edge.from->no;
        corridor->to = edge.to->no;
        for (WdVecInt pos : path) {
            BpTile& tile = map->At(pos);
            bool isWall = tile.type == BpTileType::Wall;
            // Passes over rooms and corridors carved earlier, so corridor->path lists just the
            // tiles this corridor changed and may have gaps.
            if (!isWall && !tile.IsEmpty()) continue;
            corridor->path.push_back(pos);
            if (isWall) {
                tile.type = BpTileType::Gate;
            } else {
                tile.type = BpTileType::Corridor;
                // A corridor tile belongs to the room it starts from; corMap keeps the room at the
                // other end, for which the tile has no field.
                tile.no = corridor->from;
                corMap->At(pos) = corridor->to;
            }
        }
        corridors.push_back(corridor);
    }
    AddCorridorNoise();
}

void BluePrintSketcher::AddCorridorNoise() {
    // Positions are chosen for all corridors before one is filled, so the choice depends on the
    // carved paths and not on noise from another corridor.
    for (const auto& corridor : corridors) {
        const auto& path = corridor->path;
        for (size_t i = 1; i < path.size(); ++i) {
            if (!Roll(option->corridorNoiseRate)) continue;
            int side = Roll(0.5f) ? 1 : -1;
            WdVecInt a = path[i - 1], b = path[i];
            // Steps sideways from the direction of travel: from (4, 2) to (4, 3) the candidate is
            // (5, 2) or (3, 2).
            WdVecInt pos = a.x == b.x ? WdVecInt{a.x + side, a.y} : WdVecInt{a.x, a.y + side};
            if (map->At(pos).IsEmpty()) corridor->noise.push_back(pos);
        }
    }
    for (const auto& corridor : corridors) {
        for (WdVecInt pos : corridor->noise) {
            BpTile& tile = map->At(pos);
            if (!tile.IsEmpty()) continue;  // another corridor was first
            tile.type = BpTileType::Corridor;
            tile.no = corridor->from;
            corMap->At(pos) = corridor->to;
        }
    }
}

/// Closes narrow gaps. Each tile sees what became of those before it.
void BluePrintSketcher::CellularAutomataSmoothing() {
    if (option->mapType != BpMapType::Cave) return;
    // Can be measured once for all passes: a tile outside this rectangle touches at most 3 filled
    // tiles, too few for the limit below, so smoothing never enlarges it. The loop bounds also
    // keep the 3 x 3 window inside the map.
    const RectInt used = GetUsed();  // outside of it no tile has enough neighbours
    for (int pass = 0; pass < option->smoothing; ++pass) {
        for (int y = std::max(1, used.yMin); y < std::min(height - 1, used.yMax()); ++y) {
            for (int x = std::max(1, used.xMin); x < std::min(width - 1, used.xMax()); ++x) {
                BpTile& tile = map->At(x, y);
                if (tile.type != BpTileType::None) continue;
                int filled = 0, firstNo = 0;
                for (int j = -1; j <= 1; ++j) {
                    for (int i = -1; i <= 1; ++i) {
                        const BpTile& near = map->At(x + i, y + j);
                        // The counter rises only for filled tiles, so firstNo comes from the first
                        // of them in scan order, starting in row y - 1.
                        if (near.type != BpTileType::None && filled++ == 0) firstNo = near.no;
                    }
                }
                // The tile itself is empty, so it closes when at least 5 of its 8 neighbours are
                // filled.
                if (filled <= 4) continue;
                tile.type = BpTileType::Smoothing;
                tile.no = firstNo;
            }
        }
    }
}

// --- The blueprint

RectInt BluePrintSketcher::GetUsed() const {
    // The search starts at the middle of the grid, so the result includes that tile and is 1 x 1
    // for an empty map.
    int x0 = width / 2, x1 = x0, y0 = height / 2, y1 = y0;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (map->At(x, y).type == BpTileType::None) continue;
            x0 = std::min(x0, x);
            x1 = std::max(x1, x);
            y0 = std::min(y0, y);
            y1 = std::max(y1, y);
        }
    }
    return {x0, y0, x1 - x0 + 1, y1 - y0 + 1};
}

RectInt BluePrintSketcher::GetCrop() const {
    const RectInt used = GetUsed();
    const int padding = option->mapPadding;
    RectInt crop{used.xMin - padding, used.yMin - padding, used.width + 2 * padding,
                 used.height + 2 * padding};
    // Columns 10 to 40 with a padding of 5 become a crop from 5 to 45. Too little room around the
    // sketch ends the attempt.
    if (crop.xMin < 0 || crop.yMin < 0 || crop.xMax() >= width || crop.yMax() >= height)
        throw std::runtime_error("overflow:" + crop.ToString());
    return crop;
}

Ref<BluePrint> BluePrintSketcher::Finish() {
    const RectInt crop = GetCrop();
    auto bp = make<BluePrint>();
    bp->width = crop.width;
    bp->height = crop.height;
    // Has to be read after the last draw, since the decoration continues from this state.
    bp->seed = int64_t(random.seed);
    bp->roomSeeds = roomSeeds;
    bp->option = option;
    log::debug(str("seed: ", bp->seed));

    bp->map = make<BpMap>(crop.width, crop.height);
    for (int y = 0; y < crop.height; ++y)
        for (int x = 0; x < crop.width; ++x) bp->map->At(x, y) = map->At(crop.xMin + x, crop.yMin + y);
    for (const auto& room : rooms) {
        bp->rooms.push_back(room->Clone());
        // The sketch's own rooms keep their grid coordinates, which is why info below still
        // subtracts the crop's corner from their centers.
        bp->rooms.back()->Translate(-crop.xMin, -crop.yMin);
    }
    for (const auto& corridor : corridors) {
        bp->corridors.push_back(corridor->Clone());
        bp->corridors.back()->Translate(-crop.xMin, -crop.yMin);
    }
    auto info = [&](const DgRoomEdge& edge) {
        return DgRoomEdgeInfo{edge.from->rect.center() - crop.leftBottom(),
                              edge.to->rect.center() - crop.leftBottom()};
    };
    for (const DgRoomEdge& edge : edges) bp->edges.push_back(info(edge));
    for (const DgRoomEdge& edge : delaunay) bp->delaunay.push_back(info(edge));

    // Works on the cropped map. A mapPadding of at least 1 leaves an empty border, so the scan
    // begins outside at (0, 0) and that region gets number 1. FillGroup reads these numbers and
    // has to come second.
    ClassifyGroup(*bp->map);
    if (!option->fillGroup.empty()) FillGroup(*bp->map, option->fillGroup);
    return bp;
}

/// Numbers the regions of tiles that belong to nobody; the outside is 1.
void BluePrintSketcher::ClassifyGroup(BpMap& map) {
    auto isOpen = [&](WdVecInt pos) {
        if (!map.Contains(pos)) return false;
        const BpTile& tile = map.At(pos);
        return tile.no == 0 && tile.code == 0 && tile.group == 0;
    };
    int group = 0;
    std::vector<WdVecInt> waiting;
    for (int y = 0; y < map.height(); ++y) {
        for (int x = 0; x < map.width(); ++x) {
            if (!isOpen({x, y})) continue;
            map.At(x, y).group = ++group;
            waiting.push_back({x, y});
            while (!waiting.empty()) {
                WdVecInt pos = waiting.back();
                waiting.pop_back();
                for (WdVecInt step : WdVecInt::news) {
                    if (!isOpen(pos + step)) continue;
                    // Marked when it is put on the stack, not when taken off, so a tile cannot be
                    // put there twice.
                    map.At(pos + step).group = group;
                    waiting.push_back(pos + step);
                }
            }
        }
    }
}

void BluePrintSketcher::FillGroup(BpMap& map, const std::vector<int>& groups) {
    for (int y = 0; y < map.height(); ++y) {
        for (int x = 0; x < map.width(); ++x) {
            BpTile& tile = map.At(x, y);
            if (tile.type != BpTileType::None ||
                std::find(groups.begin(), groups.end(), tile.group) == groups.end())
                continue;
            // A filled region turns into floor that still has no owner, and its region number is
            // cleared. Listing group 1 fills the outside.
            tile = {BpTileType::Smoothing, 1, tile.no, 0};
        }
    }
}
