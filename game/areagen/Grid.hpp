/*
 * Holds a two-dimensional field in one vector, row after row. Cells are reached through At, which
 * turns a position into an index after checking it.
 */
#pragma once
#include <stdexcept>
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Text.hpp"
#include "game/world/WdVec.hpp"

/// Cells in rows: x grows to the right, y upwards. Shared like any object, and checked on every access.
template <class T>
class Grid : public Object {
    int width_ = 0, height_ = 0;
    // T can't be bool, as std::vector<bool> hands out no real references.
    std::vector<T> cells_;

  public:
    Grid() = default;
    Grid(int width, int height, T fill = {})
        : width_(width), height_(height), cells_(size_t(width) * size_t(height), fill) {}

    int width() const { return width_; }
    int height() const { return height_; }
    bool IsEmpty() const { return cells_.empty(); }
    bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
    bool Contains(WdVecInt pos) const { return Contains(pos.x, pos.y); }

    T& At(int x, int y) {
        // The index alone wouldn't reveal a bad x: in a grid 4 wide, (4, 0) would give cell 4,
        // which is (0, 1).
        if (!Contains(x, y))
            throw std::out_of_range(str("no tile (", x, ", ", y, ") in ", width_, " x ", height_));
        return cells_[size_t(y) * size_t(width_) + size_t(x)];
    }
    const T& At(int x, int y) const { return const_cast<Grid*>(this)->At(x, y); }
    T& At(WdVecInt pos) { return At(pos.x, pos.y); }
    const T& At(WdVecInt pos) const { return At(pos.x, pos.y); }
};
