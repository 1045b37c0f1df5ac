#pragma once
// The engine's own random generator, for draws that need not be reproducible. Tests seed it.
#include <cstdint>

struct Random {
    static void seed(uint64_t seed);
    /// Both ends included.
    static float range(float from, float to);
    /// `to` not included; an empty range answers `from`.
    static int range(int from, int to);

  private:
    static uint64_t next();
    static inline uint64_t state_ = 0x9E3779B97F4A7C15ull;
};
