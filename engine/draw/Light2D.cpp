/*
 * Keeps lights, blockers and lightings in lists of the Stage while they are enabled, and draws the
 * shadows that the blockers throw. In collect only the Lighting that main() finds puts itself
 * among the ground pictures. Its draw then pairs the lights in view with the blockers near them
 * and hands each pair to castShadow, which lays one fading quad on the ground.
 */
#include "engine/draw/Light2D.hpp"

#include "engine/draw/Stage.hpp"

REGISTER(Lighting);
REGISTER(Light2D);
REGISTER(LightBlocker);

void Light2D::onEnable() { Stage::lights.add(this); }
void Light2D::onDisable() { Stage::lights.remove(this); }
void Light2D::fields(rec::Fields& v) { v("size", size)("color", color); }

void LightBlocker::onEnable() { Stage::blockers.add(this); }
void LightBlocker::onDisable() { Stage::blockers.remove(this); }
void LightBlocker::fields(rec::Fields& v) { v("size", size)("offset", offset); }

void Lighting::fields(rec::Fields& v) {
    v("order", order)("darknessColor", darknessColor)("shadows", shadows);
}

void Lighting::onEnable() {
    Drawable::onEnable();
    Stage::lightings.add(this);
}
void Lighting::onDisable() {
    Drawable::onDisable();
    Stage::lightings.remove(this);
}

// The first enabled one in the order of the list wins; null when there is none, so callers must
// check.
Lighting* Lighting::main() {
    for (Lighting* l : Stage::lightings.all())
        if (l->enabled()) return l;
    return nullptr;
}

// --- Shadows: dark bands on the ground, away from the light, that fade out

void Lighting::collect(View& view) {
    // With several enabled, only one may draw, or the same shadows would lie over each other and
    // get darker.
    if (shadows && this == main() && !Stage::blockers.all().empty()) view.addGround(*this, order);
}

static float brightness(const Color& c) { return 0.3f * c.r + 0.59f * c.g + 0.11f * c.b; }

/// The two corners of a box between which a light sees it; false from inside.
static bool outline(Vec2 light, const Rect& box, Vec2& left, Vec2& right) {
    if (box.contains(light)) return false;
    const Vec2 corners[] = {box.min(), {box.x + box.w, box.y}, box.max(), {box.x, box.y + box.h}};
    left = right = corners[0];
    // The sign of the cross product tells whether a lies further against the clock than b, seen
    // from the light. This orders the corners only while they span less than half a turn, so a
    // light inside the box had to be turned away before.
    auto leftOf = [&](Vec2 a, Vec2 b) {
        return (b.x - light.x) * (a.y - light.y) > (b.y - light.y) * (a.x - light.x);
    };
    for (Vec2 c : corners) {
        if (leftOf(c, left)) left = c;
        if (leftOf(right, c)) right = c;
    }
    return true;
}

static void castShadow(const View& view, Batch& batch, const Light2D& light, const Rect& box,
                       float darkness) {
    Vec2 from = light.node().position(), left, right;
    float distance = (box.center() - from).length();
    float rest = 1 - distance / light.size;
    // A lamp doesn't stand in its own light.
    if (distance < 1 || rest <= 0 || !outline(from, box, left, right)) return;
    // The falloff is smooth: with rest 1 the factor is 1, with 0.5 it is 0.25 * 2 = 0.5, and at
    // the rim it is 0.
    float own = brightness(light.color) * light.color.a * rest * rest * (1 + 2 * (1 - rest));
    // Brighter surroundings make the shadow weaker. The 0.01 keeps the divisor above zero when
    // light and darkness are both black.
    float depth = 0.7f * own / (own + darkness + 0.01f);
    float length = std::min(light.size - distance, 2.5f);
    auto end = [&](Vec2 p) { return view.exact(p + (p - from).normalized() * length); };
    static const std::vector<int> triangles{0, 1, 2, 0, 2, 3};
    // The far end has the same colour with only its alpha byte cleared, so the band fades without
    // changing its hue.
    uint32_t dark = Batch::Paint::pack({0.05f, 0.03f, 0.12f, depth}), none = dark & 0xFFFFFF;
    batch.triangles(
        Sprites::white()->spot().texture, {view.exact(left), view.exact(right), end(right), end(left)},
        std::vector<Vec2>(4, Sprites::white()->spot().uv.middle()), {dark, dark, none, none}, triangles, {});
}

void Lighting::draw(const View& view, Batch& batch, uint32_t) {
    float darkness = brightness(darknessColor);
    for (const Light2D* light : Stage::lights.all()) {
        Vec2 at = light->node().position();
        Rect reach{at.x - light->size, at.y - light->size, light->size * 2, light->size * 2};
        if (!light->enabled() || !reach.overlaps(view.area)) continue;
        for (const LightBlocker* b : Stage::blockers.all()) {
            Vec2 low = b->node().position() + b->offset - b->size / 2;
            Rect box{low.x, low.y, b->size.x, b->size.y};
            if (b->enabled() && box.overlaps(reach)) castShadow(view, batch, *light, box, darkness);
        }
    }
}
