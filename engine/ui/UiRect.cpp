/*
 * Keeps size and place of a rectangle in step with its parent, on demand: setters and readers of
 * derived values go through refresh(), which brings the parent up to date first. A version that
 * rises with each change of size or pivot tells children that they must follow. Anchored position
 * and node position are two forms of one place: if the node was moved from elsewhere, its position
 * wins, otherwise the anchored one moves the node. Setters also pass changes on to child
 * rectangles at once.
 */
#include "engine/ui/UiRect.hpp"

REGISTER(UiRect);

void UiAnchors::fields(rec::Fields& v) { v("min", min)("max", max); }

bool UiAnchors::fromText(std::string_view name, UiAnchors& anchors) {
    static constexpr std::pair<std::string_view, UiAnchors> named[] = {
        {"center", {{0.5f, 0.5f}, {0.5f, 0.5f}}},
        {"left", {{0, 0.5f}, {0, 0.5f}}},
        {"right", {{1, 0.5f}, {1, 0.5f}}},
        {"top", {{0.5f, 1}, {0.5f, 1}}},
        {"bottom", {{0.5f, 0}, {0.5f, 0}}},
        {"topLeft", {{0, 1}, {0, 1}}},
        {"topRight", {{1, 1}, {1, 1}}},
        {"bottomLeft", {{0, 0}, {0, 0}}},
        {"bottomRight", {{1, 0}, {1, 0}}},
        {"stretch", {{0, 0}, {1, 1}}},
        {"stretchTop", {{0, 1}, {1, 1}}},
        {"stretchMiddle", {{0, 0.5f}, {1, 0.5f}}},
        {"stretchBottom", {{0, 0}, {1, 0}}},
        {"stretchLeft", {{0, 0}, {0, 1}}},
        {"stretchCenter", {{0.5f, 0}, {0.5f, 1}}},
        {"stretchRight", {{1, 0}, {1, 1}}},
    };
    for (const auto& [known, value] : named) {
        if (name != known) continue;
        anchors = value;
        return true;
    }
    // `anchors` is still as it was.
    return false;
}

void UiRect::Place::fields(rec::Fields& v) { v("x", anchored.x)("y", anchored.y); }

void UiRect::fields(rec::Fields& v) {
    v("anchors", anchors_)("pivot", pivot_)("size", sizeDelta_)("position", place_);
}

void UiRect::onCreate() { refresh(); }

/// The point of the parent's own space that the anchored position counts from.
Vec2 UiRect::anchorPoint() const {
    if (!parent_) return {};
    // In a parent of 400 by 200 with its pivot in the middle, full stretch and a pivot of (0, 0.5)
    // give (-0.5, 0) * (400, 200) = (-200, 0), the middle of the left edge.
    Vec2 share = anchors_.min + (anchors_.max - anchors_.min) * pivot_;
    return (share - parent_->pivot_) * parent_->size_;
}

void UiRect::refresh() const {
    SceneNode& n = node();
    SceneNode* up = n.parent();
    uint64_t parentId = up ? up->id : 0;
    // While no parent rectangle is known the search is repeated, since the parent node may get one
    // later.
    if (parentId != parentId_ || !parent_) {
        UiRect* parent = up ? up->get<UiRect>() : nullptr;
        if (parentId != parentId_ || parent != parent_) stale_ = true;
        parentId_ = parentId;
        parent_ = parent;
    }
    if (parent_) {
        parent_->refresh();
        if (parent_->version_ != parentVersion_) stale_ = true;
        parentVersion_ = parent_->version_;
    }
    Vec2 at = n.localPosition().xy();
    bool moved = at != place_.node;
    if (!stale_ && !moved) return;

    if (stale_) {
        stale_ = false;
        Vec2 size = sizeDelta_;
        // Stretched over a parent of 400 by 200, a delta of (-20, 0) gives 380 by 200.
        if (parent_) size += (anchors_.max - anchors_.min) * parent_->size_;
        if (size != size_) {
            size_ = size;
            ++version_;
        }
    }
    // Also when the parent has changed meanwhile: the node stays where it was put, and the
    // anchored position is counted anew.
    if (moved) {
        place_.anchored = at - anchorPoint();
        place_.node = at;
    } else if (Vec2 to = anchorPoint() + place_.anchored; to != at) {
        n.setLocalPosition(Vec3(to, n.localPosition().z));
        // Read back from the node, because the next call compares with exactly what it holds.
        place_.node = n.localPosition().xy();
    }
}

/// Children whose place depends on this rectangle follow at once.
void UiRect::changed() {
    stale_ = true;
    if (!alive()) return;
    uint32_t before = version_;
    refresh();
    // With the same size, children keep their local places and simply move along with the node.
    if (version_ == before) return;
    for (const Ref<SceneNode>& child : node().children())
        if (UiRect* r = child ? child->get<UiRect>() : nullptr) r->changed();
}

Vec2 UiRect::anchoredPosition() const {
    refresh();
    return place_.anchored;
}

void UiRect::setAnchors(Vec2 min, Vec2 max) {
    // Takes in a move of the node while the old anchors still hold; afterwards it would be
    // measured from the new anchor point.
    refresh();
    if (anchors_.min == min && anchors_.max == max) return;
    anchors_ = {min, max};
    changed();
}

void UiRect::setPivot(Vec2 pivot) {
    refresh();
    if (pivot_ == pivot) return;
    pivot_ = pivot;
    // The size stays, so refresh() wouldn't raise the version, yet children count their places
    // from this pivot. changed() would see no difference either and leave them out, hence the loop
    // below.
    ++version_;
    stale_ = true;
    refresh();
    for (const Ref<SceneNode>& child : node().children())
        if (UiRect* r = child ? child->get<UiRect>() : nullptr) r->changed();
}

void UiRect::setSizeDelta(Vec2 delta) {
    refresh();
    if (sizeDelta_ == delta || !delta.finite()) return;
    sizeDelta_ = delta;
    changed();
}

void UiRect::setAnchoredPosition(Vec2 position) {
    refresh();
    // What a list without length computes for its place: it stays where it is.
    if (place_.anchored == position || !position.finite()) return;
    place_.anchored = position;
    stale_ = true;
    refresh();
}

void UiRect::setSize(Vec2 size) {
    refresh();
    // The difference is what the anchors contribute: at size 380 and delta -20 it is 400, so a
    // wish for 300 gives a delta of -100.
    setSizeDelta(size - (size_ - sizeDelta_));
}

Vec2 UiRect::size() const {
    refresh();
    return size_;
}

Rect UiRect::rect() const {
    refresh();
    return {-pivot_.x * size_.x, -pivot_.y * size_.y, size_.x, size_.y};
}

std::array<Vec2, 4> UiRect::worldCorners() const {
    Rect r = rect();
    // Read after rect(), whose refresh() may still move the node.
    const Transform2D& to = node().world();
    return {to.apply(r.min()), to.apply({r.x, r.y + r.h}), to.apply(r.max()), to.apply({r.x + r.w, r.y})};
}

Rect UiRect::worldBounds() const {
    auto corners = worldCorners();
    Vec2 low = corners[0], high = corners[0];
    for (Vec2 c : corners) {
        low = {std::min(low.x, c.x), std::min(low.y, c.y)};
        high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vec2 UiRect::toLocal(Vec2 screen) const {
    refresh();
    // Needs a transform that isn't squeezed flat; UiTree::hit() checks that before it calls.
    return node().world().inverse().apply(screen);
}

Vec2 UiRect::toScreen(Vec2 local) const {
    refresh();
    return node().world().apply(local);
}

UiRect* UiRect::parentRect() const {
    refresh();
    return parent_;
}
