#pragma once
// Shared by the sources of this folder only.
#include "engine/core/Vec.hpp"
#include "engine/draw/Texture.hpp"

/// Pictures of the interface as large as they are shown. To smooth the edges of their pixels costs several
/// times as much as to copy what has been smoothed, and most of them stay the same for long.
class Enlarged {
  public:
    struct Place {
        uint32_t texture = 0;
        Uv uv;
    };
    /// None for what is small or has changed lately. `from`, `to`: its lower left and upper right corner in
    /// pixels of the screen.
    static const Place* find(uint32_t texture, const Uv& uv, Vec2 from, Vec2 to);
    /// Before each frame: makes what the last ones asked for.
    static void prepare();
    /// The texture looks different from now on, or is gone.
    static void changed(uint32_t texture);
    static void forget();
};
