#pragma once
#include <functional>
#include <unordered_map>

#include "engine/draw/Drawable.hpp"
#include "engine/draw/RuleTile.hpp"

/// A layer of tiles; a cell is one unit of the world, cell (x, y) covers x to x + 1 and y to y + 1 from the
/// layer's node.
class TileLayer : public Drawable {
  public:
    Color color{1, 1, 1, 1};
    /// Its pictures stand like sprites: those lower on the screen are in front, also of units.
    bool stands = false;
    /// Every tile of the layer stops units, whatever the tile itself says.
    bool blocks = false;

    /// Puts a tile that joins the equal tiles around it; none clears the cell.
    void set(int x, int y, const Ref<RuleTile>& tile);
    /// The same, showing one certain rule of the tile whatever lies around.
    void set(int x, int y, const Ref<RuleTile>& tile, const TileRule& rule);
    void clear();
    RuleTile* get(int x, int y) const;

    /// Whether units can't enter a cell; right at once after each change.
    bool blocked(int x, int y) const;
    /// Smallest rectangle of cells that holds all tiles.
    Rect cells() const;
    /// Grows with every change: who keeps a map of what is blocked looks here.
    uint32_t version() const { return version_; }

    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    void fields(rec::Fields& v) override;

  private:
    struct Cell {
        Ref<RuleTile> tile;
        Ref<RuleTile> keep;  // of a fixed rule
        const TileRule* rule = nullptr;
        bool fixed = false, fresh = false;
    };
    static constexpr int side = 16;  // cells of a block
    struct Block {
        Cell cells[side * side];
    };
    const Cell* cell(int x, int y) const;
    Cell& cellToChange(int x, int y);
    void changed(int x, int y);
    const TileRule* ruleOf(Cell& cell, int x, int y);

    std::unordered_map<int64_t, std::unique_ptr<Block>> blocks_;
    uint32_t version_ = 0;
};
