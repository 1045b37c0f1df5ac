#pragma once
// The game's clocks. The main loop sets them once per frame; tests set them as they like.
#include <cstdint>

struct Time {
    static inline double now = 0;    // scaled seconds since the start
    static inline double real = 0;   // unscaled seconds since the start
    static inline float dt = 0;      // scaled length of this frame
    static inline float realDt = 0;  // unscaled length of this frame
    static inline float scale = 1;   // 1, or 0.001 while the world is paused; never 0
    static inline uint64_t frame = 1;
    /// Difference between the device's clock and what the game takes for it, in seconds (for tests).
    static inline double dateOffset = 0;
    /// Where set to 0 or more, the device's clock stands at this Unix time plus `real` (for tests).
    static inline double fixedDate = -1;

    /// The device's date as Unix time in seconds.
    static double unixNow();

    static void advance(float realSeconds) {
        ++frame;
        realDt = realSeconds;
        dt = realSeconds * scale;
        real += realSeconds;
        now += dt;
    }
};
