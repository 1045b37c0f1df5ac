/*
 * Turns blocks of paint into cells of the tile layers. Each painter first resolves the names in
 * its block to tiles, then walks the map, a list of overlay tiles or a room's cells and sets what
 * fits. Simple painters look a tile up by its code, while edges and water ask the tile's rules
 * which picture suits the neighbours. The sea needs two passes, since a cell must be known as
 * shore or open before the cells around it can be matched. Painters share the layers, so the order
 * of blocks decides what ends up on top.
 */
#include "game/scenery/WdAreaPainters.hpp"

#include "game/areagen/WdBluePrint.hpp"

Ref<RuleTile> FindTile(const std::string& name) {
    if (name.empty()) return nullptr;
    Ref<RuleTile> tile = RuleTile::find(name);
    if (!tile) log::error("no tile " + name);
    return tile;
}

static RuleTile& NeedTile(const std::string& name) {
    return need(FindTile(name).get(), "a paint without its tile");
}

// at() throws for a layer that isn't in the table, so the table must hold each one that a block
// can name.
static TileLayer& Layer(const WdTilemaps& tilemaps, WdApTilemap tilemap) { return *tilemaps.at(tilemap); }

/// All tiles but the outermost.
template <class Visit>
static void ForInner(const BpMap& map, Visit&& visit) {
    // On a map of 10 by 8 this visits x from 1 to 8 and y from 1 to 6, so all eight neighbours of
    // a visited tile lie on the map.
    for (int y = 1; y < map.height() - 1; ++y)
        for (int x = 1; x < map.width() - 1; ++x) visit(x, y, map.At(x, y));
}

void WdDefaultAreaPainter::Paint(const WdBluePrint& bp, const WdPpDefaultPaint& block,
                                 const WdTilemaps& tilemaps) {
    struct Entry {
        TileLayer& layer;
        Ref<RuleTile> tile;
    };
    // A list for each code and group, because one map tile may be drawn on several layers at once.
    // Entries whose tile isn't found are dropped here, before the walk.
    std::map<std::pair<int, int>, std::vector<Entry>> found;
    for (const WdApTile& entry : block.tiles)
        if (Ref<RuleTile> tile = FindTile(entry.tile))
            found[{entry.code, entry.group}].push_back({Layer(tilemaps, entry.tilemap), tile});

    ForInner(*bp.map, [&](int x, int y, const BpTile& tile) {
        auto entries = found.find({tile.code, tile.group});
        if (entries == found.end()) return;
        for (const Entry& entry : entries->second) entry.layer.set(x, y, entry.tile);
    });
}

void WdApEmptyPainter::Paint(const WdBluePrint& bp, const WdPpBillboardPaint& block,
                             const WdTilemaps& tilemaps) {
    std::map<int, Ref<RuleTile>> tiles;
    for (const auto& [code, entry] : block.GetTiles()) tiles[code] = FindTile(entry.tile);
    ForInner(*bp.map, [&](int x, int y, const BpTile& tile) {
        if (auto found = tiles.find(tile.code); found != tiles.end())
            Layer(tilemaps, WdApTilemap::Billboard).set(x, y, found->second);
    });
}

void WdApEdgePainter::Paint(const WdBluePrint& bp, const WdPpEdgePaint& block, const WdTilemaps& tilemaps) {
    const BpMap& map = *bp.map;
    TileLayer &outline = Layer(tilemaps, block.tilemap), &base = Layer(tilemaps, block.baseTilemap);
    const Ref<RuleTile> emptyTile = FindTile(block.emptyTile), baseTile = FindTile(block.baseTile);
    const Ref<RuleTile> tile = &NeedTile(block.tile);
    const std::set<int> groups(block.groups.begin(), block.groups.end());
    auto isTarget = [&](int x, int y) {
        const BpTile& t = map.At(x, y);
        // Both must fit, so a block without groups paints nothing.
        return t.code == block.code && groups.contains(t.group);
    };
    auto isSurrounded = [&](int x, int y) {
        for (int dy = -1; dy <= 1; ++dy)
            for (int dx = -1; dx <= 1; ++dx)
                if (!isTarget(x + dx, y + dy)) return false;
        return true;
    };

    ForInner(map, [&](int x, int y, const BpTile&) {
        if (!isTarget(x, y)) return;
        if (isSurrounded(x, y)) {
            if (emptyTile) outline.set(x, y, emptyTile);
            return;
        }
        const TileRule* rule = tile->match([&](int dx, int dy) { return isTarget(x + dx, y + dy); });
        // Without a rule for these neighbours the cell stays as it was, on the base layer too. The
        // base tile goes only under the outline: in a lone region of 3 by 3 the centre gets
        // emptyTile, and the other eight are matched.
        if (!rule) return;
        outline.set(x, y, tile, *rule);
        if (baseTile) base.set(x, y, baseTile);
    });
}

void WdApDeckPainter::Paint(const WdBluePrint& bp, const WdPpDeckPaint& block, const WdTilemaps& tilemaps) {
    std::map<int, Ref<RuleTile>> tiles;
    for (const auto& [code, tile] : block.GetTiles()) tiles[code] = FindTile(tile);
    for (const BpOverlayTile& deck : bp.deck) {
        // A code that the paint doesn't list gets null from operator[], and the bluff is cleared
        // all the same. Bluffs must be painted before this: a sea block after the decks could put
        // water back on their cells.
        Layer(tilemaps, WdApTilemap::Deck).set(deck.pos.x, deck.pos.y, tiles[deck.code]);
        Layer(tilemaps, WdApTilemap::Bluff).set(deck.pos.x, deck.pos.y, nullptr);
    }
}

void WdRpTilemapPainter::Paint(const BpRoom& room, const WdRpTilemap& block, const WdTilemaps& tilemaps) {
    std::map<int, Ref<RuleTile>> tiles;
    for (const auto& [code, entry] : block.GetTiles()) tiles[code] = FindTile(entry.tile);
    const std::vector<std::vector<int>> cells = block.GetCells();
    // Row 0 lies at the room's yMin and column 0 at its xMin: with those at (12, 7), row 2, column
    // 3 lands on (15, 9). Codes without an entry leave the area's own paint in place.
    for (size_t row = 0; row < cells.size(); ++row)
        for (size_t column = 0; column < cells[row].size(); ++column)
            if (auto tile = tiles.find(cells[row][column]); tile != tiles.end())
                Layer(tilemaps, block.tilemap)
                    .set(room.rect.xMin + int(column), room.rect.yMin + int(row), tile->second);
}

// --- Water

namespace {
/// What the cells of a map are to one sea. The border of the map stays as it is.
class Sea {
    // The constructor writes just Shore and Open. Land and the border count on the grid starting
    // as Other.
    enum Kind : uint8_t { Other, Shore, Open };
    // On a map 20 tiles wide, columns 3 to 16 are examined, so looking one tile further never
    // leaves it.
    static constexpr int border = 3;

  public:
    Sea(const BpMap& map, const WdPpSeaPaint& block)
        : map(map),
          block(block),
          byGroup(block.edgeType == WdSeaEdgeType::Group),
          kinds(map.width(), map.height()) {
        // Must be complete before the scan below, as IsSea reads it. By group, the sea is the
        // union of the groups that the edges list.
        if (byGroup)
            for (const WdSeaEdgeTile& edge : block.edges) groups.insert(edge.land.begin(), edge.land.end());
        for (int y = border; y < map.height() - border; ++y)
            for (int x = border; x < map.width() - border; ++x)
                if (IsSea(map.At(x, y))) kinds.At(x, y) = TouchesLand(x, y) ? Shore : Open;
    }

    template <class Visit>
    void ForCells(Visit&& visit) const {
        for (int y = border; y < map.height() - border; ++y)
            for (int x = border; x < map.width() - border; ++x)
                if (Kind kind = kinds.At(x, y); kind != Other) visit(x, y, kind == Shore);
    }
    /// For the tiles of open water only shores are something else.
    bool IsOpen(int x, int y) const { return !map.Contains(x, y) || kinds.At(x, y) != Shore; }
    // For the rules of shores. Beyond the map there is no water, the reverse of IsOpen, and the
    // code must be the block's own, which IsSea doesn't ask for.
    bool IsWater(int x, int y) const {
        return map.Contains(x, y) && map.At(x, y).code == block.code &&
               (!byGroup || groups.contains(map.At(x, y).group));
    }
    /// None where no shore is meant for the land around.
    const WdSeaEdgeTile* ShoreAt(int x, int y) const {
        // By group, the water tile's own group picks the shore; otherwise a land code beside it
        // does. The first edge that lists the value wins.
        const int land = byGroup ? map.At(x, y).group : LandCode(x, y);
        if (!byGroup && land == 0) return nullptr;
        for (const WdSeaEdgeTile& edge : block.edges)
            if (std::find(edge.land.begin(), edge.land.end(), land) != edge.land.end()) return &edge;
        return nullptr;
    }

  private:
    bool IsSea(const BpTile& tile) const {
        return byGroup ? groups.contains(tile.group) : tile.type == BpTileType::None;
    }
    bool TouchesLand(int x, int y) const {
        for (int dy = -1; dy <= 1; ++dy)
            for (int dx = -1; dx <= 1; ++dx) {
                // A tile of type None is land too if it isn't part of this sea. The middle tile is
                // tested as well, so by group a sea tile of another type is itself a shore.
                const BpTile& tile = map.At(x + dx, y + dy);
                if (tile.type != BpTileType::None || !IsSea(tile)) return true;
            }
        return false;
    }
    int LandCode(int x, int y) const {
        // Straight neighbours come before diagonal ones: with code 3 at (1, 0) and code 7 at (-1,
        // 1) the answer is 3.
        static constexpr WdVecInt around[] = {{0, 1},  {-1, 0}, {1, 0},   {0, -1},
                                              {-1, 1}, {1, 1},  {-1, -1}, {1, -1}};
        for (WdVecInt d : around)
            if (int code = map.At(x + d.x, y + d.y).code; code > 0) return code;
        return 0;
    }

    const BpMap& map;
    const WdPpSeaPaint& block;
    const bool byGroup;
    std::set<int> groups;
    Grid<Kind> kinds;
};
}  // namespace

void WdApSeaPainter::Paint(const WdBluePrint& bp, const WdPpSeaPaint& block, const WdTilemaps& tilemaps) {
    TileLayer& layer = Layer(tilemaps, WdApTilemap::Bluff);
    const Sea sea(*bp.map, block);
    const Ref<RuleTile> deep = FindTile(block.deep);
    std::map<const WdSeaEdgeTile*, Ref<RuleTile>> shores;
    // Keyed by address, because ShoreAt returns pointers into the same block.edges. The loop must
    // take references: a copy's address would never be found again.
    for (const WdSeaEdgeTile& edge : block.edges) shores[&edge] = &NeedTile(edge.tile);

    auto set = [&](int x, int y, const Ref<RuleTile>& tile, const TileRule* rule) {
        if (rule) layer.set(x, y, tile, *rule);
    };
    sea.ForCells([&](int x, int y, bool isShore) {
        // Without a deep tile open water stays unpainted, while shores are still drawn.
        if (!isShore) {
            if (deep)
                set(x, y, deep, deep->match([&](int dx, int dy) { return sea.IsOpen(x + dx, y + dy); }));
        } else if (const WdSeaEdgeTile* edge = sea.ShoreAt(x, y)) {
            const Ref<RuleTile>& shore = shores[edge];
            set(x, y, shore, shore->match([&](int dx, int dy) { return sea.IsWater(x + dx, y + dy); }));
        }
    });
}
