/*
 * Moves all units by one step and notes who touches whom. move() first reads where each unit
 * stands, then meet() gathers pushes and touches between neighbours, and after that walk() and
 * fly() change positions, with go() to stop them at walls. An Agent and a Body on the same node
 * share one Unit, which lives until both have left. Touches pile up in a list and reach the
 * handlers in tellTouches(), apart from the moving, so that handlers don't change the units in the
 * middle of a step.
 */
#include "engine/motion/Crowd.hpp"

#include "engine/motion/TileCollider.hpp"

namespace {

constexpr float wallDistance = Agent::wallDistance;
constexpr float longestStep = 0.3f;
constexpr float pushRadius = 0.45f, walkingRate = 6, walkingShare = 0.6f;
constexpr float standingRate = 1.5f, elbowRoom = 0.25f;
constexpr float pushInertia = 0.08f;  // seconds; without it crowds tremble
constexpr float drag = 5;
constexpr float lookInterval = 0.1f;
constexpr float fastest = 15;  // whoever moves faster from outside was put where it is

struct Touched {
    Ref<SceneNode> who, other;
    Vec2 point, normal;
};
std::vector<Touched> touches;

}  // namespace

// --- Members

Crowd::Unit& Crowd::unitAt(SceneNode& node) {
    auto found = std::find_if(units_.begin(), units_.end(), [&](const Unit& u) { return u.node == &node; });
    Unit& u = found != units_.end() ? *found : units_.emplace_back();
    u.node = &node;
    u.circle = node.get<CircleCollider>();
    u.listens = node.get<TouchHandler>();
    // A new Agent or Body may now own the colliders below it, so these look for their unit again.
    for (Collider* c : node.allInChildren<Collider>(true)) c->findUnit();
    return u;
}
void Crowd::join(Agent& agent) { unitAt(agent.node()).agent = &agent; }
void Crowd::join(Body& body) { unitAt(body.node()).body = &body; }
void Crowd::leave(Agent& agent) {
    for (Unit& u : units_)
        if (u.agent == &agent) u.agent = nullptr;
    std::erase_if(units_, [](const Unit& u) { return !u.agent && !u.body; });
}
void Crowd::leave(Body& body) {
    for (Unit& u : units_)
        if (u.body == &body) u.body = nullptr;
    std::erase_if(units_, [](const Unit& u) { return !u.agent && !u.body; });
}

// --- Step

void Crowd::move(float dt) {
    if (!(dt > 0)) return;
    // All are read before meet() compares them, so that pushes rest on the same moment.
    for (Unit& u : units_) read(u, dt);
    meet();
    for (Unit& u : units_) {
        Vec2 before = u.position;
        if (u.agent && u.agent->writePosition) walk(u, dt);
        if (u.body && u.body->velocity_ != Vec2{}) fly(u, dt);
        if (u.position != before) u.node->setPosition(u.position);
        if (u.body) u.body->last_ = u.position;
    }
}

/// Where it is now. A body that others moved step by step, as in a dash, stops at walls.
void Crowd::read(Unit& u, float dt) {
    u.position = u.node->position();
    u.push = {};
    u.who = u.agent ? u.agent->walker() : Walker{};
    u.solid = u.body && u.circle && u.circle->live();
    if (u.solid) {
        const Transform2D& world = u.node->world();
        float scale = std::sqrt(std::abs(world.a * world.d - world.b * world.c));
        u.center = world.apply(u.circle->offset);
        u.radius = u.circle->radius * scale;
        // Values that aren't numbers would upset the sorting in meet().
        if (!u.center.finite() || !std::isfinite(u.radius)) u.solid = false;
    }
    if (!u.body) return;
    Body& b = *u.body;
    // At a dt of 0.1 this is 1.5, at 0.01 it is 0.3. A greater jump counts as put there and is
    // left as it is.
    float limit = std::max(longestStep, fastest * dt);
    if (!u.position.finite() && b.placed_) {
        log::error(str("Position of \"", u.node->name, "\" isn't a number"));
        u.node->setPosition(u.position = b.last_);
    }
    Vec2 moved = u.position - b.last_;
    float distance = moved.length();
    if (u.solid && b.placed_ && distance > 1e-4f && distance < limit) {
        // Goes back and makes the same way again, this time with walls in it.
        u.position = b.last_;
        go(u, moved, true);
        u.node->setPosition(u.position);
    } else if (b.velocity_ == Vec2{}) {
        b.walls_.clear();
    }
    b.placed_ = true;
}

/// Along the way in short steps, ending before walls.
void Crowd::go(Unit& u, Vec2 way, bool fullSize) {
    float body = fullSize && u.solid ? u.radius : wallDistance;
    int steps = int(std::ceil(way.length() / longestStep));
    std::vector<Vec2>* walls = fullSize && u.body ? &u.body->walls_ : nullptr;
    bool touched = false;
    for (int i = 0; i < steps; ++i) {
        NavStep s = NavGrid::move(u.position, u.position + way / float(steps), u.who, wallDistance, body);
        u.position = s.position;
        if (!s.blocked || !walls) continue;
        touched = true;
        touchWall(u, s.point, s.normal);
        // Takes out the part that leads into the wall and slides along with the rest: {1, -1} at a
        // normal of {0, 1} becomes {1, 0}. What leads away from it stays.
        way -= s.normal * std::min(0.0f, way.dot(s.normal));
        u.body->velocity_ -= s.normal * std::min(0.0f, u.body->velocity_.dot(s.normal));
    }
    if (walls && !touched) walls->clear();
}

/// A knock-back, wearing off.
void Crowd::fly(Unit& u, float dt) {
    Body& b = *u.body;
    if (b.frozen) {
        b.velocity_ = {};
        return;
    }
    go(u, b.velocity_ * dt, true);
    // Dividing can't turn the direction round, however long dt is: 10 becomes 6.67 after 0.1 s.
    b.velocity_ = b.velocity_ / (1 + drag * dt);
    // Has to end at exactly zero, since move() and read() ask for that.
    if (b.velocity_.length2() < 1e-4f) b.velocity_ = {};
}

void Crowd::walk(Unit& u, float dt) {
    Agent& a = *u.agent;
    if (!NavGrid::exists()) return;
    // A door has opened, perhaps.
    if (a.short_ && a.grid_ != NavGrid::version()) a.walking_ = true;
    bool misplaced = !NavGrid::canStand(Cell::at(u.position), u.who);
    if (!a.walking_ && !misplaced && u.push == Vec2{}) {
        u.lastPush = {};
        return;
    }

    float step = std::max(0.0f, a.speed) * dt;
    Vec2 way;
    if (misplaced) {
        // Nothing to slide along in there: straight out.
        Vec2 out = NavGrid::nearestFree(u.position, u.who, wallDistance) - u.position;
        float distance = out.length(), longest = std::max(step, 3 * dt);
        u.position += distance > longest ? out * (longest / distance) : out;
        return;
    }
    if (a.walking_) {
        if (Time::now >= a.nextLook_ || a.grid_ != NavGrid::version()) look(u, u.position);
        way = advance(u, step) - u.position;
    }
    // Whoever walks gives way by a part of its step, so that the slow get through as well.
    u.lastPush = lerp(u.lastPush, u.push, dt / (dt + pushInertia));
    Vec2 push = u.lastPush * dt;
    float most = step * walkingShare, length = push.length();
    if (length > most) push = push * (most / length);
    go(u, way + push, false);
}

/// So far on its way, round a corner if need be.
Vec2 Crowd::advance(Unit& u, float step) {
    Agent& a = *u.agent;
    Vec2 at = u.position;
    // What is left of the step carries on round the corner: with a step of 1 and a corner 0.4
    // away, 0.6 remain. After three corners the step ends there.
    for (int corners = 0; corners < 3; ++corners) {
        Vec2 way = a.aim_ - at;
        float distance = way.length();
        if (distance > step) return at + way * (step / distance);
        at = a.aim_;
        step -= distance;
        look(u, at);
        // A next aim on the same spot means that it gets no farther. It is short if the goal is
        // more than about 0.32 away.
        if ((a.aim_ - at).length2() > 1e-6f) continue;
        a.walking_ = false;
        a.short_ = (a.destination_ - at).length2() > 0.1f;
        break;
    }
    return at;
}

void Crowd::look(Unit& u, Vec2 from) {
    Agent& a = *u.agent;
    // At different times, so that no frame has to look for all.
    float share = a.nextLook_ == 0 ? 0.5f + float(u.node->id % 8) / 16 : 1;
    a.nextLook_ = Time::now + lookInterval * share;
    a.grid_ = NavGrid::version();
    a.aim_ = NavGrid::next(a.way_, from, a.destination_, u.who, wallDistance);
}

// --- Among each other

/// Everybody who is close to somebody else, found in the order of their x.
void Crowd::meet() {
    static std::vector<Unit*> order;
    order.clear();
    float widest = 0;
    for (Unit& u : units_) {
        if (!u.solid) continue;
        order.push_back(&u);
        widest = std::max(widest, u.radius);
    }
    std::sort(order.begin(), order.end(), [](const Unit* a, const Unit* b) {
        return a->center.x != b->center.x ? a->center.x < b->center.x : a < b;
    });
    for (size_t i = 0; i < order.size(); ++i) {
        Unit& a = *order[i];
        // Sorted by x, so the first one out of reach of even the widest ends the search.
        for (size_t j = i + 1; j < order.size() && order[j]->center.x - a.center.x < a.radius + widest; ++j)
            meet(a, *order[j]);
    }
    for (Unit* u : order) {
        if (!u->listens) continue;
        std::erase_if(u->body->touching_, [](const Body::Touching& t) { return !t.seen; });
        for (auto& t : u->body->touching_) t.seen = false;
    }
}

/// Per second. Who stands, to fight or to talk, only gives way where it gets really tight.
float Crowd::pushOn(const Unit& u, float overlap) {
    if (u.body->frozen || !u.agent) return 0;
    // An overlap of 0.4 pushes a walker by 2.4, one who stands by 0.15 * 1.5 = 0.225.
    return u.agent->walking_ ? overlap * walkingRate : std::max(0.0f, overlap - elbowRoom) * standingRate;
}

void Crowd::meet(Unit& a, Unit& b) {
    Vec2 apart = a.center - b.center;
    float reach = a.radius + b.radius, distance2 = apart.length2();
    if (distance2 >= reach * reach) return;
    float distance = std::sqrt(distance2);
    Vec2 normal = distance > 1e-3f ? apart / distance : Vec2{0, 1};
    if (a.listens) touch(a, b, normal);
    if (b.listens) touch(b, a, -normal);

    // Large units may overlap beyond pushRadius: radii of 1 and 0.5 at a distance of 0.8 give 0.9
    // - 0.8 = 0.1, though they have touched long before.
    float overlap = std::min(a.radius, pushRadius) + std::min(b.radius, pushRadius) - distance;
    if (overlap <= 0 || a.who.flying != b.who.flying) return;
    int mine = a.agent ? a.agent->priority : 50, others = b.agent ? b.agent->priority : 50;
    // With 10 against 50 only the second is pushed; equals push each other.
    if (mine >= others) a.push += normal * pushOn(a, overlap);
    if (others >= mine) b.push -= normal * pushOn(b, overlap);
}

// --- Touches

void Crowd::touch(Unit& u, Unit& other, Vec2 normal) {
    auto& known = u.body->touching_;
    for (auto& t : known)
        if (t.node == other.node->id) {
            t.seen = true;
            return;
        }
    known.push_back({other.node->id, true});
    touches.push_back({u.node, other.node, u.center - normal * u.radius, normal});
}

void Crowd::touchWall(Unit& u, Vec2 point, Vec2 normal) {
    auto& known = u.body->walls_;
    // Normals less than about 45 degrees apart count as the same wall and are told once.
    if (std::any_of(known.begin(), known.end(), [&](Vec2 n) { return n.dot(normal) > 0.7f; })) return;
    known.push_back(normal);
    if (!u.listens) return;
    // A little way into the wall, since the point may lie on the border of a free cell.
    if (TileCollider* wall = TileCollider::wallAt(Cell::at(point - normal * 0.1f)))
        touches.push_back({u.node, &wall->node(), point, normal});
}

void Crowd::tellTouches() {
    // Emptied first: touches noted while handlers run wait for the next call.
    for (const Touched& t : std::exchange(touches, {})) {
        Ref<SceneNode> who = t.who;
        // Asked again for each component, because a handler may destroy or switch off the node or
        // change its components.
        for (size_t i = 0; who && who->activeInScene() && i < who->components().size(); ++i) {
            auto handler = cast<TouchHandler>(who->components()[i]);
            if (!handler || !t.other || !t.other->activeInScene()) continue;
            try {
                handler->onTouch(*t.other, t.point, t.normal);
            } catch (...) {
                log::exception(std::current_exception(), str("touch of \"", who->name, '"'));
            }
        }
    }
}
