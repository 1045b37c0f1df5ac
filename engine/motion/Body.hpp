#pragma once
#include "engine/scene/SceneNode.hpp"

/// A component beside a Body that is told when it touches something new: another body, or a wall while it is
/// knocked back or moves in other ways than walking.
class TouchHandler {
  public:
    virtual ~TouchHandler() = default;
    /// The other body's node or the wall's tile layer; the normal points away from it.
    virtual void onTouch(SceneNode& other, Vec2 point, Vec2 normal) = 0;
};

/// A unit among others, as large as the CircleCollider beside it. Impulses knock it back until its speed has
/// worn off, walls stop it, others in the crowd push it softly. While its collider is off, it touches and
/// pushes nothing. Bodies never turn.
class Body : public Component {
  public:
    float mass = 1;
    /// Nothing moves it but whoever sets its position.
    bool frozen = false;

    Vec2 velocity() const { return velocity_; }
    /// Both answer false for a value that isn't finite; it is logged and changes nothing.
    bool setVelocity(Vec2 velocity);
    bool push(Vec2 impulse);

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    friend class Crowd;
    Vec2 velocity_;
    Vec2 last_;  // where the last frame left it
    bool placed_ = false;
    struct Touching {
        uint64_t node;
        bool seen;
    };
    std::vector<Touching> touching_;
    std::vector<Vec2> walls_;  // normals of the walls that it touches
};
