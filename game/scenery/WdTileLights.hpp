#pragma once
#include "game/app/GoPooler.hpp"

class TileLayer;

/// Light that comes from painted things, such as windows. Each child is the light of the tile that it is
/// named after.
class WdTileLights : public Component {
    AutoWired<GoPooler> goPooler;

  public:
    /// For all tiles of a layer up to this width and height.
    void Show(const TileLayer& layer, int width, int height);
    void Hide();

  private:
    std::vector<Ref<GoItem>> lights;
};
