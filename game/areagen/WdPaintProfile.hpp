#pragma once
#include "engine/core/Vec.hpp"
#include "game/areagen/WdApTypes.hpp"

class WdPpBlock : public Block {};

/// How the tiles of an area look and what light falls on them. The blocks paint in their order.
class WdPaintProfile : public BlockProfile<WdPpBlock> {
  public:
    void fields(rec::Fields& v);
};

/// Tiles by code and group.
class WdPpDefaultPaint : public WdPpBlock {
  public:
    std::vector<WdApTile> tiles;

    std::map<int, std::map<int, std::vector<WdApTile>>> GetTiles() const;
    void fields(rec::Fields& v);
};

/// An outline around the tiles of some groups.
class WdPpEdgePaint : public WdPpBlock {
  public:
    int code = 0;
    std::vector<int> groups;
    WdApTilemap tilemap = WdApTilemap::Wall;
    WdApTilemap baseTilemap = WdApTilemap::Floor;
    std::string tile;       // joins its neighbours
    std::string baseTile;   // lies under the outline
    std::string emptyTile;  // where all neighbours belong to the same
    void fields(rec::Fields& v);
};

class WdPpBillboardPaint : public WdPpBlock {
  public:
    std::vector<WdApSimpleTile> tiles;

    /// Throws for a code that is listed twice.
    std::map<int, WdApSimpleTile> GetTiles() const;
    void fields(rec::Fields& v);
};

ENUM(WdSeaEdgeType, Group, Code)

struct WdSeaEdgeTile {
    std::vector<int> land;  // groups or codes, by edgeType
    std::string tile;
    void fields(rec::Fields& v);
};

class WdPpSeaPaint : public WdPpBlock {
  public:
    int code = 0;
    WdSeaEdgeType edgeType = WdSeaEdgeType::Group;
    std::vector<WdSeaEdgeTile> edges;
    std::string shallow;
    std::string deep;
    void fields(rec::Fields& v);
};

struct WdPpDeckValue {
    std::vector<WdApSimpleTile> tiles;
    void fields(rec::Fields& v);
};

class WdPpDeckPaint : public WdPpBlock {
  public:
    WdPpDeckValue tiles;

    std::map<int, std::string> GetTiles() const;
    void fields(rec::Fields& v);
};

class WdPpLight : public WdPpBlock {
  public:
    Color cam{0, 0, 0, 1};
    Color lightDawn, lightDay, lightSunset, lightNight;
    float exposureCompensation = 0;
    bool drizzle = false;  // it always rains a little, until the story has ended
    void fields(rec::Fields& v);
};
