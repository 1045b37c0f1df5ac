/*
 * Holds two separate generators for the whole process, each seeded with the time at its first use,
 * and the draw of whole numbers.
 */
#include "game/world/WdRandom.hpp"

#include "game/world/WdUtil.hpp"

WdRandom& WdRandom::instance() {
    static WdRandom shared(WdUtil::CurrentTimeMillis());
    return shared;
}

// Unsigned arithmetic wraps where signed would overflow. Range(3, 7) has size 4, so the remainder
// 0 to 3 gives 3 to 6.
int WdRandom::Range(int from, int to) {
    auto size = int32_t(uint32_t(to) - uint32_t(from));
    return size <= 0 ? from : int(uint32_t(from) + uint32_t(step() % uint32_t(size)));
}

WdRandom& WdRandomUtil::rand() {
    static WdRandom shared(WdUtil::CurrentTimeMillis());
    return shared;
}
