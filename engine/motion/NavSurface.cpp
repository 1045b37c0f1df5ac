/*
 * Builds the walking grid from the tile layers and then counts the obstacles into it.
 * NavSurface::build() refreshes the layers, sizes the grid around them, writes their areas and
 * ends with NavObstacle::updateAll(). Obstacles sit in one shared list while they are enabled.
 * Each remembers its cells and the grid it stamped, so that lift() takes back just what stamp()
 * added.
 */
#include "engine/motion/TileCollider.hpp"

REGISTER(NavSurface);
REGISTER(NavObstacle);

// --- Surface

void NavSurface::build() {
    auto layers = TileCollider::layers();
    Cell low{INT32_MAX, INT32_MAX}, high{INT32_MIN, INT32_MIN};
    for (TileCollider* layer : layers) {
        layer->processChanges();
        if (layer->width_ == 0) continue;
        low = {std::min(low.x, layer->lowest_.x), std::min(low.y, layer->lowest_.y)};
        high = {std::max(high.x, layer->lowest_.x + layer->width_ - 1),
                std::max(high.y, layer->lowest_.y + layer->height_ - 1)};
    }
    if (high.x < low.x) return NavGrid::clear();
    NavGrid::build(low, high.x - low.x + 1, high.y - low.y + 1);
    // Lowest order first, so a higher layer overwrites the cells where it has a say; its empty
    // cells leave what lies below.
    for (TileCollider* layer : layers) {
        uint8_t open = NavArea::named(layer->open), solid = NavArea::named(layer->solid);
        for (int y = 0; y < layer->height_; ++y)
            for (int x = 0; x < layer->width_; ++x) {
                Cell cell{layer->lowest_.x + x, layer->lowest_.y + y};
                TileShapes::Kind kind = layer->kind(cell);
                if (kind == TileShapes::Solid) NavGrid::setArea(cell, solid);
                if (kind == TileShapes::Open && open) NavGrid::setArea(cell, open);
            }
    }
    NavObstacle::updateAll();
}
void NavSurface::removeData() { NavGrid::clear(); }
void NavSurface::fields(rec::Fields& v) { v("voxelSize", voxelSize); }

// --- Obstacles

static std::vector<NavObstacle*> obstacles;

void NavObstacle::onEnable() {
    obstacles.push_back(this);
    stamp();
}
void NavObstacle::onDisable() {
    std::erase(obstacles, this);
    lift();
}

/// Obstacles may move and change their size, and the grid may be made anew.
void NavObstacle::updateAll() {
    for (NavObstacle* o : obstacles) {
        if (o->grid_ == NavGrid::built() && o->seen_ == o->node().worldVersion() && o->stamped_ == o->size)
            continue;
        o->lift();
        o->stamp();
    }
}

void NavObstacle::stamp() {
    grid_ = NavGrid::built();
    seen_ = node().worldVersion();
    stamped_ = size;
    Vec2 center = node().world().apply(offset), half = size * 0.5f;
    // grid_, seen_ and stamped_ are set by now, so updateAll() doesn't try a refused obstacle
    // again until something changes.
    if (!center.finite() || !half.finite() || half.length2() > 1e6f) return;
    Cell low = Cell::at(center - half + Vec2{0.5f, 0.5f}), high = Cell::at(center + half - Vec2{0.5f, 0.5f});
    // Narrower than a cell, the range can turn round: center 2 and half 0.2 give 2 to 1. Then the
    // center's cell alone is taken.
    if (high.x < low.x) low.x = high.x = Cell::at(center).x;
    if (high.y < low.y) low.y = high.y = Cell::at(center).y;
    for (int y = low.y; y <= high.y; ++y)
        for (int x = low.x; x <= high.x; ++x) cells_.push_back({x, y});
    for (Cell c : cells_) NavGrid::addObstacle(c, 1);
}

void NavObstacle::lift() {
    // A grid built since then never got these cells from here, so taking 1 off would spoil its
    // counts.
    if (grid_ == NavGrid::built())
        for (Cell c : cells_) NavGrid::addObstacle(c, -1);
    cells_.clear();
}

void NavObstacle::fields(rec::Fields& v) { v("size", size)("offset", offset); }
