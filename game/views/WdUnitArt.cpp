/*
 * Completes a core from its entry in the art kit. dress() takes the clips, picks one still picture
 * and derives from it the anchors, hit shape, target marker and shadow. Values already authored
 * are kept, so it only fills gaps.
 */
#include "game/views/WdUnitArt.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Collider.hpp"
#include "game/views/AtlasPooler.hpp"
#include "game/views/WdUnitActorCore.hpp"

namespace {
constexpr float unit = 1 / Sprite::pixelsPerUnit;

/// The first picture of a thing that stands still.
Sprite* portrait(const ClipSet& clips) {
    // Without an "Idle" clip the first one serves; within it, the first track that has a sprite
    // gives its earliest picture.
    const Clip* idle = clips.find("Idle");
    if (!idle && !clips.clips.empty()) idle = clips.clips.front();
    if (idle)
        for (const ClipTrack& track : idle->tracks)
            if (!track.sprite.empty()) return track.sprite.begin()->second;
    return nullptr;
}

/// What it covers, in units from the core.
Rect outline(const Sprite& picture) {
    constexpr float rim = 2;  // a clear pixel and the line around the body
    // Moves the origin to the pivot and trims the rim on all sides: 100 x 120 pixels with the
    // pivot at (50, 10) start at (-48, -8) and measure 96 x 116, before scaling to units.
    const Vec2 low = Vec2{rim, rim} - picture.pivot, size = picture.size - Vec2{2 * rim, 2 * rim};
    return {low.x * unit, low.y * unit, size.x * unit, size.y * unit};
}

// A child that already has the name stays where it was put.
void place(SceneNode& core, const std::string& name, Vec2 at) {
    if (!core.child(name)) core.addChild(name)->setLocalPosition(at);
}

void hang(SceneNode& core, const SpriteAnchors& points) {
    place(core, "Body", points.body);
    place(core, "AnchorBalloon", points.balloon);
    place(core, "Spawn", points.spawn);
    place(core, "MeleeFx", points.melee);
    for (size_t i = 0; i < points.shots.size(); ++i)
        place(core, i ? str("Projectile", i) : "Projectile", points.shots[i]);
}

/// A shadow as wide as the lower part of the body, where the feet are.
void lay(SpriteRenderer& shadow, Sprite& picture) {
    // Starts inside out, so that the first low corner sets both ends.
    float left = 1, right = 0;
    for (Vec2 corner : picture.outline())
        if (corner.y < 0.35f) left = std::min(left, corner.x), right = std::max(right, corner.x);
    // Outline corners are fractions of the picture. Feet from 0.2 to 0.8 of 100 pixels give 60 *
    // 0.85 = 51, and the shadow whose width less the rim is nearest to that is taken.
    const float feet = (right - left) * picture.size.x * 0.85f;
    constexpr float rim = 2;  // where it is clear
    const std::vector<Ref<Sprite>>& shadows = AutoWired<AtlasPooler>()->GetAtlas("ui/shadow");
    shadow.sprite = *std::ranges::min_element(
        shadows, {}, [&](const Ref<Sprite>& one) { return std::abs(one->size.x - rim - feet); });
}
}  // namespace

// Measured from the pivot, not the lower edge: a top of 0.9 in 200 pixels with the pivot at 20 is
// 160 pixels, then scaled to units.
float WdUnitArt::height(Sprite& picture) {
    float top = 0;
    for (const Vec2 corner : picture.outline()) top = std::max(top, corner.y);
    return (top * picture.size.y - picture.pivot.y) * unit;
}

void WdUnitArt::dress(WdUnitActorCore& core) {
    const Ref<ClipSet> clips = ClipSet::byName(core.art);
    if (!clips) throw std::invalid_argument("there is no picture of " + core.art);
    if (!core.overrideController) core.overrideController = clips;
    if (core.animator && !core.animator->animator().clips)
        core.animator->animator().clips = core.overrideController;

    Sprite* picture = portrait(*clips);
    // The clips are set by now; anchors not authored then fall back to the core.
    if (!picture) return;
    const Rect body = outline(*picture);
    SceneNode& node = core.node();
    if (const SpriteAnchors* points = Sprites::anchors(core.art)) {
        hang(node, *points);
    } else {
        place(node, "Body", body.center());
        place(node, "AnchorBalloon", {body.center().x, body.max().y + 0.2f});
    }
    // A size of zero marks a box that nobody has authored.
    if (auto* shape = dynamic_cast<BoxCollider*>(core.coll2D.get()); shape && shape->size == Vec2{}) {
        shape->size = body.size();
        shape->offset = body.center();
    }
    // Both fields still at their defaults count as not authored; if either differs, both are kept.
    if (core.targetSize == Vec2{1, 1} && core.targetAnchor == Vec2{}) {
        core.targetSize = body.size();
        core.targetAnchor = body.center();
    }
    if (SceneNode* child = node.child("Shadow"))
        if (auto* shadow = child->get<SpriteRenderer>(); shadow && !shadow->sprite) lay(*shadow, *picture);
}
