/*
 * Turns a generated sketch into the area that is played and saved, lays sub-areas over it and cuts
 * cliffs into its edges. From takes over the sketch's map without copying it, and Merge, MergeMap
 * and AttachCliff then change that shared map in place. For saving, beforeWrite puts the map into
 * the text that fields hands on; afterRead turns the text back and needs width and height to be
 * read by then.
 */
#include "game/areagen/WdBluePrint.hpp"

#include "game/world/WdUtil.hpp"

void WdDropMatInfo::fields(rec::Fields& v) { v("code", code)("rate", rate); }
void BpOverlayTile::fields(rec::Fields& v) { v("pos", pos)("code", code); }
void WdBpMarker::fields(rec::Fields& v) { v("key", key)("pos", pos); }

void WdBpResource::fields(rec::Fields& v) {
    v("code", code)("radius", radius)("count", count)("interval", interval)("center", center);
    v("targetCode", targetCode);
}

Ref<WdBluePrint> WdBluePrint::From(BluePrint& bp) {
    auto stored = make<WdBluePrint>();
    stored->width = bp.width;
    stored->height = bp.height;
    // Only the low 32 bits are kept, so a seed of 4294967295 is stored as -1.
    stored->seed = int(uint32_t(bp.seed));
    stored->rooms = bp.rooms;
    stored->map = bp.map;
    stored->bp = &bp;
    return stored;
}

void WdBluePrint::Merge(const WdBluePrint& sub) {
    auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    append(dropMatInfo, sub.dropMatInfo);
    append(resources, sub.resources);
    append(overlayWalls, sub.overlayWalls);
    append(deck, sub.deck);
    append(rooms, sub.rooms);
    // Comes last so that the boards just appended go through the filter in MergeMap too. Positions
    // aren't shifted: the sub-area has to use the coordinates of this one.
    MergeMap(*sub.map);
}

void WdBluePrint::MergeMap(const BpMap& from) {
    std::erase_if(deck, [&](const BpOverlayTile& board) { return !from.Contains(board.pos); });
    // Runs over this area's size, so `from` needs at least as many cells. A tile with code 0
    // leaves what was there.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (const BpTile& tile = from.At(x, y); tile.code > 0) map->At(x, y) = tile;
}

void WdBluePrint::beforeWrite() { serializedMap = needSerializedMap ? WriteMapText(*map) : ""; }

void WdBluePrint::afterRead() {
    if (serializedMap.empty()) return;
    auto read = ReadMapText(serializedMap);
    // The loops over the map go by width and height, so a smaller map would be read past its edge.
    if (read->width() != width || read->height() != height)
        throw std::runtime_error(str("an area of ", width, " x ", height, " tiles has a map of ",
                                     read->width(), " x ", read->height()));
    map = read;
}

void WdBluePrint::fields(rec::Fields& v) {
    v("width", width)("height", height)("seed", seed)("rooms", rooms)("dropMatInfo", dropMatInfo);
    v("resources", resources)("overlayWalls", overlayWalls)("deck", deck)("serializedMap", serializedMap);
}

// --- Cliffs

namespace {

/// The line along which one cliff ends: across the map from left to right, or up and down.
class CliffLine {
    float first = 0, slope = 0, length;
    float phase = 0, freq = 0;
    bool wave;

  public:
    CliffLine(float length, bool wave) : length(length), wave(wave) {}

    /// Draws the wave; answers how far it swings.
    float DrawWave(WdRandom& random) {
        phase = random.Range(-3.1415927f, 3.1415927f);
        // Three quarters of a wave to a whole one over the length, which makes Amplitude 3 to 4
        // cells.
        freq = random.Range(4.712389f, 6.2831855f);
        return Amplitude();
    }
    float Amplitude() const { return 2 * freq / 3.1415927f; }

    /// Two ends between these shares of the map's other side.
    void DrawEnds(WdRandom& random, float from, float to, float size) {
        float a = random.Range(from, to), b = random.Range(from, to);
        first = float(WdUtil::Round(a * size));
        // With size 40, length 20, a = 0.25 and b = 0.5 the line starts at 10 and climbs 0.5 a
        // cell.
        slope = (float(WdUtil::Round(b * size)) - first) / length;
    }
    float At(int i) const {
        float t = float(i);
        float line = slope * t + first;
        return wave ? line + Amplitude() * float(std::sin(double(phase + freq * (t / length)))) : line;
    }
};

}  // namespace

void WdBluePrint::AttachCliff(const BpCliff& cliff, WdRandom& random) {
    if (random.NextInt(100) >= cliff.fireRate) return;
    const bool isRow =
        cliff.direction == BpCliffDirection::Top || cliff.direction == BpCliffDirection::Bottom;
    const float w = float(width), h = float(height);
    CliffLine line(isRow ? w : h, cliff.wave);
    int code = 0;
    if (isRow) {
        line.DrawEnds(random, cliff.from, cliff.to, h);
        code = WdRandomUtil::Next(cliff.codes, &random).code;
        // Also drawn for a straight cliff, so that `wave` doesn't change how many random numbers
        // are used.
        line.DrawWave(random);
    } else {
        // A cliff at the side keeps clear of the last room.
        if (rooms.empty()) throw std::runtime_error("a cliff at the side needs a room");
        // The swing comes before the ends here because it limits them. In a map 50 wide with cx 30
        // and swing 3, a left cliff gets a `to` of at most 0.5 and a right one a `from` of at
        // least 0.7.
        float swing = line.DrawWave(random), cx = rooms.back()->rect.cx();
        float from = cliff.from, to = cliff.to;
        if (cliff.direction == BpCliffDirection::Left) {
            to = std::min(to, (cx - swing - 2) / w);
        } else {
            from = std::max(from, (swing + cx + 2) / w);
        }
        line.DrawEnds(random, from, to, w);
        code = WdRandomUtil::Next(cliff.codes, &random).code;
    }

    // From the map's border as far as the cliff may reach
    const int size = isRow ? height : width;
    const bool fromFarSide =
        cliff.direction == BpCliffDirection::Top || cliff.direction == BpCliffDirection::Right;
    // At the top of a map 40 high, a `from` of 0.75 gives rows 30 to 39; at the bottom, a `to` of
    // 0.25 gives rows 0 to 10. A wave that swings further inwards is cut off there.
    const int begin = fromFarSide ? std::max(0, WdUtil::Round(cliff.from * float(size))) : 0;
    const int end = fromFarSide ? size : std::min(size, WdUtil::Round(cliff.to * float(size)) + 1);
    for (int i = 0; i < (isRow ? width : height); ++i) {
        float border = line.At(i);
        for (int j = begin; j < end; ++j) {
            if (fromFarSide ? border > float(j) : border < float(j)) continue;
            BpTile& tile = isRow ? map->At(i, j) : map->At(j, i);
            // Only tiles without a code in group 1 give way. They take the cliff's code as their
            // group, so a later cliff leaves them alone unless that code is 1.
            if (tile.code == 0 && tile.group == 1) tile.group = code;
        }
    }
}
