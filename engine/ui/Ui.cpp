/*
 * Lays out, draws and searches the node trees below the outermost canvases, which are sorted by
 * their order for each pass. Drawing goes from the lowest canvas up and hands alpha, visible area
 * and shift down by value. The search for what is touched goes through canvases and children
 * backwards, so that what was drawn last is met first. The walks use the parts that UiRect gathers
 * for its node; a node without a UiRect has none, but its children are visited all the same.
 */
#include "engine/ui/Ui.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Graphic.hpp"
#include "engine/ui/UiTree.hpp"

std::vector<Canvas*> UiTree::canvases() {
    std::vector<Canvas*> all;
    auto below = [](Canvas* a, Canvas* b) { return a->order < b->order; };
    // Each one goes behind those of equal order, so equals keep their sequence from `outermost`:
    // orders 1, 0, 1 become 0, first 1, second 1.
    for (const Ref<Canvas>& c : outermost)
        if (c && c->live()) all.insert(std::upper_bound(all.begin(), all.end(), c.get(), below), c.get());
    return all;
}

const UiParts& UiRect::parts() const {
    const auto& components = node().components();
    if (parts_.components == components.size()) return parts_;
    parts_ = {};
    parts_.components = components.size();
    for (const Ref<Component>& c : components) {
        Component* p = c.get();
        // The checks don't exclude one another: a component of several types fills several places.
        // Of two masks the later one stays, while graphics are all kept, in the order in which
        // they are drawn.
        if (auto* graphic = dynamic_cast<Graphic*>(p)) parts_.graphics.push_back(graphic);
        if (auto* canvas = dynamic_cast<Canvas*>(p)) parts_.canvas = canvas;
        if (auto* group = dynamic_cast<CanvasGroup*>(p)) parts_.group = group;
        if (auto* tester = dynamic_cast<HitTester*>(p)) parts_.tester = tester;
        if (auto* mask = dynamic_cast<ClipMask*>(p)) parts_.mask = mask;
        if (auto* button = dynamic_cast<Button*>(p)) parts_.button = button;
    }
    return parts_;
}

// Parents first, so that the refresh a child asks of its parent finds nothing left to do.
void UiTree::refresh(SceneNode& node) {
    if (UiRect* rect = node.get<UiRect>()) rect->refresh();
    each(node, refresh);
}

void Ui::layout() {
    for (Canvas* canvas : UiTree::canvases()) {
        SceneNode& node = canvas->node();
        UiRect* rect = node.get<UiRect>();
        // A scale of 0 would divide the screen size by zero below.
        if (!rect || canvas->scaleFactor <= 0) continue;
        float scale = canvas->scaleFactor;
        node.setLocalScale({scale, scale, 1});
        rect->setPivot({0.5f, 0.5f});
        // On a screen of 1920 by 1080 a scale of 2 gives 960 by 540 units, with the centre at
        // pixel (960, 540).
        rect->setSizeDelta(Input::screen / scale);
        rect->setAnchoredPosition(Input::screen / 2);
        UiTree::refresh(node);
    }
}

// --- Drawing

namespace {
// Areas that don't meet give a size of 0, not a negative one: 0 to 10 and 12 to 15 give x 12, w 0.
Rect common(const Rect& a, const Rect& b) {
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    float right = std::min(a.x + a.w, b.x + b.w), top = std::min(a.y + a.h, b.y + b.h);
    return {x, y, std::max(0.f, right - x), std::max(0.f, top - y)};
}

/// One way down the tree: what stands above counts for all below.
struct Above {
    float alpha = 1;
    Rect visible;
    Vec2 shift;  // in screen pixels: what stands on a pressed button sinks with it
};

/// Upright pictures begin on whole pixels, or their edges would blur.
void snap(Transform2D& to, Vec2 corner) {
    if (to.b != 0 || to.c != 0) return;
    Vec2 at = to.apply(corner);
    // The whole transform moves, so the size stays: a corner at 10.3 shifts everything by -0.3.
    to.tx += std::round(at.x) - at.x;
    to.ty += std::round(at.y) - at.y;
}

void pushMask(Batch& batch, ClipMask& mask, const UiRect& rect, Vec2 shift) {
    Transform2D to = rect.node().world();
    to.tx += shift.x;
    to.ty += shift.y;
    Rect area = rect.rect();
    if (!mask.shape) return batch.pushClip(to, area);
    std::vector<Vec2> shape = mask.shape->outline();
    // Outline points are shares of the rectangle: in one of 200 by 100 around its pivot, (0.5, 1)
    // becomes (0, 50), the middle of the upper edge.
    for (Vec2& p : shape) p = to.apply(area.min() + p * area.size());
    batch.pushClip(shape);
}

// `above` is a copy, so what a node changes in it reaches its children but not its siblings.
void draw(SceneNode& node, Batch& batch, Above above) {
    UiRect* rect = node.get<UiRect>();
    const UiParts* parts = UiTree::parts(node);
    if (parts) {
        // A disabled canvas hides its whole branch; a disabled group merely loses its effect.
        if (parts->canvas && !parts->canvas->enabled()) return;
        if (parts->group && parts->group->enabled()) above.alpha *= parts->group->alpha;
        if (above.alpha <= 0) return;
        if (!parts->graphics.empty()) {
            Transform2D to = node.world();
            to.tx += above.shift.x;
            to.ty += above.shift.y;
            // Only this copy is snapped; the node, and with it the children and the hit test, keep
            // the exact place.
            snap(to, rect->rect().min());
            UiPainter painter{batch, to, above.alpha, above.visible};
            for (Graphic* g : parts->graphics)
                if (g->enabled()) g->draw(painter);
        }
        if (parts->button) {
            const Transform2D& to = node.world();
            // Comes after the node's own graphics, so these stay put and only what is below sinks.
            // A sinking of 1 at a world scale of 2 gives 4 * 2 = 8 pixels down.
            above.shift += to.applyToVector({0, -Ui::artPixel * float(parts->button->sinking())});
        }
    }
    bool clips = parts && parts->mask && parts->mask->enabled();
    if (clips) {
        above.visible = common(above.visible, rect->worldBounds());
        // Leaves before the clip is pushed, so that each push still meets its pop below.
        if (above.visible.w <= 0 || above.visible.h <= 0) return;
        pushMask(batch, *parts->mask, *rect, above.shift);
    }
    UiTree::each(node, [&](SceneNode& child) { draw(child, batch, above); });
    if (clips) batch.popClip();
}
}  // namespace

void Ui::draw(Batch& batch) {
    Rect screen{0, 0, Input::screen.x, Input::screen.y};
    for (Canvas* canvas : UiTree::canvases()) ::draw(canvas->node(), batch, {1, screen, {}});
}

// --- Finding what is touched

bool UiTree::open(const UiParts& parts) {
    // A part the node doesn't have never closes it. The group's alpha plays no role here, only its
    // `hits`.
    return (!parts.canvas || parts.canvas->enabled()) && (!parts.tester || parts.tester->enabled()) &&
           (!parts.group || !parts.group->enabled() || parts.group->hits);
}

SceneNode* UiTree::hit(SceneNode& node, Vec2 screen) {
    UiRect* rect = node.get<UiRect>();
    const UiParts* parts = rect ? &rect->parts() : nullptr;
    if (parts && !open(*parts)) return nullptr;
    const Transform2D& to = node.world();
    // Such a transform has no inverse, which toLocal() would need.
    bool flat = to.a * to.d == to.b * to.c;  // a card seen from its edge
    bool inside = rect && !flat && rect->rect().contains(rect->toLocal(screen));
    // Children may reach beyond their parent, so they are asked even when the point lies outside,
    // unless an enabled mask cuts them off. For the mask its rectangle counts, not its shape.
    if (inside || !parts || !parts->mask || !parts->mask->enabled()) {
        const auto& children = node.children();
        for (size_t i = children.size(); i-- > 0;)
            if (children[i] && children[i]->active())
                if (SceneNode* found = hit(*children[i], screen)) return found;
    }
    // The node's own graphics come last, since its children are drawn over them.
    if (inside)
        for (Graphic* g : parts->graphics)
            if (g->enabled() && g->hits) return &node;
    return nullptr;
}

SceneNode* Ui::hit(Vec2 screen) {
    std::vector<Canvas*> canvases = UiTree::canvases();
    for (size_t i = canvases.size(); i-- > 0;)
        if (SceneNode* found = UiTree::hit(canvases[i]->node(), screen)) return found;
    return nullptr;
}

// Appends to `found` in tree order, a node before its children. A branch closed to the pointer is
// closed to the focus too.
void UiTree::selectables(SceneNode& node, std::vector<Selectable*>& found) {
    const UiParts* parts = UiTree::parts(node);
    if (parts && !open(*parts)) return;
    for (const Ref<Component>& c : node.components())
        if (auto* s = dynamic_cast<Selectable*>(c.get());
            s && s->enabled() && s->interactable && s->focusable)
            found.push_back(s);
    each(node, [&](SceneNode& child) { selectables(child, found); });
}
