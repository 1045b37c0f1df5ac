/*
 * Draws a pixel line as a chain of textured squares. LineTo rounds the target to pixels and turns
 * the line to the right, Bresenham cuts it into pieces of at most 8 pixels, and Display builds a
 * square for each, with Calculate finding the matching tile. The layout made by drawTiles and the
 * lookup in Calculate must agree.
 */
#include "game/views/PxLineDrawer.hpp"

#include "engine/draw/MeshRenderer.hpp"

REGISTER(PxLineDrawer);

namespace {
constexpr int tile = 8;  // pixels
/// The picture of all tiles: columns and rows 9 pixels apart.
constexpr int sheet = 153, pitch = 9;

/// In each tile a line of that length and slope, from its lower left corner.
Ref<Texture> drawTiles() {
    auto texture = make<Texture>(sheet, sheet);
    for (int length = 1; length <= tile; ++length)
        for (int column = 0; column <= 2 * length; ++column)
            for (int k = 0; k < length; ++k) {
                const bool steep = column > length;
                // Columns up to length hold the flat slopes, later ones the steep. For length 8,
                // column 12 is steep and 4 wide, so the pixel at k = 2 lies 1 to the side.
                const int side = k * (steep ? 2 * length - column : column) / length;
                texture->set(column * pitch + (steep ? side : k), length * pitch + (steep ? k : side), {});
            }
    return texture;
}
}  // namespace

void PxLineDrawer::onCreate() {
    // The working colour starts from the authored one, and SetColor leaves the latter alone.
    color = _color;
    rd = get<MeshRenderer>();
    // Never destroyed: textures can't go after the window has.
    static const auto& tiles = *new Ref<Texture>(drawTiles());
    rd->texture = tiles;
}

void PxLineDrawer::LineTo(Vec2 to) {
    int x = int(std::nearbyint(to.x * float(pixelPerUnit))),
        y = int(std::nearbyint(to.y * float(pixelPerUnit)));
    Vec2 offset;
    // The line is drawn backwards from its end: (-16, 8) becomes (16, -8) starting at the target,
    // which leads back to the node.
    if (x < 0) {  // always to the right
        x = -x;
        y = -y;
        offset = to;
    }
    Bresenham(x, std::abs(y));
    Display(offset, y < 0);
}

/// Both 0 or more.
void PxLineDrawer::Bresenham(int toX, int toY) {
    lines.clear();
    const bool steep = toX < toY;
    const int major = std::max(toX, toY), minor = std::min(toX, toY);
    auto point = [&](int k) {
        // The test for 0 avoids a division by zero when the line has no length.
        const int m = major ? k * minor / major : 0;
        return steep ? std::pair{m, k} : std::pair{k, m};
    };
    // A line of 20 by 5 is cut at (8, 2) and (16, 4). One of no length still gives a single empty
    // piece, which Display skips.
    for (int from = 0; from < major || from == 0; from += tile) {
        const auto [sx, sy] = point(from);
        const auto [ex, ey] = point(std::min(from + tile, major));
        lines.push_back({true, sx, sy, ex, ey});
    }
}

void PxLineDrawer::Display(Vec2 offset, bool yFlip) {
    rd->clear();
    const float scale = 1.f / float(pixelPerUnit), scaleY = yFlip ? -scale : scale;
    for (const PxLine& line : lines) {
        if (line.size() <= 0) continue;
        const int first = int(rd->vertices.size());
        // The square is full size even for a short piece, since its tile holds just the pixels of
        // that length. The corner order must match the uvs in Calculate.
        for (auto [x, y] : {std::pair{0, 0}, {0, tile}, {tile, tile}, {tile, 0}}) {
            rd->vertices.push_back(
                Vec2{scale * float(line.sx + x) + offset.x, scaleY * float(line.sy + y) + offset.y});
            rd->colors.push_back(color);
        }
        for (int corner : {0, 1, 2, 0, 2, 3}) rd->triangles.push_back(first + corner);
        Calculate(line);
    }
}

/// Rows by the length of the piece, columns by its slope.
void PxLineDrawer::Calculate(const PxLine& line) {
    const int w = line.width(), h = line.height();
    constexpr float step = float(pitch) / sheet, t = float(tile) / sheet;
    // A piece 3 wide and 8 high takes column 2 * 8 - 3 = 13 in row 8, where drawTiles put the
    // steep line of width 3.
    const float u = float(w >= h ? h : 2 * h - w) * step, v = float(line.size()) * step;
    for (Vec2 uv : {Vec2{u, v}, {u, v + t}, {u + t, v + t}, {u + t, v}}) rd->uvs.push_back(uv);
}

void PxLineDrawer::fields(rec::Fields& v) { v("pixelPerUnit", pixelPerUnit)("color", _color); }
