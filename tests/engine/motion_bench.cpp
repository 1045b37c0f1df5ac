/*
 * Measures how long one Motion::step() takes in a walled area of 60 by 60 cells full of units,
 * trigger circles and shots. Each round sets destinations, moves the shots and advances the clock
 * while the timer is paused, so that the step alone is measured. Argument 0 lets the units wander,
 * argument 1 sends them after the hero.
 */
#include <benchmark/benchmark.h>

#include "engine/core/Random.hpp"
#include "tests/engine/Field.hpp"

/// 300 units with 600 triggers and 500 shots. All walk to places of their own, or all crowd around the hero,
/// who runs in circles.
static void BM_fullArea(benchmark::State& state) {
    bool crowd = state.range(0);
    std::vector<std::string> rows(60, std::string(60, '.'));
    // Besides the border, walls stand at x = 6, 18, 30, 42 and 54, with a gap of one cell every
    // twelve rows, so ways across the area must lead through the gaps.
    for (size_t y = 0; y < 60; ++y)
        for (size_t x = 0; x < 60; ++x)
            if (x % 59 == 0 || y % 59 == 0 || (x % 12 == 6 && y % 12 != 3)) rows[y][x] = '#';
    Field field(rows);
    std::vector<Agent*> units;
    std::vector<SceneNode*> shots;
    auto place = [] {
        Vec2 p;
        do p = {Random::range(2.0f, 58.0f), Random::range(2.0f, 58.0f)};
        while (!NavGrid::canStand(Cell::at(p), Walker{}));
        return p;
    };
    for (int i = 0; i < 300; ++i) {
        units.push_back(Field::unit(place(), 0.4f, 2));
        SceneNode* core = units.back()->node().addChild("Core");
        core->add<CircleCollider>()->radius = 0.4f;
        for (float radius : {4.5f, 1.0f}) {
            auto* radar = core->addChild("Radar")->add<CircleCollider>();
            radar->trigger = true;
            radar->radius = radius;
        }
    }
    for (int i = 0; i < 500; ++i) {
        shots.push_back(Field::node(place(), "Shot"));
        auto* shot = shots.back()->add<CircleCollider>();
        shot->trigger = true;
        shot->radius = 0.2f;
    }
    Vec2 hero;
    float angle = 0;
    for (auto _ : state) {
        state.PauseTiming();
        angle += 0.1f / 60;
        hero = Vec2{30, 30} + Vec2{15, 0}.rotated(angle);
        // In a crowd, a unit gets a new destination when its index matches the frame modulo 6, so
        // 50 of the 300 turn to the hero at a time.
        for (size_t i = 0; i < units.size(); ++i)
            if (crowd && i % 6 == Time::frame % 6) {
                units[i]->setDestination(hero);
            } else if (!crowd && !units[i]->walking()) {
                units[i]->setDestination(place());
            }
        for (SceneNode* s : shots) {
            Vec2 p = s->position() + Vec2{0.1f, 0.03f};
            s->setPosition(p.x < 58 && p.y < 58 ? p : Vec2{2, 2});
        }
        Time::advance(1.0f / 60);
        state.ResumeTiming();
        Motion::step();
    }
}
BENCHMARK(BM_fullArea)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
