/*
 * Keeps what is asked of an Agent or a Body; Crowd, a friend of both, does the walking and flying.
 * The setters note the wish and turn away values that aren't finite. Switching on starts from a
 * clean state and joins the crowd, switching off leaves it.
 */
#include "engine/motion/Agent.hpp"

#include "engine/motion/Crowd.hpp"

REGISTER(Agent);
REGISTER(Body);

/// Values that aren't numbers would spread from unit to unit.
static bool usable(const Component& c, Vec2 v, const char* what) {
    if (v.finite()) return true;
    log::error(str(what, " of \"", c.node().name, "\" isn't a number"));
    return false;
}

// --- Agent

bool Agent::setDestination(Vec2 to) {
    if (!usable(*this, to, "Destination")) return false;
    // A goal within 0.01 of the old one is stored, but doesn't restart a walk that has ended.
    if ((to - destination_).length2() > 1e-4f) {
        nextLook_ = 0;
        walking_ = true;
        short_ = false;
    }
    destination_ = to;
    return true;
}
Vec2 Agent::ahead(Vec2 way) const { return NavGrid::ahead(node().position(), way, walker(), wallDistance); }
void Agent::stop() {
    destination_ = node().position();
    walking_ = short_ = false;
}
bool Agent::warp(Vec2 to) {
    if (!usable(*this, to, "Position")) return false;
    node().setPosition(to);
    stop();
    return true;
}
void Agent::setAreas(const std::vector<std::string_view>& names) {
    areas = 0;
    for (auto name : names) areas |= NavArea::named(name);
    nextLook_ = 0;
}
void Agent::onEnable() {
    stop();
    Crowd::join(*this);
}
void Agent::onDisable() { Crowd::leave(*this); }
void Agent::fields(rec::Fields& v) { v("speed", speed)("type", type)("priority", priority); }

// --- Body

bool Body::setVelocity(Vec2 v) {
    if (!usable(*this, v, "Velocity")) return false;
    velocity_ = v;
    return true;
}
// A mass of 0 or less counts as 1.
bool Body::push(Vec2 impulse) { return setVelocity(velocity_ + impulse / (mass > 0 ? mass : 1)); }
void Body::onEnable() {
    // Crowd then doesn't take the distance from its former place for a movement.
    placed_ = false;
    touching_.clear();
    walls_.clear();
    Crowd::join(*this);
}
void Body::onDisable() {
    velocity_ = {};
    Crowd::leave(*this);
}
void Body::fields(rec::Fields& v) { v("mass", mass)("frozen", frozen); }
