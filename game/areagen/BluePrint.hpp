#pragma once
// The map of an area as plain values: tiles, the rooms that own them, and what a sketch leaves besides.
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Record.hpp"
#include "game/areagen/Grid.hpp"
#include "game/areagen/RectInt.hpp"
#include "game/world/WdRandom.hpp"

struct BpSketchOption;

ENUM(BpTileType, None, Room, Wall, Corridor, Gate, Smoothing)

struct BpTile {
    BpTileType type{};
    int code = 0;   // chooses the tile to paint: 1 floor, 2 rug, in static rooms the authored cell
    int no = 0;     // of the room that owns the tile, 0 for none
    int group = 0;  // of a tile without owner: its region, 1 being the outside, or the cliff it belongs to

    bool IsEmpty() const { return no == 0 && type == BpTileType::None; }
    uint32_t Pack() const;
    static BpTile Unpack(uint32_t packed);
    friend bool operator==(const BpTile&, const BpTile&) = default;
};
using BpMap = Grid<BpTile>;

/// The text form of a map in saves.
std::string WriteMapText(const BpMap& map);
/// Throws std::runtime_error for a text that is no map.
Ref<BpMap> ReadMapText(const std::string& text);

class BpRoom : public Object {
  public:
    int no = 0;
    RectInt rect;
    std::vector<RectInt> noise;  // strips of floor along its sides
    std::string deco;            // name of the room profile that furnishes it

    BpRoom() = default;
    BpRoom(int no, RectInt rect) : no(no), rect(rect) {}
    Ref<BpRoom> Clone() const;
    void Translate(int x, int y);
    bool IsCornerWall(WdVecInt pos) const;
    void fields(rec::Fields& v);
};

class BpCorridor : public Object {
  public:
    int from = 0, to = 0;         // room numbers
    std::vector<WdVecInt> path;   // the tiles it carved, start first
    std::vector<WdVecInt> noise;  // tiles beside the path

    Ref<BpCorridor> Clone() const;
    void Translate(int x, int y);
    void fields(rec::Fields& v);
};

struct DgRoomEdgeInfo {
    WdVec from, to;
    void fields(rec::Fields& v);
};

struct BpCliffCode {
    int code = 0;
    int score = 0;

    int rate() const { return score; }
    void fields(rec::Fields& v);
};

ENUM(BpCliffDirection, Top, Bottom, Left, Right)

/// The outside of a map that turns into cliffs on one side.
struct BpCliff {
    BpCliffDirection direction{};
    float from = 0.5f, to = 0.5f;  // where its line runs, as a share of the map
    std::vector<BpCliffCode> codes;
    int fireRate = 0;  // percent
    bool wave = true;

    void fields(rec::Fields& v);
};

/// What a sketch or a static layout gives.
class BluePrint : public Object {
  public:
    int width = 0, height = 0;
    int64_t seed = 0;  // state of the generator after the sketch: the decoration goes on from there
    std::vector<Ref<BpRoom>> rooms;
    std::string serializedMap;
    Ref<BpMap> map = make<BpMap>();

    std::vector<Ref<BpCorridor>> corridors;
    std::vector<DgRoomEdgeInfo> delaunay;
    std::vector<DgRoomEdgeInfo> edges;  // those that became corridors
    Ref<BpSketchOption> option;
    std::vector<Vec2> roomSeeds;

    void beforeWrite();
    void afterRead();
    void fields(rec::Fields& v);
};
