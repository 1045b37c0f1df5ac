/*
 * Gathers the walkable cells in a ring around the hero that lie in his direction, then draws one
 * of them at random.
 */
#include "game/units/WdCellsAhead.hpp"

#include "game/area/WdArea.hpp"
#include "game/units/WdHero.hpp"

static bool isWalkable(BpTileType type) {
    return type == BpTileType::Room || type == BpTileType::Corridor || type == BpTileType::Gate;
}

WdVec RandomCellAhead(WdHero& hero, int r, int minLen, WdRandom& random) {
    const BpMap& map = *hero.ws().area->bp().map;
    WdVecInt center = hero.pos().Round();
    // For a direction of length one, 0.25 admits about 75 degrees to either side and 0.5 only 60.
    float ahead = hero.state() == WdUnitState::Walk ? 0.25f : 0.5f;
    std::vector<WdVecInt> cells;
    for (int dy = -r; dy <= r; ++dy) {
        for (int dx = -r; dx <= r; ++dx) {
            WdVecInt cell = center + WdVecInt{dx, dy};
            int len2 = dx * dx + dy * dy;
            // Compares squares: with r 3 and minLen 2, (2,2) gives 8 and stays, (3,1) gives 10 and
            // drops out.
            if (len2 > r * r || len2 < minLen * minLen) continue;
            if (!map.Contains(cell) || !isWalkable(map.At(cell).type)) continue;
            WdVec offset = Vec2{float(dx), float(dy)}.normalized();
            if (WdVec::Dot(offset, hero.direction()) >= ahead) cells.push_back(cell);
        }
    }
    if (cells.empty()) return center.ToWdVec();
    return cells[size_t(random.Range(0, int(cells.size())))].ToWdVec() + WdVec::half;
}
