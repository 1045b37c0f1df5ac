/*
 * Drives agents, bodies and obstacles through small maps drawn as text and checks where they end
 * up and what they touch. The first string of a map is its top row, with y growing upward, and one
 * character is one cell. Time passes through Field::run() or Field::step(), after which positions
 * are read back. A destination given once tests finding a way; one renewed just ahead of the unit
 * before each step tests steering.
 */
#include <gmock/gmock.h>

#include "tests/engine/Field.hpp"

using testing::ElementsAre;

static Vec2 placeOf(const Component* c) { return c->node().position(); }
static float distance(Vec2 a, Vec2 b) { return (a - b).length(); }

TEST(Motion, AHundredUnitsGetThroughACorridorOfOneCell) {
    Field field({
        "##############################",
        "#..........########..........#",
        "#..........########..........#",
        "#..........########..........#",
        "#............................#",
        "#..........########..........#",
        "#..........########..........#",
        "#..........########..........#",
        "##############################",
    });
    std::vector<Agent*> units;
    for (int i = 0; i < 100; ++i) {
        // Rows of ten, 0.65 apart, fill the left room. Radii run from 0.3 to 0.48, so the widest
        // unit, 0.96 across, just fits the corridor.
        units.push_back(Field::unit({1.5f + float(i % 10), 1.5f + float(i / 10) * 0.65f},
                                    0.3f + 0.02f * float(i % 10), 1.4f + 0.3f * float(i % 7)));
        units.back()->setDestination({25, 4.5f});
    }
    Field::run(60);
    for (Agent* a : units) {
        EXPECT_GT(placeOf(a).x, 20) << a->node().id;
        EXPECT_TRUE(NavGrid::canStand(Cell::at(placeOf(a)), a->walker()));
    }
}

TEST(Motion, WaysFollowAreasObstaclesAndDoors) {
    Field field({
        "#########",
        "#..#~~..#",
        "#..#~~..#",
        "#..=....#",
        "#..######",
        "#..######",
        "#########",
    });
    Agent* walker = Field::unit({1.5f, 5.5f});
    Agent* flyer = Field::unit({7.5f, 5.5f});
    flyer->type = 1;
    flyer->setAreas({"Walkable", "Deck", "Sea"});
    Agent* dry = Field::unit({2.5f, 5.5f});
    dry->setAreas({"Walkable"});

    // The door stands on the deck cell, x from 3 to 4, the one link between the left room and the
    // right. The walker may cross it once the door is off, while dry is held back by its areas
    // either way.
    auto* door = Field::node({3.5f, 3.5f}, "Door")->add<NavObstacle>();
    door->size = {0.8f, 0.8f};
    walker->setDestination({7.5f, 3.5f});
    dry->setDestination({7.5f, 3.5f});
    flyer->setDestination({4.2f, 4.5f});
    Field::run(4);
    // The obstacle itself starts at 3.1, but it blocks its whole cell, so the walker's centre
    // stops at the cell's edge, x = 3.
    EXPECT_NEAR(placeOf(walker).x, 3, 0.05f) << "waits at the door";
    EXPECT_LT(distance(placeOf(flyer), {4.2f, 4.5f}), 0.05f);

    door->setEnabled(false);
    Field::run(4);
    EXPECT_LT(distance(placeOf(walker), {7.5f, 3.5f}), 0.05f) << "goes on once it's open";
    EXPECT_LT(placeOf(dry).x, 3) << "never over the deck";

    // On ground that became blocked, it steps aside; without ground it stands still.
    auto* chest = Field::node(placeOf(walker))->add<NavObstacle>();
    Field::run(1);
    EXPECT_FALSE(NavGrid::canStand(Cell::at(placeOf(chest)), walker->walker()));
    EXPECT_TRUE(NavGrid::canStand(Cell::at(placeOf(walker)), walker->walker()));
    field.surface->removeData();
    walker->setDestination({1.5f, 1.5f});
    Vec2 before = placeOf(walker);
    Field::run(1);
    EXPECT_EQ(placeOf(walker), before);
}

TEST(Motion, ALineAlongTheEdgeOfAnObstacleDoesNotEndThere) {
    Field field({
        "##########",
        "#........#",
        "#........#",
        "#........#",
        "##########",
    });
    // The well blocks the cell from y = 2 to 3, so both lines run exactly along its edges, where a
    // point could be counted to either side.
    Field::node({4.5f, 2.5f}, "Well")->add<NavObstacle>()->size = {0.8f, 0.8f};
    for (const float y : {2.f, 3.f}) {
        Agent* walker = Field::unit({2, y});
        walker->setDestination({5, y});
        Field::run(3);
        EXPECT_LT(distance(placeOf(walker), {5, y}), 0.1f);
        EXPECT_FALSE(walker->walking());
        walker->setEnabled(false);
    }
}

TEST(Motion, SteeringIntoAWallSlidesAlongIt) {
    Field field({
        "#######",
        "#.....#",
        "#.....#",
        "#######",
    });
    Agent* hero = Field::unit({1.5f, 2.5f}, 0.3f, 3);
    for (int i = 0; i < 60; ++i) {
        // The goal is set anew half a unit ahead each time, so the unit keeps pressing diagonally
        // against the top wall at y = 3. With its radius of 0.3 it slides along at y = 2.8.
        hero->setDestination(placeOf(hero) + Vec2{1, 1}.normalized() * 0.5f);
        Field::step();
    }
    EXPECT_GT(placeOf(hero).x, 3.4f);
    EXPECT_NEAR(placeOf(hero).y, 2.8f, 0.01f);
}

/// Writes down what it touches.
class Feeler : public Component, public TouchHandler, public TriggerHandler {
  public:
    std::vector<std::string> felt;
    Vec2 point, normal;
    bool switchesOff = false;
    void onTouch(SceneNode& other, Vec2 at, Vec2 n) override {
        felt.push_back(other.name);
        point = at;
        normal = n;
    }
    void onTriggerEnter(Collider& other) override {
        felt.push_back("+" + other.node().name);
        if (switchesOff) get<Collider>()->setEnabled(false);
    }
    void onTriggerExit(Collider& other) override { felt.push_back("-" + other.node().name); }
    // Hands over the notes and empties the list, so the next check sees new touches alone.
    std::vector<std::string> take() { return std::exchange(felt, {}); }
};

TEST(Motion, KnockBackEndsAndStopsAtWalls) {
    Field field({
        "##########",
        "#........#",
        "#........#",
        "#........#",
        "##########",
    });
    Agent* agent = Field::unit({5, 2.5f}, 0.6f);
    Body* body = agent->get<Body>();
    agent->writePosition = false;
    body->mass = 2;
    ASSERT_TRUE(body->push({10, 0}));
    Field::run(0.2f);
    EXPECT_GT(body->velocity().length(), 1);
    Field::run(3);
    EXPECT_NEAR(placeOf(agent).x, 6, 0.1f);
    EXPECT_EQ(body->velocity(), Vec2{});

    auto* feeler = agent->node().add<Feeler>();
    body->setEnabled(false);
    body->setEnabled(true);
    body->push({400, 0});
    // One step of half a second makes the push a long leap. The wall begins at x = 9, so a circle
    // of radius 0.6 must stop at 8.4, with the touch at 9 and the normal pointing back at it.
    Field::step(0.5f);
    EXPECT_NEAR(placeOf(agent).x, 8.4f, 0.01f) << "with its full size";
    EXPECT_THAT(feeler->take(), ElementsAre("Walls"));
    EXPECT_EQ(feeler->normal, (Vec2{-1, 0}));
    EXPECT_NEAR(feeler->point.x, 9, 0.01f);

    body->frozen = true;
    body->push({-50, 0});
    Field::run(0.5f);
    EXPECT_NEAR(placeOf(agent).x, 8.4f, 0.01f);
}

TEST(Motion, ADashMeetsWallsAndUnitsOnce) {
    Field field({
        "##########",
        "#........#",
        "#........#",
        "##########",
    });
    Agent* dasher = Field::unit({2, 1.5f}, 0.4f);
    auto* feeler = dasher->node().add<Feeler>();
    dasher->get<Body>()->setEnabled(false);
    dasher->get<Body>()->setEnabled(true);
    Agent* hero = Field::unit({5, 1.5f}, 0.4f);
    hero->node().name = "Hero";
    for (int i = 0; i < 80; ++i) {
        // Eighty warps of 0.1 add up to 8 units, through the hero at 5 and beyond the wall at 9.
        // Contact with the hero lasts many steps, yet one touch is expected. The wall ends the way
        // at 9 - 0.4 = 8.6.
        dasher->warp(placeOf(dasher) + Vec2{0.1f, 0});
        Field::step();
    }
    EXPECT_THAT(feeler->take(), ElementsAre("Hero", "Walls"));
    EXPECT_NEAR(placeOf(dasher).x, 8.6f, 0.02f);
    // Put somewhere else, it touches nothing on its way.
    dasher->warp({1.7f, 1.5f});
    Field::step();
    EXPECT_THAT(feeler->take(), ElementsAre());
    EXPECT_NEAR(placeOf(dasher).x, 1.7f, 0.001f);
}

TEST(Motion, ValuesThatAreNoNumbersStayOut) {
    Field field({"...", "...", "..."});
    Agent* a = Field::unit({1.5f, 1.5f});
    EXPECT_FALSE(a->setDestination({NAN, 0}));
    EXPECT_FALSE(a->warp({0, INFINITY}));
    EXPECT_FALSE(a->get<Body>()->push({NAN, NAN}));
    a->node().setPosition({NAN, 1});
    Field::step();
    // A pause: time hardly moves.
    Time::scale = 0.001f;
    a->setDestination({2.5f, 1.5f});
    a->get<Body>()->push({1, 0});
    Field::run(1);
    Field::step(0);
    EXPECT_TRUE(placeOf(a).finite());
    EXPECT_LT(distance(placeOf(a), {1.5f, 1.5f}), 0.01f);
}

TEST(Motion, ACrowdAtOneGoalSpreadsAndComesToRest) {
    Field field(std::vector<std::string>(12, std::string(12, '.')));
    std::vector<Agent*> units;
    for (int i = 0; i < 12; ++i) units.push_back(Field::unit({float(i), 1}, 0.35f));
    for (Agent* a : units) a->setDestination({6, 6});
    Field::run(8);
    std::vector<Vec2> before;
    for (Agent* a : units) before.push_back(placeOf(a));
    Field::run(0.5f);
    for (size_t i = 0; i < units.size(); ++i) {
        EXPECT_LT(distance(before[i], placeOf(units[i])), 0.05f) << "trembles";
        // Two radii add up to 0.7, so some overlap is accepted; the units just must not stack on
        // one spot.
        for (size_t j = 0; j < i; ++j) EXPECT_GT(distance(placeOf(units[i]), placeOf(units[j])), 0.3f);
    }
}

TEST(Motion, WhoIsSteeredAgainstACornerOrASingleThingGoesAroundIt) {
    std::vector<std::string> rows(8, "......................");
    rows[3] = "...#.......#####...#..";
    rows[4] = "..................#...";  // a step in a wall
    Field field(rows);
    NavGrid::addObstacle({8, 4}, 1);  // a chest
    std::vector<Agent*> units;
    // Three units meet the single wall cell at x = 3, one the chest, one the left end of the wide
    // wall, and 19.25 the step, where the cell to the left bars that side. The last, at 13.5,
    // faces the middle of the wall from 11 to 16.
    for (float x : {3.15f, 3.5f, 3.75f, 8.5f, 11.2f, 19.25f, 13.5f}) units.push_back(Field::unit({x, 1.5f}));
    // Some start closer than two radii, such as 3.5 and 3.75, so with colliders on they would
    // touch from the start.
    for (Agent* a : units) a->get<CircleCollider>()->setEnabled(false);
    for (int i = 0; i < 150; ++i) {
        for (Agent* a : units) a->setDestination(a->ahead({0, 0.5f}));
        Field::step();
    }
    EXPECT_NEAR(placeOf(units.back()).y, 3.8f, 0.01f) << "a wall is a wall";
    units.pop_back();
    for (Agent* a : units) EXPECT_GT(placeOf(a).y, 6) << placeOf(a).x;
}

TEST(Motion, WhoIsSteeredIntoACornerLeansAgainstIt) {
    // What is free behind the corner is a long way round.
    Field field({"......", "..##..", ".#....", ".#....", "......", "......"});
    NavGrid::addObstacle({3, 0}, 1);  // things, as chests are
    NavGrid::addObstacle({4, 1}, 1);
    // Walls stop the unit a radius of 0.2 away: the first case rests at x = 2 + 0.2 and y = 4 -
    // 0.2. Things entered on the grid hold back just its centre, so the second rests 0.02 inside
    // its cell, at 4 + 0.02 and 1 - 0.02.
    const struct {
        Vec2 from, way, rest;
    } cases[] = {{{3.5f, 3.5f}, {-0.34f, 0.36f}, {2.2f, 3.8f}},
                 {{4.5f, 0.5f}, {-0.19f, 0.46f}, {4.02f, 0.98f}}};
    for (const auto& c : cases) {
        Agent* hero = Field::unit(c.from);
        for (int i = 0; i < 120; ++i) {
            const Vec2 before = placeOf(hero);
            hero->setDestination(hero->ahead(c.way));
            Field::step();
            // The first 61 steps are for getting there; after them a step may shift the unit by
            // less than 0.001.
            if (i > 60) EXPECT_LT(distance(placeOf(hero), before), 1e-3f) << "trembles";
        }
        EXPECT_LT(distance(placeOf(hero), c.rest), 0.01f);
    }
}
