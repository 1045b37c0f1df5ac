#pragma once
#include <utility>

#include "engine/core/Random.hpp"

/// Shuffles in place: draws first, then swaps with the last item that isn't shuffled yet. With a seeded
/// generator (anything with `int NextInt(int to)`) the order is the same for ever.
template <class List, class Generator>
void Shuffle(List& list, Generator& random) {
    for (int n = int(list.size()); n > 1;) {
        int i = random.NextInt(n);
        --n;
        std::swap(list[i], list[n]);
    }
}
template <class List>
void Shuffle(List& list) {
    struct {
        int NextInt(int to) { return Random::range(0, to); }
    } engine;
    Shuffle(list, engine);
}
