#include "game/combat/WdWpSkillFactory.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/RuleService.hpp"
#include "tests/game/ShotsWorld.hpp"

class WeaponsTest : public ShotsWorld {
  protected:
    AutoWired<RuleService> rules;
};

/// Each weapon of the cast, fresh and complete, in the hands of a hero who is left alone with three enemies.
TEST_F(WeaponsTest, AllHitAndLeaveNothingBehind) {
    for (Vec2 at : {Vec2{2, 0}, {3, 1.5f}, {2.5f, -1.5f}}) dummy(at);
    for (int code :
         {1, 5, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 30, 31, 34, 35, 36}) {
        for (int level : {1, 6}) {
            if (!rules->skills.at(code)->skills.contains(level)) continue;
            hits.clear();
            arm({{code, level}});
            EXPECT_TRUE(until([&] { return !hits.empty(); }, 3)) << code << " at level " << level;
            picture(str(code, '.', level));
            arm({});
            EXPECT_TRUE(until([&] { return quiet() && hero->state() == WdUnitState::Idle; })) << code;
        }
    }
}

TEST_F(WeaponsTest, SomeBringFriends) {
    dummy({2, 0});
    for (auto [skill, pet] : {std::pair{32, 3}, {37, 2}}) {
        arm({{skill, 1}});
        EXPECT_TRUE(until([&] { return !world->pets.empty() && world->pets.back()->code() == pet; }))
            << skill;
    }
    auto action = make<WdUnitAction>();
    action->skill = {101, 1};
    action->skillType = WdSkillType::AttackUp;
    EXPECT_FALSE(WdWpSkillFactory::NewAttack(*hero, action, agency(WdUnitType::Hero)));
}

TEST_F(WeaponsTest, ArrowsFlyInAFan) {
    dummy({4, 0});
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
        arm({{11, 1}});
        hero->entity->stats.duplicator = c.duplicator;
        EXPECT_TRUE(until([&] { return !shots().empty(); }));
        const std::vector<Ref<WdProjectile>> arrows = shots();
        ASSERT_EQ(arrows.size(), c.arrows.size());
        for (size_t i = 0; i < arrows.size(); ++i) {
            EXPECT_LT((arrows[i]->from - Vec2(hero->pos()) - c.arrows[i][0]).length(), 0.001f) << i;
            EXPECT_LT((arrows[i]->to - Vec2(hero->pos()) - c.arrows[i][1]).length(), 0.001f) << i;
        }
        arm({});
        EXPECT_TRUE(until([&] { return quiet(); }));
    }
}

TEST_F(WeaponsTest, ThePunchesGoOnWithTheNextEnemy) {
    Ref<WdEnemy> first = dummy({1.5f, 0});
    dummy({1.5f, 1.2f});
    arm({{21, 5}});  // 4 punches
    EXPECT_TRUE(until([&] { return !hits.empty(); }));
    first->Kill();
    EXPECT_TRUE(until([&] { return hits.size() == 4; }));
    std::string who;
    for (const HitLog::Hit& hit : hits) who += hit.no == first->no() ? '1' : '2';
    EXPECT_EQ(who, "1222");
}
