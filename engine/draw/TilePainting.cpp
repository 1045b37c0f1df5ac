/*
 * Reads the letters once, in onCreate(), and sets a tile in each layer whose coat names the
 * letter; later coats overwrite earlier ones on the same layer.
 */
#include "engine/draw/TilePainting.hpp"

REGISTER(TilePainting);

void TilePainting::Coat::fields(rec::Fields& v) { v("layer", layer)("tile", tile)("letters", letters); }
void TilePainting::fields(rec::Fields& v) { v("rows", rows)("layers", layers)("margin", margin); }

void TilePainting::onCreate() {
    if (rows.empty()) return;
    const int height = int(rows.size());
    for (int y = -margin; y < height + margin; ++y) {
        // Rows count from the top, y from the bottom. With two rows and a margin of 1, y = -1 and
        // 0 read rows[1], 1 and 2 read rows[0].
        const std::string& row = rows[size_t(std::clamp(height - 1 - y, 0, height - 1))];
        const int width = int(row.size());
        for (int x = -margin; width > 0 && x < width + margin; ++x)
            for (const Coat& coat : layers)
                if (coat.letters.find(row[size_t(std::clamp(x, 0, width - 1))]) != std::string::npos)
                    coat.layer->set(x, y, coat.tile);
    }
}
