#include "engine/scene/SceneNode.hpp"

#include "engine/scene/Hooks.hpp"
#include "engine/scene/Scenes.hpp"

// --- Component

bool Component::activeInScene() const { return node_ && node_->activeInScene(); }
bool Component::canRun() const { return activeInScene(); }

void Component::setEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    enabled ? Hooks::enable(*this) : Hooks::disable(*this);
}

void Component::onKill() {
    Hooks::forget(*this);
    Host::onKill();
    node_ = nullptr;
}

// --- Life

static uint64_t lastId = 0;
SceneNode::SceneNode() : id(++lastId) {}

SceneNode::~SceneNode() {
    for (const auto& c : components_)
        if (c) c->node_ = nullptr;
    for (const auto& child : children_)
        if (child) child->parent_ = nullptr;
}

void SceneNode::onKill() {
    setActive(false);
    detach();
}

void SceneNode::setActive(bool active) {
    if (destroyed_ || active == active_) return;
    active_ = active;
    refreshActivity();
}

void SceneNode::refreshActivity() {
    bool now = active_ && (parent_ ? parent_->activeInScene_ : inScene_);
    if (now == activeInScene_) return;
    std::vector<Ref<SceneNode>> changed;
    auto mark = [&](auto& self, SceneNode& node) -> void {
        node.activeInScene_ = now;
        changed.push_back(&node);
        for (const auto& child : node.children_)
            if (child->active_) self(self, *child);
    };
    mark(mark, *this);
    now ? Hooks::activate(changed) : Hooks::deactivate(changed);
}

void SceneNode::destroy() {
    if (destroyed_) return;
    setActive(false);
    destroyed_ = true;
    Hooks::doom(*this);
}

// --- Tree

void SceneNode::detach() {
    if (!parent_) return;
    auto& siblings = std::exchange(parent_, nullptr)->children_;
    siblings.erase(std::find(siblings.begin(), siblings.end(), Ref<SceneNode>(this)));
}

void SceneNode::setParent(SceneNode* parent) {
    if (destroyed_) return;
    if (!parent) parent = &Scenes::root();
    for (SceneNode* above = parent; above; above = above->parent_)
        if (above == this) throw std::logic_error(str("\"", name, "\" can't be put below itself"));
    Ref<SceneNode> held(this);
    detach();
    parent_ = parent;
    parent->children_.push_back(held);
    markMoved();
    refreshActivity();
}

size_t SceneNode::siblingIndex() const {
    if (!parent_) return 0;
    for (size_t i = 0; i < parent_->children_.size(); ++i)
        if (parent_->children_[i].get() == this) return i;
    return 0;
}

void SceneNode::setSiblingIndex(size_t index) {
    if (!parent_) return;
    auto& siblings = parent_->children_;
    auto from = siblings.begin() + long(siblingIndex());
    auto to = siblings.begin() + long(std::min(index, siblings.size() - 1));
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
}

void SceneNode::setLastSibling() { setSiblingIndex(SIZE_MAX); }

void SceneNode::placeBefore(SceneNode& sibling) {
    if (&sibling == this) return;
    if (parent_ != sibling.parent_) setParent(sibling.parent_);
    size_t at = sibling.siblingIndex();
    setSiblingIndex(siblingIndex() < at ? at - 1 : at);
}

void SceneNode::placeAfter(SceneNode& sibling) {
    if (&sibling == this) return;
    if (parent_ != sibling.parent_) setParent(sibling.parent_);
    size_t at = sibling.siblingIndex();
    setSiblingIndex(siblingIndex() < at ? at : at + 1);
}

SceneNode* SceneNode::addChild(const std::string& name) {
    Ref<SceneNode> child = make<SceneNode>();
    child->name = name;
    child->setParent(this);
    return child;
}

SceneNode* SceneNode::child(std::string_view name) const {
    for (const auto& c : children_)
        if (c->name == name) return c;
    return nullptr;
}

SceneNode* SceneNode::find(std::string_view name) const {
    std::vector<const SceneNode*> row{this};
    for (size_t i = 0; i < row.size(); ++i)
        for (const auto& c : row[i]->children_) {
            if (c->name == name) return c;
            row.push_back(c);
        }
    return nullptr;
}

SceneNode* SceneNode::childAt(std::string_view path) const {
    size_t slash = path.find('/');
    SceneNode* next = child(path.substr(0, slash));
    return next && slash != path.npos ? next->childAt(path.substr(slash + 1)) : next;
}

SceneNode* SceneNode::nearest(std::string_view path) const {
    if (path == ".") return const_cast<SceneNode*>(this);
    const size_t slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    for (const SceneNode* n = this; n; n = n->parent_) {
        SceneNode* found = n->child(first);
        if (!found) found = n->name == first ? const_cast<SceneNode*>(n) : n->find(first);
        if (found && slash != path.npos) found = found->childAt(path.substr(slash + 1));
        if (found) return found;
    }
    return nullptr;
}

SceneNode* SceneNode::findActive(std::string_view name) {
    auto search = [&](auto& self, SceneNode& node) -> SceneNode* {
        if (!node.activeInScene_) return nullptr;
        if (node.name == name) return &node;
        for (const auto& child : node.children_)
            if (SceneNode* found = self(self, *child)) return found;
        return nullptr;
    };
    for (SceneNode* root : Scenes::roots())
        if (SceneNode* found = search(search, *root)) return found;
    return nullptr;
}

// --- Transform

Transform2D operator*(const Transform2D& o, const Transform2D& i) {
    Vec2 x = o.applyToVector({i.a, i.b}), y = o.applyToVector({i.c, i.d}), at = o.apply({i.tx, i.ty});
    return {x.x, x.y, y.x, y.y, at.x, at.y};
}

Transform2D Transform2D::inverse() const {
    float area = a * d - b * c;
    if (area == 0 || !std::isfinite(area)) return {};
    Transform2D t{d / area, -b / area, -c / area, a / area};
    Vec2 at = t.applyToVector({tx, ty});
    t.tx = -at.x;
    t.ty = -at.y;
    return t;
}

/// A value that is not finite would spread through everything below.
static bool accepts(const SceneNode& node, Vec3 value, Vec3& member) {
    if (value == member) return false;
    if (!value.finite()) {
        log::error(str("\"", node.name, "\" is given a place, scale or angle that is no number"));
        return false;
    }
    member = value;
    return true;
}
void SceneNode::setLocalPosition(Vec3 p) {
    if (accepts(*this, p, position_)) markMoved();
}
void SceneNode::setLocalScale(Vec3 s) {
    if (accepts(*this, s, scale_)) markMoved();
}
void SceneNode::setLocalAngles(Vec3 degrees) {
    if (accepts(*this, degrees, angles_)) markMoved();
}

void SceneNode::markMoved() {
    // Below a node that is due for an update everything is.
    if (worldDirty_) return;
    worldDirty_ = true;
    for (const auto& child : children_) child->markMoved();
}

const Transform2D& SceneNode::world() const {
    if (!worldDirty_) return world_;
    Transform2D local{scale_.x, 0, 0, scale_.y, position_.x, position_.y};
    if (!(angles_ == Vec3())) {
        constexpr float radians = float(M_PI) / 180;
        float c = std::cos(angles_.z * radians), s = std::sin(angles_.z * radians);
        float wide = scale_.x * std::cos(angles_.y * radians),
              high = scale_.y * std::cos(angles_.x * radians);
        local = {c * wide, s * wide, -s * high, c * high, position_.x, position_.y};
    }
    world_ = parent_ ? parent_->world() * local : local;
    worldDirty_ = false;
    ++worldVersion_;
    return world_;
}

uint32_t SceneNode::worldVersion() const {
    world();
    return worldVersion_;
}

void SceneNode::setPosition(Vec2 at) {
    Vec2 local = parent_ ? parent_->world().inverse().apply(at) : at;
    setLocalPosition({local, position_.z});
}

// --- Components

Component* SceneNode::addComponent(const Ref<Component>& c) {
    c->node_ = this;
    components_.push_back(c);
    if (activeInScene_) Hooks::added(*c);
    return c;
}

Component* SceneNode::add(std::string_view className) {
    const rec::Registry::Entry* entry = rec::Registry::find(className);
    Ref<Component> made = entry ? cast<Component>(entry->make()) : nullptr;
    if (!made) throw std::runtime_error(str("there is no component \"", className, '"'));
    return addComponent(made);
}
