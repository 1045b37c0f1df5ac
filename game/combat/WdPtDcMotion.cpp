/*
 * Moves the body of a projectile apart from its flight over the ground, and acts on units around
 * it. Boot begins a shot: the height decorators store the projectile and its speed and start a
 * routine that writes core's local position, while the hop and the swing move a node of their own.
 * Two more work through a radar: one deals damage when OnDead comes, the other slows units as they
 * enter and ends the slow as they leave. Rest positions are read once in onCreate, so later shots
 * start from the same place.
 */
#include "game/combat/WdPtDcMotion.hpp"

#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/views/WdUnitRadar.hpp"

REGISTER(WdPtDcParabola);
REGISTER(WdPtDcYAxis);
REGISTER(WdPtDcDropDown);
REGISTER(WdPtDcBounce);
REGISTER(WdPtDcWave);
REGISTER(WdPtDcExplode);
REGISTER(WdPtDcMagnet);

// Degrees in one radian: dividing by it gives radians, multiplying gives degrees.
static constexpr float degrees = 57.29578f;

void WdPtDcHeight::Boot(WdProjectile& projectile) {
    this->projectile = &projectile;
    speed = projectile.speed();
    // Boot can come again for the same object. Without this stop, the routine of the earlier shot
    // would go on writing core's position beside the new one.
    moving.stop();
    moving = run(move());
}
void WdPtDcHeight::fields(rec::Fields& v) { v("core", core); }

// --- A lob

void WdPtDcParabola::onCreate() { c = core->localPosition().y; }

// Lays the curve through three points: (0, c), the middle at height d/2 * sin(theta), and (d, 0).
// With d = 4, theta = 30 and c = 0.5 the middle is (2, 1), rise is 0.25, a is -0.1875 and b is
// 0.625, which gives height 1 at x = 2 and 0 at x = 4. The coefficients come before the base Boot,
// since that starts move(), which reads them.
void WdPtDcParabola::Boot(WdProjectile& projectile) {
    const float d = (projectile.to - projectile.from).length();
    const Vec2 peak{d / 2, d / 2 * std::sin(theta / degrees)};
    const float rise = (peak.y - c) / peak.x;
    a = (rise + c / d) / (peak.x - d);
    b = rise - peak.x * a;
    // Lessens the tilt of shots that go up or down the screen: a direction.y of 0 gives 1, a y of
    // 1 about 0.54, and tilt() uses the square.
    baseRotScale = std::cos(projectile.direction.y);
    WdPtDcHeight::Boot(projectile);
}

Routine<> WdPtDcParabola::move() {
    float x = 0;
    for (float remaining = projectile->life(); remaining > 0;) {
        remaining -= Time::dt;
        x += Time::dt * speed;
        // x is the ground covered so far. Beyond the landing point the curve goes below zero, so
        // the body is held at 0 until the life is over.
        const float y = std::max(0.f, c + b * x + a * x * x);
        core->setLocalPosition({0, y, 0});
        if (autoRotate) tilt(x, y);
        co_await nextFrame();
    }
}

// Looks one step of the same length ahead on the curve. The y of the normalized step is the sine
// of the climb, which asin turns back into an angle; it is mirrored for shots that go left.
void WdPtDcParabola::tilt(float x, float y) {
    const float step = Time::dt * speed, ahead = x + step;
    float slope = Vec2{step, c + b * ahead + a * ahead * ahead - y}.normalized().y;
    if (projectile->direction.x < 0) slope = -slope;
    autoRotate->setLocalAngles({0, 0, baseRotScale * baseRotScale * std::asin(slope) * degrees});
}

void WdPtDcParabola::fields(rec::Fields& v) {
    WdPtDcHeight::fields(v);
    v("theta", theta)("autoRotate", autoRotate);
}

// --- Down to the ground

void WdPtDcYAxis::onCreate() { b = core->localPosition().y; }

// The line runs from b at the start to targetHeight above the aim point. With b = 1, targetHeight
// = 0.4 and a distance of 3, a is -0.2, so the ground is reached only at x = 5. The minimum of
// 0.01 keeps the division valid when both points are the same.
void WdPtDcYAxis::Boot(WdProjectile& projectile) {
    a = (targetHeight - b) / std::max(0.01f, (projectile.to - projectile.from).length());
    WdPtDcHeight::Boot(projectile);
}

Routine<> WdPtDcYAxis::move() {
    bool done = false;
    for (float x = 0;; co_await nextFrame()) {
        x += Time::dt * speed;
        const float y = a * x + b;
        core->setLocalPosition({0, y, 0});
        // The loop goes on below the ground, so done makes sure that the projectile is told only
        // once.
        if (y <= 0 && !std::exchange(done, true)) projectile->OnHitGround();
    }
}

void WdPtDcYAxis::fields(rec::Fields& v) {
    WdPtDcHeight::fields(v);
    v("targetHeight", targetHeight);
}

void WdPtDcDropDown::onCreate() { height = core->localPosition().y; }

Routine<> WdPtDcDropDown::move() {
    const Vec3 own = node().localPosition();
    // The clamp holds the body between its starting height and the ground even if an ease
    // overshoots: a v of 1.1 still gives height 0. own is captured by value because the callback
    // runs after this method has returned.
    return TweenExtensions::RunEase(easeType, duration, [this, own](float v) {
        core->setLocalPosition({own.x, height * (1 - std::clamp(v, 0.f, 1.f)), own.z});
    });
}

void WdPtDcDropDown::fields(rec::Fields& v) {
    WdPtDcHeight::fields(v);
    v("easeType", easeType)("duration", duration);
}

// --- Swings

void WdPtDcBounce::onCreate() { originPos = target->localPosition().xy(); }

void WdPtDcBounce::Boot(WdProjectile&) { run(hop()); }

Routine<> WdPtDcBounce::hop() {
    // Starts from the rest position, even if an earlier hop was cut short. Each half takes the
    // full duration, so 0.5 makes a hop of 1 second.
    target->setLocalPosition(originPos);
    co_await TweenExtensions::MoveTo(target, EaseType::easeInSine, duration, {0, 0.001f, 0});
    co_await TweenExtensions::MoveTo(target, EaseType::easeOutSine, duration, originPos);
}

void WdPtDcBounce::fields(rec::Fields& v) { v("duration", duration)("target", target); }

void WdPtDcWave::Boot(WdProjectile& projectile) {
    // The direction turned by a quarter: a flight along (1, 0) swings along (0, 1).
    run(swing(WdProjectile::Normalized({-projectile.direction.y, projectile.direction.x})));
}

Routine<> WdPtDcWave::swing(Vec2 side) {
    // Radians per second for one full swing in each interval; an interval of 1 gives about 6.28.
    const float phaseSpeed = 360 / degrees / interval;
    for (float phase = 0;; phase += phaseSpeed * Time::dt) {
        anchor->setLocalPosition(side * (std::sin(phase) * distance));
        co_await nextFrame();
    }
}

void WdPtDcWave::fields(rec::Fields& v) { v("distance", distance)("interval", interval)("anchor", anchor); }

// --- What stands around

void WdPtDcExplode::Boot(WdProjectile& projectile) {
    this->projectile = &projectile;
    radar->Clear();
    radar->Boot();
}

void WdPtDcExplode::OnDead(Ref<WdUnit>) {
    const Vec2 place = projectile->node().localPosition().xy();
    const Ref<WdUnit> owner = projectile->owner;
    // An enemy's blast hits heroes, one from a hero or pet hits enemies. Without an owner, or with
    // one of another type, nobody is hurt, but the effects, shake and sound still play.
    if (owner && owner->type() == WdUnitType::Enemy) {
        for (const Ref<WdUnit>& unit : radar->GetUnits(WdUnitType::Hero)) hit(*unit);
    } else if (owner && (owner->type() == WdUnitType::Pet || owner->type() == WdUnitType::Hero)) {
        for (const Ref<WdUnit>& unit : radar->GetUnits(WdUnitType::Enemy)) hit(*unit);
    }
    SceneNode* parent = projectile->node().parent();
    WdShotScene::PlayEffect(mold, parent, place);
    for (const WdPtDcOptionalEffect& effect : optionalEffects)
        if (effect.option == projectile->attack->opt1) WdShotScene::PlayEffect(effect.mold, parent, place);
    WdShotScene::PlayShake(shake);
    if (!soundFx.empty()) soundService->PlayFx(soundFx, true);
}

void WdPtDcExplode::hit(WdUnit& unit) {
    WdUnit& owner = *projectile->owner;
    // Works on a clone, so that the overridden power stays out of the attack that the projectile
    // holds.
    Ref<WdAttack> attack = projectile->attack->Clone();
    if (overridePower) attack->power = power;
    // The origin is either the owner's place or a point set back from the node against the flight.
    const WdVec origin = hitOrigin == WdPtDcHitOrigin::Unit
                             ? owner.pos()
                             : WdVec(node().localPosition().xy() - projectile->direction);
    owner.Attack(unit, *make<WdAttackCalculator>(owner)->MakeDamages(*attack, unit, origin));
}

void WdPtDcExplode::fields(rec::Fields& v) {
    v("mold", mold)("optionalEffects", optionalEffects)("radar", radar)("shake", shake)(
        "hitOrigin", hitOrigin)("soundFx", soundFx)("overridePower", overridePower)("power", power);
}

void WdPtDcMagnet::forget() {
    radar->onUnitEnter().Remove(this, &WdPtDcMagnet::OnUnitEnter);
    radar->onUnitExit().Remove(this, &WdPtDcMagnet::OnUnitExit);
}

void WdPtDcMagnet::Boot(WdProjectile& projectile) {
    duration = projectile.attack->duration * projectile.attack->durationBoost;
    ccs.clear();
    // Takes the handlers off before they are added, so a second Boot without an OnDead between
    // doesn't leave them registered twice.
    forget();
    radar->onUnitEnter().Add(this, &WdPtDcMagnet::OnUnitEnter);
    radar->onUnitExit().Add(this, &WdPtDcMagnet::OnUnitExit);
}

void WdPtDcMagnet::OnUnitEnter(Ref<WdUnit> unit) {
    // One slow per unit: a unit that is already in ccs gets no second one.
    if (unit->type() != target || ccs.contains(unit->key())) return;
    auto slow = make<WdCc>();
    slow->type = WdCcType::Slow;
    slow->remain = duration;
    slow->v1 = moveSpeed;
    unit->AddCc(slow);
    ccs[unit->key()] = slow;
}

void WdPtDcMagnet::OnUnitExit(Ref<WdUnit> unit) {
    auto slow = ccs.find(unit->key());
    if (slow == ccs.end()) return;
    // The slow is cut short through the Ref kept in ccs, rather than left to run for its full
    // duration.
    slow->second->remain = 0;
    ccs.erase(slow);
}

void WdPtDcMagnet::OnDead(Ref<WdUnit>) {
    // Handlers go first, so no unit can enter and be slowed once the others are released.
    forget();
    for (const auto& [key, slow] : ccs) slow->remain = 0;
    ccs.clear();
}

void WdPtDcMagnet::fields(rec::Fields& v) { v("radar", radar)("target", target)("moveSpeed", moveSpeed); }
