/*
 * Flies a shot straight on until its time is up or it is spent. Fire resets the state of the last
 * flight and starts Play, which moves it through FlyOn; touches of units, walls and ground all end
 * in Attack. Hit deals the damage and counts ricochet down, and MoveToNext turns the shot to
 * another enemy. isDead marks the end, whether by a hit or by time, and stops movement and further
 * hits.
 */
#include "game/combat/WdProjectileLine.hpp"

#include "engine/draw/Trail.hpp"
#include "engine/motion/Motion.hpp"
#include "game/views/WdPxEffect.hpp"

REGISTER(WdProjectileLine);

void WdProjectileLine::onCreate() {
    WdProjectile::onCreate();
    if (!_trans) _trans = &node();
    for (Trail* trail : node().allInChildren<Trail>(true)) trailRenderers.emplace_back(trail);
    for (Collider* own : node().allInChildren<Collider>(true))
        if (own->trigger) triggers.emplace_back(own);
}

// A target 3 away at speed 6 gives half a second.
float WdProjectileLine::GetLife() const { return _flyOnlyToTarget ? (to - from).length() / _speed : _life; }

void WdProjectileLine::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    take(owner, attack ? attack->Clone() : nullptr, from, to);
    // Counts hits, not bounces, so it is 1 at least: even a shot that never bounces must hit once.
    ricochet = attack ? std::max(1, attack->ricochet) : 1;
    if (removeCc) loseCc(this->attack);
    node().setActive(true);
    visited.clear();
    isDead = false;
    pointTo(_autoAngleTargets);
    BootDecorators(*this);
    run(Play());
    playFireSound();
}

// Searches the way from the owner's middle to the muzzle, where the shot itself never flies, so
// that a unit standing that close is not missed.
void WdProjectileLine::HitBeforeMuzzle() {
    auto* shape = get<CircleCollider>();
    if (!shape) return;  // thrown over all heads
    const Vec2 start = owner->pos(), way = from - start;
    // Places no further apart than the radius: a way of 0.5 with a radius of 0.2 gives 3 steps,
    // thus 4 places. No way at all gives 0 steps and one place, for which the divisor below is
    // kept at 1.
    const int steps = int(std::ceil(way.length() / shape->radius));
    for (int i = 0; i <= steps && !isDead; ++i) {
        const Vec2 place = start + way * (float(i) / float(std::max(1, steps))) + shape->offset;
        for (Collider* near : Motion::overlap(place, shape->radius)) {
            const Ref<WdUnit> unit = GetHitUnit(near->node());
            // Leaves out units that stand behind the owner's middle, seen along the way.
            if (!unit || way.dot(Vec2(unit->pos()) - start) < 0) continue;
            OnTouchUnit(*unit);
            AddWhiteList(unit->key());  // that was its contact with it
        }
    }
}

Routine<> WdProjectileLine::Play() {
    Vec2 position = from;
    _trans->setLocalPosition(position);
    for (const Ref<Trail>& trail : trailRenderers) trail->clear();
    hitCount = 0;
    const float flight = GetLife();
    for (float elapsed = 0; elapsed < flight;) {
        FlyOn(position, Time::dt * _speed);
        elapsed += Time::dt;
        co_await nextFrame();
    }
    if (delayDeath > 0) co_await seconds(delayDeath);
    // A hit has ended it already and arranged its return; a second return must not follow.
    if (isDead) co_return;
    ReadyDeath(nullptr);
    // A shot that ends at its target without a hit shows its effect there all the same.
    if (_flyOnlyToTarget && hitCount == 0) PlayHitEffect();
    goPooler->Return(this);
}

/// In steps so short that it passes nothing unseen, however long a frame takes.
void WdProjectileLine::FlyOn(Vec2& position, float way) {
    constexpr float longest = 0.3f;
    // A way of 0.7 is flown as 0.3, 0.3 and 0.1, with a look after the first two. A hit in such a
    // look may turn direction or set isDead, so both are read again at each step.
    for (; way > 0 && !isDead; way -= longest) {
        position += direction * std::min(way, longest);
        _trans->setLocalPosition(position);
        if (way <= longest) return;  // where the frame ends, everybody looks
        for (const Ref<Collider>& trigger : triggers) Motion::lookNow(*trigger);
    }
}

void WdProjectileLine::OnTouchUnit(WdUnit& unit) {
    if (!IsInWhiteList(unit.key())) Attack(&unit);
}

void WdProjectileLine::Attack(Ref<WdUnit> unit) {
    // Without piercing, a ricochet of 0 means spent.
    if (!attack || isDead || (ricochet <= 0 && !attack->piercing)) return;
    if (unit) {
        play(_hitSound);
        Hit(*unit);
    }
    ++hitCount;
    PlayHitEffect();
    // Hit has just lowered ricochet, so what counts is the number left. A wall or the ground comes
    // as no unit and ends the shot whatever is left, unless _neverDeathAfterHit holds.
    if (_neverDeathAfterHit || (unit && (attack->piercing || ricochet > 0))) return;
    ReadyDeath(unit);
    run(goPooler->ReturnWithDelay(this, 0.05f));
}

void WdProjectileLine::Hit(WdUnit& unit) {
    Ref<WdAttack> hit = attack->Clone();
    hit->attackRate *= _attackRate;
    if (_overridePower) hit->power = _power;
    deal(*hit, unit, behind());
    if (!_neverDeathAfterHit) --ricochet;
    visited.insert(unit.key());
    // The loss applies from the next hit on, as this one was dealt from its copy: with
    // piercingReduce 0.3 a boost of 1 becomes 0.7, then 0.49. Under _neverDeathAfterHit ricochet
    // keeps its value, so there is neither loss nor bounce.
    if (ricochet <= 0) {
        attack->attackBoost *= 1 - attack->piercingReduce;
    } else if (!_neverDeathAfterHit) {
        MoveToNext(node().position());
    }
    HitDecorators(ricochet <= 0);
}

// Takes the nearest enemy within 3 that this flight has not hit yet. Distances are compared
// squared, which keeps their order.
void WdProjectileLine::MoveToNext(Vec2 origin) {
    Ref<WdUnit> next;
    float best = 9999;
    for (Collider* near : Motion::overlap(origin, 3)) {
        Ref<WdUnit> unit = GetHitUnit(near->node());
        if (!unit || unit->type() != WdUnitType::Enemy || visited.contains(unit->key())) continue;
        const float distance = (Vec2(unit->pos()) - origin).length2();
        if (distance >= best) continue;
        best = distance;
        next = unit;
    }
    if (!next) {
        // Nobody left to bounce to: this makes the shot spent, and Attack ends it unless it
        // pierces.
        ricochet = 0;
        return;
    }
    // FlyOn reads this at its next step. The time of flight is not renewed by a bounce.
    direction = Normalized(Vec2(next->pos()) - origin);
    attack->attackBoost *= 1 - attack->ricochetReduce;
    pointTo(_autoAngleTargets);
}

/// Once in a flight: in the moment that a spent shot still shows, its time may run out.
void WdProjectileLine::ReadyDeath(Ref<WdUnit> unit) {
    isDead = true;
    play(_deathSound);
    DeadDecorators(unit);
}

void WdProjectileLine::fields(rec::Fields& v) {
    WdProjectile::fields(v);
    v("speed", _speed)("trans", _trans)("hitEffect", _hitEffect)("autoAngleTargets", _autoAngleTargets)(
        "flyOnlyToTarget", _flyOnlyToTarget)("neverDeathAfterHit", _neverDeathAfterHit)(
        "overridePower", _overridePower)("power", _power)("attackRate", _attackRate)("removeCc", removeCc)(
        "delayDeath", delayDeath);
}
