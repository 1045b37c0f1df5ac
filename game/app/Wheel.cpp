/*
 * Turns its node about one axis by game time, wrapping the angle: 350 + 20 degrees gives 10.
 */
#include "game/app/Wheel.hpp"

REGISTER(Wheel);

void Wheel::fields(rec::Fields& v) { v("speed", speed)("axis", axis); }

void Wheel::onFrame() {
    Vec3 angles = node().localAngles();
    float& angle = axis == WheelAxis::X ? angles.x : axis == WheelAxis::Y ? angles.y : angles.z;
    angle = std::fmod(angle + speed * Time::dt, 360.f);
    node().setLocalAngles(angles);
}
