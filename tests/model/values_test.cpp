/*
 * Compares small value types with results written out here: random draws from a seed, roundings,
 * vectors, keys of areas and units, limits on stored records, and the clock. The tests share no
 * state; each builds its own values and can run alone. Several go through a table of cases and
 * stream the input into the message, so a failure names its case. Keys are also read back from
 * their code or text, so both directions must change together.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/Salvage.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdMaterialEntity.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdTime.hpp"
#include "game/world/WdUnitAction.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"

using testing::ElementsAre;

// Stored seeds build the same maps for ever: these sequences are fixed.
TEST(SeededRandom, RepeatsItsSequences) {
    WdRandom random(12345);
    std::vector<int> draws;
    for (int i = 0; i < 10; ++i) draws.push_back(random.NextInt(100));
    EXPECT_THAT(draws, ElementsAre(20, 35, 98, 21, 24, 11, 46, 93, 36, 87));
    // The seed is also the generator's state: this is its value after ten draws. The equal bounds
    // below return the bound without a draw, so the same seed is expected again.
    EXPECT_EQ(random.seed, 117859047675587u);
    EXPECT_EQ(random.Range(5, 5), 5);
    EXPECT_EQ(random.Range(5.f, 5.f), 5);
    EXPECT_EQ(random.seed, 117859047675587u);

    WdRandom fractions(12345);
    for (float value : {0.218002f, 0.992426f, 0.759160f})
        EXPECT_NEAR(fractions.NextFloat(1), value, 0.000001f);
    WdRandom negative(-1);
    for (int value : {750, 169, 896, 547}) EXPECT_EQ(negative.NextInt(1000), value);

    std::vector<int> items{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    WdRandom shuffler(12345);
    Shuffle(items, shuffler);
    EXPECT_THAT(items, ElementsAre(6, 9, 3, 7, 1, 4, 5, 2, 8, 0));
}

TEST(SeededRandom, PicksByWeight) {
    struct Choice {
        int rate;
    };
    std::vector<Choice> choices{{1}, {0}, {3}};
    int count[3] = {};
    WdRandom random(7);
    for (int i = 0; i < 4000; ++i) ++count[WdRandomUtil::NextIndex(choices, &random)];
    EXPECT_EQ(count[1], 0);
    // The weights sum to 4, so index 0 should take a quarter of the 4000 draws, with a standard
    // deviation of about 27; a margin of 120 leaves more than four of them.
    EXPECT_NEAR(count[0], 1000, 120);
    EXPECT_EQ(WdRandomUtil::NextIndex(std::vector<Choice>{}), 0);
    EXPECT_THROW(WdRandomUtil::Next(std::vector<Choice>{}), std::runtime_error);
}

TEST(Roundings, AreFourDifferentOnes) {
    // floor cuts towards zero and ceil goes away from it: -1.5 gives -1 and -2. round takes halves
    // away from zero and even takes them to the even neighbour, so 2.5 gives 3 and 2.
    struct {
        float value;
        int round, floor, ceil, even;
    } cases[] = {{0.5f, 1, 0, 1, 0},      {2.5f, 3, 2, 3, 2}, {-0.5f, -1, 0, -1, 0}, {-1.5f, -2, -1, -2, -2},
                 {-2.5f, -3, -2, -3, -2}, {1.2f, 1, 1, 2, 1}, {-2, -2, -2, -2, -2},  {0, 0, 0, 0, 0}};
    for (auto [value, round, floor, ceil, even] : cases) {
        EXPECT_EQ(WdUtil::Round(value), round) << value;
        EXPECT_EQ(WdUtil::Floor(value), floor) << value;
        EXPECT_EQ(WdUtil::Ceil(value), ceil) << value;
        EXPECT_EQ(WdVecInt::From({value, value}).x, even) << value;
    }
    for (auto [count, text] :
         {std::pair(999, "999"), {1000, "1.00K"}, {1234, "1.23K"}, {12345, "12.3K"}, {123456, "123K"}})
        EXPECT_EQ(WdUtil::CountToString(count), text);
}

TEST(Vectors, TurnAndMeasure) {
    EXPECT_NEAR(WdVec::Angle({1, 0}, {0, 2}), 90, 0.001);
    EXPECT_NEAR(WdVec::SignedAngle({0, 1}, {1, 0}), -90, 0.001);
    EXPECT_EQ(WdVec::Angle({}, {1, 0}), 0);
    // The 3 is held to 1, so the end point comes out and not (6, 12).
    EXPECT_EQ(WdVec::Lerp({0, 0}, {2, 4}, 3), WdVec(2, 4));
    EXPECT_EQ(WdVec(1.5f, -2).ToString(), "(x:1.5, y:-2)");
    // Only four places qualify within radius 1, so a request for 100 gets four. Their order is
    // left open.
    auto circle = WdUtil::RandomCirclePositions(100, 1);
    EXPECT_THAT(circle, testing::UnorderedElementsAre(WdVec(-1, 0), WdVec(0, -1), WdVec(0, 1), WdVec(1, 0)));
    EXPECT_EQ(WdUtil::RandomCirclePositions(5, 4).size(), 5u);
}

TEST(AreaKeys, HaveCodesAndKinds) {
    constexpr auto boss = WdPartyAreaType::Boss;
    // Codes are act * 100 + level, and the party act adds type * 100000: 6 * 100000 + 101 * 100 +
    // 5 is 610105, while act 2 with a boss stays 205.
    struct {
        WdAreaKey key;
        int code;
        bool village, shelter, dungeon, party;
    } cases[] = {{{2, 5, boss}, 205, false, false, true, false},
                 {{101, 5, boss}, 610105, false, false, true, true},
                 {WdAreaKey::village, 1, true, true, false, false},
                 {WdAreaKey::partyVillage, 10001, true, true, false, true},
                 {WdAreaKey::empty, 0, false, true, false, false},
                 {{99, 1}, 9901, false, false, true, false}};
    for (const auto& c : cases) {
        EXPECT_EQ(c.key.GetCode(), c.code);
        EXPECT_EQ(WdAreaKey::From(c.code), c.key);
        EXPECT_EQ(c.key.IsVillage(), c.village) << c.code;
        EXPECT_EQ(c.key.IsShelter(), c.shelter) << c.code;
        EXPECT_EQ(c.key.IsDungeon(), c.dungeon) << c.code;
        EXPECT_EQ(c.key.IsParty(), c.party) << c.code;
    }
    EXPECT_EQ(WdAreaKey::From(610105).type, boss);
    EXPECT_EQ(rec::toJson(WdAreaKey{101, 5, boss}), R"({"act":101,"level":5,"type":6})");
}

TEST(Records, HoldNothingThatOverflows) {
    WdAreaKey key;
    rec::fromJson(R"({"act":2147483647,"level":-3})", key);
    // The act stops at 999 and the level at 0, thus 999 * 100 + 0.
    EXPECT_EQ(key.code(), 99900);
    WdVec pos;
    rec::fromJson(R"({"x":1e30,"y":-7})", pos);
    EXPECT_EQ(pos, WdVec(1000, -7));
    WdMaterialEntity material;
    rec::fromJson(R"({"code":13,"amount":2000000000})", material);
    EXPECT_EQ(material.amount, 1'000'000);
    WdStats stats;
    rec::salvage(R"({"hpRate":1e30})", stats);
    EXPECT_EQ(stats.hpRate, 1);
    WorldEntity world;
    rec::salvage(R"({"playTime":-1e300})", world);
    EXPECT_EQ(world.playTime, -1e9);
    WdHeroStatistics applause;
    EXPECT_TRUE(rec::salvage(R"({"damage":34000000})", applause).faults.empty())
        << "long plays come that far";
    EXPECT_EQ(applause.damage, 34e6f);
}

TEST(Clock, TellsTheHour) {
    // A day has 720 seconds and an hour 30: 659.99 / 30 is just under 22, so the hour is 21.
    WdTime time(720);
    for (auto [seconds, hour] : {std::pair(719.9, 23), {720.0, 0}, {659.99, 21}, {660.0, 22}}) {
        time.SetPlayTime(seconds);
        EXPECT_EQ(time.hour, hour) << seconds;
    }
    time.SetPlayTime(1500);
    EXPECT_EQ(time.days(), 2);
    for (int hour = 0; hour < 24; ++hour)
        EXPECT_EQ(WdTime::IsDawn(hour) + WdTime::IsDay(hour) + WdTime::IsSunset(hour) + WdTime::IsNight(hour),
                  1);
}

TEST(UnitKeys, ReadTheirOwnText) {
    WdUnitKey key{WdUnitType::Npc, 7};
    EXPECT_EQ(key.ToString(), "Npc-7");
    EXPECT_EQ(WdUnitKey::From("Npc-7"), key);
    // In turn: wrong case, no number, a number without digits, an unknown kind.
    for (const char* text : {"npc-7", "Npc", "Npc-x", "Dragon-1"})
        EXPECT_THROW(WdUnitKey::From(text), std::invalid_argument) << text;
    // The inner parentheses keep the macro from splitting its argument at the comma in the braces.
    EXPECT_TRUE((WdUnitKey{WdUnitType::Enemy, 0}.IsEmpty()));
}
