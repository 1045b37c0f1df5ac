/*
 * Finds which pixels of a sprite are visible and draws a convex outline around them. outline()
 * asks isSolid for each pixel, collects points on the visible rim and keeps the hull of them for
 * later calls.
 */
#include "engine/draw/Pictures.hpp"

/// Around all points, against the clock (Andrew's monotone chain).
static std::vector<Vec2> hull(std::vector<Vec2> points) {
    std::sort(points.begin(), points.end(),
              [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    std::vector<Vec2> shape;
    auto turn = [&](Vec2 next) {
        Vec2 a = shape[shape.size() - 2], way = shape.back() - a, on = next - a;
        return way.x * on.y - way.y * on.x;
    };
    // The first pass goes from left to right and builds the lower side, the second goes back along
    // the upper one. Points on a straight line are dropped, as their turn is 0.
    for (int side = 0; side < 2; ++side) {
        size_t start = shape.size();
        for (Vec2 p : points) {
            while (shape.size() >= start + 2 && turn(p) <= 0) shape.pop_back();
            shape.push_back(p);
        }
        shape.pop_back();  // the other side begins with it
        std::reverse(points.begin(), points.end());
    }
    return shape;
}

bool Sprite::isSolid(Vec2 p) const {
    // p counts from the lower left but rows are stored from the top: with a height of 16, p.y =
    // 0.5 means row 15.
    const int w = int(size.x), h = int(size.y), x = int(std::floor(p.x)), y = h - 1 - int(std::floor(p.y));
    if (x < 0 || y < 0 || x >= w || y >= h) return false;
    const size_t i = size_t(y) * size_t(w) + size_t(x);
    if (frame_ < 0) return i >= pixels_.size() || pixels_[i] >> 24 > 0;
    Pictures& pictures = Pictures::all();
    return pictures.pixel(pictures.frames[size_t(frame_)], i) >> 24 > 0;
}

const std::vector<Vec2>& Sprite::outline() {
    if (!outline_.empty()) return outline_;
    int w = int(size.x), h = int(size.y);
    auto visible = [&](int x, int y) { return isSolid({float(x), float(h - 1 - y)}); };
    // Middles of the outermost edges: straight sides are met, and what lies between steps is halved.
    std::vector<Vec2> points;
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            if (!visible(x, y)) continue;
            // Points are parts of the size, from the lower left. A picture of one visible pixel
            // gives a diamond: (0, 0.5), (1, 0.5), (0.5, 1) and (0.5, 0).
            auto add = [&](float dx, float dy) {
                points.push_back({(float(x) + dx) / size.x, 1 - (float(y) + dy) / size.y});
            };
            if (x == 0 || !visible(x - 1, y)) add(0, 0.5f);
            if (x == w - 1 || !visible(x + 1, y)) add(1, 0.5f);
            if (y == 0 || !visible(x, y - 1)) add(0.5f, 0);
            if (y == h - 1 || !visible(x, y + 1)) add(0.5f, 1);
        }
    if (points.empty()) return outline_;
    return outline_ = hull(std::move(points));
}
