/*
 * Measures one game frame for 300 enemies. The constructor sets up rule rows for the AI patterns
 * and a grid of enemies around the hero. The benchmark then calls frame() with a rising number,
 * and every 60th frame sets the crowd idle and hands out new effects, so that there is always work
 * to measure.
 */
#include <benchmark/benchmark.h>

#include "engine/core.hpp"
#include "tests/model/units_world.hpp"

struct Crowd : UnitsWorld {
    std::vector<Ref<WdEnemy>> enemies;

    Crowd() {
        log::quietBelow = LogType::Exception;
        for (int code = 0; code <= int(WdEnemyAIPattern::Mole); ++code) {
            RuleEnemy& row = enemyRow(code + 1);
            row.ai = WdEnemyAIPattern(code);
            row.s1 = row.s2 = row.s3 = row.s4 = 1;
            row.v1 = 3;
            row.v2 = 1;
        }
        skillRow(1, 5);
        hero->entity->pos = {10, 10};
        // n % 20 and n / 20 spread them over 20 columns and 15 rows, while the codes go round from
        // 1 to 9.
        for (int n = 0; n < 300; ++n) {
            auto enemy = newEnemy(n % 9 + 1, {float(n % 20), float(n / 20)});
            enemy->SetFoundHero(false);
            enemies.push_back(enemy);
        }
    }
    void frame(int n) {
        Time::dt = 1 / 60.f;
        for (const auto& enemy : enemies) {
            if (n % 60 == 0) {  // attacks end, further effects arrive
                enemy->SetState(WdUnitState::Idle);
                enemy->AddCc(effect(WdCcType::Slow, 2, 0.1f));
                enemy->AddCc(effect(WdCcType::DotDamage, 2, 0.001f));
            }
            enemy->OnTick(world->time);
            // Without this the told text would grow from frame to frame and be measured too.
            view(enemy).told.clear();
        }
        world->time.OnTick(Time::dt);
        helper->runDue();
    }
};

/// 300 enemies with their trees, cool-downs and effects: must stay below 1 ms.
static void tickEnemies(benchmark::State& state) {
    Crowd crowd;
    int n = 0;
    for (auto _ : state) crowd.frame(n++);
}
BENCHMARK(tickEnemies)->Unit(benchmark::kMillisecond);
