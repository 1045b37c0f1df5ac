// Painting a cave, and the frames in which an area is entered.
#include <benchmark/benchmark.h>

#include "engine/app/Engine.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/areagen/BluePrintSketcher.hpp"
#include "game/areagen/WdBluePrint.hpp"
#include "game/base/BlockProfile.hpp"
#include "game/scenery/WdAreaPainters.hpp"

static void PaintCave(benchmark::State& state) {
    auto option = make<BpSketchOption>();
    option->seed = 5;
    Ref<WdBluePrint> bp = WdBluePrint::From(*BluePrintSketcher().Build(option));
    Ref<WdPaintProfile> paint = LoadProfile<WdPaintProfile>("World/Act/Paint/Rootcellars");
    Ref<SceneNode> node = make<SceneNode>();
    WdTilemaps layers;
    for (int i = 0; i < 6; ++i) layers[WdApTilemap(i)] = node->addChild("")->add<TileLayer>();
    for (auto _ : state) {
        for (auto& [tilemap, layer] : layers) layer->clear();
        WdDefaultAreaPainter::Paint(*bp, *paint->GetBlock<WdPpDefaultPaint>(), layers);
        WdApEdgePainter::Paint(*bp, *paint->GetBlock<WdPpEdgePaint>(), layers);
        WdApSeaPainter::Paint(*bp, *paint->GetBlock<WdPpSeaPaint>(), layers);
    }
}
BENCHMARK(PaintCave)->Unit(benchmark::kMillisecond);
