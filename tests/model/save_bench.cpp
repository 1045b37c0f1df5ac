/*
 * Measures how long it takes to write and to read the save of a game that is far advanced. Both
 * benchmarks share one world, which the first call of lateGame() builds and saves; they call it
 * before their timed loops, so the building isn't measured. Loading relies on the file which that
 * save has left in the data folder.
 */
#include <benchmark/benchmark.h>

#include "engine/core.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"

/// A late game: every area of the story has been visited, most of them in this run.
static const std::string& lateGame() {
    static const std::string text = [] {
        log::quietBelow = LogType::Error;
        Files::data = "bench_data";
        Files::makeFolder(URL::localRoot());
        run(nullptr, BeanContainer::Initialize());
        // Initialize runs as a routine and goes on only when frames are stepped; 100 frames of
        // 0.02 are 2 seconds of game time.
        for (int i = 0; i < 100; ++i) Scheduler::stepFrame(0.02f);
        AutoWired<WorldService> service;
        service->ReadyWorld(WorldType::Scenario);
        service->world->entity->activeArea = WdAreaKey::village;
        service->Boot();
        AutoWired<WdAreaService> areas;
        int built = 1;
        auto build = [&](WdAreaKey key, const WdAreaBuildOption& option) {
            // The count starts at 1, so at most 59 areas are added here. Areas that exist already
            // or have no profile are passed over and don't count.
            if (built == 60 || areas->GetArea(key) || !areas->GetAreaProfile(key)) return;
            areas->NewArea({key.act, key.level - 1}, key, option);
            ++built;
        };
        for (int act = 1; act <= 4; ++act)
            for (int level = 1; level <= 8; ++level) build({act, level}, {});
        AutoWired<RuleService> rules;
        for (const auto& [floor, room] : rules->partyBattleRoom)
            build({101, floor, WdPartyAreaType::Battle},
                  {room->roomCount, room->unitCount, {}, room->enemyKey});
        for (const auto& [floor, room] : rules->partySurvivalRoom)
            build({101, floor, WdPartyAreaType::Survival}, {room->roomCount, 0, {}, 0, room->themes[0], 60});
        return AutoWired<WorldSaveService>()->Save();
    }();
    return text;
}

static void saveLateGame(benchmark::State& state) {
    size_t size = lateGame().size();
    AutoWired<WorldSaveService> saves;
    for (auto _ : state) saves->Save();
    state.counters["bytes"] = double(size);
    state.counters["areas"] = double(AutoWired<WdAreaRepository>()->ReadAll().size());
}
BENCHMARK(saveLateGame)->Unit(benchmark::kMillisecond);

static void loadLateGame(benchmark::State& state) {
    // Called only for its effect: without it there would be no services and no save to load.
    lateGame();
    AutoWired<WorldSaveService> saves;
    for (auto _ : state) saves->Load();
}
BENCHMARK(loadLateGame)->Unit(benchmark::kMillisecond);
