/*
 * Turns blueprints and their parts into a form that can be saved and back again, and moves rooms
 * and corridors between coordinate systems. Tiles travel as packed 32-bit numbers inside a Base64
 * text, which beforeWrite makes from the map and afterRead turns back into one.
 */
#include "game/areagen/BluePrint.hpp"

#include "game/areagen/BpSketchOption.hpp"
#include "game/areagen/ByteBuffer.hpp"

// --- Tiles

uint32_t BpTile::Pack() const {
    // Takes 4 bits for the type, then 8 each for code, no and group. Type value 1, code 2 and no 3
    // give 1 + 32 + 12288 = 12321. Each of the last three must stay within 0 to 255, or its higher
    // bits are lost.
    return (uint32_t(type) & 15) | (uint32_t(code) & 255) << 4 | (uint32_t(no) & 255) << 12 |
           (uint32_t(group) & 255) << 20;
}

BpTile BpTile::Unpack(uint32_t packed) {
    return {BpTileType(packed & 15), int(packed >> 4 & 255), int(packed >> 12 & 255),
            int(packed >> 20 & 255)};
}

std::string WriteMapText(const BpMap& map) {
    // Two bytes each for width and height, then four per tile, row by row: a 3 x 2 map takes 28
    // bytes.
    ByteWriter writer(4 + 4 * size_t(map.width()) * size_t(map.height()));
    writer.PutUShortLe(uint16_t(map.width()));
    writer.PutUShortLe(uint16_t(map.height()));
    for (int y = 0; y < map.height(); ++y)
        for (int x = 0; x < map.width(); ++x) writer.PutUIntLe(map.At(x, y).Pack());
    return ToBase64(writer.ToBytes());
}

Ref<BpMap> ReadMapText(const std::string& text) {
    ByteReader reader(FromBase64(text));
    // Declarators are initialised from left to right, so width gets the first two bytes, as
    // WriteMapText put them.
    int width = reader.ReadUShortLe(), height = reader.ReadUShortLe();
    // Saves come from elsewhere too: the announced size must be there before memory is taken for it.
    if (reader.Left() != 4 * size_t(width) * size_t(height))
        throw std::runtime_error(str("the map text holds no ", width, " x ", height, " tiles"));
    auto map = make<BpMap>(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) map->At(x, y) = BpTile::Unpack(reader.ReadUIntLe());
    return map;
}

// --- Rooms and corridors

Ref<BpRoom> BpRoom::Clone() const {
    auto room = make<BpRoom>(no, rect);
    room->noise = noise;
    return room;
}

void BpRoom::Translate(int x, int y) {
    rect = rect.Translate(x, y);
    // The strips are in map coordinates like rect, not relative to it, so they have to move along.
    for (RectInt& strip : noise) strip = strip.Translate(x, y);
}

bool BpRoom::IsCornerWall(WdVecInt pos) const {
    return (pos.x == rect.xMin || pos.x == rect.xMax()) && (pos.y == rect.yMin || pos.y == rect.yMax());
}

void BpRoom::fields(rec::Fields& v) { v("no", no)("rect", rect)("noise", noise)("deco", deco); }

// The copy has its own path and noise vectors, so translating it leaves the original in place.
Ref<BpCorridor> BpCorridor::Clone() const { return make<BpCorridor>(*this); }

void BpCorridor::Translate(int x, int y) {
    for (WdVecInt& pos : path) pos = pos + WdVecInt{x, y};
    for (WdVecInt& pos : noise) pos = pos + WdVecInt{x, y};
}

void BpCorridor::fields(rec::Fields& v) { v("from", from)("to", to)("path", path)("noise", noise); }
void DgRoomEdgeInfo::fields(rec::Fields& v) { v("from", from)("to", to); }

void BpCliffCode::fields(rec::Fields& v) { v("code", code)("score", score); }

void BpCliff::fields(rec::Fields& v) {
    v("direction", direction)("from", from)("to", to)("codes", codes)("fireRate", fireRate)("wave", wave);
}

void BpSketchOption::fields(rec::Fields& v) {
    v("mapType", mapType)("roomCount", roomCount)("roomSize", roomSize)("addingLineRate", addingLineRate);
    v("roomNoiseRate", roomNoiseRate)("corridorNoiseRate", corridorNoiseRate)("emptyRoomRate", emptyRoomRate);
    v("roomDistance", roomDistance)("extendRoom", extendRoom)("smoothing", smoothing);
    v("mapPadding", mapPadding)("seed", seed)("cliffs", cliffs)("fillGroup", fillGroup);
}

// --- The blueprint

void BluePrint::beforeWrite() { serializedMap = WriteMapText(*map); }
void BluePrint::afterRead() { map = ReadMapText(serializedMap); }

// The map itself is not listed, so serializedMap must be refreshed by beforeWrite first.
// Corridors, links, option and roomSeeds are not written either; a blueprint read back does not
// regain them.
void BluePrint::fields(rec::Fields& v) {
    v("width", width)("height", height)("seed", seed)("rooms", rooms)("serializedMap", serializedMap);
}
