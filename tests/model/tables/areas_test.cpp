// Groups of enemies, party floors, world objects.
#include "TableCheck.hpp"

static void checkGroup(const std::string& row, const RuleAreaEnemy& group) {
    int codes = int(group.codes.size());
    // Formation 2 with a single code is a breach; more codes than the formation's number are
    // allowed.
    check(group.code1 != 0 && codes >= group.formation, row, ": too few enemies for formation ",
          group.formation);
    check(group.maxMainCount >= 1 && group.rate >= 1, row, ": main count and rate start at 1");
    for (int code : group.codes) {
        // A code without a row fails the first half of the check, before its category is read.
        const auto& enemy = rules().enemies.find(code);
        check(enemy &&
                  (enemy->category == WdEnemyCategory::Normal || enemy->category == WdEnemyCategory::Dummy),
              row, ": ", code, " is no ordinary enemy");
    }
}
template <class Table>
static void checkGroups(const std::string& name, const Table& table) {
    for (const auto& [key, set] : table) {
        // The key is written as JSON, which serves whatever key type the table has.
        std::string place = str(name, ' ', rec::toJson(key));
        check(!set->size1.empty() && !set->size2.empty(), place, " needs groups of formation 1 and 2");
        for (const auto* groups : {&set->size1, &set->size2})
            for (const auto& group : *groups) checkGroup(place, *group);
    }
}

TEST(Tables, GroupsOfEnemies) {
    RuleService& r = rules();
    checkGroups("AreaEnemy", r.areaEnemies);
    checkGroups("PartyBattleEnemy", r.partyBattleEnemies);
    for (int area : {101, 102, 104, 201, 202, 203, 205, 301, 302, 303, 305, 401, 402, 403, 405})
        check(r.areaEnemies.contains(WdAreaKey::From(area)), "AreaEnemy: nothing for ", area);
    for (const auto& [area, set] : r.areaEnemies)
        for (const auto* groups : {&set->size1, &set->size2})
            for (const auto& group : *groups) {
                auto has = [&](int code) {
                    return std::count(group->codes.begin(), group->codes.end(), code) > 0;
                };
                // Both or neither: a group without the two passes, one with 520 alone doesn't.
                check(has(520) == has(521), "AreaEnemy ", area.code(), ": 520 and 521 come as a pair");
            }
}

TEST(Tables, PartyFloors) {
    RuleService& r = rules();
    // The number of floors stands for the last one, so floors must count up from 1. Were floor 3
    // of 21 left out, the size would be 20, and floor 21 without gates would fail.
    int last = int(r.partyAreas.size());
    for (const auto& [floor, set] : r.partyAreas)
        for (const auto& row : set->gates) {
            // The comparison works both ways: a last floor with gates fails, and so does an
            // earlier choice without them.
            check(row->gates.empty() == (floor == last), "PartyArea ", floor,
                  ": only the last floor has no gate");
            check(row->score >= 1, "PartyArea ", floor, ": a choice without weight");
            for (WdPartyAreaType gate : row->gates)
                check(r.parties.contains(gate), "PartyArea ", floor, ": no Party row for ",
                      rec::enumName(gate));
        }
    for (const auto& [floor, room] : r.partyBattleRoom) {
        check(r.partyBattleEnemies.contains(room->enemyKey), "PartyBattleRoom ", floor, ": no enemies ",
              room->enemyKey);
        // The profile tests use the same bounds: they ask formations for 1 to 12 units and allow a
        // cave up to 20 rooms.
        check(room->unitCount >= 1 && room->unitCount <= 12 && room->packCount >= 1 && room->roomCount >= 3 &&
                  room->roomCount <= 20,
              "PartyBattleRoom ", floor, ": 1 to 12 enemies a pack, 3 to 20 rooms");
    }
    for (const auto& [floor, room] : r.partySurvivalRoom)
        for (WdPartyThemeType theme : {room->theme1, room->theme2, room->theme3})
            check(r.partySurvivalTheme.contains(theme), "PartySurvivalRoom ", floor,
                  ": nobody comes for theme ", theme);
    for (const auto& [theme, streams] : r.partySurvivalTheme) {
        // Kept for one theme, so an enemy may come in several themes but only once in each.
        std::set<int> codes;
        // Stays this high if a theme has no rows, which then fails just like a theme whose
        // earliest start is 5.
        float first = 1e9f;
        for (const auto& row : streams) {
            first = std::min(first, row->start);
            // insert comes after the lookup, so only known codes are remembered; its second is
            // false for a code met before.
            check(r.enemies.contains(row->code) && codes.insert(row->code).second && row->interval > 0 &&
                      row->duration() > 0,
                  "PartySurvivalTheme ", theme, ' ', row->code, ": unknown, twice or without time to come");
        }
        check(first == 0, "PartySurvivalTheme ", theme, ": somebody comes from second 0 on");
    }
}

TEST(Tables, Objects) {
    using enum WdObjectType;
    // Codes that must have a certain type. The check runs one way: further objects of a type may
    // exist without standing in this list.
    const std::map<WdObjectType, std::set<int>> kinds{
        {Decoration, {252, 305}},
        {Chest, {51, 52, 54, 55, 56, 62}},
        {Gate, {221, 222, 226, 237, 238, 261, 262, 265, 266, 272, 274}},
        {Waypoint, {223, 224}},
        {Portal, {231, 871}},
        {Trap, {701, 702, 703, 704, 705}},
        {LandSwitch, {101}},
        {Grave, {411}},
        {RewardPlate, {111}},
        {Crack, {421}},
    };
    for (const auto& [kind, codes] : kinds)
        for (int code : codes) {
            const auto& row = rules().objets.find(code);
            check(row && row->type == kind, "Object ", code, " is a ", rec::enumName(kind));
        }
    for (const auto& [code, row] : rules().objets)
        check(row->width > 0 && row->height > 0, "Object ", code, " takes no cell");
    for (const auto& [code, row] : rules().objetAttacks) {
        const auto& object = rules().objets.find(code);
        // The object is tested before its type, as an attack may name a code that has no row.
        check(object && object->type == Trap && row->ai == WdObjectAIPattern::Interval && row->cool > 0,
              "ObjectAttack ", code, ": traps strike with pattern 1 and a pause above 0");
    }
}
