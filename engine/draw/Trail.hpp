#pragma once
#include <deque>

#include "engine/draw/Drawable.hpp"

/// The band that a moving node leaves behind.
class Trail : public Drawable {
  public:
    float time = 0.3f;    // seconds until a point of it is gone
    float width = 0.25f;  // at the node; it narrows to nothing
    Color color{1, 1, 1, 1};
    Color endColor{1, 1, 1, 0};
    Material material;
    bool emitting = true;

    void clear() { points_.clear(); }

    void onEnable() override;
    void onLate() override;
    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    void fields(rec::Fields& v) override;

  private:
    struct Point {
        Vec2 position;
        double born;
    };
    std::deque<Point> points_;  // the newest first
};
