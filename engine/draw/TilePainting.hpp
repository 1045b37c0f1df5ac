#pragma once
#include "engine/draw/TileLayer.hpp"

/// Fills tile layers from a map of letters, for authored scenes:
///
///     TilePainting:
///       rows: [",,~~", ",,,~"]           # the upper one first; the node stands at the lower left corner
///       layers:
///       - {layer: Grass, tile: village/grass, letters: ",~"}
///       - {layer: Water, tile: rootcellars/shore, letters: "~"}
class TilePainting : public Component {
  public:
    struct Coat {
        Ref<TileLayer> layer;
        Ref<RuleTile> tile;
        std::string letters;  // the cells that it covers
        void fields(rec::Fields& v);
    };
    std::vector<std::string> rows;
    std::vector<Coat> layers;
    int margin = 0;  // so often the outermost cells are repeated all around

    void onCreate() override;
    void fields(rec::Fields& v) override;
};
