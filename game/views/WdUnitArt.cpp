#include "game/views/WdUnitArt.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Collider.hpp"
#include "game/views/WdUnitActorCore.hpp"

namespace {
constexpr float unit = 1 / Sprite::pixelsPerUnit;

/// What the thing covers while it stands still, in units from the core.
Rect outline(const ClipSet& clips) {
    const Clip* idle = clips.find("Idle");
    if (!idle && !clips.clips.empty()) idle = clips.clips.front();
    if (!idle) return {};
    for (const ClipTrack& track : idle->tracks) {
        if (track.sprite.empty()) continue;
        const Sprite& picture = *track.sprite.begin()->second;
        const float rim = 2;  // a clear pixel and the line around the body
        const Vec2 low = Vec2{rim, rim} - picture.pivot, size = picture.size - Vec2{2 * rim, 2 * rim};
        return {low.x * unit, low.y * unit, size.x * unit, size.y * unit};
    }
    return {};
}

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

/// The smallest shadow that is as wide as the feet, so to say.
void lay(SpriteRenderer& shadow, const Rect& body) {
    for (int width : {10, 16, 24, 40}) {
        shadow.sprite = Sprites::get(str("ui/shadow/", width));
        if (float(width) * unit >= body.w * 0.75f) break;
    }
}
}  // namespace

void WdUnitArt::dress(WdUnitActorCore& core) {
    const Ref<ClipSet> clips = ClipSet::byName(core.art);
    if (!clips) throw std::invalid_argument("there is no picture of " + core.art);
    if (!core.overrideController) core.overrideController = clips;
    if (core.animator && !core.animator->animator().clips)
        core.animator->animator().clips = core.overrideController;

    const Rect body = outline(*clips);
    SceneNode& node = core.node();
    if (const SpriteAnchors* points = Sprites::anchors(core.art)) {
        hang(node, *points);
    } else {
        place(node, "Body", body.center());
        place(node, "AnchorBalloon", {body.center().x, body.max().y + 0.2f});
    }
    if (auto* shape = dynamic_cast<BoxCollider*>(core.coll2D.get()); shape && shape->size == Vec2{}) {
        shape->size = body.size();
        shape->offset = body.center();
    }
    if (core.targetSize == Vec2{1, 1} && core.targetAnchor == Vec2{}) {
        core.targetSize = body.size();
        core.targetAnchor = body.center();
    }
    if (SceneNode* child = node.child("Shadow"))
        if (auto* shadow = child->get<SpriteRenderer>(); shadow && !shadow->sprite) lay(*shadow, body);
}
