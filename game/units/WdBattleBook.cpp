/*
 * Adds potions and hero statistics to the run's ledger and lists its fields under their names.
 */
#include "game/units/WdBattleBook.hpp"

#include "game/world/RuleItemRows.hpp"

Ref<WdPotion> WdBattleBook::AddPotion(const RulePotion& rule) {
    auto potion = make<WdPotion>();
    // The number follows the last potion still held: after 1 and 2 comes 3, and an emptied list
    // starts at 1 again.
    potion->no = potions.empty() ? 1 : potions.back()->no + 1;
    potion->code = rule.code;
    potion->hpRate = rule.hpRate;
    potions.push_back(potion);
    return potion;
}

Ref<WdHeroStatistics> WdBattleBook::GetOrCreateStats(int code, int floor) {
    for (const auto& stats : heroStats)
        if (stats->code == code) return stats;
    auto stats = make<WdHeroStatistics>();
    stats->code = code;
    // Set at creation, so a later call with another floor leaves it.
    stats->birthF = floor;
    heroStats.push_back(stats);
    return stats;
}

void WdBattleBook::fields(rec::Fields& v) {
    v("battleId", battleId)("keepMats", keepMats)("loseMats", loseMats)("potions", potions);
    v("heroStats", heroStats)("getAll", getAll)("battleTime", battleTime)("killCount", killCount)("coin",
                                                                                                  coin);
}
