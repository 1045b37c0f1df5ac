/*
 * Times scene work under load: moving nodes, resting components, cloning, switching on and off,
 * and waiting routines. Each benchmark builds its load before the timed loop and clears the scene
 * or the scheduler afterwards, since both are shared and would carry the load over into the next
 * one.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/Molds.hpp"
#include "engine/scene/Scenes.hpp"

/// A unit's tree: moves every frame, with something hanging on it.
class Walker : public Component {
  public:
    Ref<SceneNode> shadow;
    std::string name = "walker";
    void onFrame() override {
        Vec3 p = node().localPosition();
        node().setLocalPosition({p.x + 0.01f, p.y, 0});
    }
    // clone() carries over the fields listed here and points shadow at the copy's own child.
    void fields(rec::Fields& v) override { v("shadow", shadow)("name", name); }
};

static void makeUnit(SceneNode& parent) {
    SceneNode* unit = parent.addChild("unit");
    unit->addChild("Core");
    unit->add<Walker>()->shadow = unit->addChild("Shadow");
}

static void MovingNodes(benchmark::State& state) {
    for (int i = 0; i < state.range(0); ++i) makeUnit(Scenes::root());
    Scenes::startNew();
    for (auto _ : state) {
        Scenes::frame();
        // Reading the children's world transforms makes their parents' moves count within the
        // timed loop, even where they are worked out on demand.
        float sum = 0;
        for (const auto& unit : Scenes::root().children())
            for (const auto& part : unit->children()) sum += part->world().tx;
        benchmark::DoNotOptimize(sum);
    }
    Scenes::clear();
}
BENCHMARK(MovingNodes)->Arg(5000)->Unit(benchmark::kMicrosecond);

static void RestingComponents(benchmark::State& state) {
    struct Resting : Component {};
    for (int i = 0; i < state.range(0); ++i) Scenes::root().addChild("n")->add<Resting>();
    for (auto _ : state) {
        Scenes::startNew();
        Scenes::frame();
        Scenes::late();
    }
    Scenes::clear();
}
BENCHMARK(RestingComponents)->Arg(10000)->Unit(benchmark::kMicrosecond);

static void CopyingATemplate(benchmark::State& state) {
    Ref<SceneNode> mold = make<SceneNode>();
    for (int i = 0; i < 10; ++i) makeUnit(*mold);
    for (auto _ : state) {
        Ref<SceneNode> copy = mold->clone();
        copy->setParent(nullptr);
        copy->destroy();
        // destroy() leaves the removal to endFrame(); without it the copies would pile up from
        // round to round.
        Scenes::endFrame();
    }
    Scenes::clear();
}
BENCHMARK(CopyingATemplate)->Unit(benchmark::kMicrosecond);

static void SwitchingPooledNodes(benchmark::State& state) {
    for (int i = 0; i < 100; ++i) makeUnit(Scenes::root());
    for (auto _ : state) {
        for (bool on : {false, true})
            for (const auto& unit : Scenes::root().children()) unit->setActive(on);
        Scenes::startNew();
        Scenes::frame();
    }
    Scenes::clear();
}
BENCHMARK(SwitchingPooledNodes)->Unit(benchmark::kMicrosecond);

static Routine<> wait(double time) {
    for (;;) co_await seconds(time);
}

static void WaitingRoutines(benchmark::State& state) {
    // The waits run from 1 to 1000 seconds, ten routines each, so at 1/60 second a step nearly all
    // are asleep, which is the case measured.
    for (int i = 0; i < state.range(0); ++i) run(nullptr, wait(1 + i % 1000));
    for (auto _ : state) Scheduler::stepFrame(1.f / 60);
    Scheduler::shutdown();
}
BENCHMARK(WaitingRoutines)->Arg(10000)->Unit(benchmark::kMicrosecond);
