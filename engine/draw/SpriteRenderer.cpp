#include "engine/draw/SpriteRenderer.hpp"

REGISTER(SpriteRenderer);

void SpriteRenderer::fields(rec::Fields& v) {
    v("order", order)("sprite", sprite)("color", color)("material", material)("flipX", flipX)("flipY", flipY)(
        "mode", mode)("size", size);
}

static constexpr float unit = 1 / Sprite::pixelsPerUnit;

Rect SpriteRenderer::area() const {
    Vec2 natural = sprite->size * unit;
    Vec2 s = mode == DrawMode::Simple ? natural : size;
    Vec2 pivot = {sprite->pivot.x / sprite->size.x * s.x, sprite->pivot.y / sprite->size.y * s.y};
    return {-pivot.x, -pivot.y, s.x, s.y};
}

static Rect around(const Transform2D& t, const Rect& r) {
    Vec2 c = t.apply(r.center());
    float w = std::abs(t.a) * r.w + std::abs(t.c) * r.h, h = std::abs(t.b) * r.w + std::abs(t.d) * r.h;
    return {c.x - w / 2, c.y - h / 2, w, h};
}

void SpriteRenderer::collect(View& view) {
    if (!sprite || color.a <= 0) return;
    const Transform2D& world = node().world();
    if (around(world, area()).overlaps(view.area)) view.add(*this, world.ty);
}

Rect SpriteRenderer::cover(uint32_t) const {
    const bool solid = mode == DrawMode::Simple && !material.glow && color.a * material.color.a > 0.7f;
    return solid ? around(node().world(), area()) : Rect{};
}

bool SpriteRenderer::hides(Vec2 point, uint32_t) const {
    Vec2 p = node().world().inverse().apply(point);
    if (flipX) p.x = -p.x;
    if (flipY) p.y = -p.y;
    return sprite->isSolid(p * Sprite::pixelsPerUnit + sprite->pivot);
}

void SpriteRenderer::draw(const View& view, Batch& batch, uint32_t) {
    drawAs(view, batch, Batch::Paint(color, material));
}

void SpriteRenderer::drawAs(const View& view, Batch& batch, const Batch::Paint& paint) const {
    Transform2D to = node().world();
    Vec2 at = view.pixel({to.tx, to.ty});
    constexpr float scale = Sprite::pixelsPerUnit;
    float x = flipX ? -scale : scale, y = flipY ? -scale : scale;
    to = {to.a * x, to.b * x, to.c * y, to.d * y, at.x, at.y};
    if (mode == DrawMode::Sliced) return batch.sliced(*sprite, to, area(), unit, paint);
    if (mode == DrawMode::Tiled) return batch.tiled(*sprite, to, area(), unit, paint);
    Vec2 offset = sprite->repeats ? material.offset : Vec2{};
    batch.sprite(*sprite, to, area(), paint, {offset.x, offset.y, 1, 1});
}
