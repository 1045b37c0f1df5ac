/*
 * Measures drawing at three depths: collecting and batching many sprites, rendering a whole lit
 * scene, and filling the window with one picture. Each benchmark starts an offscreen renderer and
 * an empty scene, builds what it needs, times its loop and takes both down again. Renderer and
 * Scenes are global, so whatever a benchmark sets there would reach the next one unless it is put
 * back.
 */
#include <benchmark/benchmark.h>

#include "engine/core/Time.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/draw/Stage.hpp"
#include "tests/engine/NightScene.hpp"

/// What the processor does for 5,000 sprites that all move, without the rasteriser.
static void sprites(benchmark::State& state) {
    Renderer::start({.offscreen = true});
    Scenes::startNew();
    {
        SceneNode* root = Scenes::root().addChild("Crowd");
        std::vector<SceneNode*> nodes;
        auto names = Sprites::under("enemy");
        for (int i = 0; i < 5000; ++i) {
            SceneNode* node = root->addChild("Sprite");
            // 700 different pictures take turns. The index isn't checked, so at least that many
            // must exist under "enemy".
            node->add<SpriteRenderer>()->sprite = names[size_t(i) % 700];
            nodes.push_back(node);
        }
        View view;
        // Sprites stay between -45 and 44 on both axes, so all of them are inside the view.
        view.area = {-50, -50, 100, 100};
        Batch batch;
        int frame = 0;
        for (auto _ : state) {
            // Moving the nodes isn't part of what is measured.
            state.PauseTiming();
            ++frame;
            // Each frame lifts every sprite by one and wraps it at the top, so their order by
            // height has to be found anew. Sprite 13 in frame 1 is at (-32, -43).
            for (size_t i = 0; i < nodes.size(); ++i)
                nodes[i]->setLocalPosition({float(int(i) % 90 - 45), float((int(i) * 7 + frame) % 90 - 45)});
            state.ResumeTiming();
            Stage::collect(view);
            batch.begin({0, 0, 1600, 1600}, false);
            for (const View::Item& item : view.items) item.drawable->draw(view, batch, item.part);
            benchmark::DoNotOptimize(batch);
        }
        state.counters["pictures"] = double(view.items.size());
    }
    Scenes::clear();
    Renderer::stop();
}
BENCHMARK(sprites)->Unit(benchmark::kMicrosecond);

/// A whole frame of a cellar at night, with the rasteriser, for each quality that the settings have.
static void night(benchmark::State& state) {
    // The argument runs from 0 to 2 and is used directly as the enum's value.
    Renderer::fineness = Renderer::Fineness(state.range(0));
    Renderer::start({.width = 1280, .height = 720, .offscreen = true});
    Scenes::startNew();
    {
        NightScene scene;
        scene.camera->orthographicSize = 4.5f;  // as in the game
        for (auto _ : state) Renderer::render();
        state.counters["quads"] = Batch::quads;
        state.counters["pieces"] = Batch::pieces;
    }
    Scenes::clear();
    Renderer::stop();
    Renderer::fineness = Renderer::Fineness::Art;
}
// The processor time includes all threads of the process, while the wall clock decides how many
// rounds are run.
BENCHMARK(night)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond)->DenseRange(0, 2);

/// A picture over the whole window, as behind the title.
static void ui(benchmark::State& state) {
    Renderer::start({.width = 720, .height = 1280, .offscreen = true});
    Scenes::startNew();
    Ref<Sprite> title = Sprites::get("picture/title");
    // Argument 1 stands for the whole scale 4, and argument 0 for the broken one, 4.1.
    float scale = state.range(0) ? 4 : 4.1f;
    Renderer::drawInterface = [&](Batch& batch) { batch.tiled(*title, {}, {0, 0, 720, 1280}, scale, {}); };
    for (auto _ : state) Renderer::render();
    // The function refers to local variables and must be gone before they are.
    Renderer::drawInterface = nullptr;
    Scenes::clear();
    Renderer::stop();
}
BENCHMARK(ui)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond)->DenseRange(0, 1);
