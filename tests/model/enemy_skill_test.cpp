/*
 * Runs the enemies' skills one at a time, without real projectiles or animations. The fixture puts
 * StubProjectiles in the place of the projectile helper, use() starts a skill as a routine on the
 * core of the enemy's view, and step() moves scheduler, clock and due work on. The tests raise by
 * hand the animation events on which a skill summons or shoots. What came of it is read from the
 * recorded shots, the area's enemies and the words told to the view's core.
 */
#include <gmock/gmock.h>

#include "game/units/WdEmAttackHelpers.hpp"
#include "game/units/WdEmSkillFactory.hpp"
#include "game/units/WdEnemyService.hpp"
#include "tests/model/units_world.hpp"

struct StubProjectiles : Object, WdIEmProjectileHelper {
    struct Shot {
        int anchor;
        float rate;
        WdVec to;
        std::vector<WdStat> lines;
        int code;
    };
    std::vector<Shot> shots;
    // The skill's own callback, kept so that a test can move the aim itself.
    std::function<void(WdVec)> guide;

    void Fire(WdUnitActionType, float rate, WdVec to, float, std::vector<WdStat> lines, int code) override {
        shots.push_back({prjIndex, rate, to, lines, code});
    }
    void PlayGuide(float, std::function<void(WdVec)> onUpdate) override { guide = onUpdate; }
};

struct EnemySkillTest : testing::Test, UnitsWorld {
    Ref<StubProjectiles> projectiles = make<StubProjectiles>();
    Ref<WdEnemy> enemy;
    Ref<WdIWpAttack> skill;
    Ref<WdUnitAction> action;
    Handle<> running;

    EnemySkillTest() {
        WdIEmProjectileHelper::make = [this](WdEnemy&) -> Ref<WdIEmProjectileHelper> { return projectiles; };
        enterArea();
        hero->entity->pos = {6.5f, 2.5f};
        RuleEnemy& row = enemyRow(1);
        row.s1 = row.s2 = row.s3 = row.s4 = 1;
        RuleEnemySkill& skillRow = this->skillRow(1, 5);
        // v1 is the code that skills 22 and 36 summon below, minV the rate with which skill 31
        // shoots.
        skillRow.v1 = 77;
        skillRow.minV = 0.5f;
        for (int code : {77, 335, 420, 430, 525, 635, 835, 840, 800}) enemyRow(code);
        enemy = newEnemy(1, {6, 5});
        area->enemies[enemy->no()] = enemy;  // an area without enemies takes no new ones
    }
    ~EnemySkillTest() override {
        // make is static and its lambda points to this fixture, so it would dangle once the test
        // is over.
        WdIEmProjectileHelper::make = nullptr;
        projectiles->guide = nullptr;
    }

    void use(int code, WdUnitActionType slot = WdUnitActionType::Skill1) {
        skill = WdEmSkillFactory::NewSkill(*enemy, code);
        action = make<WdUnitAction>(slot);
        running = view(enemy).core_->Run(skill->Run(action));
    }
    void step(float seconds) {
        // 1/64 is exact in binary, so t gathers no rounding error. step(0.3f) takes 20 ticks,
        // 0.3125 s, since 19/64 is still below 0.3.
        constexpr float dt = 1 / 64.f;
        for (float t = 0; t < seconds; t += dt) {
            Scheduler::stepFrame(dt);
            world->time.OnTick(dt);
            helper->runDue();
        }
    }
    /// The codes of all enemies but the summoner.
    std::vector<int> summoned() {
        std::vector<int> codes;
        for (const auto& [no, other] : area->enemies)
            if (other != enemy) codes.push_back(other->code());
        return codes;
    }
    void useAndRaise(int code, const std::string& event, WdUnitActionType slot = WdUnitActionType::Skill1) {
        use(code, slot);
        step(0.3f);  // into the second clip of the longest ones
        skill->OnAnimEvent(event);
    }
};

TEST_F(EnemySkillTest, summon) {
    struct Case {
        int code;
        WdUnitActionType slot;
        WorldType world;
        // The codes that may come, while count says how many must: skill 26 may bring 335 or 420
        // in any mixture.
        std::vector<int> any;
        size_t count;
    };
    using enum WdUnitActionType;
    for (const Case& c :
         {Case{26, Skill1, WorldType::Scenario, {335, 420}, 2}, Case{26, Skill1, WorldType::Party, {430}, 2},
          Case{33, Skill1, WorldType::Scenario, {}, 0}, Case{36, Skill1, WorldType::Party, {77}, 3},
          Case{36, Skill2, WorldType::Scenario, {77}, 2}, Case{22, Skill2, WorldType::Scenario, {77}, 1},
          Case{44, Skill4, WorldType::Scenario, {835, 840}, 2}, Case{44, Skill1, WorldType::Party, {}, 0}}) {
        // Starts again with the summoner alone, or the minions of the last case would be counted
        // too.
        area->enemies = {{enemy->no(), enemy}};
        world->worldType = c.world;
        useAndRaise(c.code, "fire", c.slot);
        std::vector<int> codes = summoned();
        EXPECT_EQ(codes.size(), c.count) << c.code;
        for (int code : codes) EXPECT_THAT(c.any, testing::Contains(code));
        // Gives the routine time to end, which must leave the enemy idle for the next case.
        step(1);
        EXPECT_TRUE(running.done());
        EXPECT_EQ(enemy->state(), WdUnitState::Idle);
    }
}

TEST_F(EnemySkillTest, summonOnFreeCellsOnly) {
    for (int y : {2, 3})
        for (int x = 0; x < 12; ++x) area->bp().map->At(x, y).type = BpTileType::Corridor;
    // Of rows 2 and 3 just two cells become room again, and the hero holds the second. So one
    // minion comes instead of two, to the middle of the first cell, (7.5, 3.5).
    area->bp().map->At(7, 3).type = BpTileType::Room;
    area->bp().map->At(8, 3).type = BpTileType::Room;
    area->occupied[{8, 3}] = hero;
    useAndRaise(26, "fire");
    ASSERT_EQ(summoned().size(), 1u);
    // The map is sorted by number and the minion came later, so the last entry is not the
    // summoner.
    const WdEnemy& minion = *area->enemies.rbegin()->second;
    EXPECT_EQ(minion.pos(), WdVec(7.5f, 3.5f));
    EXPECT_TRUE(minion.foundHero && minion.entity->rewardRate == 0);
}

TEST_F(EnemySkillTest, shoot) {
    useAndRaise(31, "fire");  // still waits
    EXPECT_EQ(projectiles->shots.back().rate, 0.5f);
    step(1);
    useAndRaise(27, "guide");
    projectiles->guide({3, 3});
    skill->OnAnimEvent("fire");
    EXPECT_EQ(projectiles->shots.back().to, WdVec(3, 3));
    EXPECT_GT(enemy->attackCores.at(WdUnitActionType::Skill1).lastAttack, 0);

    // What a shot carries depends on the event: fire3 brings a Hurt line, fire1 of the same skill
    // none.
    useAndRaise(37, "fire3");
    EXPECT_EQ(projectiles->shots.back().code, 100373);
    EXPECT_EQ(projectiles->shots.back().lines.at(0).cc->type, WdCcType::Hurt);
    skill->OnAnimEvent("fire1");
    EXPECT_TRUE(projectiles->shots.back().lines.empty());

    useAndRaise(43, "fire");
    EXPECT_EQ(projectiles->shots.back().anchor, 5);
    // With the hero dead, a further fire event must add no shot.
    hero->entity->stats.Kill();
    size_t before = projectiles->shots.size();
    skill->OnAnimEvent("fire");
    EXPECT_EQ(projectiles->shots.size(), before);
}

TEST_F(EnemySkillTest, slideToTheMiddleOfTheRoom) {
    enemy->entity->pos = {10, 5};
    use(42);
    step(0.3f);
    skill->OnAnimEvent("fire");
    step(0.5f);
    EXPECT_EQ(projectiles->shots.size(), 8u);
    EXPECT_EQ(projectiles->shots[1].to, WdVec(4, -1));
    step(1.5f);
    // The three steps are 20 + 32 + 96 = 148 ticks, about 2.3 s, in which it slides 1.95 to the
    // left.
    EXPECT_NEAR(enemy->pos().x, 10 - 1.95, 0.1);

    float x = enemy->pos().x;
    use(42);
    step(1.5f);
    EXPECT_LT(enemy->pos().x, x);
    // Death in the middle of a slide must stop it: half a second later x is unchanged.
    skill->OnDead();
    x = enemy->pos().x;
    step(0.5f);
    EXPECT_EQ(enemy->pos().x, x);
}

TEST_F(EnemySkillTest, leapAndProtect) {
    use(501);
    step(1.2f);
    EXPECT_EQ(view(enemy).core_->told, "collider off ");
    step(1);
    // told is not cleared in between, so the second text still contains the first.
    EXPECT_EQ(view(enemy).core_->told, "collider off collider on ");
    // Measured from the corner of the hero's cell, (6, 2): it lands more than 2 and at most 3
    // away, hence 4 and 9 for the square.
    WdVec landed = enemy->pos() - WdVec(6, 2);
    EXPECT_TRUE(landed.Len2() > 4 && landed.Len2() <= 9) << enemy->pos().ToString();

    use(502);
    // The protection lasts about a second: now the hit takes nothing, after 1.1 s the same hit
    // takes its 10.
    EXPECT_EQ(enemy->Hit(*damage(10)), 0);
    step(1.1f);
    EXPECT_NEAR(enemy->Hit(*damage(10)), -10, 0.01);
    EXPECT_THAT(view(enemy).core_->told, testing::EndsWith("set1 set0 "));

    EXPECT_FALSE(WdEmSkillFactory::NewSkill(*enemy, 999));
}
