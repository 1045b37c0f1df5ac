/*
 * Checks how rule tables are read from tab-separated text and what the look-ups built on them
 * give. The fixture turns the resource folder to a scratch folder, a test writes its tables there,
 * and only then starts the service, because that is when the tables are read. Error lines of the
 * log are gathered along the way, so the messages can be compared as well as the results. The
 * tests without the fixture need neither folder nor service: they parse a table of one row from a
 * string and look at the members derived from its cells.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "game/base/CsvParser.hpp"
#include "game/world/RuleService.hpp"
#include "tests/Scratch.hpp"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

/// Tables of its own: what the game can't do without, and what a test writes.
class RuleServiceTest : public testing::Test {
    // Taken while the fixture is constructed, before SetUp turns the resources elsewhere; TearDown
    // needs it to put them back for the tests that follow.
    std::string authored = Files::resources();
    Scratch scratch{"rules"};

  protected:
    std::string errors;
    Ref<RuleService> service = make<RuleService>();

    void SetUp() override {
        Files::makeFolder(scratch.folder + "/Rules");
        Files::setResources(scratch.folder);
        // The listener holds a pointer to this fixture, so TearDown has to take it away before the
        // fixture ends.
        log::listener = [this](const LogRecord& r) {
            if (r.type == LogType::Error) errors += r.text + "\n";
        };
        // 33 is made of 2 of 21, 1 of 31 and 3 of 41; 34 of one 33 and 2 of 13. Rows with nothing
        // but a code have no recipe.
        write("Material",
              "code\tmat1\tmat1Count\tmat2\tmat2Count\tmat3\tmat3Count\n"
              "13\t21\t9\n21\n31\n41\n51\n"
              "33\t21\t2\t31\t1\t41\t3\n34\t33\t1\t13\t2\n");
    }
    void TearDown() override {
        log::listener = nullptr;
        Files::setResources(authored);
    }
    void write(const std::string& table, const std::string& text) {
        Files::write(scratch.folder + "/Rules/" + table + ".tsv", text);
    }
    // The text of the exception, or an empty one if none was thrown; what Initialize returns is
    // not looked at.
    std::string faultOfLoading() {
        try {
            service->Initialize();
            return "";
        } catch (const std::exception& e) {
            return e.what();
        }
    }
};

TEST_F(RuleServiceTest, MissingTablesAreEmptyAndSaid) {
    EXPECT_TRUE(service->Initialize());
    EXPECT_TRUE(service->quests.empty());
    EXPECT_THAT(errors, HasSubstr("No Rule for Quest\n"));
    // Written after a start that succeeded, so the table comes too late for this service.
    write("Quest", "code\ttype\tv1\tv2\n1\t1\t21\t4\n");
    EXPECT_TRUE(service->Initialize());  // reads nothing again
    EXPECT_TRUE(service->quests.empty());
}

TEST_F(RuleServiceTest, WrongTablesEndTheStart) {
    write("Enemy", "# enemies\ncode\tlife\n5\t10\n5\t12\n");
    EXPECT_EQ(faultOfLoading(), "Enemy a second entry 5");
    // A failed start may be repeated, and reads the tables again. The line in the message counts
    // comments, the header and empty lines: "6 many" is the fifth line of the text.
    write("Enemy", "# enemies\ncode\tlife\n5\t10\n\n6\tmany\n");
    EXPECT_EQ(faultOfLoading(), "Enemy line 5: column life: \"many\" is no int");
    EXPECT_THAT(errors, HasSubstr("Enemy line 5: column life"));
    write("Enemy", "code\tlife\n5\t10\n");
    write("Credit", "type\tkey\nnobody\tx\n");  // the game can do without
    // Each cell is well formed here; the fault shows only when the recipe is compared with the
    // Material table, which has no 77.
    write("Pickaxe", "level\tmat1\tmat1Count\n1\t77\t1\n");
    EXPECT_EQ(faultOfLoading(), "no crafting material 77");
    write("Pickaxe", "level\tmat1\tmat1Count\n1\t33\t1\n");
    EXPECT_TRUE(service->Initialize());
    EXPECT_EQ(service->enemies.at(5)->life, 10);
}

TEST_F(RuleServiceTest, RawMaterials) {
    // The building is what fills matUsage: 4 of 33 and 5 of 13 are broken down to raw materials
    // and added up. The 9 of 21 in the recipe of 13 don't appear in the sum, and 51, which nothing
    // needs, is listed with 0.
    write("Building", "code\tmat1\tmat1Count\tmat2\tmat2Count\n1\t33\t4\t13\t5\n");
    service->Initialize();
    EXPECT_THAT(service->GetRawMat(13, 5), ElementsAre(Pair(13, 5)));  // raw although it has a recipe
    EXPECT_THAT(service->GetRawMat(33, 4), ElementsAre(Pair(21, 8), Pair(31, 4), Pair(41, 12)));
    // One 33 gives 2, 1 and 3 of its materials, and the 2 of 13 stay as they are.
    EXPECT_THAT(service->GetRawMat(34, 1), ElementsAre(Pair(13, 2), Pair(21, 2), Pair(31, 1), Pair(41, 3)));
    EXPECT_TRUE(service->GetRawMat(0, 3).empty());
    // Material 13 counts twice: as itself and as something with a recipe.
    EXPECT_THAT(service->matUsage,
                ElementsAre(Pair(13, 10), Pair(21, 8), Pair(31, 4), Pair(41, 12), Pair(51, 0)));
}

TEST_F(RuleServiceTest, CircularRecipesAreRefused) {
    // 33 needs 34 and 34 needs 33, so breaking either down would never arrive at a raw material.
    write("Material", "code\tmat1\tmat1Count\n13\n21\n31\n41\n51\n33\t34\t1\n34\t33\t1\n");
    EXPECT_THAT(faultOfLoading(), HasSubstr("needs itself"));
}

TEST_F(RuleServiceTest, Lookups) {
    write("Skill", "code\tlevel\tworld\tcategory\n7\t1\t1\t0\n7\t2\t0\t0\n7\t3\t0\t0\n7\t4\t0\t3\n");
    // Both tables have a level 2 but different boosts, so the value found tells which of them was
    // asked.
    write("EnemyLevel", "level\tattackBoost\n2\t0.5\n");
    write("PartyEnemyLevel", "level\tattackBoost\n2\t0.75\n");
    // Both rows fit type 5 and code 3. The one with the higher number stands first, which tells
    // the order of the table from an order by number.
    write("Unlock", "no\ttype\tcode\trequired1\trequired2\n9\t5\t3\t0\t12\n2\t5\t3\t0\t0\n");
    service->Initialize();

    const RuleSkillSet& skill = *service->skills.at(7);
    EXPECT_EQ(skill.maxLevel, 3);  // rows of reach don't count
    EXPECT_EQ(skill.worldType, WorldType::Party);
    EXPECT_TRUE(service->GetSkill({7, 3})->IsMaxLevel());
    EXPECT_FALSE(service->GetSkill({7, 4})->IsMaxLevel());
    // Drops what the start said about missing tables, so that only the messages of the look-ups
    // remain.
    errors.clear();
    EXPECT_FALSE(service->GetSkill({7, 5}));
    EXPECT_FALSE(service->GetSkill({8, 1}));
    EXPECT_THAT(errors, HasSubstr("7:5\n"));
    EXPECT_FALSE(service->GetVariable(WdVariableKey::PartySize));
    EXPECT_THAT(errors, HasSubstr("Can not found variable for PartySize\n"));

    EXPECT_EQ(service->GetEnemyLevelRule(WdAreaKey::Build(1, 1), 2)->attackBoost, 0.5f);
    EXPECT_EQ(service->GetEnemyLevelRule(WdAreaKey::partyVillage, 2)->attackBoost, 0.75f);
    // A missing level throws, unlike a missing skill or variable, which gives null and an error in
    // the log.
    EXPECT_THROW(service->GetEnemyLevelRule(WdAreaKey::village, 3), std::exception);
    EXPECT_EQ(service->petLevels.at(2)->attackBoost, 0.5f);

    EXPECT_EQ(service->GetUnlockRule(WdResourceType::Building, 3)->no, 9);  // the first of the table
    // The 0 in required1 means no requirement and is left out of the list.
    EXPECT_THAT(service->unlocks.at(9)->required, ElementsAre(12));
    EXPECT_FALSE(service->GetUnlockRule(WdResourceType::Building, 4));
    EXPECT_FALSE(service->GetBuildingLevelUpRule(1, 2));
}

/// The one row of a table with the given columns and cells.
template <class Row>
static Ref<Row> row(const std::string& columns, const std::string& cells) {
    // at(0) throws if the text gave no row, so no test goes on with a null row.
    return ReadTable<Row>(columns + "\n" + cells + "\n").at(0);
}

TEST(RuleRows, DerivedMembers) {
    auto skill = row<RuleSkill>("ccType\tccFireRate\tccDuration", "1\t\t2.5");
    EXPECT_EQ(skill->cc->type, WdCcType::Slow);
    EXPECT_EQ(skill->cc->fireRate, 0);
    EXPECT_EQ(skill->cc->duration, 2.5f);
    // Type 0 means no effect at all, even with a fire rate beside it.
    EXPECT_FALSE(row<RulePet>("ccType\tccFireRate", "0\t1")->cc);

    // The second pair has a material but the count 0 and is dropped; the third has the code 0 but
    // the count 3 and stays as recipe[1].
    auto building = row<RuleBuilding>("mat1\tmat1Count\tmat2\tmat2Count\tmat3\tmat3Count\tgateX\tgateY",
                                      "21\t6\t13\t0\t0\t3\t1.5\t-2");
    ASSERT_EQ(building->recipe.size(), 2u);  // the count alone decides
    EXPECT_EQ(building->recipe[1]->code, 0);
    EXPECT_EQ(building->gatePos, WdVec(1.5f, -2));

    using enum WdItemType;
    EXPECT_THAT(row<RuleItemMagic>("target1\ttarget2", "1\t14")->targets, ElementsAre(Weapons, Bow, Ring));
    // A group stands for itself and its members, so this one cell gives five targets.
    EXPECT_THAT(row<RuleItemMagic>("target1", "6")->targets,
                ElementsAre(Armors, Armor, Helmet, Gloves, Boots));

    EXPECT_THAT(row<RuleAreaEnemy>("code1\tcode2\tcode3", "5\t0\t7")->codes, ElementsAre(5, 7));
    EXPECT_THAT(row<RulePartyArea>("gate1\tgate2\tgate3", "1\t0\t13")->gates,
                ElementsAre(WdPartyAreaType::Battle, WdPartyAreaType::Shop));
    // Zeros aren't just skipped as in the lists above: of 0, 0 and 23 one None remains before Bat.
    EXPECT_THAT(row<RulePartySurvivalRoom>("theme1\ttheme2\ttheme3", "0\t0\t23")->themes,
                ElementsAre(WdPartyThemeType::None, WdPartyThemeType::Bat));
    EXPECT_EQ(row<RuleScript>("condition1Type", "3")->conditions.size(), 3u);
    EXPECT_THAT(row<RuleTube>("colorKeys", "ABBA")->colors, ElementsAre(1, 2, 2, 1));
    EXPECT_TRUE(row<RuleTube>("colorKeys\tno", "  \t1")->colors.empty());
}

TEST(RuleRows, ValuesInText) {
    auto variable = [](const char* value) { return row<RuleVariable>("value", value); };
    EXPECT_EQ(variable(" 12 ")->GetIntValue(), 12);
    EXPECT_EQ(variable("0.25")->GetFloatValue(), 0.25f);
    EXPECT_TRUE(variable("True")->GetBoolValue());
    EXPECT_THAT(variable("2/5/9")->GetIntListValue(), ElementsAre(2, 5, 9));
    // The empty piece between the slashes is a fault, not a 0.
    EXPECT_THROW(variable("2//9")->GetIntListValue(), std::exception);
    EXPECT_THROW(variable("many")->GetIntValue(), std::exception);
    // The value stays text until it is asked for, so the same condition can be read as a name of
    // an enum and fail as a number.
    WdScriptCondition condition{ScriptConditionType::Scroll, "Gate"};
    EXPECT_EQ(condition.GetEnumValue<WdObjectType>(), WdObjectType::Gate);
    EXPECT_THROW(condition.valueInt(), std::exception);
}

TEST(RuleRows, StatLines) {
    auto upgrade = row<RulePartyUpgrade>("code\tlevel\ttype\tv1\tcost", "5\t2\t101\t0.5\t80")->ToSkill();
    EXPECT_EQ(upgrade->key(), WdSkillKey::Build(5, 2));
    EXPECT_EQ(upgrade->type, WdSkillType::AttackUp);
    EXPECT_EQ(row<RuleWeatherStat>("type\tstatType\tminV", "1\t16\t0.1")->ToStat().magic,
              WdStatMagicType::Magic);
    EXPECT_FALSE(row<RuleBuildingStat>("type\tminV", "9\t0.3")->GetStat().cc);
}
