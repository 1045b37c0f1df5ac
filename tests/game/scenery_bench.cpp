// What the player waits for when the hero enters an area.
#include <chrono>

#include "game/areagen/BluePrintSketcher.hpp"
#include "game/areagen/WdBluePrint.hpp"
#include "game/scenery/WdAreaPainters.hpp"
#include "tests/game/BenchWorld.hpp"

// Only clearing and painting are timed: the sketch, the paint profile and the layers are made once
// before the loop. The fixed seed keeps runs comparable.
static void PaintCave(benchmark::State& state) {
    auto option = make<BpSketchOption>();
    option->seed = 5;
    Ref<WdBluePrint> bp = WdBluePrint::From(*BluePrintSketcher().Build(option));
    Ref<WdPaintProfile> paint = LoadProfile<WdPaintProfile>("World/Act/Paint/Rootcellars");
    Ref<SceneNode> node = make<SceneNode>();
    WdTilemaps layers;
    // One layer for each of the tilemap values 0 to 5, all under the same node.
    for (int i = 0; i < 6; ++i) layers[WdApTilemap(i)] = node->addChild("")->add<TileLayer>();
    for (auto _ : state) {
        // The layers are used again in each round, so they are emptied first; otherwise later
        // rounds would paint over the tiles of earlier ones.
        for (auto& [tilemap, layer] : layers) layer->clear();
        WdDefaultAreaPainter::Paint(*bp, *paint->GetBlock<WdPpDefaultPaint>(), layers);
        WdApEdgePainter::Paint(*bp, *paint->GetBlock<WdPpEdgePaint>(), layers);
        WdApSeaPainter::Paint(*bp, *paint->GetBlock<WdPpSeaPaint>(), layers);
    }
}
BENCHMARK(PaintCave)->Unit(benchmark::kMillisecond);

/// From floor to floor in the whole game, without its pictures. `longest`: the frame that takes most, in ms.
static void EnterArea(benchmark::State& state) {
    BenchWorld game("Act1_2", -1);
    double longest = 0;
    for (auto _ : state) {
        World& world = game.world();
        // From level 2 it goes to 3, from anywhere else to 2, so the target is never the level the
        // hero is on.
        const int to = world.activeArea().level == 2 ? 3 : 2;
        world.ChangeArea({WdAreaKey::Build(1, to), WdAreaEntranceMethod::Gate, {}});
        // Each of the 40 frames is timed by itself. The call to ChangeArea counts in the
        // benchmark's total but not in `longest`.
        for (int i = 0; i < 40; ++i) {
            const auto start = std::chrono::steady_clock::now();
            game.frames(1);
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, time.count());
        }
    }
    state.counters["longest"] = longest;
}
BENCHMARK(EnterArea)->Unit(benchmark::kMillisecond)->Iterations(20);

/// Work from the open window to the title, and from there until the hero stands in the village.
static void StartAndGoHome(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    BenchGame game;
    AutoWired<WorldService> service;
    // Runs frames until the condition holds, 2000 at most, and returns the real time spent either
    // way.
    auto milliseconds = [&](auto isThere) {
        const auto start = Clock::now();
        for (int i = 0; i < 2000 && !isThere(); ++i) game.frames(1);
        return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
    };
    for (auto _ : state) {
        Scenes::load("Intro");
        state.counters["title"] = milliseconds([] { return Scenes::active() == "Title"; });
        // These frames belong to neither counter, only to the benchmark's total.
        game.frames(60);
        WdTrial::ForgetScenes();
        WdTrial::ReadyWorld({.key = WdAreaKey::village, .hour = 12});
        Scenes::load("World");
        state.counters["village"] = milliseconds([&] {
            return service->presenters && service->presenters->heroPresenter()->hero() &&
                   service->presenters->heroPresenter()->CanMove();
        });
    }
}
// The counters are assigned, not summed, so they describe this single pass.
BENCHMARK(StartAndGoHome)->Unit(benchmark::kMillisecond)->Iterations(1);
