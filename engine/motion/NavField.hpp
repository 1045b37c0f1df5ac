#pragma once
// Inside of NavGrid: the way to one goal from everywhere.
#include "engine/motion/NavGrid.hpp"

/// Cells of the grid by their number, row by row, with a blocked frame around them so that every neighbour
/// exists.
struct NavCells {
    Cell lowest;  // of the frame
    int width = 0, height = 0;
    std::vector<uint8_t> area;
    std::vector<int16_t> obstacles;
    uint32_t version = 1, built = 0;

    int index(Cell c) const {
        int x = c.x - lowest.x, y = c.y - lowest.y;
        return x < 1 || y < 1 || x >= width - 1 || y >= height - 1 ? 0 : y * width + x;
    }
    Cell cell(int i) const { return {lowest.x + i % width, lowest.y + i / width}; }
    bool wall(int i, Walker who) const { return !(area[size_t(i)] & who.areas); }
    bool free(int i, Walker who) const { return !wall(i, who) && (who.flying || !obstacles[size_t(i)]); }
};

/// Grows from its goal until the cells that were asked for are reached.
class NavField {
  public:
    int goal = -1;
    Walker who;
    uint32_t version = 0;
    uint64_t lastUsed = 0;

    void start(const NavCells& cells, int goal, Walker who);
    /// In tenths of a cell; negative when there is no way.
    int distance(const NavCells& cells, int from);
    /// The neighbour on the way to the goal; only for cells whose distance is known.
    int towardsGoal(int from) const { return from + step_[way_[size_t(from)]]; }

  private:
    static constexpr int unknown = INT32_MAX;
    std::vector<int> distance_;
    std::vector<uint8_t> way_;
    // What is to be looked at next, by distance. No step is longer than 14 tenths.
    std::array<std::vector<int>, 16> waiting_;
    int reached_ = 0;
    size_t open_ = 0;
    std::array<int, 9> step_{};
};
