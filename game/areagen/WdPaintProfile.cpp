/*
 * Tells how the tiles of an area are looked up for painting: the kinds of block hold their own
 * lists, and three of them turn theirs into a table by tile code. The tables are built anew on
 * each call, so a caller that paints cell by cell should keep the result. The rest names the
 * fields and registers the profile and its blocks.
 */
#include "game/areagen/WdPaintProfile.hpp"

#include "game/base/BlockMenu.hpp"

std::map<int, std::map<int, std::vector<WdApTile>>> WdPpDefaultPaint::GetTiles() const {
    std::map<int, std::map<int, std::vector<WdApTile>>> table;
    // Tiles with equal code and group are all kept, in the order of the profile.
    for (const WdApTile& tile : tiles) table[tile.code][tile.group].push_back(tile);
    return table;
}

std::map<int, WdApSimpleTile> WdPpBillboardPaint::GetTiles() const { return TilesByCode(tiles); }

std::map<int, std::string> WdPpDeckPaint::GetTiles() const {
    std::map<int, std::string> table;
    // For a code listed twice the last tile wins; the billboard table throws instead.
    for (const WdApSimpleTile& tile : tiles.tiles) table[tile.code] = tile.tile;
    return table;
}

void WdPaintProfile::fields(rec::Fields& v) { v("blocks", blocks); }
void WdPpDefaultPaint::fields(rec::Fields& v) { v("tiles", tiles); }
void WdPpEdgePaint::fields(rec::Fields& v) {
    v("code", code)("groups", groups)("tilemap", tilemap)("baseTilemap", baseTilemap)("tile", tile);
    v("baseTile", baseTile)("emptyTile", emptyTile);
}
void WdPpBillboardPaint::fields(rec::Fields& v) { v("tiles", tiles); }
void WdSeaEdgeTile::fields(rec::Fields& v) { v("land", land)("tile", tile); }
void WdPpSeaPaint::fields(rec::Fields& v) {
    v("code", code)("edgeType", edgeType)("edges", edges)("shallow", shallow)("deep", deep);
}
void WdPpDeckValue::fields(rec::Fields& v) { v("tiles", tiles); }
void WdPpDeckPaint::fields(rec::Fields& v) { v("tiles", tiles); }
void WdPpLight::fields(rec::Fields& v) {
    v("cam", cam)("lightDawn", lightDawn)("lightDay", lightDay)("lightSunset", lightSunset);
    v("lightNight", lightNight)("exposureCompensation", exposureCompensation)("drizzle", drizzle);
}

PROFILES(WdPaintProfile, "World/Act/Paint");

BLOCK(WdPpDefaultPaint, "Default");
BLOCK(WdPpEdgePaint, "Edge");
BLOCK(WdPpBillboardPaint, "Billboard");
BLOCK(WdPpSeaPaint, "Sea");
BLOCK(WdPpDeckPaint, "Deck");
BLOCK(WdPpLight, "Light");
