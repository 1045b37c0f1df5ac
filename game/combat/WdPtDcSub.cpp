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

WdPtDcSubProjectile::Shot WdPtDcSubProjectile::take() const {
    return {
        parent->owner, parent->attack,   parent->to, parent->direction, (parent->to - parent->from).length(),
        parent,        node().position()};
}

void WdPtDcSubProjectile::start(bool dead, Routine<> routine) {
    ::run(dead ? &WdShotScene::container() : this, std::move(routine));
}

Vec2 WdPtDcSubProjectile::anchor(Shot& shot) const {
    if (shot.parent && node().activeInScene()) shot.anchor = node().position();
    return shot.anchor;
}

void WdPtDcSubProjectile::fire(const Shot& shot, Vec2 from, Vec2 to) {
    Ref<WdProjectile> sub = goPooler->Get(subPrjMold, &WdShotScene::GetBucketFor(shot.owner->type()));
    if (!sub) return;
    sub->Fire(*shot.owner, shot.attack, from, to);
    if (shot.spared) sub->AddWhiteList(shot.spared->key());
}

// --- A fan

int WdPtDcSubArc::GetCount() const {
    return countFrom == WdPtDcOption::None ? subPrjCount : WdPtDcOptionOf(countFrom, parent->attack);
}

void WdPtDcSubArc::Boot(WdProjectile& parent) {
    this->parent = &parent;
    if (fireType != WdPtDcSubProjectileFireType::Boot) return;
    if (subPrjCount <= 1) return log::error("WdPtDcSubArc need more than 2 sub projectile");
    begin(false, nullptr);
}

void WdPtDcSubArc::OnDead(Ref<WdUnit> unit) {
    if (fireType == WdPtDcSubProjectileFireType::Dead) begin(true, unit);
}

void WdPtDcSubArc::begin(bool dead, Ref<WdUnit> unit) {
    Shot shot = take();
    if (ignoreParentHit) shot.spared = unit;
    start(dead, SubFire(shot, GetCount()));
}

Routine<> WdPtDcSubArc::SubFire(Shot shot, int count) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    const float arc = type == WdPtArcType::Multiply ? arcAngle * float(count - 1) : arcAngle;
    const float step = count > 1 ? arc / float(count - 1) : 0;
    Vec2 direction = turned(shot.direction, -(arc / 2 + angleOffset));
    for (int i = 0; i < count; ++i) {
        const Vec2 at = anchor(shot);
        fire(shot, at + direction * distanceOffset, at + direction * shot.length);
        if (fireDuration > 0) co_await seconds(pause(count));
        direction = turned(direction, step);
    }
}

void WdPtDcSubArc::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("fireType", fireType)("countFrom", countFrom)("type", type)("arcAngle", arcAngle)(
        "angleOffset", angleOffset)("distanceOffset", distanceOffset)("ignoreParentHit", ignoreParentHit);
}

// --- A ring

int WdPtDcSubCircle::GetCount() const {
    return countFrom == WdPtDcOption::None ? subPrjCount : WdPtDcOptionOf(countFrom, parent->attack);
}

void WdPtDcSubCircle::Boot(WdProjectile& parent) {
    this->parent = &parent;
    if (fireType == WdPtDcSubProjectileFireType::Boot) begin(false, nullptr);
}

void WdPtDcSubCircle::OnDead(Ref<WdUnit> unit) {
    if (fireType == WdPtDcSubProjectileFireType::Dead) begin(true, unit);
}

void WdPtDcSubCircle::begin(bool dead, Ref<WdUnit> unit) {
    Shot shot = take();
    if (ignoreParentHit) shot.spared = unit;
    start(dead, SubFire(shot, GetCount()));
}

Vec2 WdPtDcSubCircle::GetStartingDirection(const Shot& shot) const {
    constexpr Vec2 directions[]{{}, {0, 1}, {0, -1}, {-1, 0}, {1, 0}};
    const bool own = directionFrom == WdPtDirection::FromParent;
    return turned(own ? WdProjectile::Normalized(shot.direction) : directions[int(directionFrom)],
                  angleOffset);
}

Routine<> WdPtDcSubCircle::SubFire(Shot shot, int count) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    if (count <= 0) co_return;
    WdShotScene::PlayShake(fireShake);
    while (true) {
        Vec2 direction = GetStartingDirection(shot);
        for (int i = 0; i < count; ++i) {
            const Vec2 at = anchor(shot), from = at + direction * distanceOffset;
            fire(shot, from, from + turned(at + direction * shot.length - from, directionAngle));
            if (fireDuration > 0) co_await seconds(pause(count));
            direction = turned(direction, -360.f / float(count));
        }
        if (fireType == WdPtDcSubProjectileFireType::Dead) co_return;
        co_await seconds(interval - fireDuration);
    }
}

void WdPtDcSubCircle::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("fireType", fireType)("countFrom", countFrom)("interval", interval)("directionFrom", directionFrom)(
        "angleOffset", angleOffset)("distanceOffset", distanceOffset)("directionAngle", directionAngle)(
        "ignoreParentHit", ignoreParentHit)("fireShake", fireShake);
}

// --- Others, as soon as the parent is fired

void WdPtDcSubMachineGun::Boot(WdProjectile& parent) {
    this->parent = &parent;
    start(false, SubFire(take()));
}

Routine<> WdPtDcSubMachineGun::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    for (WdVec offset : WdUtil::RandomCirclePositions(subPrjCount, 4)) {
        fire(shot, anchor(shot), shot.to + Vec2(offset) * noise);
        if (fireDuration > 0) co_await seconds(pause(subPrjCount));
    }
}

void WdPtDcSubMachineGun::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("noise", noise);
}

void WdPtDcSubScatter::Boot(WdProjectile& parent) {
    this->parent = &parent;
    start(false, SubFire(take()));
}

Routine<> WdPtDcSubScatter::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    for (int i = 0; i < subPrjCount; ++i) {
        const Vec2 direction = turned(shot.direction, WdRandom::instance().Range(-arc, arc) / 2);
        const Vec2 at = anchor(shot);
        fire(shot, at + direction * distanceOffset, at + direction * 5);
        if (fireDuration > 0) co_await seconds(pause(subPrjCount));
    }
}

void WdPtDcSubScatter::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("arc", arc)("distanceOffset", distanceOffset);
}

void WdPtDcSubSerial::Boot(WdProjectile& parent) {
    this->parent = &parent;
    start(false, SubFire(take()));
}

Routine<> WdPtDcSubSerial::SubFire(Shot shot) {
    co_await seconds(readyTime);  // even 0: the parent gets to its place first
    const Vec2 direction = turned(shot.direction, angle);
    for (int i = 0; i < subPrjCount; ++i) {
        const Vec2 at = anchor(shot);
        fire(shot, at, at + direction * (offset + distance * float(i)));
        if (fireDuration > 0) co_await seconds(pause(subPrjCount));
    }
}

void WdPtDcSubSerial::fields(rec::Fields& v) {
    WdPtDcSubProjectile::fields(v);
    v("angle", angle)("offset", offset)("distance", distance);
}
