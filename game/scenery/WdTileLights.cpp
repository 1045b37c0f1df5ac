#include "game/scenery/WdTileLights.hpp"

#include "engine/draw/TileLayer.hpp"

REGISTER(WdTileLights);

void WdTileLights::Show(const TileLayer& layer, int width, int height) {
    Hide();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const RuleTile* tile = layer.get(x, y);
            const Ref<SceneNode> mold = tile ? node().child(tile->name) : nullptr;
            const Ref<GoItem> light = mold ? goPooler->Get(mold, &node()) : nullptr;
            if (!light) continue;
            light->node().setLocalPosition(Cell{x, y}.center());
            lights.push_back(light);
        }
}

void WdTileLights::Hide() { goPooler->Return(lights, true); }
