/*
 * Describes a block of tiles by its lower left corner and size; the far edges, middle and other
 * corners are worked out from these on each call.
 */
#pragma once
#include <string>

#include "game/world/WdVec.hpp"

/// A rectangle of tiles; `xMax` and `yMax` lie just outside of it.
struct RectInt {
    int xMin = 0, yMin = 0, width = 0, height = 0;

    static RectInt Build(int x, int y, int width, int height) { return {x, y, width, height}; }

    int xMax() const { return xMin + width; }
    int yMax() const { return yMin + height; }
    float cx() const { return float(xMin) + float(width) * 0.5f; }
    float cy() const { return float(yMin) + float(height) * 0.5f; }
    WdVec center() const { return {cx(), cy()}; }
    // The cast cuts off halves: 5 wide from 0 has cx 2.5 and gives tile 2, and 4 wide gives 2 as
    // well.
    WdVecInt center2Int() const { return {int(cx()), int(cy())}; }
    WdVec leftBottom() const { return {float(xMin), float(yMin)}; }
    WdVec rightBottom() const { return {float(xMax()), float(yMin)}; }
    WdVec top() const { return {cx(), float(yMax())}; }

    RectInt Translate(int x, int y) const { return {xMin + x, yMin + y, width, height}; }
    // A rectangle without width or height contains nothing.
    bool Contains(WdVecInt pos) const {
        return pos.x >= xMin && pos.x < xMax() && pos.y >= yMin && pos.y < yMax();
    }
    std::string ToString() const;
    friend bool operator==(const RectInt&, const RectInt&) = default;
    void fields(rec::Fields& v);
};
