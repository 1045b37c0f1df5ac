/*
 * Fires further projectiles from a projectile, in a fan, a ring, a burst, at random angles or in a
 * row. take() gathers owner, attack, aim and count into a Shot, and SubFire, a routine that each
 * pattern writes for itself, works from that Shot, so it can go on when the parent is gone. It
 * waits for readyTime, then calls anchor() for the starting place and fire() for each sub
 * projectile. Fans and rings can start at the parent's Boot or at its death, the others start at
 * Boot.
 */
#include "game/combat/WdPtDcSub.hpp"

#include "game/world/WdRandom.hpp"
#include "game/world/WdUtil.hpp"

REGISTER(WdPtDcSubArc);
REGISTER(WdPtDcSubCircle);
REGISTER(WdPtDcSubMachineGun);
REGISTER(WdPtDcSubScatter);
REGISTER(WdPtDcSubSerial);

void WdPtDcSubProjectile::fields(rec::Fields& v) {
    v("subPrjMold", subPrjMold)("subPrjCount", subPrjCount)("readyTime", readyTime)("fireDuration",
                                                                                    fireDuration);
}

void WdPtDcSubProjectile::Boot(WdProjectile& parent) {
    this->parent = &parent;
    run(SubFire(take()));
}

// Must run while the parent is still set up, as it reads its aim, direction and attack. The length
// is that of the parent's whole flight, from start to aim.
WdPtDcSubProjectile::Shot WdPtDcSubProjectile::take() const {
    const float length = (parent->to - parent->from).length();
    return {parent->owner, parent->attack, parent->to,        parent->direction,
            length,        parent,         node().position(), GetCount()};
}

Vec2 WdPtDcSubProjectile::anchor(Shot& shot) const {
    // Follows the node while it is active; after that the last place seen stays in the shot, and
    // the rest of the pattern is fired from there.
    if (shot.parent && node().activeInScene()) shot.anchor = node().position();
    return shot.anchor;
}

void WdPtDcSubProjectile::fire(const Shot& shot, Vec2 from, Vec2 to) {
    Ref<WdProjectile> sub = goPooler->Get(subPrjMold, &WdShotScene::GetBucketFor(shot.owner->type()));
    // If the pool gives nothing, this one is left out and the pattern goes on.
    if (!sub) return;
    sub->Fire(*shot.owner, shot.attack, from, to);
    if (shot.spared) sub->AddWhiteList(shot.spared->key());
}

// --- With the parent or after it

int WdPtDcSubPattern::GetCount() const {
    // When the count comes from the attack, an option of 0 fires nothing.
    return countFrom == WdPtDcOption::None ? subPrjCount : WdPtDcOptionOf(countFrom, parent->attack);
}

void WdPtDcSubPattern::Boot(WdProjectile& parent) {
    // Doesn't call the base Boot, which would fire at once whatever fireType says.
    this->parent = &parent;
    if (fireType == WdPtDcSubProjectileFireType::Boot) run(SubFire(take()));
}

void WdPtDcSubPattern::OnDead(Ref<WdUnit> unit) {
    if (fireType != WdPtDcSubProjectileFireType::Dead) return;
    Shot shot = take();
    // The unit that came with the parent's death goes onto the white list of each sub projectile.
    // The routine is then run on the shot container instead of on this decorator, so that it
    // doesn't depend on the parent's node.
    if (ignoreParentHit) shot.spared = unit;
    ::run(&WdShotScene::container(), SubFire(shot));
}

void WdPtDcSubPattern::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("fireType", fireType)("countFrom", countFrom)("angleOffset", angleOffset)(
        "distanceOffset", distanceOffset)("ignoreParentHit", ignoreParentHit);
}

// --- A fan

void WdPtDcSubArc::Boot(WdProjectile& parent) {
    // A fan that starts at Boot needs at least two; with fewer it is reported and nothing is
    // fired.
    if (fireType == WdPtDcSubProjectileFireType::Boot && subPrjCount <= 1)
        return log::error("WdPtDcSubArc need more than 2 sub projectile");
    WdPtDcSubPattern::Boot(parent);
}

Routine<> WdPtDcSubArc::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    // For Multiply arcAngle lies between neighbours, otherwise it is the whole fan. With 3 shots
    // and an angle of 20, Multiply gives -20, 0 and 20 degrees, the other way -10, 0 and 10,
    // before angleOffset turns the fan as a whole. A single shot gets a step of 0, which avoids
    // dividing by zero.
    const float arc = type == WdPtArcType::Multiply ? arcAngle * float(shot.count - 1) : arcAngle;
    const float step = shot.count > 1 ? arc / float(shot.count - 1) : 0;
    Vec2 direction = turned(shot.direction, -(arc / 2 + angleOffset));
    for (int i = 0; i < shot.count; ++i) {
        // Asked again for each shot, because the parent may have moved during the pause.
        const Vec2 at = anchor(shot);
        fire(shot, at + direction * distanceOffset, at + direction * shot.length);
        if (fireDuration > 0) co_await seconds(pause(shot.count));
        direction = turned(direction, step);
    }
}

void WdPtDcSubArc::fields(rec::Fields& v) {
    WdPtDcSubPattern::fields(v);
    v("type", type)("arcAngle", arcAngle);
}

// --- A ring

Vec2 WdPtDcSubCircle::GetStartingDirection(const Shot& shot) const {
    // Indexed by the value of directionFrom, so the order has to match that enum.
    constexpr Vec2 directions[]{{}, {0, 1}, {0, -1}, {-1, 0}, {1, 0}};
    const bool own = directionFrom == WdPtDirection::FromParent;
    return turned(own ? WdProjectile::Normalized(shot.direction) : directions[int(directionFrom)],
                  angleOffset);
}

Routine<> WdPtDcSubCircle::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    // Without this, the endless loop below would go round with nothing to fire.
    if (shot.count <= 0) co_return;
    WdShotScene::PlayShake(fireShake);
    while (true) {
        Vec2 direction = GetStartingDirection(shot);
        for (int i = 0; i < shot.count; ++i) {
            const Vec2 at = anchor(shot), from = at + direction * distanceOffset;
            // The path from the starting point to the ring's edge is turned by directionAngle
            // about that starting point. With a length of 5, an offset of 1 and an angle of 0 the
            // sub projectile flies 4 straight outwards; 90 sends it sideways.
            fire(shot, from, from + turned(at + direction * shot.length - from, directionAngle));
            if (fireDuration > 0) co_await seconds(pause(shot.count));
            // With 4 shots each step is -90 degrees, so the ring closes evenly.
            direction = turned(direction, -360.f / float(shot.count));
        }
        if (fireType == WdPtDcSubProjectileFireType::Dead) co_return;
        // The time set for firing is taken off the wait: an interval of 3 with a fireDuration of 1
        // waits 2.
        co_await seconds(interval - fireDuration);
    }
}

void WdPtDcSubCircle::fields(rec::Fields& v) {
    WdPtDcSubPattern::fields(v);
    v("interval", interval)("directionFrom", directionFrom)("directionAngle", directionAngle)("fireShake",
                                                                                              fireShake);
}

// --- Others, always with the parent

Routine<> WdPtDcSubMachineGun::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    for (WdVec offset : WdUtil::RandomCirclePositions(shot.count, 4)) {
        // The aim point was fixed when the shot was taken, while the start follows the parent. A
        // noise of 0 sends them all to that one point.
        fire(shot, anchor(shot), shot.to + Vec2(offset) * noise);
        if (fireDuration > 0) co_await seconds(pause(shot.count));
    }
}

void WdPtDcSubMachineGun::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("noise", noise);
}

Routine<> WdPtDcSubScatter::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    for (int i = 0; i < shot.count; ++i) {
        // The halving makes arc the full width: 60 gives angles from -30 to 30.
        const Vec2 direction = turned(shot.direction, WdRandom::instance().Range(-arc, arc) / 2);
        const Vec2 at = anchor(shot);
        // The aim lies 5 from the anchor, however far the parent itself was to fly.
        fire(shot, at + direction * distanceOffset, at + direction * 5);
        if (fireDuration > 0) co_await seconds(pause(shot.count));
    }
}

void WdPtDcSubScatter::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("arc", arc)("distanceOffset", distanceOffset);
}

Routine<> WdPtDcSubSerial::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    const Vec2 direction = turned(shot.direction, angle);
    for (int i = 0; i < shot.count; ++i) {
        const Vec2 at = anchor(shot);
        // All start at the anchor but aim further out each time: an offset of 1 and a distance of
        // 2 give 1, 3, 5.
        fire(shot, at, at + direction * (offset + distance * float(i)));
        if (fireDuration > 0) co_await seconds(pause(shot.count));
    }
}

void WdPtDcSubSerial::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("angle", angle)("offset", offset)("distance", distance);
}
