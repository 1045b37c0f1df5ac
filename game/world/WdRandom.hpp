#pragma once
// Random numbers: a seeded generator whose sequences are the same for ever, since maps are built from stored
// seeds, and a front on the engine's for draws that need not be repeated.
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "engine/core/Random.hpp"

class WdRandom {
    uint64_t step() { return seed = (seed * 25214903917ull + 11) & 0xFFFFFFFFFFFFull; }
    /// In [0, 1).
    double fraction() { return double(step() & 0x3FFFFFFF) / double(1 << 30); }

  public:
    uint64_t seed;

    explicit WdRandom(int64_t seed) : seed(uint64_t(seed)) {}
    /// One for the whole process, seeded with the time.
    static WdRandom& instance();
    static WdRandom& GetDefaulRand() { return instance(); }

    int NextInt(int to) {
        uint64_t s = step();
        return to == 0 ? int(uint32_t(s)) : int(uint32_t(s % uint32_t(to)));
    }
    /// `to` not included. An empty range answers `from` and draws nothing.
    int Range(int from, int to);
    float Range(float from, float to) { return to > from ? float(fraction() * (to - from) + from) : from; }
    float NextFloat(float to) { return float(fraction() * to); }
    double NextDouble(double to) { return fraction() * to; }
    /// True in `rate` of 100 cases.
    bool Succeed100(float rate) { return float(fraction() * 100) < rate; }
};

/// Picks by weight among things that have an int `rate` or `rate()`.
struct WdRandomUtil {
    static WdRandom& rand();
    static WdRandom& GetRandom() { return rand(); }

    /// Candidates may be values or references. 0 when nothing qualifies.
    template <class List>
    static int NextIndex(const List& candidates, WdRandom* random = nullptr) {
        int total = 0;
        for (const auto& c : candidates) total += rateOf(c);
        int r = (random ? *random : rand()).NextInt(total);
        int sum = 0, index = 0;
        for (const auto& c : candidates) {
            sum += rateOf(c);
            if (r < sum) return index;
            ++index;
        }
        return 0;
    }
    template <class List>
    static const typename List::value_type& Next(const List& candidates, WdRandom* random = nullptr) {
        if (candidates.empty()) throw std::runtime_error("It's empty list");
        return candidates[NextIndex(candidates, random)];
    }

  private:
    template <class T>
    static int rateOf(const T& candidate) {
        if constexpr (requires { candidate.rate(); }) {
            return candidate.rate();
        } else if constexpr (requires { candidate->rate; }) {
            return int(candidate->rate);
        } else {
            return int(candidate.rate);
        }
    }
};

struct WdEngineRandom {
    static bool Succeed100(float rate) { return Random::range(0.f, 100.f) < rate; }
    /// Both ends included.
    static float NextFloat(float to) { return Random::range(0.f, to); }
    static int NextInt(int to) { return Random::range(0, to); }
    static float Range(float from, float to) { return Random::range(from, to); }
    static int Range(int from, int to) { return Random::range(from, to); }
};
