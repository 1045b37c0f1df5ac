#pragma once
// Shapes that find each other. A trigger reports what enters and leaves it and keeps what it holds; it sees
// every switched-on collider that isn't a trigger itself: units, things that stand still, walls.
//
// Colliders below one Body or Agent belong together and never meet: a unit isn't in its own radar. The one
// beside a Body is the body itself; triggers look through it and see what the unit carries.
#include <vector>

#include "engine/scene/SceneNode.hpp"

class Collider;

/// A component that a trigger tells about its contacts: each one on the trigger's own node, or its receiver.
class TriggerHandler {
  public:
    virtual ~TriggerHandler() = default;
    virtual void onTriggerEnter(Collider& other) {}
    virtual void onTriggerExit(Collider& other) {}
};

/// Rules:
/// - Contacts are found after everything has moved and told then, all of them, also when a handler switches
///   the trigger off. What was deactivated in between isn't told.
/// - A trigger that is switched on (itself or its node) tells what stands in it already. Switched off, it
///   forgets all it held without a word.
/// - Something leaves when it is out of reach or its node is deactivated or destroyed, and then at once. A
///   collider that is only switched off enters no trigger any more, but stays in those that hold it.
class Collider : public Component {
  public:
    bool trigger = false;
    Vec2 offset;
    /// Is told instead of the components beside the trigger.
    Ref<Component> receiver;

    Collider();
    ~Collider() override;
    /// What a trigger holds, in the order of entry.
    std::vector<Collider*> inside() const;
    /// Touches that circle, as things stand now.
    bool overlaps(Vec2 center, float radius) const;

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  protected:
    friend class Triggers;

    /// A shape in the world: a circle, or a turned box with half its size along its axes.
    struct Shape {
        Vec2 center, half, axis{1, 0};
        float radius = 0;  // of the circle, or of the circle around the box
        bool box = false;
        Vec2 low() const { return center - Vec2{radius, radius}; }
        Vec2 high() const { return center + Vec2{radius, radius}; }
    };
    virtual Shape shape() const = 0;
    virtual bool touches(const Shape& other) const { return touch(shape(), other); }
    static bool touch(const Shape& a, const Shape& b);

  private:
    friend class ColliderLeaves;
    friend class Crowd;
    void findUnit();
    void letGo();
    void leave();
    struct Held {
        Collider* other;  // which tells when it goes
        uint32_t number;
    };
    std::vector<Held> held_;
    std::vector<Collider*> holders_;
    SceneNode* unit_ = nullptr;  // the node of the Body or Agent that it belongs to
    uint32_t number_;            // no other one has it meanwhile
    uint64_t order_ = 0;         // in which they were switched on
    uint32_t activation_ = 0;    // one that went to a pool and came back is another
    Shape now_;
    bool isBody_ = false, reported_ = false;
};

class CircleCollider : public Collider {
  public:
    float radius = 0.5f;
    void fields(rec::Fields& v) override;

  protected:
    Shape shape() const override;
};

/// Turns with its node.
class BoxCollider : public Collider {
  public:
    Vec2 size{1, 1};
    void fields(rec::Fields& v) override;

  protected:
    Shape shape() const override;
};
