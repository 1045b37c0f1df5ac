#pragma once
#include "engine/motion/Agent.hpp"
#include "engine/motion/Body.hpp"
#include "engine/motion/Collider.hpp"
#include "engine/motion/NavGrid.hpp"
#include "engine/motion/TileCollider.hpp"

class Motion {
  public:
    /// One step of the frame's scaled time: units walk, are pushed and knocked back; then all contacts are
    /// found; then their handlers run.
    static void step();
    /// Every switched-on collider that isn't a trigger and touches the circle.
    static std::vector<Collider*> overlap(Vec2 center, float radius);
    /// Finds and tells what a trigger touches where it is now: for those that go far in one frame.
    static void lookNow(Collider& trigger);
};
