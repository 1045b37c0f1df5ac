#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Vec.hpp"

/// Texture coordinates of the four sides of a picture.
struct Uv {
    float left = 0, bottom = 0, right = 1, top = 1;
    /// A part of it, in shares of its width and height from the lower left.
    Uv part(Rect r) const {
        float w = right - left, h = top - bottom;
        return {left + r.x * w, bottom + r.y * h, left + (r.x + r.w) * w, bottom + (r.y + r.h) * h};
    }
    Vec2 middle() const { return {(left + right) / 2, (bottom + top) / 2}; }
};

/// Pixels made by code: a map, a fog, a pattern; clear at first. Never smoothed; pixel (0, 0) is the lower
/// left one.
class Texture : public Object {
  public:
    Texture(int width, int height, bool repeats = false);
    ~Texture() override;
    /// From the bytes of a PNG or JPEG file; none when they are damaged or the picture is huge.
    static Ref<Texture> decode(std::string_view file);

    int width() const { return width_; }
    int height() const { return height_; }
    bool repeats() const { return repeats_; }
    void set(int x, int y, Color color);

    /// The name that OpenGL knows it by; what has changed is sent first.
    uint32_t handle();

  private:
    int width_, height_;
    bool repeats_, changed_ = true;
    uint32_t handle_ = 0, age_ = 0;
    std::vector<uint32_t> pixels_;
};
