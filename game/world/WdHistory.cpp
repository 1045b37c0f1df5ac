/*
 * Registers the history repositories as beans and names the fields of the history records, with
 * one repair step after reading.
 */
#include "game/world/WdHistory.hpp"

#include "game/base/BeanContainer.hpp"

BEAN(Repository, WdActionHistoryRepository);
BEAN(Repository, WdPlayHistoryRepository);
BEAN(Repository, WdScriptLogRepository);
BEAN(Repository, WdPlaySummaryRepository);

void WdActionHistoryEntity::fields(rec::Fields& v) { v("type", type); }

void WdPlayHistoryEntity::fields(rec::Fields& v) {
    v("key", key)("play", play)("clear", clear)("death", death)("kill", kill)("playLevel", playLevel)(
        "clearLevel", clearLevel);
}
void WdPlayHistoryEntity::afterRead() {
    // Fills a missing count from the level: play 0 with playLevel 7 becomes 7, while a count that
    // isn't zero stays.
    if (play == 0 && playLevel > 0) play = playLevel;
    if (clear == 0 && clearLevel > 0) clear = clearLevel;
}

void WdPlaySummaryDAO::fields(rec::Fields& v) {
    v("pk", writtenPk_)("no", no)("type", type)("mode", mode)("playTime", playTime)("killCount", killCount)(
        "clearLevel", clearLevel)("deathCount", deathCount)("clearCount", clearCount);
}
