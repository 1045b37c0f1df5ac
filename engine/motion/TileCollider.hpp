#pragma once
#include "engine/motion/Collider.hpp"
#include "engine/motion/NavGrid.hpp"

/// What a tile layer tells about its cells; the layer is a component beside the TileCollider.
class TileShapes {
  public:
    enum Kind : uint8_t { Empty, Open, Solid };
    virtual ~TileShapes() = default;
    /// Encloses all tiles.
    virtual void tileBounds(Cell& lowest, Cell& highest) const = 0;
    virtual Kind tileKind(Cell cell) const = 0;
};

/// Makes ground and walls of a tile layer. In each cell the layer with the highest order that has a tile
/// there decides who may walk.
class TileCollider : public Collider {
  public:
    int order = 0;
    /// Area of the layer's open tiles; empty: they have no say.
    std::string open;
    /// Area of its solid tiles, as "Sea"; empty: nobody gets through.
    std::string solid;

    /// Takes in what the layer looks like now. A change of the ground shows at the next NavSurface::build().
    void processChanges();

    /// The layer whose solid tile stops everybody there.
    static TileCollider* wallAt(Cell cell);
    /// Those of the active scenes, the lowest order first.
    static std::vector<TileCollider*> layers();
    /// A solid tile of this layer.
    bool isWall(Cell cell) const;
    void fields(rec::Fields& v) override;

  protected:
    friend class NavSurface;
    friend class Triggers;
    Shape shape() const override;
    bool touches(const Shape& other) const override;

  private:
    TileShapes::Kind kind(Cell cell) const;
    int solidIn(Cell low, Cell high) const;

    Cell lowest_;
    int width_ = 0, height_ = 0;
    std::vector<TileShapes::Kind> kinds_;
    std::vector<int> sums_;  // solid cells below and left of each corner
};
