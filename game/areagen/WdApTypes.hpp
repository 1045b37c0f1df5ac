#pragma once
// What area, room and paint profiles share.
#include "engine/core/Record.hpp"
#include "game/base/BlockProfile.hpp"
#include "game/world/WdRandom.hpp"

ENUM(WdApTilemap, Floor, Deck, Bluff, Wall, Billboard, Deco)

/// A tile by name: a ground of the tile sheets, or any picture.
struct WdApSimpleTile {
    int code = 0;
    std::string tile;
    void fields(rec::Fields& v);
};

/// Throws for a code that is listed twice.
std::map<int, WdApSimpleTile> TilesByCode(const std::vector<WdApSimpleTile>& tiles);

/// The tile that a cell of this code and group gets on one layer.
struct WdApTile {
    int code = 0;
    int group = 0;
    WdApTilemap tilemap{};
    std::string tile;
    void fields(rec::Fields& v);
};

ENUM(WdApRoomConditionType, None, BattleCount, LevelCount, BattleCountModular, NoActionHistory,
     HasActionHistory, NoBuilding, HasBuilding, NoMaterial, Dice, NoWaypoint, HasWaypoint, NoLand, HasLand,
     NoArtifact, IsStarting, HasMaterial, IsLocked, IsUnlocked, WorldNoEq, WorldNoGe, NoMaterialAorB,
     TimeAfter, TimeBefore)

/// When something authored is there; WdAreaBuilder knows what the values mean.
struct WdApRoomCondition {
    WdApRoomConditionType type{};
    int v1 = 0, v2 = 0;
    std::string v3Str;
    void fields(rec::Fields& v);
};
