/*
 * Works out the shapes of colliders, tests them for contact and undoes the links between a trigger
 * and what it holds. Such a link has two ends, held_ in the trigger and holders_ in the other
 * collider, and both have to go together. shape() builds its result from the node's world
 * transform at each call.
 */
#include "engine/motion/Collider.hpp"

#include "engine/motion/Agent.hpp"
#include "engine/motion/Body.hpp"
#include "engine/motion/Triggers.hpp"

REGISTER(CircleCollider);
REGISTER(BoxCollider);

/// Stands beside colliders that were switched off alone: they hear no more when their node leaves.
class ColliderLeaves : public Component {
  public:
    void onDisable() override {
        for (const auto& c : node().components())
            if (auto* collider = dynamic_cast<Collider*>(c.get())) collider->leave();
    }
};

Collider::Collider() : number_(Triggers::takeNumber(*this)) {}
Collider::~Collider() { Triggers::giveNumber(number_); }

void Collider::onEnable() {
    findUnit();
    Triggers::add(*this);
}

void Collider::findUnit() {
    isBody_ = node().get<Body>();
    unit_ = nullptr;
    // The nearest node upwards with a Body or Agent wins, the own node included; without one it
    // stays null.
    for (SceneNode* n = &node(); n && !unit_; n = n->parent())
        if (n->get<Body>() || n->get<Agent>()) unit_ = n;
}

void Collider::onDisable() {
    Triggers::remove(*this);
    letGo();
    // When just the collider is off, its holders keep it. ColliderLeaves is then put beside it,
    // once, to let them go when the node leaves.
    if (!activeInScene()) {
        leave();
    } else if (!holders_.empty() && !node().get<ColliderLeaves>()) {
        node().add<ColliderLeaves>();
    }
}

/// Forgets what it holds, without a word.
void Collider::letGo() {
    for (const Held& h : held_) std::erase(h.other->holders_, this);
    held_.clear();
}

/// The node is gone from the scene: whoever holds this lets go at once.
void Collider::leave() {
    ++activation_;
    Triggers::leave(*this);
}

std::vector<Collider*> Collider::inside() const {
    std::vector<Collider*> all;
    for (const Held& h : held_) all.push_back(h.other);
    return all;
}
bool Collider::overlaps(Vec2 center, float radius) const {
    return touches({.center = center, .radius = radius});
}

void Collider::fields(rec::Fields& v) { v("trigger", trigger)("offset", offset)("receiver", receiver); }

// --- Shapes

static float scaleOf(const Transform2D& t) { return std::sqrt(std::abs(t.a * t.d - t.b * t.c)); }

Collider::Shape CircleCollider::shape() const {
    const Transform2D& world = node().world();
    return {.center = world.apply(offset), .radius = radius * scaleOf(world)};
}
void CircleCollider::fields(rec::Fields& v) {
    Collider::fields(v);
    v("radius", radius);
}

Collider::Shape BoxCollider::shape() const {
    const Transform2D& world = node().world();
    Vec2 right = world.applyToVector({1, 0}), up = world.applyToVector({0, 1});
    Shape s{.center = world.apply(offset),
            .half = Vec2{size.x * right.length(), size.y * up.length()} * 0.5f,
            .box = true};
    s.axis = right.normalized();
    // A node scaled to 0 has no direction left.
    if (s.axis == Vec2{}) s.axis = {1, 0};
    // For a first, cheap test: a half of {3, 4} fits into a circle of 5.
    s.radius = s.half.length();
    return s;
}
void BoxCollider::fields(rec::Fields& v) {
    Collider::fields(v);
    v("size", size);
}

/// Half the length of a box's shadow on an axis.
static float shadow(Vec2 half, Vec2 boxAxis, Vec2 axis) {
    return half.x * std::abs(boxAxis.dot(axis)) + half.y * std::abs(Vec2{-boxAxis.y, boxAxis.x}.dot(axis));
}

bool Collider::touch(const Shape& a, const Shape& b) {
    Vec2 apart = b.center - a.center;
    float reach = a.radius + b.radius;
    // The circles around both come first; edges that just meet don't count as contact.
    if (apart.length2() >= reach * reach) return false;
    if (!a.box && !b.box) return true;
    // Two boxes are apart if their shadows are apart on one of the directions of their sides.
    if (a.box && b.box) {
        for (const Shape* s : {&a, &b})
            for (Vec2 axis : {s->axis, Vec2{-s->axis.y, s->axis.x}})
                if (std::abs(apart.dot(axis)) >= shadow(a.half, a.axis, axis) + shadow(b.half, b.axis, axis))
                    return false;
        return true;
    }
    const Shape& box = a.box ? a : b;
    const Shape& circle = a.box ? b : a;
    Vec2 to = circle.center - box.center, local{to.dot(box.axis), to.dot({-box.axis.y, box.axis.x})};
    // The point of the box closest to the circle: with a half of {2, 1} and the center at {3, 0}
    // it is {2, 0}, 1 away, so a radius of 1.5 touches.
    Vec2 nearest{std::clamp(local.x, -box.half.x, box.half.x), std::clamp(local.y, -box.half.y, box.half.y)};
    return (local - nearest).length2() < circle.radius * circle.radius;
}
