#pragma once
#include <functional>
#include <unordered_map>

#include "engine/draw/Drawable.hpp"
#include "engine/draw/RuleTile.hpp"
#include "engine/motion/TileCollider.hpp"

/// A layer of tiles; a cell is one unit of the world, cell (x, y) covers x to x + 1 and y to y + 1 from the
/// layer's node.
class TileLayer : public Drawable, public TileShapes {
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
    /// What the cell shows, or none.
    const TileRule* rule(int x, int y) const;

    /// What stops units; right at once after each change.
    void tileBounds(Cell& lowest, Cell& highest) const override;
    Kind tileKind(Cell cell) const override;

    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    Rect cover(uint32_t part) const override;
    bool hides(Vec2 world, uint32_t part) const override;
    void fields(rec::Fields& v) override;

  private:
    struct Content {
        Ref<RuleTile> tile;
        const TileRule* rule = nullptr;  // none: not yet looked for
        bool fixed = false;
    };
    static constexpr int side = 16;
    struct Block {
        int x, y;  // of its lowest cell
        std::array<Content, side * side> cells;
        bool has(int cx, int cy) const { return cx >= x && cy >= y && cx < x + side && cy < y + side; }
        size_t index(int cx, int cy) const { return size_t((cy - y) * side + cx - x); }
    };
    Block* block(int x, int y) const;
    Content* content(int x, int y) const;
    void put(int x, int y, const Ref<RuleTile>& tile, const TileRule* rule);
    const TileRule* ruleOf(Content& content, int x, int y) const;
    /// What a tile shows now, or none.
    Sprite* spriteOf(const Content& content, int x, int y) const;
    /// Lower left corner of its picture, in art pixels from that of the cell.
    static Vec2 corner(const Sprite& sprite);
    void drawCell(const View& view, Batch& batch, const Batch::Paint& paint, Content& content, int x,
                  int y) const;
    template <class Visit>
    void visible(const View& view, Visit&& visit) const;

    std::vector<std::unique_ptr<Block>> blocks_;
    std::unordered_map<uint64_t, Block*> blockAt_;
};
