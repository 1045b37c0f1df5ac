/*
 * Puts enemies near a hero and checks what their attacks, skills and deaths do to him and to the
 * area. Enemies either act by themselves, follow an order given through PlayAction, or have an
 * attack object built for them whose events, such as "fire", the test calls by hand. Results are
 * read from the wounds of the hero, the shots in the air, the enemies of the area and the
 * lastAttack time of an attack. These are shared by all that happens in a test, so loops call
 * nextRound() or clear(), or wait for shots to vanish, before the next enemy or blow is judged.
 */
#include <gmock/gmock.h>

#include "engine/animation/Clip.hpp"
#include "game/combat/WdEmMeleeAttack.hpp"
#include "game/units/WdEmSkillFactory.hpp"
#include "game/views/WdProjectileAgency.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "tests/game/Ring.hpp"

class EnemyAttacksTest : public Ring {
  protected:
    void SetUp() override {
        Ring::SetUp();
        // Else nobody notices who has no shot of his own
        WdUnitFactory::instance->GetProjectileAgency(WdUnitType::Enemy)->projectiles.erase(0);
    }
    /// Of an enemy that does nothing by itself.
    Ref<WdEnemy> tamed(int code, WdVec fromHero) {
        Ref<WdEnemy> enemy = newEnemy(code, fromHero);
        // Without an ai it acts on orders alone, and the large life keeps stray hits from ending
        // it, while Kill() still does.
        enemy->ai = nullptr;
        enemy->stats()->totalLife = 100000;
        frames(2);
        return enemy;
    }
    static Ref<WdUnitAction> order(WdUnitActionType type = WdUnitActionType::Attack1) {
        return make<WdUnitAction>(type);
    }
    /// Where shots fly to, as seen from a point.
    std::vector<WdVec> aims(WdVec from) const {
        // These are offsets to the target point, not directions: their length counts in the
        // comparisons too.
        std::vector<WdVec> all;
        for (const auto& shot : shots()) all.push_back(WdVec(shot->to) - from);
        return all;
    }
};

MATCHER_P2(IsAt, x, y, "") { return std::abs(arg.x - x) < 0.01f && std::abs(arg.y - y) < 0.01f; }

/// What each enemy does when it is left alone with a hero: 0 nothing, 1 it hurts, 2 it brings others.
static int deedOf(int code) {
    static const std::set<int> wombs{220, 315, 405, 430, 740, 810, 814, 894}, harmless{135, 190};
    // A womb is asked only for others, not for wounds, and the harmless are not waited for at all.
    return wombs.contains(code) ? 2 : harmless.contains(code) ? 0 : 1;
}
/// How many are there once it has fallen.
static size_t heirsOf(int code) {
    static const std::map<int, size_t> heirs{{105, 2}, {109, 2}, {600, 1}, {815, 2}, {315, 2},
                                             {430, 3}, {740, 3}, {810, 1}, {814, 1}};
    // A code that is not in the map leaves nobody behind.
    return heirs.contains(code) ? heirs.at(code) : 0;
}

TEST_F(EnemyAttacksTest, AllFightFallAndLeaveNothing) {
    std::vector<Ref<WdEnemy>> fallen;
    const auto& enemies = world->area->enemies;
    for (const auto& [code, row] : BeanContainer::GetBean<RuleService>()->enemies) {
        SCOPED_TRACE(code);
        EXPECT_TRUE(WdEmAttackFactory::makers().contains(code)) << "no attack of its own";
        nextRound();
        Ref<WdEnemy> enemy = newEnemy(code, {2.2f, 0});
        enemy->stats()->totalLife = 100000;
        // It has to notice the hero by itself, as it would in play.
        enemy->SetFoundHero(false);
        const int deed = deedOf(code);
        // The enemy itself is one of those counted, so more than 2 means that it has brought at
        // least two.
        EXPECT_TRUE(until([&] { return deed == 2 ? enemies.size() > 2 : deed == 0 || wounds->sum > 0; }));

        // Counts all but the enemy itself: with two brought there are 3 - 1 = 2 others. If it has
        // already left the map, contains() gives 0 and nothing is taken off.
        const size_t others = enemies.size() - enemies.contains(enemy->no());
        // Some die of their own attack while the loop above waits.
        if (!enemy->IsDead()) enemy->Kill();
        seconds(1);
        EXPECT_EQ(enemies.size(), others + heirsOf(code));
        clear();
        EXPECT_FALSE(enemy->actor);
        // Kept on purpose, so that the references can be counted at the end.
        fallen.push_back(enemy);
    }
    // Bodies that stay and parked views and shots may remember them, nobody else
    world->area->deadBodies.clear();
    scene("Factory");
    // The one reference left is that of fallen. A second would mean that something, such as an
    // attack or a listener, still holds an enemy that has gone.
    for (const auto& enemy : fallen) EXPECT_EQ(enemy->life()->refs, 1u) << enemy->code();
}

TEST_F(EnemyAttacksTest, AllSpecialSkillsWork) {
    for (const auto& [code, row] : BeanContainer::GetBean<RuleService>()->enemies) {
        // A zero here means a row without special skills.
        if (row->s1 == 0) continue;
        Ref<WdEnemy> boss = tamed(code, {4, 0});
        for (const auto& [slot, skill] : boss->skills) {
            SCOPED_TRACE(str(code, " uses ", skill->code));
            const double last = boss->attackCores.at(slot).lastAttack;
            const size_t enemies = world->area->enemies.size();
            // These three codes start as having had an effect, since they need show neither a shot
            // nor a new enemy.
            bool isDone = false, hasEffect = std::set{214, 501, 502}.contains(skill->code);
            auto use = order(slot);
            use->onDone = [&] { isDone = true; };
            boss->PlayAction(use);
            EXPECT_TRUE(until([&] {
                // Remembered once seen, because a shot may be gone again before the skill is done.
                hasEffect = hasEffect || !shots().empty() || world->area->enemies.size() > enemies;
                // Done is not enough: the next skill must start from Idle.
                return isDone && boss->state() == WdUnitState::Idle;
            }));
            EXPECT_TRUE(hasEffect);
            EXPECT_GT(boss->attackCores.at(slot).lastAttack, last);
            // Shots still flying would be taken for the effect of the next skill.
            EXPECT_TRUE(until([&] { return shots().empty(); }));
        }
        clear();
    }
}

TEST_F(EnemyAttacksTest, OvercastTakesHisBreathOnTheWay) {
    Ref<WdEnemy> cloud = tamed(2999, {4, 0});
    const WdUnitActionType breath = WdUnitActionType::Skill4;
    const double last = cloud->attackCores.at(breath).lastAttack;
    // The other skills are tried from a standstill; this one has to start out of a walk. Its
    // lastAttack moving on shows that the breath was really taken.
    cloud->SetState(WdUnitState::Walk);
    frames(2);
    cloud->PlayAction(order(breath));
    EXPECT_TRUE(until([&] { return cloud->attackCores.at(breath).lastAttack > last; }))
        << "he would breathe for ever, and nobody could hurt him";
}

TEST_F(EnemyAttacksTest, LaterOnesBringLess) {
    Ref<WdEnemy> womb = tamed(894, {3, 0});
    Ref<WdIWpAttack> attack = WdEmAttackFactory::NewAttack(*womb);
    std::vector<float> rewards;
    // No listener shall answer the births, so that the rewards are seen as the attack set them.
    world->eventBus->onEnemyBorn.Clear();
    for (int i = 0; i < 3; ++i) {
        attack->OnAnimEvent("fire");
        // The map is sorted by number and a newcomer has the highest, so the last entry is the one
        // just born. The same attack object is used throughout, and its births are worth 1, then
        // 0.5, then nothing.
        rewards.push_back(world->area->enemies.rbegin()->second->entity->rewardRate);
    }
    EXPECT_THAT(rewards, testing::ElementsAre(1, 0.5f, 0));

    world->area->enemies.clear();  // cleared
    // An event that comes late, when the area has no enemies left, must not fill it again.
    attack->OnAnimEvent("fire");
    EXPECT_TRUE(world->area->enemies.empty());
}

TEST_F(EnemyAttacksTest, TwoStandWhereOneFell) {
    Ref<WdEnemy> enemy = tamed(105, {-3, 0});
    // Read before the kill, while the enemy still has its view.
    const WdVec place = view(enemy).unitCore->spawnAnchor->position();
    enemy->Kill();
    // Long enough for the heirs to be born, short enough that they still stand where they were
    // put: 1 above and 1 below the place.
    seconds(0.15f);
    std::vector<WdVec> heirs;
    for (const auto& [no, heir] : world->area->enemies)
        if (heir->code() == 100) heirs.push_back(heir->pos() - place);
    EXPECT_THAT(heirs, testing::ElementsAre(IsAt(0, 1), IsAt(0, -1)));
}

TEST_F(EnemyAttacksTest, ShotsInManyDirections) {
    const float high = std::sqrt(0.75f);
    Ref<WdEnemy> cap = tamed(115, {-3, 0});
    const WdVec place = view(cap).unitCore->spawnAnchor->position();
    Ref<WdIWpAttack> attack = WdEmAttackFactory::NewAttack(*cap);
    attack->OnDead();  // before its first attack
    EXPECT_TRUE(shots().empty());
    // Running the attack gives it its aim; the "fire" after it is called by hand, without waiting
    // for the clip.
    cap->core()->Run(attack->Run(order()));
    attack->OnAnimEvent("fire");
    const WdVec ahead = WdUnitUtil::GetDirection(place, WdShotScene::bodyOf(*hero));
    // The angle is 60 degrees in radians. Adding ahead to itself turned by 60 gives a point 30
    // degrees off the line to the hero, so the three shots fan out over 60 degrees.
    const WdVec left = ahead + ahead.Rotate(1.0471976f), right = ahead + ahead.Rotate(-1.0471976f);
    EXPECT_THAT(aims(place),
                testing::ElementsAre(IsAt(ahead.x, ahead.y), IsAt(left.x, left.y), IsAt(right.x, right.y)));
    // Lets the first three shots vanish, so that those of the death are counted alone.
    seconds(3);
    attack->OnDead();
    // Six shots, 60 degrees apart, all 1 away: the second aims at (cos 60, sin 60) = (0.5, 0.866),
    // where 0.866 is the root of 0.75. They come only if an attack has run before the death.
    EXPECT_THAT(aims(place), testing::ElementsAre(IsAt(1, 0), IsAt(0.5f, high), IsAt(-0.5f, high),
                                                  IsAt(-1, 0), IsAt(-0.5f, -high), IsAt(0.5f, -high)));
    seconds(3);

    Ref<WdEnemy> pot = tamed(401, {-3, 0});
    pot->Kill();
    // The pot needs no attack before: its four shots, along the axes, are there as soon as it is
    // killed.
    EXPECT_THAT(aims(pot->pos()), testing::ElementsAre(IsAt(0, 1), IsAt(-1, 0), IsAt(1, 0), IsAt(0, -1)));
}

TEST_F(EnemyAttacksTest, FourWindsInTurn) {
    Ref<WdEnemy> vane = tamed(698, {5, 0});
    // One attack object for all five shots, since it is the one that remembers whose turn it is.
    Ref<WdIWpAttack> attack = WdEmAttackFactory::NewAttack(*vane);
    std::vector<int> codes;
    for (int i = 0; i < 5; ++i) {
        Handle<> running = vane->core()->Run(attack->Run(order()));
        attack->OnAnimEvent("fire");
        const Ref<WdProjectile> shot = shots().back();
        codes.push_back(shot->code());
        // The first wind carries one kind of damage and the other three carry two; the fifth shot,
        // i = 4, is the first wind again.
        EXPECT_EQ(shot->attack->attacks.size(), i % 4 == 0 ? 1u : 2u);
        // The run has to be over before the next one starts.
        EXPECT_TRUE(until([&] { return running.done(); }));
    }
    EXPECT_THAT(codes, testing::ElementsAre(6981, 6982, 6983, 6984, 6981));
}

TEST_F(EnemyAttacksTest, WhoIsHitShootsBackNowAndThen) {
    for (int code : {335, 899}) {
        Ref<WdEnemy> enemy = tamed(code, {5, 0});
        Ref<WdIWpAttack> attack = WdEmAttackFactory::NewAttack(*enemy);
        // Shots of the enemy before may still be flying, so the count is taken relative to them.
        const size_t before = shots().size();
        attack->OnDamage(*make<WdDamageSet>());
        frames(10);
        // Only ten frames after the first hit, too soon for another answer: two hits, one shot.
        attack->OnDamage(*make<WdDamageSet>());
        EXPECT_EQ(shots().size(), before + 1) << code;
    }
}

TEST_F(EnemyAttacksTest, BlowsReachAsFarAsTheRowSays) {
    struct Case {
        int code;
        float distance;
        // Says whether the blow comes with the enemy's death instead of from an ordinary attack,
        // and whether it must reach the hero.
        bool dies, hits;
        WdAttackRange range{};  // instead of its own
    };
    // Cases come in pairs just inside and just outside the reach: enemy 100 hits at 1.7 and misses
    // at 1.9. Enemy 215 misses at 1.9 by its own row, but hits there with Short, which in turn
    // ends before 2.1.
    for (const Case& c :
         {Case{100, 1.7f, false, true}, Case{100, 1.9f, false, false}, Case{215, 1.8f, true, true},
          Case{215, 1.9f, true, false}, Case{215, 1.9f, true, true, WdAttackRange::Short},
          Case{215, 2.1f, true, false, WdAttackRange::Short}, Case{225, 2.7f, true, true},
          Case{225, 2.9f, true, false}, Case{805, 2.3f, true, true}, Case{805, 2.4f, true, false}}) {
        nextRound();
        // (0.6, -0.8) is 1 long, so the enemy stands exactly distance away, and on a slant, where
        // a reach measured along one axis would give itself away.
        Ref<WdEnemy> enemy = tamed(c.code, WdVec(0.6f, -0.8f) * c.distance);
        if (c.range != WdAttackRange::None) {
            // The row is copied before it is changed, so that other enemies of this code keep
            // theirs.
            enemy->rule = make<RuleEnemy>(*enemy->rule);
            enemy->rule->attackRange = c.range;
        }
        const double last = enemy->attackCores.at(WdUnitActionType::Attack1).lastAttack;
        if (c.dies) {
            enemy->Kill();
        } else {
            Ref<WdIWpAttack> attack = WdEmAttackFactory::NewAttack(*enemy);
            enemy->core()->Run(attack->Run(order()));
            attack->OnAnimEvent("fire");
            EXPECT_GT(enemy->attackCores.at(WdUnitActionType::Attack1).lastAttack, last);  // also on a miss
        }
        // The wound may come some time after the blow, so a miss is believed only after this wait.
        seconds(1.1f);
        EXPECT_EQ(wounds->sum > 0, c.hits) << c.code << " at " << c.distance;
        clear();
    }
}

TEST_F(EnemyAttacksTest, WhoStrikesFromNearIsHeardBefore) {
    for (const auto& [code, rule] : BeanContainer::GetBean<RuleService>()->enemies) {
        const Ref<WdEnemy> enemy = tamed(code, {5, 0});
        const auto attack = WdEmAttackFactory::NewAttack(*enemy);
        // Some run up or draw back in a clip of its own
        std::string calls;
        // Calls of both clips are joined in the order they play, as in "OnSoundFx OnAnimEvent "; a
        // clip that the enemy lacks adds nothing.
        for (const char* clip : {"Sp1", "Attack1"})
            if (const auto found = ClipSet::byName(str("enemy/", code))->find(clip))
                for (const ClipEvent& event : found->events) calls += event.call + ' ';
        const std::string lack = str("Clips/sounds.yaml has no blow of enemy ", code);
        if (cast<WdEmMeleeAttack>(attack)) {
            // Exactly one sound and one blow, the sound first. The wider kind below may have more
            // events, as long as a sound opens them.
            EXPECT_EQ(calls, "OnSoundFx OnAnimEvent ") << lack;
        } else if (cast<WdEmBlow>(attack)) {
            EXPECT_TRUE(calls.starts_with("OnSoundFx ")) << lack;
        }
        clear();
    }
}

TEST_F(EnemyAttacksTest, WallsStopADashAndTurnACharge) {
    const RectInt room = world->area->bp().rooms.back()->rect;
    for (int code : {510, 635}) {
        Ref<WdEnemy> enemy = tamed(code, {});
        // The hero stands between wall and enemy, 1 and 2 from the wall, so that the run is aimed
        // at the wall.
        hero->SetPosition({float(room.xMin) + 1, middle.y});
        enemy->SetPosition({float(room.xMin) + 2, middle.y + 0.2f});
        frames(2);
        enemy->PlayAction(order());
        EXPECT_TRUE(until([&] { return enemy->state() == WdUnitState::Attack1; }));
        // Once the run has begun the hero is taken out of the way, and only the wall can end it.
        hero->SetPosition(middle);
        float nearest = 100;
        EXPECT_TRUE(until([&] {
            nearest = std::min(nearest, enemy->pos().x - float(room.xMin));
            return enemy->state() == WdUnitState::Idle;
        }));
        // It came closer than the hero had stood, but never into the wall.
        EXPECT_TRUE(nearest > 0 && nearest < 1) << nearest;
        // Both set out at 2 from the wall. The dash of 510 stops on the near side of that; the
        // charge of 635 turns round and ends beyond it.
        EXPECT_EQ(enemy->pos().x > float(room.xMin) + 2, code == 635);
        clear();
    }
}

TEST_F(EnemyAttacksTest, EveryDashThroughTheHeroHits) {
    // Each dash carries the hound past the hero, so the next one starts from wherever the last one
    // ended.
    Ref<WdEnemy> hound = tamed(510, {1.5f, 0});
    for (int i = 0; i < 4; ++i) {
        nextRound();
        hound->PlayAction(order());
        EXPECT_TRUE(until([&] { return hound->state() == WdUnitState::Attack1; }));
        EXPECT_TRUE(until([&] { return hound->state() == WdUnitState::Idle; }));
        EXPECT_GT(wounds->sum, 0) << "dash " << i + 1;
    }
}

TEST_F(EnemyAttacksTest, LeapsAtTheHero) {
    Ref<WdEnemy> king = tamed(299, {4, 0});
    const WdVec from = king->pos();
    const Ref<SceneNode> body = view(king).unitCore->mainBody;
    Ref<WdIWpAttack> leap = WdEmSkillFactory::NewSkill(*king, 12);
    for (float boost : {1.f, 2.f}) {
        king->SetPosition(from);
        king->stats()->atkSpdBoost = boost;
        leap->OnAnimEvent("jump");
        float highest = 0, time = 0;
        // The body is still on the ground before the first frame, so the height is asked after it.
        // The limit of 3 s keeps a leap that never lands from hanging the test.
        do {
            frames();
            time += frameTime;
            highest = std::max(highest, body->localPosition().y);
        } while (body->localPosition().y > 0 && time < 3);
        EXPECT_NEAR(highest, 3, 0.1);
        // The boost shortens the leap but does not lower it: 0.7 s at 1, 0.35 s at 2, and 3 high
        // both times.
        EXPECT_NEAR(time, 0.7f / boost, 0.05);
        EXPECT_LT((king->pos() - middle).Len(), 0.3f);
    }
    // It falls in the air, frozen
    leap->OnAnimEvent("jump");
    frames(10);
    // With no speed the leap itself can no longer bring the body down, so the death has to do it.
    king->stats()->atkSpdBoost = 0;
    king->Kill();
    seconds(1);
    EXPECT_EQ(body->localPosition().y, 0);

    // The hero leaves him in the air
    king = tamed(299, {4, 0});
    // This reference keeps the body at hand after its king has left with the area.
    const Ref<SceneNode> next = view(king).unitCore->mainBody;
    leap = WdEmSkillFactory::NewSkill(*king, 12);
    leap->OnAnimEvent("jump");
    frames(10);
    EXPECT_GT(next->localPosition().y, 1);
    enter(0, 1);
    EXPECT_EQ(next->localPosition().y, 0) << "it will be another king's body";
}
