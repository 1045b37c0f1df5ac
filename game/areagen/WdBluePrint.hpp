#pragma once
#include "game/areagen/BluePrint.hpp"

/// A material that turns up in an area, with its weight.
struct WdDropMatInfo {
    int code = 0;
    int rate = 0;

    static WdDropMatInfo Build(int code, int rate) { return {code, rate}; }
    void fields(rec::Fields& v);
};

/// Something laid on one cell: wall decorations and, in the village, decks.
struct BpOverlayTile {
    WdVecInt pos;
    int code = 0;
    void fields(rec::Fields& v);
};

/// Resources that grow again around a place.
struct WdBpResource {
    int code = 0;
    int radius = 0;
    int count = 0;                // at most so many at once
    float interval = 0;           // seconds between two; 0: never
    WdVecInt center;              // in a room profile relative to the room, else in the map
    std::vector<int> targetCode;  // tiles it grows on

    int key() const { return center.x * 10000 + center.y * 100 + code; }
    void fields(rec::Fields& v);
};

/// A named place in a static room.
struct WdBpMarker {
    std::string key;
    WdVec pos;
    void fields(rec::Fields& v);
};

/// The map of an area as it is played and saved.
class WdBluePrint : public Object {
  public:
    int width = 0, height = 0;
    int seed = 0;
    std::vector<Ref<BpRoom>> rooms;
    std::vector<WdDropMatInfo> dropMatInfo;
    std::vector<WdBpResource> resources;
    std::vector<BpOverlayTile> overlayWalls;
    std::vector<BpOverlayTile> deck;
    Ref<BpMap> map = make<BpMap>();
    bool needSerializedMap = false;
    std::string serializedMap;
    Ref<BluePrint> bp;  // the sketch it was made from, when that was in this run

    /// Shares the rooms and the map of the blueprint.
    static Ref<WdBluePrint> From(BluePrint& bp);
    bool Contains(WdVecInt pos) const { return pos.x >= 0 && pos.y >= 0 && pos.x < width && pos.y < height; }
    void Merge(const WdBluePrint& sub);
    /// Takes over the painted tiles.
    void MergeMap(const BpMap& from);
    void AttachCliff(const BpCliff& cliff, WdRandom& random);

    void beforeWrite();
    void afterRead();
    void fields(rec::Fields& v);
};
