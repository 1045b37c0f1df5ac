/*
 * Moves an entered area between its working form and its saved form. Before a write, the map of
 * pulsar values and the set of flags are copied into plain vectors, which fields() names for the
 * record; after a read, both are rebuilt from them. PulsarValue hands out shared objects, so what
 * a pulsar changes is in the next save.
 */
#include "game/area/WdAreaEntity.hpp"

#include "game/base/BeanContainer.hpp"
#include "game/world/RuleAreaTypes.hpp"

BEAN(Repository, WdAreaRepository);

void WdAreaPulsarValue::fields(rec::Fields& v) {
    v("key", key)("lastRegenTime", lastRegenTime)("isDone", isDone)("genCount", genCount);
}

Ref<WdAreaPulsarValue> WdAreaEntity::PulsarValue(int key) {
    // An unknown key gets an empty entry here, filled at once, so later calls with that key share
    // one object.
    auto& value = pulsarValuesMap[key];
    if (!value) {
        value = make<WdAreaPulsarValue>();
        value->key = key;
    }
    return value;
}

void WdAreaEntity::beforeWrite() {
    // The maps of villages are made anew on every entry.
    if (bp) bp->needSerializedMap = !key.IsVillage();
    pulsarValues.clear();
    for (const auto& [key, value] : pulsarValuesMap) pulsarValues.push_back(value);
    flagValues.assign(flags.begin(), flags.end());
    // Derived from duration and playTime; afterRead doesn't take it back.
    savedRemainTime = remainTime();
}

void WdAreaEntity::afterRead() {
    if (!bp) bp = make<WdBluePrint>();
    pulsarValuesMap.clear();
    for (const auto& value : pulsarValues) pulsarValuesMap[value->key] = value;
    flags = {flagValues.begin(), flagValues.end()};
}

void WdAreaEntity::fields(rec::Fields& v) {
    v("key", key)("waypointOpened", waypointOpened)("bp", bp)("pulsarValues", pulsarValues);
    v("dropMatInfo", dropMatInfo)("unlocked", unlocked)("flagValues", flagValues)("painterIndex",
                                                                                  painterIndex);
    v("weather", weather)("playTime", playTime)("rewards", rewards)("theme", theme)("duration", duration);
    v("remainTime", savedRemainTime)("laidTiles", laidTiles);
}
