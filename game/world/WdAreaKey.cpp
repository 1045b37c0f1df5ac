#include "game/world/WdAreaKey.hpp"

const WdAreaKey WdAreaKey::empty{}, WdAreaKey::village{0, 1}, WdAreaKey::partyVillage{100, 1},
    WdAreaKey::tutorial{1, 0};

WdAreaKey WdAreaKey::From(int code) {
    int type = code / 100000;
    return {code / 100 - type * 1000, code % 100, WdPartyAreaType(type)};
}

/// A key that can't be stays one that isn't there.
void WdAreaKey::afterRead() {
    if (act < 0 || act > 999) act = 999;
    level = std::clamp(level, 0, 99);
}
