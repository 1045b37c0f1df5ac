#include "engine/motion/Motion.hpp"

#include "engine/motion/Crowd.hpp"
#include "engine/motion/Triggers.hpp"

void Motion::step() {
    NavObstacle::updateAll();
    Crowd::move(Time::dt);
    Crowd::tellTouches();
    Triggers::update();
}

std::vector<Collider*> Motion::overlap(Vec2 center, float radius) {
    return Triggers::overlap(center, radius);
}

void Motion::lookNow(Collider& trigger) { Triggers::lookNow(trigger); }
