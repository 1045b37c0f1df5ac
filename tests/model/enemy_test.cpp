/*
 * Checks single enemies tick by tick: when they attack, walk or stop, how rules, level and game
 * mode make up their stats, what hits and effects do, and how their records are numbered and
 * saved. The usual path is a rule row from enemyRow, an enemy from newEnemy, then tick. The enemy
 * answers with words in its stub view, which take() returns and empties. Many expectations are
 * whole texts, so the order in which the view is told things counts as much as the things
 * themselves.
 */
#include <gmock/gmock.h>

#include "game/units/WdEnemyService.hpp"
#include "tests/model/units_world.hpp"

using testing::ElementsAre;

struct EnemyTest : testing::Test, UnitsWorld {
    /// The orders of the first ticks by their numbers. The view shows the attack at once, the shot leaves
    /// with the fourth tick after, the clip ends with the eighth.
    std::map<std::string, std::vector<int>> play(const Ref<WdEnemy>& enemy, int ticks) {
        std::map<std::string, std::vector<int>> orders;
        int attackTick = 0;
        for (int n = 1; n <= ticks; ++n) {
            tick(*enemy);
            std::string told = view(enemy).take();
            if (!told.empty()) orders[told].push_back(n);
            if (told == "Attack1 ") {
                attackTick = n;
                enemy->SetState(WdUnitState::Attack1);
            } else if (attackTick && n == attackTick + 4) {
                enemy->NotifyAttackFired(*view(enemy).actions[0]);
            } else if (attackTick && n == attackTick + 8) {
                enemy->SetState(WdUnitState::Idle);
            }
            // Drops what the state changes above have told, such as "->Idle". It would otherwise
            // mix with the next tick's order and end up in the map under a wrong key.
            view(enemy).take();
        }
        return orders;
    }
};

TEST_F(EnemyTest, keepsItsRhythm) {
    enemyRow(1);
    RuleEnemy& cannon = enemyRow(2);
    cannon.ai = WdEnemyAIPattern::Cannon;
    cannon.attackSpeed = WdAttackSpeed::Fast;
    cannon.v1 = 3;
    cannon.v2 = 4;

    hero->entity->pos = {1.5f, 0};  // less the hero's radius: 1 away
    auto near = newEnemy(1);
    near->SetFoundHero(false);
    auto orders = play(near, 60);
    EXPECT_THAT(orders["Attack1 "], ElementsAre(2, 31, 60));
    // The enemy decides on every second tick: the attack of tick 2 ends with tick 10, Stop follows
    // at 11, 13 and so on, the tenth at 29, and the next attack comes at 31.
    EXPECT_EQ(orders["Stop "].front(), 11);
    EXPECT_EQ(orders["Stop "][9], 29);

    // Less the radius of 0.5 this is 1.6 away: still near enough to attack, but between attacks
    // the enemy walks closer instead of stopping.
    hero->entity->pos = {2.1f, 0};
    auto far = newEnemy(1);
    far->SetFoundHero(false);
    orders = play(far, 30);
    EXPECT_THAT(orders["Attack1 "], ElementsAre(2));
    EXPECT_EQ(orders["Walk "].size(), 10u);

    // v1 = 3 makes bursts of three shots, 17 ticks apart. The rest from 36 to 102 is 66 ticks of
    // 1/16 s, a little over the 4 s of v2.
    EXPECT_THAT(play(newEnemy(2), 210)["Attack1 "], ElementsAre(2, 19, 36, 102, 119, 136, 202));
}

TEST_F(EnemyTest, choosesByPattern) {
    struct Case {
        WdEnemyAIPattern ai;
        float distance;
        // Decides whether a Default enemy 5 away walks or stays. Within reach it isn't needed:
        // Hold and Spawn attack at 1 without it.
        bool found;
        const char* order;
    };
    for (const Case& c :
         {Case{WdEnemyAIPattern::Default, 5, false, ""}, Case{WdEnemyAIPattern::Default, 5, true, "Walk "},
          Case{WdEnemyAIPattern::Boss, 5, true, "Walk "}, Case{WdEnemyAIPattern::Hold, 5, true, ""},
          Case{WdEnemyAIPattern::Hold, 1, false, "Attack1 "},
          Case{WdEnemyAIPattern::Mole, 5, true, "Attack1 "}, Case{WdEnemyAIPattern::Mole, 1, false, ""},
          Case{WdEnemyAIPattern::Dash, 5, true, "Walk "}, Case{WdEnemyAIPattern::Spawn, 1, false, "Attack1 "},
          Case{WdEnemyAIPattern::MovingSpawn, 5, true, "Walk "}}) {
        enemyRow(1).ai = c.ai;
        // Adding the radius makes distance the gap to the hero's rim.
        hero->entity->pos = {c.distance + hero->radius(), 0};
        auto enemy = newEnemy(1);
        enemy->foundHero = c.found;
        tick(*enemy, 0.2f);
        EXPECT_EQ(view(enemy).take(), c.order) << rec::enumName(c.ai) << " at " << c.distance;
    }
}

TEST_F(EnemyTest, dashesAndSpawnsOnceInAnInterval) {
    hero->entity->pos = {1.5f, 0};
    RuleEnemy& row = enemyRow(1);
    row.v1 = 2;
    row.v2 = 0.5f;
    row.attackSpeed = WdAttackSpeed::None;  // never ready

    row.ai = WdEnemyAIPattern::Dash;
    auto dasher = newEnemy(1);
    tick(*dasher, 0.2f);
    // The dash brings both boosts although the attack itself never gets ready.
    EXPECT_EQ(view(dasher).take(), "+AttackSpeedUp +MoveSpeedUp ");
    EXPECT_FLOAT_EQ(dasher->stats()->atkSpdBoost, 1.5f);
    EXPECT_FLOAT_EQ(dasher->stats()->moveSpdBoost, 2);

    row.ai = WdEnemyAIPattern::Spawn;
    row.attackSpeed = WdAttackSpeed::Slowest;
    auto spawner = newEnemy(1);
    spawner->SetState(WdUnitState::Sp1);  // not ready when the interval passes
    tick(*spawner, 0.2f);
    spawner->SetState(WdUnitState::Idle);
    view(spawner).take();
    // Counts the tick made above. Ten more ticks of 0.2 s are the 2 s of v1, which gives 11. The
    // limit of 50 ends the loop if no order comes at all.
    int ticks = 1;
    for (; view(spawner).told.empty() && ticks < 50; ++ticks) tick(*spawner, 0.2f);
    EXPECT_EQ(ticks, 11);  // the try used the interval up
}

TEST_F(EnemyTest, triesItsSkillsFromTheLastSlotDown) {
    RuleEnemy& row = enemyRow(1);
    row.s1 = 11;
    row.s3 = 13;
    skillRow(11, 5);
    skillRow(13, 5);
    hero->entity->pos = {1.5f, 0};
    auto enemy = newEnemy(1);
    std::string orders;
    // 30 ticks of 0.2 s are 6 s, enough for the first cool-down of the skills to end and for one
    // more basic attack.
    for (int n = 0; n < 30; ++n) {
        tick(*enemy, 0.2f);
        std::string told = view(enemy).take();
        if (told == "Stop " || told.empty()) continue;
        orders += told;
        // Reports the shot at once and leaves the state alone, so the enemy is free to choose
        // again with the next tick.
        enemy->NotifyAttackFired(*view(enemy).actions[0]);
    }
    // The basic attack is ready at once, skills after their first cool-down
    EXPECT_EQ(orders, "Attack1 Attack1 Attack1 Skill3 Skill1 Attack1 ");
}

TEST_F(EnemyTest, growsWithLevelsAndRooms) {
    RuleEnemy& row = enemyRow(1);
    row.attack = 10;
    row.defense = 50;
    row.magicResist = 0.25f;
    rules->enemyLevels.at(0)->lifeBoost = 0.2f;
    rules->enemyLevels.at(0)->attackBoost = 0.5f;
    auto extra = make<RuleEnemyStatSet>(1);
    extra->Add(make<RuleEnemyStat>());
    // This stat is why the Hurt effect at the end of the test leaves the enemy idle.
    extra->stats[0]->statType = WdStatType::NeverCancel;
    rules->enemyStats.add(1, extra);

    auto enemy = newEnemy(1);
    // The base life is 100, so 100 * 1.2 = 120; the attack below is 10 * 1.5 = 15.
    EXPECT_EQ(enemy->totalLife(), 120);
    EXPECT_FLOAT_EQ(enemy->stats()->GetMaxSum(WdStatType::PhysicalAttack), 15);
    EXPECT_FLOAT_EQ(enemy->stats()->GetMaxSum(WdStatType::MagicResist), 0.25f);
    enemy->entity->lifeBoost = 0.5f;
    enemy->RefreshStat();
    // The two boosts multiply: 100 * 1.2 * 1.5 = 180, where their sum would give 170. Easy then
    // takes a fifth off: 180 * 0.8 = 144.
    EXPECT_EQ(enemy->totalLife(), 180);
    world->gameMode = WdGameMode::Easy;
    enemy->RefreshStat();
    EXPECT_EQ(enemy->totalLife(), 144);

    enemy->Hit(*damage(1, WdUnitType::Hero, effect(WdCcType::Hurt, 1)));
    tick(*enemy);
    EXPECT_EQ(enemy->state(), WdUnitState::Idle);
}

TEST_F(EnemyTest, takesHits) {
    enemyRow(1);
    auto enemy = newEnemy(1);
    EXPECT_NEAR(enemy->Hit(*damage(30)), -30, 0.01);
    enemy->SetInvincible(true);
    EXPECT_EQ(enemy->Hit(*damage(30)), 0);
    // One word for each of the two hits: an invincible enemy loses nothing but still shows the
    // hit, while the ghost below shows none.
    EXPECT_EQ(view(enemy).take(), "hit hit ");
    enemy->SetInvincible(false);
    enemy->AddCc(effect(WdCcType::Ghost, 1));
    EXPECT_EQ(enemy->Hit(*damage(30)), 0);
    EXPECT_EQ(view(enemy).take(), "");
    enemy->entity->stats.ccs.clear();

    // 70 of 100 life are left, and Hit returns what was really lost, not the 500.
    EXPECT_NEAR(enemy->Hit(*damage(500)), -70, 0.01);
    EXPECT_EQ(view(enemy).take(), "hit ->Death dead ");
    EXPECT_EQ(enemy->Hit(*damage(1)), 0);
    // Death is final: a later state is ignored.
    enemy->SetState(WdUnitState::Idle);
    EXPECT_EQ(enemy->state(), WdUnitState::Death);
}

TEST_F(EnemyTest, isHurtForAWhile) {
    enemyRow(1);
    auto enemy = newEnemy(1);
    // 0.25 s are four ticks, so the enemy is still hurt after the first and idle again after six
    // more.
    enemy->Hit(*damage(1, WdUnitType::Hero, effect(WdCcType::Hurt, 0.25f)));
    tick(*enemy);
    EXPECT_EQ(enemy->state(), WdUnitState::Hurt);
    for (int n = 0; n < 6; ++n) tick(*enemy);
    EXPECT_EQ(enemy->state(), WdUnitState::Idle);
    EXPECT_EQ(view(enemy).take(), "hit +Hurt ->Hurt -Hurt ->Idle ");

    // For a boss Hurt doesn't change the state, and the 4 s of Slow shrink to half. The tolerance
    // covers the tick that has passed.
    enemyRow(1).category = WdEnemyCategory::Boss;
    auto slow = effect(WdCcType::Slow, 4, 0.5f);
    enemy->AddCc(slow);
    enemy->AddCc(effect(WdCcType::Hurt, 1));
    tick(*enemy);
    EXPECT_EQ(enemy->state(), WdUnitState::Idle);
    EXPECT_NEAR(slow->remain, 2, 0.1);
}

TEST_F(EnemyTest, diesOfPoisonWithoutAnAttack) {
    struct Listener : Object {
        int attacks = 0;
        void OnAttack(Ref<WdDamageSet>) { ++attacks; }
    };
    auto listener = make<Listener>();
    world->eventBus->onAttack.Add(listener.get(), &Listener::OnAttack);
    enemyRow(1).body = WdEnemyBodyType::Incorruptible;
    auto enemy = newEnemy(1);
    // Enough to kill in the first tick, even a body that is Incorruptible. No attack stands behind
    // the damage, so onAttack must not fire.
    enemy->AddCc(effect(WdCcType::DotDamage, 5, 1000));
    tick(*enemy);
    EXPECT_EQ(view(enemy).take(), "+DotDamage hit ->Death -DotDamage dead ");
    EXPECT_EQ(listener->attacks, 0);
}

TEST_F(EnemyTest, tellsItsNeighboursOfTheHero) {
    enemyRow(1);
    Ref<WdEnemy> chain[] = {newEnemy(1, {0, 0}), newEnemy(1, {2, 0}), newEnemy(1, {4, 0})};
    // Each radar shows all three, so distance decides who is told. A hit by an enemy tells nobody.
    // The hero's hit also reaches chain[1], 2 away, but not chain[2], 4 away, and chain[1] doesn't
    // pass the news on.
    for (auto& enemy : chain)
        for (auto& other : chain) view(enemy).core_->radar_->units.push_back(other);
    chain[0]->Hit(*damage(1, WdUnitType::Enemy));
    EXPECT_FALSE(chain[0]->foundHero);
    chain[0]->Hit(*damage(1));
    EXPECT_TRUE(chain[0]->foundHero && chain[1]->foundHero);
    EXPECT_FALSE(chain[2]->foundHero);
}

TEST_F(EnemyTest, worksWithoutAView) {
    enemyRow(1);
    auto enemy = newEnemy(1);
    // From here on the enemy has no actor: moving, effects, ticks and hits must work without one,
    // and talkBoxPos falls back to an empty Vec3.
    enemy->RemoveActor();
    enemy->SetPosition({1, 1});
    enemy->AddCc(effect(WdCcType::Hurt, 1));
    tick(*enemy);
    EXPECT_NEAR(enemy->Hit(*damage(500)), -100, 0.01);
    EXPECT_EQ(enemy->talkBoxPos(), Vec3());
}

TEST_F(EnemyTest, recordsBelongToAreas) {
    auto service = make<WdEnemyService>();
    WdAreaKey dungeon = WdAreaKey::Build(1, 1);
    EXPECT_FALSE(service->NewEnemy(WdAreaKey::village, 1, 1, 1, {}, false));
    EXPECT_FALSE(service->NewEnemy(WdAreaKey::partyVillage, 1, 1, 1, {}, false));
    EXPECT_EQ(service->NewEnemy(dungeon, 1, 1, 1, {}, false)->no, 1);
    EXPECT_EQ(service->NewEnemy(dungeon, 1, 1, 1, {}, false)->no, 2);
    service->Delete(2);
    // The number of a deleted record isn't given out again, although 1 is now the highest left.
    EXPECT_EQ(service->NewEnemy(dungeon, 1, 1, 1, {}, false)->no, 3);
    EXPECT_EQ(service->GetEnemies(dungeon).size(), 2u);
    // A new dungeon starts without the old records.
    service->OnReadyDungeon({});
    EXPECT_TRUE(service->GetEnemies(dungeon).empty());

    auto row = make<RuleVariable>();
    row->value = "0.2";
    rules->variables.add(WdVariableKey::PartyEnemySpeedBoost, row);
    EXPECT_FLOAT_EQ(service->GetPartyEnemySpeedBoost(), 0.2f);
    rules->variables.clear();
    EXPECT_FLOAT_EQ(service->GetPartyEnemySpeedBoost(), 0.2f);
}

TEST_F(EnemyTest, recordSurvivesTheSave) {
    enemyRow(1);
    auto enemy = newEnemy(1, {1.5f, 2});
    enemy->Hit(*damage(50, WdUnitType::Hero, effect(WdCcType::Slow, 3, 0.3f)));
    std::string saved = rec::toJson(*enemy->entity);
    // The literal fixes the format of the save: a renamed, added or moved field fails here. Life
    // is stored as a share, 50 of 100 = 0.5, not in points.
    EXPECT_EQ(
        saved,
        R"({"no":1,"area":{"act":1,"level":3,"type":0},"code":1,"sight":6,"level":0,"rewardRate":0,)"
        R"("pos":{"x":1.5,"y":2},"stats":{"hpRate":0.5,"ccs":{"Slow":[{"type":1,"effect":0,"v1":0.3,"v2":0,)"
        R"("remain":3,"nextTick":0}]},"ccImmune":[]},"boss":false,"isBorn":false,"lifeBoost":0})");
    auto loaded = make<WdEnemyEntity>();
    rec::fromJson(saved, *loaded);
    auto again = make<WdEnemy>(loaded);
    // The record holds no full life. Boot ties the enemy to the world's rules, and only with the
    // life from there does the share become points again: 0.5 * 100 = 50.
    again->Boot(*world);
    EXPECT_EQ(again->hp(), 50);
    EXPECT_TRUE(again->stats()->HasCc(WdCcType::Slow));
}
