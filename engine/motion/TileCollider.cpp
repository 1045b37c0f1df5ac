/*
 * Turns a tile layer into a table of cell kinds and a table of sums, and answers from them which
 * cells are walls and what touches one. processChanges() fills both tables and has to run before
 * the queries, which otherwise tell of the layer as it last was. solidIn() counts the solid cells
 * of a rectangle with four reads, and touches() uses it to decide early before it tests single
 * cells.
 */
#include "engine/motion/TileCollider.hpp"

#include "engine/motion/Triggers.hpp"

REGISTER(TileCollider);

void TileCollider::processChanges() {
    // Emptied first, so that a missing layer or empty bounds leave width_ at 0, and kind() and
    // solidIn() find nothing.
    kinds_.clear();
    sums_.clear();
    width_ = height_ = 0;
    auto* layer = get<TileShapes>();
    if (!layer) return;
    Cell high;
    layer->tileBounds(lowest_, high);
    if (high.x < lowest_.x || high.y < lowest_.y) return;
    width_ = high.x - lowest_.x + 1;
    height_ = high.y - lowest_.y + 1;
    kinds_.reserve(size_t(width_ * height_));
    size_t across = size_t(width_) + 1;
    sums_.assign(across * size_t(height_ + 1), 0);
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x) {
            kinds_.push_back(layer->tileKind({lowest_.x + x, lowest_.y + y}));
            size_t i = size_t(y) * across + size_t(x);
            sums_[i + across + 1] =
                sums_[i + 1] + sums_[i + across] - sums_[i] + (kinds_.back() == TileShapes::Solid);
        }
}

TileShapes::Kind TileCollider::kind(Cell cell) const {
    int x = cell.x - lowest_.x, y = cell.y - lowest_.y;
    return x < 0 || y < 0 || x >= width_ || y >= height_ ? TileShapes::Empty : kinds_[size_t(y * width_ + x)];
}
TileCollider* TileCollider::wallAt(Cell cell) {
    auto all = layers();
    for (size_t i = all.size(); i-- > 0;)
        if (all[i]->isWall(cell) && all[i]->solid.empty()) return all[i];
    return nullptr;
}
std::vector<TileCollider*> TileCollider::layers() {
    std::vector<TileCollider*> all;
    auto lower = [](TileCollider* a, TileCollider* b) { return a->order < b->order; };
    // Layers of equal order stay in the order in which they were switched on.
    for (TileCollider* t : Triggers::layers())
        all.insert(std::upper_bound(all.begin(), all.end(), t, lower), t);
    return all;
}
bool TileCollider::isWall(Cell cell) const { return kind(cell) == TileShapes::Solid; }

int TileCollider::solidIn(Cell low, Cell high) const {
    auto sum = [&](int x, int y) {
        x = std::clamp(x - lowest_.x, 0, width_);
        y = std::clamp(y - lowest_.y, 0, height_);
        return sums_[size_t(y * (width_ + 1) + x)];
    };
    if (width_ == 0 || high.x < low.x || high.y < low.y) return 0;
    // high is inclusive, hence the 1. Two solid cells in a row give the upper sums 0, 1, 2: for
    // the second cell alone that is 2 - 1 - 0 + 0 = 1.
    return sum(high.x + 1, high.y + 1) - sum(low.x, high.y + 1) - sum(high.x + 1, low.y) + sum(low.x, low.y);
}

Collider::Shape TileCollider::shape() const {
    Vec2 low{float(lowest_.x), float(lowest_.y)}, half = Vec2{float(width_), float(height_)} * 0.5f;
    return {.center = low + half, .half = half, .radius = half.length(), .box = true};
}

bool TileCollider::touches(const Shape& s) const {
    if (sums_.empty() || sums_.back() == 0) return false;
    Cell low = Cell::at(s.low()), high = Cell::at(s.high());
    if (solidIn(low, high) == 0) return false;
    // The square inside a wide circle says it without going through the cells.
    Vec2 inner = Vec2{s.radius, s.radius} * 0.7f;
    // 0.7 is just under 1/√2: at radius 10 the corners of the square are 9.9 away, still inside
    // the circle.
    if (!s.box && s.radius > 1 && solidIn(Cell::at(s.center - inner), Cell::at(s.center + inner)) > 0)
        return true;
    for (int y = low.y; y <= high.y; ++y)
        for (int x = low.x; x <= high.x; ++x) {
            if (!isWall({x, y})) continue;
            // Half the diagonal of a unit cell is 0.70711; the radius is rounded up so that it
            // encloses the corners.
            if (touch({.center = Cell{x, y}.center(), .half = {0.5f, 0.5f}, .radius = 0.7072f, .box = true},
                      s))
                return true;
        }
    return false;
}

void TileCollider::fields(rec::Fields& v) {
    Collider::fields(v);
    v("order", order)("open", open)("solid", solid);
}
