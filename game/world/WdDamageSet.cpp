/*
 * Lists an effect's saved members and adds up a hit's damages, giving 0 for none.
 */
#include "game/world/WdDamageSet.hpp"

void WdCc::fields(rec::Fields& v) {
    v("type", type)("effect", effect)("v1", v1)("v2", v2)("remain", remain)("nextTick", nextTick);
}

float WdDamageSet::GetTotalDamage() const {
    float total = 0;
    for (const WdDamage& damage : damages) total += damage.amount;
    return total;
}
