#pragma once
// Where units can walk: the cells of the area, one world unit wide.
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/SceneNode.hpp"

struct Cell {
    int x = 0, y = 0;
    friend bool operator==(Cell, Cell) = default;
    Vec2 center() const { return {float(x) + 0.5f, float(y) + 0.5f}; }
    static Cell at(Vec2 p) { return {int(std::floor(p.x)), int(std::floor(p.y))}; }
};

/// Sets of areas: "Walkable", "Deck" and "Sea". A cell without area is no ground at all.
struct NavArea {
    static constexpr uint8_t Walkable = 1, Deck = 2, Sea = 4;
    /// 0 for an unknown name.
    static uint8_t named(std::string_view name);
};

/// Who asks for a way: obstacles stop only those on the ground.
struct Walker {
    uint8_t areas = NavArea::Walkable | NavArea::Deck;
    bool flying = false;
    friend bool operator==(Walker, Walker) = default;
};

/// The ground of the current area. Ways are kept as distance fields by their goal: many units that go to one
/// place, as to the hero, share one field, which grows only as far as somebody asks for.
class NavGrid {
  public:
    /// Makes the grid anew, without ground.
    static void build(Cell lowest, int width, int height);
    static void clear();
    static bool exists();

    static uint8_t area(Cell cell);
    static void setArea(Cell cell, uint8_t area);
    /// Obstacles are counted: a cell is free again when all of them are gone.
    static void addObstacle(Cell cell, int count);

    static bool canStand(Cell cell, Walker who);
    /// The nearest point where a unit of that size may stand; the point itself if it may stand there.
    static Vec2 nearestFree(Vec2 p, Walker who, float radius);
    /// A straight strip of twice the radius is free from one point to the other.
    static bool sees(Vec2 from, Vec2 to, Walker who, float radius);
    /// Where to walk to next in a straight line. Without a way: as near to the goal as one gets.
    static Vec2 next(Vec2 from, Vec2 goal, Walker who, float radius);
    /// Length of the way in cells, or a negative number if there is none.
    static float distance(Cell from, Cell goal, Walker who);

    /// Grows with every change.
    static uint32_t version();
};

/// Stands in the way of those who walk on the ground: a box around its node, or the cells that it touches.
class NavObstacle : public Component {
  public:
    Vec2 size{1, 1}, offset;
    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    friend class Motion;
    void update();
    void take(bool blocked);
    std::vector<Cell> cells_;
    uint32_t version_ = 0, grid_ = 0;
    Vec2 stampedSize_;
    bool known_ = false;
};

/// The walkable ground as the world scene holds it.
class NavSurface : public Component {
  public:
    float voxelSize = 0.05f;  // kept for those who set it; the ground is as fine as its tiles
    /// Reads all tile colliders of the loaded scenes and makes the grid anew. Units go on from where they
    /// are.
    void build();
    /// No ground: everybody stands still.
    void removeData();
    void fields(rec::Fields& v) override;
};
