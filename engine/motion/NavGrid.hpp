#pragma once
// Where units can walk: the cells of the area, one world unit wide.
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/scene/SceneNode.hpp"

struct Cell {
    int x = 0, y = 0;
    friend bool operator==(Cell, Cell) = default;
    Vec2 center() const { return {float(x) + 0.5f, float(y) + 0.5f}; }
    static Cell at(Vec2 p) { return {int(std::floor(p.x)), int(std::floor(p.y))}; }
};

/// Sets of areas: "Walkable", "Deck" and "Sea". A cell without area is a wall.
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

/// Where something would go, and what stopped it.
struct NavStep {
    Vec2 position;
    bool blocked = false;
    Vec2 point, normal;  // of the wall that it touches
};

/// The cells that somebody walks along, as long as goal and ground stay the same.
struct NavWay {
    std::vector<int> cells;
    size_t at = 0;  // farthest one that it has seen
    int goal = -1;
    uint32_t version = 0;
};

/// The ground of the current area. Ways come from distance fields, kept by their goal: many units that go to
/// one place, as to the hero, share one field, which grows only as far as somebody asks for.
class NavGrid {
  public:
    /// Makes the grid anew, of walls only.
    static void build(Cell lowest, int width, int height);
    static void clear();
    static bool exists();

    static void setArea(Cell cell, uint8_t area);
    /// Obstacles are counted: a cell is free again when all of them are gone.
    static void addObstacle(Cell cell, int count);

    static bool canStand(Cell cell, Walker who);
    /// The nearest point that keeps its distance from walls; obstacles may be touched. A point next to `from`
    /// is looked for on the same side of a wall.
    static Vec2 nearestFree(Vec2 p, Walker who, float radius, const Vec2* from = nullptr);
    /// Where somebody aims at who is steered: along walls, around the corners that it brushes against and
    /// around whatever is one cell wide, never a long way round. In a corner it leans against the wall.
    static Vec2 ahead(Vec2 from, Vec2 way, Walker who, float radius);
    /// A straight strip of twice the radius is free from one point to the other.
    static bool sees(Vec2 from, Vec2 to, Walker who, float radius);
    /// Where to walk to next in a straight line; the walker keeps its way. Without a way: as near to the goal
    /// as one gets.
    static Vec2 next(NavWay& way, Vec2 from, Vec2 goal, Walker who, float radius);
    /// Length of the way in cells, or a negative number if there is none.
    static float distance(Cell from, Cell goal, Walker who);

    /// A short move, at most 0.3 long, that ends before walls and slides along them. `radius` is the distance
    /// to keep, `body` the distance that it doesn't fall below where it was kept before.
    static NavStep move(Vec2 from, Vec2 to, Walker who, float radius, float body);

    /// Grows with every change.
    static uint32_t version();
    /// The version in which the grid was made.
    static uint32_t built();
};

/// Stands in the way of those who walk on the ground: on all cells whose middle lies in its box, or at least
/// on its own.
class NavObstacle : public Component {
  public:
    Vec2 size{1, 1}, offset;
    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

    static void updateAll();

  private:
    void stamp();
    void lift();
    std::vector<Cell> cells_;
    uint32_t seen_ = 0, grid_ = 0;  // versions of the node's place and of the grid
    Vec2 stamped_;
};

/// The walkable ground as the world scene holds it.
class NavSurface : public Component {
  public:
    float voxelSize = 0.05f;  // for those who set it: the ground is as fine as its tiles
    /// Reads all tile colliders of the loaded scenes and makes the grid anew. Units go on from where they
    /// are.
    void build();
    /// No ground: everybody stands still.
    void removeData();
    void fields(rec::Fields& v) override;
};
