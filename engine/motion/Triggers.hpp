#pragma once
#include "engine/motion/TileCollider.hpp"

/// All colliders of the active scenes, and who is in whom.
class Triggers {
  public:
    static uint32_t takeNumber(Collider& c);
    static void giveNumber(uint32_t number);
    static void add(Collider& c);
    static void remove(Collider& c);
    /// Finds what entered and left since the last time, then tells the handlers.
    static void update();
    static const std::vector<TileCollider*>& layers();
    static std::vector<Collider*> overlap(Vec2 center, float radius);
    static void lookNow(Collider& trigger);
    static void leave(Collider& other);

  private:
    static void sort();
    static void look(Collider& trigger);
    static void tellFrom(size_t first);
    static void tell(Collider& trigger, Collider& other, bool entered);
};
