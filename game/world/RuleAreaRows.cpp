/*
 * Binds the columns of the area and party tables to their rows and derives the lists that the game
 * reads from them. The fields() methods name the columns; afterRead() must follow once they are
 * filled, and gathers numbered columns into one container, leaving out unused ones marked 0 or
 * None. It appends without clearing, so it should run once per row.
 */
#include "game/world/RuleAreaRows.hpp"

#include "game/world/WdReward.hpp"

void RuleAct::fields(rec::Fields& v) { v("act", act)("maxLevel", maxLevel)("eliteRate", eliteRate); }
void RuleWaypoint::fields(rec::Fields& v) { v("act", act)("level", level); }

void RuleAreaEnemy::fields(rec::Fields& v) {
    v("area", area)("formation", formation);
    v("code1", code1)("code2", code2)("code3", code3)("code4", code4)("code5", code5)("code6", code6);
    v("maxMainCount", maxMainCount)("rate", rate);
}

void RuleAreaEnemy::afterRead() {
    // Keeps column order and duplicates: 5, 0, 7, 5, 0, 0 becomes 5, 7, 5.
    for (int code : {code1, code2, code3, code4, code5, code6})
        if (code != 0) codes.push_back(code);
}

void IRuleAreaEnemies::Add(Ref<RuleAreaEnemy> row) {
    // A row of any other formation is dropped silently, which matches GetEnemies() knowing only 1
    // and 2.
    if (row->formation == 1) size1.push_back(row);
    if (row->formation == 2) size2.push_back(row);
}

void RuleParty::fields(rec::Fields& v) {
    v("type", type)("rewardType", rewardType)("rewardAmount", rewardAmount);
}

void RulePartyArea::fields(rec::Fields& v) {
    v("floor", floor)("theme", theme)("gate1", gate1)("gate2", gate2)("gate3", gate3)("score", score);
}

void RulePartyArea::afterRead() {
    for (WdPartyAreaType gate : {gate1, gate2, gate3})
        if (gate != WdPartyAreaType::None) gates.push_back(gate);
    rate = score;
}

void RulePartyBattleRoom::fields(rec::Fields& v) {
    v("floor", floor)("roomCount", roomCount)("unitCount", unitCount);
    v("enemyKey", enemyKey)("packCount", packCount);
}

void RulePartySurvivalRoom::fields(rec::Fields& v) {
    v("floor", floor)("roomCount", roomCount)("duration", duration);
    v("theme1", theme1)("theme2", theme2)("theme3", theme3);
}

void RulePartySurvivalRoom::afterRead() {
    // So the list has at least one entry: None, Lava, None becomes None, Lava.
    themes.push_back(theme1);  // also when it is None
    for (WdPartyThemeType theme : {theme2, theme3})
        if (theme != WdPartyThemeType::None) themes.push_back(theme);
}

void RulePartySurvivalTheme::fields(rec::Fields& v) {
    v("theme", theme)("code", code)("start", start)("end", end)("interval", interval)("count", count);
    v("key1", key1)("key2", key2)("key3", key3)("key4", key4)("rate", rate);
}

void RulePartySurvivalTheme::afterRead() {
    // The set sorts and merges: 3, 0, 3, 1 becomes 1, 3. Four zeros leave it empty.
    for (int key : {key1, key2, key3, key4})
        if (key != 0) keys.insert(key);
}

void RulePartyHeroUnlock::fields(rec::Fields& v) { v("count", count)("requiredExp", requiredExp); }
