#pragma once
#include <vector>

#include "game/world/WdVec.hpp"

/// The Delaunay triangulation of some points, and the shortest edges that still join them all.
struct Triangulation {
    struct Edge {
        int from = 0, to = 0;  // indices of points
        friend bool operator==(Edge, Edge) = default;
    };
    std::vector<Edge> edges;
    std::vector<Edge> tree;

    /// Points are different and lie on halves of tiles, so all tests are exact.
    explicit Triangulation(const std::vector<WdVec>& points);
};
