/*
 * Google tests that let a hero fight in a small world and judge his weapons by what they leave in
 * the logs of hits and shots. The fixture adds the rules to its base class, so a test can go
 * through the real table of skills or heroes instead of a list of its own. A round arms the hero,
 * lets time run with until() or seconds(), and reads hits, shots() or world->pets. Rounds within a
 * test share one world, so the logs are emptied and the weapons taken away between them, or a late
 * hit would count for the next round. The last test works on the proving ground itself, by its
 * buttons.
 */
#include <gmock/gmock.h>

#include "game/combat/WdWpSkillFactory.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "tests/game/ShotsWorld.hpp"

class WeaponsTest : public ShotsWorld {
  protected:
    void SetUp() override {
        ShotsWorld::SetUp();
        // Else nobody notices which weapon has no shot of its own
        agency(WdUnitType::Hero)->projectiles.erase(0);
    }
    AutoWired<RuleService> rules;
};

/// Each weapon, fresh and evolved, in the hands of its hero, who is left alone with three enemies.
TEST_F(WeaponsTest, AllHitAndLeaveNothingBehind) {
    for (Vec2 at : {Vec2{2, 0}, {3, 1.5f}, {2.5f, -1.5f}}) dummy(at);
    for (const auto& [code, set] : rules->skills) {
        // The category at level 1 decides for the whole set, and at() throws if a set has no such
        // level.
        if (set->skills.at(1)->category != WdSkillCategory::Hero) continue;
        for (int level : {1, set->maxLevel}) {
            SCOPED_TRACE(str(code, " at level ", level));
            WdProvingGround::BringHero(*world, {.skills = {{code, level}}});
            // The world may hold another hero after BringHero(), so the fixture's pointer is set
            // again before it is used.
            hero = world->hero;
            hero->SetPosition(origin);
            hits.clear();
            EXPECT_TRUE(until([&] { return !hits.empty(); }));
            picture(str(code, '.', level));
            // The weapon goes first and the pets after it. As long as either could still attack,
            // quiet() might never hold together with the idle state.
            arm({});
            hero->actor->Refresh();
            // The loop runs over a copy, so Kill() may change world->pets meanwhile.
            for (const Ref<WdPet>& pet : std::vector(world->pets)) pet->Kill();
            EXPECT_TRUE(until([&] { return quiet() && hero->state() == WdUnitState::Idle; }));
        }
    }
}

// Asks the factory directly, without letting time run: for a skill of type AttackUp it must return
// nothing that counts as true.
TEST_F(WeaponsTest, SupportSkillsFireNothing) {
    auto action = make<WdUnitAction>();
    action->skill = {101, 1};
    action->skillType = WdSkillType::AttackUp;
    EXPECT_FALSE(WdWpSkillFactory::NewAttack(*hero, action, agency(WdUnitType::Hero)));
}

/// Who fights beside the hero: both pets that weapons bring, the one that stays, and all helpers.
TEST_F(WeaponsTest, CompanionsFight) {
    dummy({1.5f, 0});
    // The key is the code of the expected pet, the value the way to get it: pet 1 is asked for
    // directly, pets 2 and 3 come with the skills 37 and 32.
    const std::map<int, WdProvingGround::Fight> fights{
        {1, {.pet = 1}}, {2, {.skills = {{37, 1}}}}, {3, {.skills = {{32, 1}}}}};
    for (const auto& [pet, fight] : fights) {
        SCOPED_TRACE(pet);
        WdProvingGround::BringHero(*world, fight);
        hits.clear();
        // An ASSERT, because back() on an empty list of pets would be undefined.
        ASSERT_TRUE(until([&] { return !world->pets.empty() && !hits.empty(); }));
        EXPECT_EQ(world->pets.back()->code(), pet);
    }
    for (const auto& [code, row] : rules->hero) {
        // Hero 1 is the one who is being helped, so he can't be his own helper.
        if (code == 1) continue;
        SCOPED_TRACE(str("helper ", code));
        WdProvingGround::BringHero(*world, {.hero = 1, .helpers = {code}});
        hits.clear();
        EXPECT_TRUE(until([&] {
            if (presenter->scripts()->isPlaying()) presenter->scripts()->OnTouch();  // it says hello
            return !hits.empty();
        }));
        // A helper who kept his skills could deliver the hit that the next one is waited for.
        world->GetHero(code)->entity->skills.clear();
        world->GetHero(code)->RefreshSkills();
    }
}

TEST_F(WeaponsTest, ArrowsFlyInAFan) {
    dummy({4, 0});
    // Each arrow is one unit long. With duplicator 1 two of them fly side by side, 0.25 to either
    // side; with 2 the outer ones run 0.9848 ahead and 0.1737 aside, which is ten degrees off the
    // middle one.
    const struct {
        int duplicator;
        std::vector<std::array<Vec2, 2>> arrows;  // start and end, from the hero
    } cases[] = {
        {0, {{{{0.5f, 0}, {1.5f, 0}}}}},
        {1, {{{{0.5f, 0.25f}, {1.5f, 0.25f}}}, {{{0.5f, -0.25f}, {1.5f, -0.25f}}}}},
        {2,
         {{{{0.9623f, -0.2578f}, {1.9471f, -0.4315f}}},
          {{{1, 0}, {2, 0}}},
          {{{0.9623f, 0.2578f}, {1.9471f, 0.4315f}}}}},
    };
    for (const auto& c : cases) {
        arm({{1, 1}});
        hero->entity->stats.duplicator = c.duplicator;
        EXPECT_TRUE(until([&] { return !shots().empty(); }));
        // Copied as soon as the first shot is seen, so the arrows of one volley have to appear
        // together, and in the order of the table.
        const std::vector<Ref<WdProjectile>> arrows = shots();
        ASSERT_EQ(arrows.size(), c.arrows.size());
        for (size_t i = 0; i < arrows.size(); ++i) {
            EXPECT_LT((arrows[i]->from - Vec2(hero->pos()) - c.arrows[i][0]).length(), 0.001f) << i;
            EXPECT_LT((arrows[i]->to - Vec2(hero->pos()) - c.arrows[i][1]).length(), 0.001f) << i;
        }
        // The old arrows have to be gone, or shots() would hand them to the next case.
        arm({});
        EXPECT_TRUE(until([&] { return quiet(); }));
    }
}

/// Neither those who press against the hero nor those who fly or stand above the place that is struck.
TEST_F(WeaponsTest, NobodyIsTooNearOrTooHigh) {
    const struct {
        int weapon, duplicator, enemy;
        // Counted from origin: the first two enemies stand only 0.3 and 0.4 away, the others 1.5
        // or 2.
        Vec2 at;
    } cases[] = {{11, 0, 205, {0, -0.3f}}, {11, 2, 100, {0.4f, 0}}, {18, 0, 205, {2, 0}},
                 {17, 0, 305, {2, 0}},     {36, 0, 324, {2, 0}},    {31, 0, 190, {0, 1.5f}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(str(c.weapon, " against ", c.enemy));
        Ref<WdEnemy> enemy = newEnemy(c.enemy, WdVec(origin + c.at) - middle);
        // Without its ai the enemy doesn't walk away from the spot that is being tested.
        enemy->ai = nullptr;
        frames(2);
        hits.clear();
        arm({{c.weapon, 1}});
        hero->entity->stats.duplicator = c.duplicator;
        EXPECT_TRUE(until([&] { return !hits.empty(); }, 4));
        arm({});
        clear();
    }
}

TEST_F(WeaponsTest, ThePunchesGoOnWithTheNextEnemy) {
    Ref<WdEnemy> first = dummy({1.5f, 0});
    dummy({1.5f, 1.2f});
    arm({{21, 5}});  // 4 punches
    EXPECT_TRUE(until([&] { return !hits.empty(); }));
    first->Kill();
    // A punch at the dead enemy would be missing here, and the count would never reach 4.
    EXPECT_TRUE(until([&] { return hits.size() == 4; }));
    std::string who;
    // There are only two dummies, so whoever isn't the first is the second. The Ref keeps the
    // first one readable after its death.
    for (const HitLog::Hit& hit : hits) who += hit.no == first->no() ? '1' : '2';
    EXPECT_EQ(who, "1222");
}

TEST_F(WeaponsTest, NothingIsRaisedInTheNextArea) {
    dummy({2, 0});
    arm({{28, 1}});
    hero->entity->stats.duplicator = 4;  // whirlwinds, one after the other
    // Leaves at the first whirlwind, while others are still due.
    ASSERT_TRUE(until([&] { return !shots().empty(); }));
    enter(0, 1);
    seconds(0.5);
    EXPECT_THAT(shots(), testing::IsEmpty());
}

TEST_F(WorldTest, TheProvingGroundChangesByButtons) {
    WdProvingGround::Fight fight;
    EXPECT_EQ(fight.Read("skill", "12:5,101"), "");
    EXPECT_EQ(fight.Read("enemy", "105x2"), "");
    EXPECT_NE(fight.Read("enemy", "105y2"), "");
    fight.enemies.resize(1);
    // The wish has to be there before the scene opens, since the ground takes its first fight from
    // it.
    WdProvingGround::wish = fight;
    openTest();
    auto* ground = Scenes::root().getInChildren<WdProvingGround>();
    ASSERT_TRUE(until([&] { return ground->isReady; }));
    EXPECT_EQ(hero().code(), 12);
    ASSERT_TRUE(until([&] { return world().area->enemies.size() == 2; }));
    // X changes what is selected and B moves the selection on: X turns 12 into 13, then B and X
    // bring skill 13 to level 2.
    press(PadButton::X);
    EXPECT_EQ(hero().code(), 13);
    press(PadButton::B);
    press(PadButton::X);
    EXPECT_EQ(hero().mainSkill()->key(), WdSkillKey(13, 2));
    EXPECT_TRUE(shown("Level 2 of 6"));

    // Those that split leave nobody to the next ones
    for (int i = 0; i < 3; ++i) press(PadButton::B);
    press(PadButton::X);
    const int chosen = ground->fight.enemies[0].code;
    EXPECT_NE(chosen, 105);
    // The size is checked as well, because all_of() is also true for an empty area. The number
    // stays 2, as in "105x2"; only the code changes.
    EXPECT_TRUE(until([&] {
        const auto& enemies = world().area->enemies;
        return enemies.size() == 2 &&
               std::ranges::all_of(enemies, [&](const auto& e) { return e.second->code() == chosen; });
    }));
}
