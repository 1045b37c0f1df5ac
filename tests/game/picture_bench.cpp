// What the picture alone costs where players see it most, upright and wide. Without a graphics card:
// LP_NUM_THREADS=0 taskset -c 1 build/bench_game --benchmark_filter=Picture
// PICTURES=folder keeps the last picture of each, to be compared by eye.
#include "engine/core.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/input/Input.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdProvingGround.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "tests/game/BenchWorld.hpp"

// The values are the first argument of the benchmark, so their order decides which number stands
// for which place.
enum Station { Title, Village, Battle, Popup, Party };

// Sets 45 enemies around the hero, five of each code. The angle of 2.4 is close to the golden one,
// which spreads them evenly, and the distance grows with the root: 1 for the first, 4 for number
// 36.
static void surround(World& world) {
    const int codes[] = {100, 105, 110, 115, 205, 230, 305, 320, 505};
    WdHero& hero = *world.hero;
    for (int i = 0; i < 45; ++i) {
        const float angle = float(i) * 2.4f;
        const WdVec way(std::cos(angle), std::sin(angle));
        WdProvingGround::Put(world, codes[size_t(i) % std::size(codes)],
                             hero.pos() + way * (1 + 0.5f * std::sqrt(float(i))))
            ->SetFoundHero(true);
    }
}

// Processor time of all threads together, so waiting doesn't count but the work of drawing threads
// does.
static double processTime() {
    timespec t{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t);
    return double(t.tv_sec) + double(t.tv_nsec) / 1e9;
}

static void Picture(benchmark::State& state) {
    const auto station = Station(state.range(0));
    const bool fights = station == Battle || station == Party;
    std::optional<BenchWorld> world;
    std::optional<BenchGame> game;
    // The sides always add up to 2000: 720 by 1280 or 1280 by 720.
    const int width = state.range(1) ? 1280 : 720, height = 2000 - width;
    if (station == Title) {
        game.emplace(width, height);
        Scenes::load("Intro");
        while (Scenes::active() != "Title") BenchGame::frames(1);
        BenchGame::frames(120);
    } else {
        world.emplace(fights ? "Act1_3" : "Act0_1", station == Village ? 23 : 12, width, height);
        if (fights) surround(world->world());
        if (station == Popup) Input::press(PadButton::Menu);
        // As in parties, where pixels of the pictures don't cover whole ones of the screen
        if (station == Party) world->service->presenters->mainCam()->Zoom(EaseType::easeOutQuad, 0, 0.87f);
        BenchGame::frames(60);
    }
    std::vector<double> times;
    for (auto _ : state) {
        // Keeps the hero alive among his enemies, so that all pictures show the same fight.
        if (world) world->world().hero->stats()->RecoverAll();
        // The frame runs before the clock is read, so only the drawing is measured.
        BenchGame::frames(1);
        const double start = processTime();
        Renderer::render();
        times.push_back(processTime() - start);
        state.SetIterationTime(times.back());
    }
    std::sort(times.begin(), times.end());
    state.counters["least"] = times.front() * 1000;
    // Of 100 sorted times this is number 50 counted from 0, in milliseconds.
    state.counters["median"] = times[times.size() / 2] * 1000;
    state.counters["quads"] = Batch::quads;
    state.counters["pieces"] = Batch::pieces;
    if (const char* folder = std::getenv("PICTURES"))
        Renderer::screenshot(str(folder, "/", station, width > height ? "-wide.png" : "-upright.png"));
}
// Five places in two shapes make ten runs.
BENCHMARK(Picture)
    ->ArgNames({"station", "wide"})
    ->ArgsProduct({{Title, Village, Battle, Popup, Party}, {0, 1}})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(100);
