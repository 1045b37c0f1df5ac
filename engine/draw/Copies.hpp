#pragma once
// Shared by the sources of this folder only.
#include "engine/draw/Gl.hpp"

/// Parts of the interface as they appeared on the screen, colours, smoothed edges and all. Most of it stays the
/// same for long: then a copy does, which costs a fraction.
class Copies {
  public:
    struct Copy {
        uint32_t texture, buffer;
        int x, y;    // on its page
        Vec2 share;  // of the page that a pixel is
        bool solid;  // hides what lies behind
    };
    /// None before it was made. `key` says all about how it looks.
    static const Copy* find(uint64_t key);
    /// Whether it was asked for in the frame before, too: what moves isn't worth a copy.
    static bool isSteady(uint64_t key);
    /// An empty place for it.
    static const Copy& make(uint64_t key, int width, int height, bool solid);
    static void nextFrame();
    static void forget();
};
