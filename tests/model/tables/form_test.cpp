// The form of the tables: columns, cells and numbers, with the line of each fault.
#include "TableCheck.hpp"
#include "engine/core/Files.hpp"

namespace {
// Keeps empty parts, so that cells stay under their columns: a, tab, tab, b gives three parts with
// an empty one in the middle. A text that ends in the separator gives an empty last part, and an
// empty text gives one empty part.
std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> parts(1);
    for (char c : text) {
        if (c == separator) {
            parts.emplace_back();
        } else {
            parts.back() += c;
        }
    }
    return parts;
}

/// Enumerations take the numbers of their members only.
void checkCell(const std::string& cell, const rec::Type& type, const std::string& place) {
    if (type.kind == rec::Kind::String) return;
    // Must be large and aligned enough for whatever readText writes for a field that isn't a
    // string. It starts as zeros, so the look at the enumeration below has a defined value even
    // when parsing wrote nothing.
    alignas(16) char value[16] = {};
    check(!cell.empty() && rec::readText(cell, value, type), place, " \"", cell, "\" is no ", type.name);
    // A number may parse and still belong to no member; its name is then empty. The value is read
    // as an int, so enumerations in the rows must be as wide as one.
    if (type.kind == rec::Kind::Enum)
        check(!type.enumInfo->name(*reinterpret_cast<int*>(value)).empty(), place, ' ', cell, " is no ",
              type.name);
}

void checkTable(const std::string& name, const rec::Type& row) {
    std::string text;
    // ASSERT leaves this function only, so a table that can't be read doesn't keep the others from
    // being checked.
    ASSERT_TRUE(Files::read(Files::resources() + "/Rules/" + name + ".tsv", text)) << name;
    check(text.find('\r') == text.npos && text.back() == '\n', name, ": plain line feeds, one at the end");
    check(text.starts_with("# "), name, ": the first line is a comment that tells what a row is");
    std::vector<std::string> lines = split(text, '\n'), columns;
    std::set<std::string> seen;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].empty() || lines[i][0] == '#') continue;
        std::string place = str(name, ".tsv:", i + 1, ": ");
        // Whole lines are compared, so two rows with the same key but other cells pass here.
        check(seen.insert(lines[i]).second, place, "this row stands there already");
        std::vector<std::string> cells = split(lines[i], '\t');
        // The first line that is neither blank nor a comment names the columns. split gives at
        // least one part, so columns is filled afterwards and this branch runs once.
        if (columns.empty()) {
            columns = cells;
            for (const rec::Field& field : row.fields)
                check(std::count(columns.begin(), columns.end(), field.name) == 1, place, "column ",
                      field.name);
            // As each field was looked for above, equal sizes leave no column over: 4 columns for
            // 3 fields are a breach.
            check(columns.size() == row.fields.size(), place, "a column that nobody reads");
            continue;
        }
        check(cells.size() == columns.size(), place, cells.size(), " cells under ", columns.size(),
              " columns");
        // Ends at the shorter of the two, since a row of the wrong length was reported but not
        // skipped. A column without a field was reported at the head and is passed over.
        for (size_t k = 0; k < std::min(cells.size(), columns.size()); ++k)
            if (const rec::Field* field = row.field(columns[k]))
                checkCell(cells[k], *field->type, place + columns[k]);
    }
}
}  // namespace

TEST(Tables, ColumnsAndCells) {
    // The type doesn't always follow from the table's name: PartyBattleEnemy is read as
    // RuleAreaEnemy and PartyEnemyLevel as RuleEnemyLevel. A new table needs an entry here, or the
    // loop over the folder reports its file.
    const std::map<std::string, const rec::Type*> tables = {
        {"Act", &rec::typeOf<RuleAct>()},
        {"AreaEnemy", &rec::typeOf<RuleAreaEnemy>()},
        {"Artifact", &rec::typeOf<RuleArtifact>()},
        {"Building", &rec::typeOf<RuleBuilding>()},
        {"BuildingLevelUp", &rec::typeOf<RuleBuildingLevelUp>()},
        {"BuildingStat", &rec::typeOf<RuleBuildingStat>()},
        {"Credit", &rec::typeOf<RuleCredit>()},
        {"Enemy", &rec::typeOf<RuleEnemy>()},
        {"EnemyLevel", &rec::typeOf<RuleEnemyLevel>()},
        {"EnemySkill", &rec::typeOf<RuleEnemySkill>()},
        {"EnemyStat", &rec::typeOf<RuleEnemyStat>()},
        {"Hero", &rec::typeOf<RuleHero>()},
        {"HeroLevel", &rec::typeOf<RuleHeroLevel>()},
        {"HeroModeStat", &rec::typeOf<RuleHeroModeStat>()},
        {"HeroStartingStat", &rec::typeOf<RuleHeroStatingStat>()},
        {"HeroStatLvUp", &rec::typeOf<RuleHeroLvUp>()},
        {"Item", &rec::typeOf<RuleItem>()},
        {"ItemDrop", &rec::typeOf<RuleItemDrop>()},
        {"ItemLevel", &rec::typeOf<RuleItemLevel>()},
        {"ItemMagic", &rec::typeOf<RuleItemMagic>()},
        {"Material", &rec::typeOf<RuleMaterial>()},
        {"Npc", &rec::typeOf<RuleNpc>()},
        {"Object", &rec::typeOf<RuleObject>()},
        {"ObjectAttack", &rec::typeOf<RuleObjectAttack>()},
        {"Party", &rec::typeOf<RuleParty>()},
        {"PartyArea", &rec::typeOf<RulePartyArea>()},
        {"PartyBattleEnemy", &rec::typeOf<RuleAreaEnemy>()},
        {"PartyBattleRoom", &rec::typeOf<RulePartyBattleRoom>()},
        {"PartyEnemyLevel", &rec::typeOf<RuleEnemyLevel>()},
        {"PartyHeroUnlock", &rec::typeOf<RulePartyHeroUnlock>()},
        {"PartySurvivalRoom", &rec::typeOf<RulePartySurvivalRoom>()},
        {"PartySurvivalTheme", &rec::typeOf<RulePartySurvivalTheme>()},
        {"PartyUpgrade", &rec::typeOf<RulePartyUpgrade>()},
        {"Pet", &rec::typeOf<RulePet>()},
        {"Pickaxe", &rec::typeOf<RulePickaxe>()},
        {"Player", &rec::typeOf<RulePlayer>()},
        {"PlayerExp", &rec::typeOf<RulePlayerExp>()},
        {"Potion", &rec::typeOf<RulePotion>()},
        {"Quest", &rec::typeOf<RuleQuest>()},
        {"Resource", &rec::typeOf<RuleResource>()},
        {"ResourceMaterial", &rec::typeOf<RuleResourceMaterial>()},
        {"Script", &rec::typeOf<RuleScript>()},
        {"Skill", &rec::typeOf<RuleSkill>()},
        {"SkillEvolution", &rec::typeOf<RuleSkillEvolution>()},
        {"SkillTarget", &rec::typeOf<RuleSkillTarget>()},
        {"Tube", &rec::typeOf<RuleTube>()},
        {"Unlock", &rec::typeOf<RuleUnlock>()},
        {"Variable", &rec::typeOf<RuleVariable>()},
        {"Waypoint", &rec::typeOf<RuleWaypoint>()},
        {"WeatherStat", &rec::typeOf<RuleWeatherStat>()},
    };
    for (const auto& [name, type] : tables) checkTable(name, *type);
    // The other direction: a file in the folder must belong to a listed table. Act.tsv is looked
    // up as Act, cut at the first dot.
    for (const std::string& file : Files::list(Files::resources() + "/Rules"))
        check(tables.count(file.substr(0, file.find('.'))), file, ": no table of the game");
}

TEST(Tables, RowsThatTheGameAsksForByNumber) {
    RuleService& r = rules();
    for (int key : range(1, 17)) {
        auto row = r.variables.find(WdVariableKey(key));
        // GetFloatValue is called only to see that it doesn't throw; its result is dropped, so a
        // value of 0 passes.
        check(row && (row->GetFloatValue(), true), "Variable: no row ", key);
    }
    // From here on the keys are the least that a table must have; rows beyond them are fine.
    needRows("ItemLevel", r.itemLevels, range(1, 8));
    needRows("ItemDrop", r.itemDrops, {1});
    needRows("HeroModeStat", r.heroModeStats,
             std::vector{WdGameMode::Normal, WdGameMode::Hard, WdGameMode::Easy});
    needRows("Tube", r.tubeSet, {1});
    needRows("Act", r.acts, {0, 1, 2, 3, 4, 99, 100, 101});
    needRows("Waypoint", r.waypoints, {1, 2});
    needRows("Hero", r.hero, {1, 11});
    needRows("PartyUpgrade", r.partyUpgrades, {101});
    needRows("Unlock", r.unlocks, {1, 4, 18});
    needRows("Pet", r.pets, {1, 2, 3});
    needRows("Potion", r.potions, {451, 452});
    needRows("Material", r.materials,
             {13,  21,  31,  41,  51,  14,  52,  61,  62,  424, 425, 426, 427, 429, 451,
              452, 453, 455, 471, 811, 823, 830, 831, 832, 833, 834, 835, 836, 837, 838});
    needRows("Object", r.objets, {51,  52,  54,  55,  56,  62,  101, 111, 211, 213, 221, 222, 223, 226,
                                  231, 237, 238, 252, 261, 262, 265, 266, 272, 274, 305, 701, 702, 703,
                                  704, 705, 821, 822, 823, 829, 831, 832, 833, 841, 842, 843});
    needRows("Resource", r.resources, {13, 21, 31, 41, 51, 201, 202, 222});
    needRows("EnemySkill", r.enemySkills, {11, 12, 13, 16, 17, 21, 22,  26,  27,  31,  32,  33,
                                           36, 37, 41, 42, 43, 44, 211, 212, 213, 214, 501, 502});
    needRows("Enemy", r.enemies, {200});  // out of the kegs
    using enum WdPartyAreaType;
    needRows("Party", r.parties, std::vector{Battle, Survival, MiddleBoss, Boss, Heal, Gold});
    for (int floor : range(1, 21))
        check(r.partyAreas.contains(floor) && r.partyBattleRoom.contains(floor) &&
                  r.partySurvivalRoom.contains(floor),
              "party floor ", floor, " lacks a row");
}

/// Levels that run from a first one without a gap.
template <class Table>
static void checkLevels(const std::string& name, const Table& table, int first) {
    // Counts along with the table, which has to iterate in rising order. With keys 1, 2, 4, 5 the
    // 4 meets level 3 and fails, then the 5 meets level 4 and fails too, so the first message
    // names the gap. An empty table passes.
    int level = first;
    for (const auto& [key, row] : table) {
        check(key == level, name, ": no level ", level);
        ++level;
    }
}

TEST(Tables, Levels) {
    RuleService& r = rules();
    checkLevels("Pickaxe", r.pickaxes, 1);
    checkLevels("PlayerExp", r.playerExp, 1);
    checkLevels("HeroLevel", r.heroLevels, 1);
    for (const auto& [code, set] : r.skills) checkLevels(str("Skill ", code), set->skills, 1);
    for (const auto& [code, set] : r.partyUpgrades) checkLevels(str("PartyUpgrade ", code), set->upgrades, 1);
    // A list of rows instead of checkLevels, because levels from 99 on are needed as well and
    // nothing asks for those between.
    needRows("EnemyLevel", r.enemyLevels, range(0, 40));
    needRows("EnemyLevel", r.enemyLevels, {99, 100, 101});  // the sparring ring
    needRows("PartyEnemyLevel", r.partyEnemyLevels, range(0, 40));
    auto rising = [](const char* name, const auto& table) {
        // Lower than a start of 0, so that a first level with exp 0 passes.
        int before = -1;
        // exchange hands back the last exp while it stores this one. The row 0, 100, 100 fails at
        // its third level, as equal isn't enough.
        for (const auto& [level, row] : table)
            check(row->exp > std::exchange(before, row->exp), name, ' ', level,
                  " needs no more than the level before");
    };
    rising("PlayerExp", r.playerExp);
    rising("HeroLevel", r.heroLevels);
    check(r.heroLevels.at(1)->exp == 0, "HeroLevel 1 starts at 0");
}
