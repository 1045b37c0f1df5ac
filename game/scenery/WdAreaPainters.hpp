#pragma once
// How the blocks of paint and room profiles become cells of tile layers: a painter for each kind of block.
// Tile (x, y) of the map is cell (x, y) of every layer.
#include "engine/draw/TileLayer.hpp"
#include "game/areagen/WdAreaProfile.hpp"

class WdBluePrint;

using WdTilemaps = std::map<WdApTilemap, Ref<TileLayer>>;

/// The tile of that name. None for an empty name, and for an unknown one, which is logged.
Ref<RuleTile> FindTile(const std::string& name);

/// Tiles by code and group.
struct WdDefaultAreaPainter {
    static void Paint(const WdBluePrint& bp, const WdPpDefaultPaint& block, const WdTilemaps& tilemaps);
};

/// The outline of a region, chosen by its neighbours on the map.
struct WdApEdgePainter {
    static void Paint(const WdBluePrint& bp, const WdPpEdgePaint& block, const WdTilemaps& tilemaps);
};

/// What stands on tiles of a code.
struct WdApEmptyPainter {
    static void Paint(const WdBluePrint& bp, const WdPpBillboardPaint& block, const WdTilemaps& tilemaps);
};

/// Water and chasms: shores beside land, the open rest. They keep three tiles off the border of the map.
struct WdApSeaPainter {
    static void Paint(const WdBluePrint& bp, const WdPpSeaPaint& block, const WdTilemaps& tilemaps);
};

/// Decks laid over water.
struct WdApDeckPainter {
    static void Paint(const WdBluePrint& bp, const WdPpDeckPaint& block, const WdTilemaps& tilemaps);
};

/// The authored cells of one room.
struct WdRpTilemapPainter {
    static void Paint(const BpRoom& room, const WdRpTilemap& block, const WdTilemaps& tilemaps);
};
