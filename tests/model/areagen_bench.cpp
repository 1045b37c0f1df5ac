// An area is built while the screen is black for a moment: that has to be quick.
#include <benchmark/benchmark.h>

#include "engine/core.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/areagen/BluePrintSketcher.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdResourceService.hpp"
#include "game/world/RuleService.hpp"

static void SketchCave(benchmark::State& state) {
    log::quietBelow = LogType::Exception;
    auto option = make<BpSketchOption>();
    for (auto _ : state) {
        ++option->seed;
        benchmark::DoNotOptimize(BluePrintSketcher().Build(option));
        life::collect();
    }
}
BENCHMARK(SketchCave)->Unit(benchmark::kMillisecond);

/// A floor of twelve rooms with its walls, things and enemies.
static void BuildFloor(benchmark::State& state) {
    log::quietBelow = LogType::Exception;
    AutoWired<RuleService>()->LoadLocalRules();
    const WdAreaKey key{1, 2};
    auto& option = AutoWired<WdAreaService>()->GetAreaProfile(key)->GetBlock<WdApBpSketchCave>()->GetOption();
    option.roomCount = 12;
    for (auto _ : state) {
        ++option.seed;
        benchmark::DoNotOptimize(make<WdAreaBuilder>()->Build(key, 0));
        state.PauseTiming();
        AutoWired<WdEnemyService>()->Clear();
        AutoWired<WdObjectService>()->OnReadyDungeon({});
        AutoWired<WdResourceService>()->OnReadyDungeon({});
        life::collect();
        state.ResumeTiming();
    }
}
BENCHMARK(BuildFloor)->Unit(benchmark::kMillisecond);
