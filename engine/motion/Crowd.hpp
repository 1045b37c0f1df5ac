#pragma once
#include "engine/motion/Agent.hpp"
#include "engine/motion/Body.hpp"
#include "engine/motion/Collider.hpp"

/// All units: nodes with an Agent, a Body or both.
class Crowd {
  public:
    static void join(Agent& agent);
    static void join(Body& body);
    static void leave(Agent& agent);
    static void leave(Body& body);
    /// Moves everybody.
    static void move(float dt);
    /// Tells who touched what.
    static void tellTouches();

  private:
    struct Unit {
        SceneNode* node = nullptr;
        Agent* agent = nullptr;
        Body* body = nullptr;
        CircleCollider* circle = nullptr;
        bool listens = false;  // a component wants to know what it touches
        Vec2 lastPush;
        // Of this frame
        Vec2 position, center;
        Vec2 push;  // by the others, per second
        float radius = 0;
        bool solid = false;
        Walker who;
    };
    static Unit& unitAt(SceneNode& node);
    static void read(Unit& u, float dt);
    static void meet();
    static void meet(Unit& a, Unit& b);
    static float pushOn(const Unit& u, float overlap);
    static void touch(Unit& a, Unit& b, Vec2 normal);
    static void walk(Unit& u, float dt);
    static Vec2 advance(Unit& u, float step);
    static void look(Unit& u, Vec2 from);
    static void fly(Unit& u, float dt);
    static void go(Unit& u, Vec2 way, bool fullSize);
    static void touchWall(Unit& u, Vec2 point, Vec2 normal);
    static inline std::vector<Unit> units_;
};
