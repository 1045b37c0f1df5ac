/*
 * Fires shots at dummies that stand still and compares what `hits` has recorded: how much, in
 * which order and whom. Most tests set up an attack, take a projectile from an agency or build one
 * from a template, let it fly and run frames until it is quiet. Positions are given relative to
 * the hero's place. The last two tests need no shots: one chooses a look by range and option, the
 * other checks the tiles of a drawn line.
 */
#include <gmock/gmock.h>

#include "engine/draw/MeshRenderer.hpp"
#include "game/combat/WdPtDcPresentation.hpp"
#include "game/views/PxLineDrawer.hpp"
#include "tests/game/ShotsWorld.hpp"

using testing::ElementsAre;
using testing::FloatNear;

class ShotsTest : public ShotsWorld {
  protected:
    /// What each hit took, in the order in which they came.
    std::vector<float> amounts() {
        std::vector<float> all;
        // Takes the hits out of the log, so each call tells only what came since the last one.
        // Rounding allows exact comparison.
        for (const HitLog::Hit& hit : std::exchange(hits, {})) all.push_back(std::round(hit.amount));
        return all;
    }
    /// A shot of one kind that isn't in the game, from lines of a template.
    Ref<WdProjectile> shot(const std::string& yaml) {
        Ref<SceneNode> mold = Molds::build(yaml, "test");
        // The mold is only a pattern, so it is inactive and doesn't act in the scene itself. It is
        // kept in `molds` while the test runs, because the pool makes its shots from it.
        mold->setActive(false);
        molds.push_back(mold);
        return pooler->Get(Ref<WdProjectile>(mold->get<WdProjectile>()),
                           &WdShotScene::GetBucketFor(WdUnitType::Hero));
    }
    /// From and to points as the hero sees them.
    void fly(const Ref<WdProjectile>& shot, const Ref<WdAttack>& attack, Vec2 from, Vec2 to) {
        shot->Fire(*hero, attack, origin + from, origin + to);
    }

  private:
    std::vector<Ref<SceneNode>> molds;
};

TEST_F(ShotsTest, ALineBouncesPiercesAndStopsAtWalls) {
    std::vector<Ref<WdEnemy>> row;
    for (float x : {2.f, 4.f, 6.f, 8.f}) row.push_back(dummy({x, 0}));
    // Returns the arrow, so that a test can still change it after it was fired and before the next
    // frame.
    auto fire = [&](const Ref<WdAttack>& attack) {
        Ref<WdProjectile> arrow = agency(WdUnitType::Hero)->Get(0);
        fly(arrow, attack, {0.5f, 0}, {1.5f, 0});
        return arrow;
    };
    // `this->` is needed because the new variable hides the method of the same name.
    Ref<WdAttack> attack = this->attack();
    fire(attack);
    EXPECT_TRUE(until([&] { return quiet(); }));
    EXPECT_THAT(amounts(), ElementsAre(100));

    attack->ricochet = 3;
    attack->ricochetReduce = 0.5f;
    fire(attack);
    EXPECT_TRUE(until([&] { return quiet(); }));
    // Three hits in all, each with half of the one before; the fourth dummy isn't reached.
    EXPECT_THAT(amounts(), ElementsAre(100, 50, 25));

    attack->ricochet = 0;
    attack->piercing = true;
    attack->piercingReduce = 0.2f;
    // The second dummy is on the white list and is passed over. The other three take 100, then 80,
    // then 64, as each hit takes away a fifth.
    fire(attack)->AddWhiteList(row[1]->key());
    EXPECT_TRUE(until([&] { return quiet(); }));
    EXPECT_THAT(amounts(), ElementsAre(100, 80, 64));
    EXPECT_EQ(attack->attackBoost, 1) << "the caller's attack has changed";

    SceneNode* wall = Scenes::root().addChild("Wall");
    // Between the dummies at 4 and 6. The white list belonged to the earlier arrow, so both in
    // front of the wall are hit.
    wall->setPosition(origin + Vec2{5, 0});
    wall->add<BoxCollider>();
    wall->add<WdColliderTag>()->colliderType = WdUnitColliderType::Wall;
    fire(attack);
    EXPECT_TRUE(until([&] { return quiet(); }));
    EXPECT_THAT(amounts(), ElementsAre(100, 80));
}

TEST_F(ShotsTest, ALongFrameTakesNoShotThroughAWall) {
    SceneNode* wall = Scenes::root().addChild("Wall");
    wall->setPosition(origin + Vec2{3, 0});
    wall->add<BoxCollider>()->size = {0.5f, 3};
    wall->add<WdColliderTag>()->colliderType = WdUnitColliderType::Wall;
    dummy({5, 0});
    for (int i = 0; i < 20; ++i) {
        // Each start is 0.07 further on, so the long steps fall on different places before, in and
        // behind the wall. A single start could stop at it by luck.
        fly(agency(WdUnitType::Hero)->Get(0), attack(), {0.5f + float(i) * 0.07f, 0}, {9, 0});
        for (int k = 0; k < 8; ++k) Engine::frame(0.2f);
    }
    EXPECT_THAT(amounts(), ElementsAre());
    // The counter check: with the wall behind the dummy the same long frames must hit, so the
    // empty list above wasn't just a shot that skipped everybody.
    wall->setPosition(origin + Vec2{7, 0});
    fly(agency(WdUnitType::Hero)->Get(0), attack(), {0.5f, 0}, {9, 0});
    for (int k = 0; k < 8; ++k) Engine::frame(0.2f);
    EXPECT_THAT(amounts(), ElementsAre(100)) << "it passed somebody";
}

TEST_F(ShotsTest, AZoneHurtsWhoStandsInItAgainAndAgain) {
    dummy({3, 0});
    Ref<WdAttack> attack = this->attack();
    attack->attackRate = 0.8f;
    attack->duration = 1.8f;
    attack->range = 2;
    // From and to are the same point, so the zone stays where it is.
    fly(agency(WdUnitType::Hero)->Get(28), attack, {3, 0}, {3, 0});
    seconds(1.7f);
    dummy({3.5f, 0});  // too late
    EXPECT_TRUE(until([&] { return quiet(); }));
    // Four hits on the first dummy. A fifth entry would mean that the one who came at 1.7 seconds
    // was hurt as well.
    EXPECT_THAT(amounts(), ElementsAre(40, 40, 40, 40));
}

TEST_F(ShotsTest, TheStrongestWhirlsHoldWhoIsInThem) {
    Ref<WdEnemy> enemy = dummy({3, 0});
    Ref<WdAttack> attack = this->attack();
    attack->duration = attack->range = 1;
    for (int look : {1, 2}) {
        attack->opt1 = look;
        fly(agency(WdUnitType::Hero)->Get(28), attack, {3, 0}, {3, 0});
        seconds(0.5f);
        // Only look 2 slows the enemy, to 0.8; with look 1 the speed stays as it was.
        EXPECT_FLOAT_EQ(enemy->stats()->moveSpdBoost, look == 2 ? 0.8f : 1);
        // Also waits until the speed is back, so that the next round doesn't begin with a slowed
        // enemy.
        EXPECT_TRUE(until([&] { return quiet() && enemy->stats()->moveSpdBoost == 1; }));
    }
}

TEST_F(ShotsTest, AStrikeComesAfterItsWarning) {
    auto cc = make<RuleCc>();
    Ref<WdAttack> attack = this->attack();
    attack->attacks[0].cc = cc;
    dummy({3, 0});
    fly(shot(R"(
base: Shots/Strike
WdProjectileHitArea: {fireAt: 0.5, removeCc: true}
WdPtDcSizing: {baseRange: 2})"),
        attack, {0, 0}, {3, 0});
    // Just before the 0.5 at which the template lets it strike; 0.4 seconds later the hit has to
    // be there.
    seconds(0.45f);
    EXPECT_TRUE(hits.empty());
    seconds(0.4f);
    EXPECT_THAT(amounts(), ElementsAre(100));
    dummy({3, 0.2f});  // walks in afterwards
    EXPECT_TRUE(until([&] { return quiet(); }));
    EXPECT_TRUE(hits.empty());
    // The shot is told to remove the cc, but that must not reach the attack of the caller, who may
    // use it again.
    EXPECT_EQ(attack->attacks[0].cc, cc);
}

TEST_F(ShotsTest, ABoomerangComesBackToWhoeverThrewIt) {
    dummy({2, 0});
    Ref<WdProjectile> key = agency(WdUnitType::Hero)->Get(12);
    fly(key, attack(), {0.5f, 0}, {4, 0});
    seconds(0.6f);
    EXPECT_NEAR(key->node().position().x, origin.x + 4, 0.05f);
    // The hero moves while it is at its furthest point, so the way back has to lead to where he is
    // now and not to where he threw it.
    hero->SetPosition(origin + Vec2{0, 2});
    seconds(0.55f);
    EXPECT_LT((key->node().position() - origin - Vec2{0, 2}).length(), 0.8f);
    EXPECT_TRUE(until([&] { return quiet(); }));
    // At least one, since it passes the dummy on the way out and may pass it again on the way
    // back.
    EXPECT_GE(hits.size(), 1u);
}

TEST_F(ShotsTest, ALobPassesOverAllAndBurstsWhereItLands) {
    dummy({2, 0});
    Ref<WdEnemy> target = dummy({4, 0});
    Ref<WdProjectile> stone = agency(WdUnitType::Hero)->Get(13);
    fly(stone, attack(), {0, 0}, {4, 0});
    float highest = 0;
    // Ends with the first hit or when the shot is gone, so a lob that misses can't keep the loop
    // running.
    while (hits.empty() && !quiet()) {
        // The height is that of the core within the shot, not the position of the shot itself.
        highest = std::max(highest, stone->_core->localPosition().y);
        frames();
    }
    EXPECT_GT(highest, 1.2f);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].no, target->no());
}

TEST_F(ShotsTest, AMineWaitsForWhoeverComes) {
    Ref<WdProjectile> mine = shot(R"(
WdProjectileMine: {target: Enemy, radar: Area}
children:
- {name: Area, CircleCollider: {trigger: true, radius: 0.4}})");
    fly(mine, attack(), {0.5f, 0}, {3, 0});
    seconds(1);
    EXPECT_TRUE(hits.empty());
    // Both come 0.3 from the mine, inside its radius of 0.4. newEnemy() counts from `middle`, so
    // that is taken off again.
    for (Vec2 at : {Vec2{3, 0.3f}, {3.3f, 0}}) newEnemy(190, WdVec(origin + at) - middle);
    EXPECT_TRUE(until([&] { return quiet(); }, 1));
    EXPECT_THAT(amounts(), ElementsAre(100, 100));
}

TEST_F(ShotsTest, AShotThatSinksEndsOnTheGround) {
    dummy({5, 0});
    // It sinks on the way to 2 and has to end there, well before the dummy at 5.
    fly(shot("base: Shots/Line\nWdPtDcYAxis: {core: Core, targetHeight: 0.2}"), attack(), {0.5f, 0}, {2, 0});
    EXPECT_TRUE(until([&] { return quiet(); }, 1));
    EXPECT_TRUE(hits.empty());
}

TEST_F(ShotsTest, AShotFiresOthers) {
    const struct {
        const char* decorator;
        std::vector<float> angles;  // seen from a parent that flies to the right
    } cases[] = {
        {"WdPtDcSubArc: {", {-22.5f, -7.5f, 7.5f, 22.5f}},
        {"WdPtDcSubArc: {type: Multiply, ", {-67.5f, -22.5f, 22.5f, 67.5f}},
        {"WdPtDcSubCircle: {directionFrom: Up, ", {90, 0, -90, 180}},
        {"WdPtDcSubCircle: {fireType: Dead, directionFrom: Up, ", {90, 0, -90, 180}},
        {"WdPtDcSubArc: {countFrom: Opt1, ", {-22.5f, 0, 22.5f}},
        {"WdPtDcSubCircle: {fireType: Dead, countFrom: Opt2, directionFrom: Up, ", {90, -90}},
        {"WdPtDcSubSerial: {angle: 90, ", {90, 90, 90, 90}},
        {"WdPtDcSubScatter: {arc: 0, ", {0, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        Ref<WdProjectile> parent =
            shot(str("base: Shots/Enemy/Volley\nWdProjectileLine: {life: 0.7}\n", c.decorator,
                     "subPrjMold: Shots/Line, readyTime: 0.5, fireDuration: 0}"));
        const Ref<WdAttack> options = attack();
        options->opt1 = 3;
        options->opt2 = 2;
        fly(parent, options, {3, 0}, {6, 0});
        std::vector<float> angles;
        // The condition collects the angles in the first frame that has any. A fireDuration of 0
        // brings all of them at once, so none is missing or counted twice. They are turned from
        // radians to degrees.
        EXPECT_TRUE(until([&] {
            for (const Ref<WdProjectile>& sub : shots())
                if (sub != parent)
                    angles.push_back(std::atan2(sub->direction.y, sub->direction.x) * 57.29578f);
            return !angles.empty();
        }));
        EXPECT_THAT(angles, testing::Pointwise(FloatNear(0.01f), c.angles)) << c.decorator;
        EXPECT_TRUE(until([&] { return quiet(); }));
    }
}

TEST_F(ShotsTest, AnAgencyKnowsItsShots) {
    Ref<WdProjectileAgency> heroes = agency(WdUnitType::Hero), enemies = agency(WdUnitType::Enemy);
    EXPECT_EQ(heroes->Get(7)->code(), 18);
    // An unknown code gets the shot with code 0.
    EXPECT_EQ(heroes->Get(4711)->code(), 0);
    EXPECT_EQ(enemies->GetSkill(13)->code(), 10013);
    // Without any projectiles there isn't even that one to fall back on: the result is empty, and
    // the log says so.
    enemies->projectiles.clear();
    expectLog("No projectile for code:7");
    EXPECT_FALSE(enemies->Get(7));
}

/// Whatever enemies throw finds a hero that stands still.
TEST_F(ShotsTest, EveryShotOfAnEnemyHurtsTheHero) {
    Ref<WdEnemy> enemy = dummy({3.5f, 0.5f});
    for (const auto& [code, mold] : agency(WdUnitType::Enemy)->projectiles) {
        Random::seed(1);  // none changes another's luck
        // Health and the sum of wounds start anew for each code, so every shot is judged by itself
        // and the hero outlives the whole list.
        hero->entity->stats.RecoverAll();
        wounds->sum = 0;
        Ref<WdAttack> weak = attack();
        weak->attackRate = 0.05f;  // nobody dies in the ring
        // So near that those which stay where they begin reach him, too
        agency(WdUnitType::Enemy)->Get(code)->Fire(*enemy, weak, hero->pos() + WdVec{0.5f, 0}, hero->pos());
        EXPECT_TRUE(until([&] { return quiet(); })) << code;
        EXPECT_GT(wounds->sum, 0) << code;
    }
}

TEST(ShotLooks, FollowTheSizeOfTheAttack) {
    // Each row holds a range, an option and a name. At 2.5 with option 2 the third row fits. With
    // option 1 it doesn't, and 3 is too far, so \"Play1\" remains. A range below all rows gets
    // \"Play1\" too.
    std::vector<WdPtDcSizingData> rows{{1, 0, "Play1"}, {3, 0, "Play3"}, {2, 2, "Play2"}};
    auto look = [&](float range, int option) { return WdPtDcSizing::Choose(rows, range, option).animation; };
    EXPECT_EQ(look(2.5f, 2), "Play2");
    EXPECT_EQ(look(2.5f, 1), "Play1");
    EXPECT_EQ(look(0.5f, 0), "Play1");
    EXPECT_EQ(look(5, 0), "Play3");
}

TEST_F(GameTest, APixelLineIsMadeOfTiles) {
    SceneNode* node = Scenes::root().addChild("Line");
    auto* mesh = node->add<MeshRenderer>();
    auto* line = node->add<PxLineDrawer>();
    // Tiles are half a unit long, so a line of 1 needs two. The fourth line ends in a shorter
    // piece with a tile of its own, and one of 0.02 is too short for any.
    const struct {
        Vec2 to;
        std::vector<Vec2> starts;  // of the tiles
        std::vector<Vec2> tiles;   // column and row in the picture
    } cases[] = {
        {{1, 0}, {{0, 0}, {0.5f, 0}}, {{0, 8}, {0, 8}}},
        {{1, 1}, {{0, 0}, {0.5f, 0.5f}}, {{8, 8}, {8, 8}}},
        {{0.25f, 1}, {{0, 0}, {0.125f, 0.5f}}, {{14, 8}, {14, 8}}},
        {{-0.75f, 1.25f}, {{-0.75f, 1.25f}, {-0.5f, 0.75f}, {-0.1875f, 0.25f}}, {{12, 8}, {11, 8}, {5, 4}}},
        {{0.02f, 0}, {}, {}},
    };
    for (const auto& c : cases) {
        line->LineTo(c.to);
        // Four corners for each tile. It has to be an ASSERT, because the loop below reads by
        // these numbers. One drawer serves all cases, so this also shows that no tiles of the line
        // before are left.
        ASSERT_EQ(mesh->vertices.size(), c.starts.size() * 4) << c.to.x;
        for (size_t i = 0; i < c.starts.size(); ++i) {
            EXPECT_EQ(mesh->vertices[i * 4].xy(), c.starts[i]) << c.to.x;
            // The picture is divided into 17 columns and rows, so a corner times 17 gives the
            // tile.
            EXPECT_LT((mesh->uvs[i * 4] * 17 - c.tiles[i]).length(), 0.001f) << c.to.x;
        }
    }
}
