/*
 * Remembers where its node has been and draws a band through these points. onLate() drops points
 * that are too old from the back and adds new ones at the front, so the deque stays sorted by age;
 * draw() turns each point into a pair of vertices and joins neighbouring pairs.
 */
#include "engine/draw/Trail.hpp"

#include "engine/core/Time.hpp"

REGISTER(Trail);

void Trail::fields(rec::Fields& v) {
    v("order", order)("time", time)("width", width)("color", color)("endColor", endColor)(
        "material", material)("emitting", emitting);
}

void Trail::onEnable() {
    Drawable::onEnable();
    clear();
}

void Trail::onLate() {
    while (!points_.empty() && Time::now - points_.back().born >= time) points_.pop_back();
    Vec2 at = node().position();
    // A new point needs a move of more than about 0.03 units, so a resting node adds none and its
    // band fades away.
    if (emitting && (points_.empty() || (at - points_.front().position).length2() > 0.001f))
        points_.push_front({at, Time::now});
}

void Trail::collect(View& view) {
    if (points_.size() >= 2) view.add(*this, node().position().y);
}

void Trail::draw(const View& view, Batch& batch, uint32_t) {
    static std::vector<Vec2> vertices;
    static std::vector<uint32_t> colors;
    static std::vector<int> triangles;
    vertices.clear();
    colors.clear();
    triangles.clear();
    for (size_t i = 0; i < points_.size(); ++i) {
        Vec2 at = points_[i].position;
        // From the older neighbour to the newer one; at either end the point itself stands in for
        // the missing one.
        Vec2 along = points_[i ? i - 1 : 0].position - points_[std::min(i + 1, points_.size() - 1)].position;
        float t = std::clamp(float((Time::now - points_[i].born) / std::max(time, 0.001f)), 0.f, 1.f);
        Vec2 side = Vec2{-along.y, along.x}.normalized() * (width / 2 * (1 - t));
        int n = int(vertices.size());
        vertices.insert(vertices.end(), {view.exact(at + side), view.exact(at - side)});
        colors.insert(colors.end(), 2, Batch::Paint::pack(lerp(color, endColor, t)));
        // Two triangles join this pair to the one before: for i = 1 they are 0, 1, 2 and 1, 3, 2.
        if (i) triangles.insert(triangles.end(), {n - 2, n - 1, n, n - 1, n + 1, n});
    }
    const Sprite::Spot& white = Sprites::white()->spot();
    batch.triangles(white.texture, vertices, std::vector<Vec2>(vertices.size(), white.uv.middle()), colors,
                    triangles, Batch::Paint({1, 1, 1, 1}, material));
}
