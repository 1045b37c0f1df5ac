/*
 * Stores tiles in blocks of 16 by 16 cells, made on demand and found through a hash map, so a
 * layer may spread in any direction. What a cell shows depends on its neighbours: put() forgets
 * the rules around a change and ruleOf() looks for them again when they are needed. Each frame
 * collect() comes first: a ground enters the view as a whole, while standing tiles enter one by
 * one, each with its cell packed into the part number that draw(), cover() and hides() unpack.
 */
#include "engine/draw/TileLayer.hpp"

#include "engine/core/Time.hpp"

REGISTER(TileLayer);

void TileLayer::fields(rec::Fields& v) {
    v("order", order)("color", color)("stands", stands)("blocks", blocks);
}

// --- Cells

static int blockOf(int cell) { return cell >= 0 ? cell / 16 : (cell + 1) / 16 - 1; }
// Blocks are rounded downwards: cells -1 and -16 lie in block -1, cell -17 in block -2. The inner
// cast to 32 bits keeps the sign of a negative blockY out of the half that holds blockX.
static uint64_t keyOf(int blockX, int blockY) { return uint64_t(uint32_t(blockX)) << 32 | uint32_t(blockY); }

TileLayer::Block* TileLayer::block(int x, int y) const {
    auto found = blockAt_.find(keyOf(blockOf(x), blockOf(y)));
    return found == blockAt_.end() ? nullptr : found->second;
}

TileLayer::Content* TileLayer::content(int x, int y) const {
    Block* b = block(x, y);
    return b ? &b->cells[b->index(x, y)] : nullptr;
}

void TileLayer::put(int x, int y, const Ref<RuleTile>& tile, const TileRule* rule) {
    Block* b = block(x, y);
    if (!b) {
        // Clearing a cell where no block exists changes nothing, so none is made for it.
        if (!tile) return;
        b = blocks_.emplace_back(std::make_unique<Block>()).get();
        b->x = blockOf(x) * side;
        b->y = blockOf(y) * side;
        blockAt_[keyOf(blockOf(x), blockOf(y))] = b;
    }
    b->cells[b->index(x, y)] = {tile, rule, rule != nullptr};
    // The neighbours may look different now.
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) {
            // Most neighbours lie in the same block and need no lookup; only across its edge is
            // the map asked.
            Content* c =
                b->has(x + dx, y + dy) ? &b->cells[b->index(x + dx, y + dy)] : content(x + dx, y + dy);
            // A rule given by hand stays. The others are looked for again by ruleOf() at their
            // next use.
            if (c && !c->fixed) c->rule = nullptr;
        }
}

void TileLayer::set(int x, int y, const Ref<RuleTile>& tile) { put(x, y, tile, nullptr); }
void TileLayer::set(int x, int y, const Ref<RuleTile>& tile, const TileRule& rule) { put(x, y, tile, &rule); }

void TileLayer::clear() {
    blocks_.clear();
    blockAt_.clear();
}

RuleTile* TileLayer::get(int x, int y) const {
    Content* c = content(x, y);
    return c ? c->tile.get() : nullptr;
}

const TileRule* TileLayer::rule(int x, int y) const {
    Content* c = content(x, y);
    return c && c->tile ? ruleOf(*c, x, y) : nullptr;
}

void TileLayer::tileBounds(Cell& lowest, Cell& highest) const {
    lowest = highest = {};
    bool first = true;
    for (const auto& b : blocks_)
        for (int i = 0; i < side * side; ++i) {
            // Cleared cells leave their block in place, so each cell is checked. Without any tile
            // both corners keep the default Cell.
            if (!b->cells[size_t(i)].tile) continue;
            int x = b->x + i % side, y = b->y + i / side;
            if (first) lowest = highest = {x, y};
            first = false;
            lowest = {std::min(lowest.x, x), std::min(lowest.y, y)};
            highest = {std::max(highest.x, x), std::max(highest.y, y)};
        }
}

TileShapes::Kind TileLayer::tileKind(Cell cell) const {
    RuleTile* tile = get(cell.x, cell.y);
    return !tile ? Empty : blocks || tile->blocks ? Solid : Open;
}

const TileRule* TileLayer::ruleOf(Content& c, int x, int y) const {
    if (!c.rule) {
        const RuleTile* own = c.tile.get();
        // Only the very same RuleTile object counts as equal. The result is kept in the cell; when
        // nothing matches, the search runs again at the next call.
        c.rule = own->match([&](int dx, int dy) { return get(x + dx, y + dy) == own; });
    }
    return c.rule;
}

// --- Drawing

template <class Visit>
void TileLayer::visible(const View& view, Visit&& visit) const {
    // Standing pictures may reach far out of their cells.
    Vec2 low = view.area.min() - node().position(), high = view.area.max() - node().position();
    int sides = stands ? 4 : 1, below = stands ? 8 : 1;
    int x0 = int(std::floor(low.x)) - sides, x1 = int(std::floor(high.x)) + sides;
    int y0 = int(std::floor(low.y)) - below, y1 = int(std::floor(high.y)) + 1;
    // Each block is cut to the visible range, so blocks outside it cost no cell visits. Visiting
    // also fills in c.rule, which spriteOf() relies on.
    for (const auto& b : blocks_)
        for (int y = std::max(y0, b->y); y <= std::min(y1, b->y + side - 1); ++y)
            for (int x = std::max(x0, b->x); x <= std::min(x1, b->x + side - 1); ++x) {
                Content& c = b->cells[b->index(x, y)];
                if (c.tile && ruleOf(c, x, y)) visit(c, x, y);
            }
}

void TileLayer::collect(View& view) {
    if (blocks_.empty() || color.a <= 0) return;
    if (!stands) return view.addGround(*this, order);
    visible(view, [&](Content&, int x, int y) {
        // Sorted by the middle of the cell's height. The part has 16 bits for each coordinate, so
        // cells must lie within -32768 to 32767: x = -1 becomes 0xFFFF and cellOf() turns it back
        // into -1.
        view.add(*this, node().position().y + float(y) + 0.5f,
                 uint32_t(x & 0xFFFF) << 16 | uint32_t(y & 0xFFFF));
    });
}

/// Standing tiles are parts of the view on their own.
static Cell cellOf(uint32_t part) { return {int16_t(part >> 16), int16_t(part & 0xFFFF)}; }

void TileLayer::draw(const View& view, Batch& batch, uint32_t part) {
    Batch::Paint paint(color);
    if (stands) {
        // The part must come from collect(), with its tile still in place: the content is used
        // without a check.
        const Cell cell = cellOf(part);
        return drawCell(view, batch, paint, *content(cell.x, cell.y), cell.x, cell.y);
    }
    visible(view, [&](Content& c, int x, int y) { drawCell(view, batch, paint, c, x, y); });
}

Sprite* TileLayer::spriteOf(const Content& c, int x, int y) const {
    // Needs c.rule to be set already, as visible() does before it passes a cell on.
    const auto& sprites = c.rule->sprites;
    if (sprites.empty()) return nullptr;
    size_t n = 0;
    if (c.tile->output == TileOutput::Animation) {
        // With 200 ms for each picture and 4 pictures, 1.5 seconds give 1500 / 200 = 7, and 7 % 4
        // shows picture 3. The lower limit of 1 prevents a division by zero.
        n = size_t(Time::now * 1000 / std::max(1, c.tile->ms));
    } else if (c.tile->output == TileOutput::Random) {
        // Mixed from the cell's place alone, so a cell keeps its picture from frame to frame
        // without storing it.
        n = (uint32_t(x) * 7349u ^ uint32_t(y) * 9151u) * 2654435761u >> 16;
    }
    return sprites[n % sprites.size()].get();
}

/// A ground fills its cell, any other picture has its pivot in the middle of it.
Vec2 TileLayer::corner(const Sprite& sprite) {
    // A pivot of {0, size.y} marks a ground. For others, a pivot of {8, 0} gives the corner {0,
    // 8}.
    const bool fills = sprite.pivot == Vec2{0, sprite.size.y};
    return fills ? Vec2{} : Vec2{8, 8} - sprite.pivot;
}

Rect TileLayer::cover(uint32_t part) const {
    const Cell cell = cellOf(part);
    // Grounds and layers with an alpha of 0.7 or less cover nothing, which the empty rectangle
    // says.
    const Content* c = stands && color.a > 0.7f ? content(cell.x, cell.y) : nullptr;
    const Sprite* sprite = c ? spriteOf(*c, cell.x, cell.y) : nullptr;
    if (!sprite) return {};
    constexpr float unit = 1 / Sprite::pixelsPerUnit;
    const Vec2 at = node().position() + Vec2{float(cell.x), float(cell.y)} + corner(*sprite) * unit;
    return {at.x, at.y, sprite->size.x * unit, sprite->size.y * unit};
}

bool TileLayer::hides(Vec2 point, uint32_t part) const {
    const Cell cell = cellOf(part);
    // The point is taken from the picture's lower left corner and turned into art pixels, as
    // isSolid() is asked about the picture's own pixels.
    return spriteOf(*content(cell.x, cell.y), cell.x, cell.y)
        ->isSolid((point - cover(part).min()) * Sprite::pixelsPerUnit);
}

void TileLayer::drawCell(const View& view, Batch& batch, const Batch::Paint& paint, Content& c, int x,
                         int y) const {
    Sprite* sprite = spriteOf(c, x, y);
    if (!sprite) return;
    const Vec2 at = view.pixel(node().position() + Vec2{float(x), float(y)}) + corner(*sprite);
    const Sprite::Spot& spot = sprite->spot();
    const Vec2 end = at + sprite->size;
    batch.quad(spot.texture, {at, {end.x, at.y}, end, {at.x, end.y}}, spot.uv, paint);
}
