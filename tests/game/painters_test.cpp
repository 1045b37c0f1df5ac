// How maps become tile layers. In the drawings a letter stands for the tile that is shown.
#include <gtest/gtest.h>

#include "game/areagen/WdBluePrint.hpp"
#include "game/scenery/WdAreaPainters.hpp"

namespace {
/// '.' floor, '#' rock outside (group 1), '~' a hollow (group 2), a digit a floor of that code.
Ref<WdBluePrint> Map(const std::vector<std::string>& rows) {
    auto bp = make<WdBluePrint>();
    bp->width = int(rows[0].size());
    bp->height = int(rows.size());
    bp->map = make<BpMap>(bp->width, bp->height);
    for (int y = 0; y < bp->height; ++y)
        for (int x = 0; x < bp->width; ++x) {
            // The drawing starts with the top row, while y counts upwards from the bottom, so the
            // rows are read in reverse. All rows must be as long as the first.
            const char letter = rows[size_t(bp->height - 1 - y)][size_t(x)];
            BpTile& tile = bp->map->At(x, y);
            if (letter == '#' || letter == '~') {
                tile.group = letter == '#' ? 1 : 2;
            } else {
                tile = {BpTileType::Room, letter == '.' ? 1 : letter - '0', 1, 0};
            }
        }
    return bp;
}

// Six empty layers for the painters to fill, held as children of one node that lives as long as
// this struct. Members are initialised before the constructor's body runs, so node may be declared
// last and still be used there.
struct Layers {
    WdTilemaps all;
    Layers() {
        for (int i = 0; i < 6; ++i)
            all[WdApTilemap(i)] = Ref<TileLayer>(&need(node->addChild("")->add<TileLayer>()));
    }
    TileLayer& operator[](WdApTilemap tilemap) { return *all[tilemap]; }
    /// `letter` tells one for a cell that has a tile.
    std::string Draw(WdApTilemap tilemap, const WdBluePrint& bp,
                     const std::function<char(const RuleTile& tile, const TileRule& rule)>& letter) {
        std::string text;
        // Goes from the top row down, so that the text can be laid beside the drawing given to
        // Map. Cells without a tile become blanks.
        for (int y = bp.height - 1; y >= 0; --y) {
            for (int x = 0; x < bp.width; ++x) {
                RuleTile* tile = all[tilemap]->get(x, y);
                text += tile ? letter(*tile, *all[tilemap]->rule(x, y)) : ' ';
            }
            text += '\n';
        }
        return text;
    }

  private:
    Ref<SceneNode> node = make<SceneNode>();
};

/// Whether a picture joins the tile on that side.
bool Joins(const TileRule& rule, int x, int y) {
    // A picture's rule lists neighbours, and is == 1 means that the same tile must lie there. A
    // side the rule doesn't mention counts as not joined.
    for (const TileRule::Near& near : rule.near)
        if (near.x == x && near.y == y) return near.is == 1;
    return false;
}
}  // namespace

TEST(PaintersTest, DefaultTilesByCodeAndGroupButNotOnTheBorder) {
    auto bp = Map({"1111",  //
                   "1121", "1#11", "1111"});
    Layers layers;
    WdPpDefaultPaint block;
    // Code 2 stands in two rows, so its cell gets a tile on both layers. The rock has group 1 and
    // matches none of these rows, which leaves a hole.
    block.tiles = {{1, 0, WdApTilemap::Floor, "village/grass"},
                   {2, 0, WdApTilemap::Floor, "village/grass"},
                   {2, 0, WdApTilemap::Deco, "village/dirt"}};
    WdDefaultAreaPainter::Paint(*bp, block, layers.all);
    // "village/" has eight letters, so the letter at 8 is the first of the tile's own name: g for
    // grass, d for dirt.
    auto name = [](const RuleTile& tile, const TileRule&) { return tile.name[8]; };
    EXPECT_EQ(layers.Draw(WdApTilemap::Floor, *bp, name), "    \n gg \n  g \n    \n");
    EXPECT_EQ(layers.Draw(WdApTilemap::Deco, *bp, name), "    \n  d \n    \n    \n");
}

TEST(PaintersTest, EdgesFollowTheMapAndFillTheInside) {
    auto bp = Map({"#######",  //
                   "#######", "#####.#", "####..#", "#######", "#######", "#######"});
    Layers layers;
    WdPpEdgePaint block;
    block.groups = {1};
    block.tile = "rootcellars/wall";
    block.emptyTile = "tile/rootcellars/wall/255";
    block.baseTile = "rootcellars/floor";
    WdApEdgePainter::Paint(*bp, block, layers.all);
    auto kind = [](const RuleTile& tile, const TileRule&) {
        return tile.name == "rootcellars/wall" ? 'w' : '.';
    };
    // Rock that touches the floor, even at a corner, becomes wall. For example, (3, 2) is wall
    // only because of the floor at (4, 3). Rock further off gets the empty tile, and the border
    // gets none.
    EXPECT_EQ(layers.Draw(WdApTilemap::Wall, *bp, kind),
              "       \n ...ww \n ..ww  \n ..w   \n ..www \n ..... \n       \n");
    // Beside the border the rock goes on.
    EXPECT_EQ(layers.Draw(WdApTilemap::Floor, *bp, [](auto&, auto&) { return 'f'; }),
              "       \n    ff \n   ff  \n   f   \n   fff \n       \n       \n");
}

TEST(PaintersTest, ShoresAroundDeepWater) {
    auto bp = Map({"..........",  //
                   "..........", "..~~~~~...", "..~~~~~~..", "..~~~~~~..", "..~~~~~~..", "..~~~~~~..",
                   "...~~~~~..", "..........", ".........."});
    Layers layers;
    WdPpSeaPaint block;
    block.edges = {{{2, 3}, "rootcellars/shore"}};
    block.deep = "rootcellars/deep";
    WdApSeaPainter::Paint(*bp, block, layers.all);
    // Three cells along the border of the map stay dry.
    auto kind = [](const RuleTile& tile, const TileRule&) {
        return tile.name == "rootcellars/deep" ? 'd' : 's';
    };
    // Water is deep where all eight cells around it are water too. At (6, 6) the cell (7, 7) is
    // land, and at (3, 3) it is (2, 2), so a single corner is enough for a shore.
    EXPECT_EQ(layers.Draw(WdApTilemap::Bluff, *bp, kind),
              "          \n          \n          \n   ddds   \n   dddd   \n   dddd   \n   sddd   \n"
              "          \n          \n          \n");
}

TEST(PaintersTest, ShoresByTheCodeOfTheLand) {
    // Land of code 2 to the left, 3 to the right; empty tiles beside land without a code get no shore.
    auto bp = Map({"222333333",  //
                   "222333333", "222~33333", "222~~~333", "222~~~333", "222~~~333", "222333333", "222333333",
                   "222333333"});
    Layers layers;
    WdPpSeaPaint block;
    block.edgeType = WdSeaEdgeType::Code;
    // Both names start with a different letter, which is all that the drawing below shows: r
    // beside land of code 2, s beside code 3.
    block.edges = {{{2}, "rootcellars/shore"}, {{3}, "stillmere/shore"}};
    WdApSeaPainter::Paint(*bp, block, layers.all);
    auto land = [](const RuleTile& tile, const TileRule&) { return tile.name[0]; };
    // The cell in the middle, (4, 4), has only water around it and no deep tile is set, so it
    // stays empty. The water at (3, 6) lies in the dry strip along the border.
    EXPECT_EQ(layers.Draw(WdApTilemap::Bluff, *bp, land),
              "         \n         \n         \n   rss   \n   r s   \n   rss   \n         \n         \n"
              "         \n");
    // Land lies to the right of this cell and below it, so its picture must join the shore to the
    // left and above.
    const TileRule& corner = *layers[WdApTilemap::Bluff].rule(5, 3);
    EXPECT_TRUE(Joins(corner, -1, 0) && Joins(corner, 0, 1));
    EXPECT_FALSE(Joins(corner, 1, 0) || Joins(corner, 0, -1));
}

TEST(PaintersTest, DecksLieOverWater) {
    auto bp = Map({"...", "...", "..."});
    // Code 25 has tiles in the block below, code 99 has none.
    bp->deck = {{{0, 1}, 25}, {{1, 1}, 99}};
    Layers layers;
    for (int x = 0; x < 3; ++x) layers[WdApTilemap::Bluff].set(x, 1, RuleTile::find("rootcellars/shore"));
    WdPpDeckPaint block;
    // Two tiles for the same code: the later one is laid.
    block.tiles.tiles = {{25, "laid/cobble"}, {25, "village/deck"}};
    WdApDeckPainter::Paint(*bp, block, layers.all);
    EXPECT_EQ(layers[WdApTilemap::Deck].get(0, 1), RuleTile::find("village/deck"));
    EXPECT_FALSE(layers[WdApTilemap::Deck].get(1, 1));
    // The shore goes from under both decks, also from (1, 1), where no deck tile was laid. Only
    // the cell without a deck keeps it.
    EXPECT_EQ(layers.Draw(WdApTilemap::Bluff, *bp, [](auto&, auto&) { return '~'; }), "   \n  ~\n   \n");
}

TEST(PaintersTest, RoomsHaveTheirOwnCells) {
    Layers layers;
    BpRoom room(1, RectInt(4, 5, 2, 2));
    WdRpTilemap block;
    block.tilemap = WdApTilemap::Deco;
    block.tiles = {{1, "parch/rug"}};
    // The first line is the upper row of the room. With its corner at (4, 5), the two ones fall on
    // (5, 6) and (4, 5), and a 0 leaves the cell empty.
    block.cells.lines = "0 1\n1 0";
    WdRpTilemapPainter::Paint(room, block, layers.all);
    TileLayer& deco = layers[WdApTilemap::Deco];
    EXPECT_TRUE(deco.get(4, 5) && deco.get(5, 6));
    EXPECT_FALSE(deco.get(5, 5) || deco.get(4, 6));
}

TEST(PaintersTest, AnEdgeNeedsItsTile) {
    auto bp = Map({"###", "###", "###"});
    Layers layers;
    // A block left at its defaults names no tile, and painting must stop with an error instead of
    // leaving the layers empty without a word.
    EXPECT_THROW(WdApEdgePainter::Paint(*bp, WdPpEdgePaint(), layers.all), NoneError);
}
