#include "game/app/SpriteExtras.hpp"

REGISTER(DualSpriteRenderer);
REGISTER(ScreenshotCamera);

void DualSpriteRenderer::collect(View& view) {
    constexpr float before = 0.001f;
    if (!first) first = get<SpriteRenderer>();
    if (!first || !first->enabled() || !first->sprite || first->color.a <= 0) return;
    order = first->order;
    view.add(*this, node().world().ty - before);
}

void DualSpriteRenderer::draw(const View& view, Batch& batch, uint32_t part) {
    std::swap(first->material, _material);
    first->draw(view, batch, part);
    std::swap(first->material, _material);
}
