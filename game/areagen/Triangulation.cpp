/*
 * Joins points by the edges of triangles whose circle holds no other point, and picks from them
 * the shortest set that keeps the points connected. Coordinates are doubled into whole numbers so
 * that the tests are exact. Triangulator writes into the caller's edges; triangulate must run
 * before shortestTree, which reads them.
 */
#include "game/areagen/Triangulation.hpp"

namespace {

struct Point {
    int64_t x, y;
    // Compares x first, then y, which sorts points along a line, even an upright one; joinLine
    // relies on this.
    friend auto operator<=>(const Point&, const Point&) = default;
};

int64_t length2(Point a, Point b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }

/// Above 0 when a, b, c turn against the clock.
int64_t turn(Point a, Point b, Point c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

class Triangulator {
    std::vector<Point> points;
    std::vector<Triangulation::Edge>& edges;

    /// Whether d lies in the circle through a, b and c, which turn against the clock. Of four points on one
    /// circle the one with the lowest number counts as a little further out, which makes the answers agree.
    bool inCircle(int a, int b, int c, int d) const {
        const Point &A = points[a], &B = points[b], &C = points[c], &D = points[d];
        auto lifted = [&](Point p) { return length2(p, D); };
        auto cross = [&](Point p, Point q) { return (p.x - D.x) * (q.y - D.y) - (p.y - D.y) * (q.x - D.x); };
        int64_t inside = lifted(A) * cross(B, C) + lifted(B) * cross(C, A) + lifted(C) * cross(A, B);
        if (inside != 0) return inside > 0;
        // With the corners 0 to 3 of a square numbered against the clock, triangle 0, 1, 2 finds 3
        // inside and fails, as does 0, 2, 3 with 1, while 0, 1, 3 and 1, 2, 3 pass: the square
        // gets exactly one diagonal.
        int lowest = std::min({a, b, c, d});
        if (lowest == a) return turn(D, B, C) > 0;
        if (lowest == b) return turn(A, D, C) > 0;
        if (lowest == c) return turn(A, B, D) > 0;
        return false;
    }

    bool isTriangle(int a, int b, int c) const {
        int64_t t = turn(points[a], points[b], points[c]);
        if (t == 0) return false;
        // inCircle needs corners that turn against the clock; swapping two of them reverses the
        // turn.
        if (t < 0) std::swap(b, c);
        for (int d = 0; d < int(points.size()); ++d)
            if (d != a && d != b && d != c && inCircle(a, b, c, d)) return false;
        return true;
    }

    void add(int from, int to) {
        Triangulation::Edge edge{from, to};
        // Neighbouring triangles share an edge. triangulate passes the lower index first, so a
        // plain comparison finds the double.
        if (std::find(edges.begin(), edges.end(), edge) == edges.end()) edges.push_back(edge);
    }

    /// Points on one line have no triangles: each is joined to the next.
    void joinLine() {
        std::vector<int> order(points.size());
        for (size_t i = 0; i < order.size(); ++i) order[i] = int(i);
        std::sort(order.begin(), order.end(), [&](int a, int b) { return points[a] < points[b]; });
        for (size_t i = 1; i < order.size(); ++i) add(order[i - 1], order[i]);
    }

  public:
    Triangulator(const std::vector<WdVec>& at, std::vector<Triangulation::Edge>& edges) : edges(edges) {
        for (WdVec p : at) points.push_back({std::llround(p.x * 2), std::llround(p.y * 2)});
    }

    void triangulate() {
        int n = int(points.size());
        for (int a = 0; a < n; ++a) {
            for (int b = a + 1; b < n; ++b) {
                for (int c = b + 1; c < n; ++c) {
                    if (!isTriangle(a, b, c)) continue;
                    add(a, b);
                    add(b, c);
                    add(a, c);
                }
            }
        }
        // Two points or a straight row end up here; a single point gets no edge.
        if (edges.empty()) joinLine();
    }

    std::vector<Triangulation::Edge> shortestTree() const {
        auto byLength = edges;
        auto rank = [&](Triangulation::Edge e) {
            // Indices break ties between equal lengths, so the tree doesn't depend on how sort
            // treats them.
            return std::tuple(length2(points[e.from], points[e.to]), e.from, e.to);
        };
        std::sort(byLength.begin(), byLength.end(), [&](auto p, auto q) { return rank(p) < rank(q); });
        std::vector<int> group(points.size());
        for (size_t i = 0; i < group.size(); ++i) group[i] = int(i);
        std::vector<Triangulation::Edge> tree;
        for (auto edge : byLength) {
            // Copies, since std::replace takes its values by reference and would otherwise see
            // them change while it runs.
            int joined = group[edge.from], gone = group[edge.to];
            if (joined == gone) continue;
            std::replace(group.begin(), group.end(), gone, joined);
            tree.push_back(edge);
        }
        return tree;
    }
};

}  // namespace

Triangulation::Triangulation(const std::vector<WdVec>& points) {
    Triangulator t(points, edges);
    t.triangulate();
    tree = t.shortestTree();
}
