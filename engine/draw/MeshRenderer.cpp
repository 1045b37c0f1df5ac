/*
 * Hands triangles built by other code to the batch. collect skips an empty mesh; draw moves the
 * vertices from the node's space to art pixels of the view and maps their uvs into the part of the
 * texture that the picture takes up.
 */
#include "engine/draw/MeshRenderer.hpp"

REGISTER(MeshRenderer);

void MeshRenderer::fields(rec::Fields& v) { v("order", order)("sprite", sprite)("material", material); }

void MeshRenderer::clear() {
    vertices.clear();
    triangles.clear();
    uvs.clear();
    colors.clear();
}

void MeshRenderer::collect(View& view) {
    if (!triangles.empty()) view.add(*this, node().position().y);
}

void MeshRenderer::draw(const View& view, Batch& batch, uint32_t) {
    // The node lands on a whole art pixel, and so does what is built of whole ones.
    Transform2D to = node().world();
    Vec2 at = view.pixel({to.tx, to.ty});
    constexpr float scale = Sprite::pixelsPerUnit;
    to = {to.a * scale, to.b * scale, to.c * scale, to.d * scale, at.x, at.y};

    Sprite::Spot spot = sprite ? sprite->spot() : Sprites::white()->spot();
    // A texture wins over a sprite when both are set.
    if (texture) spot = {texture->handle(), {}};
    bool plain = !sprite && !texture;
    // Kept between calls to save allocations, so they must be emptied before each mesh.
    static std::vector<Vec2> places, coordinates;
    static std::vector<uint32_t> packed;
    places.clear();
    coordinates.clear();
    packed.clear();
    for (size_t i = 0; i < vertices.size(); ++i) {
        places.push_back(to.apply(vertices[i].xy()));
        // Vertices without a uv, and those of a plain mesh, take the middle of the picture.
        Vec2 uv = plain || i >= uvs.size() ? Vec2{0.5f, 0.5f} : uvs[i];
        coordinates.push_back(
            {lerp(spot.uv.left, spot.uv.right, uv.x), lerp(spot.uv.bottom, spot.uv.top, uv.y)});
    }
    for (const Color& c : colors) packed.push_back(Batch::Paint::pack(c));
    batch.triangles(spot.texture, places, coordinates, packed, triangles,
                    Batch::Paint({1, 1, 1, 1}, material));
}
