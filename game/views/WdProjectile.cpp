/*
 * Shared ground of the projectiles: it stores what a shot is made of, sorts out what it touches
 * and passes hits on as damage. A derived class starts a shot with take, which sets owner, attack,
 * ends, calculator and direction that the later steps read. Contacts arrive in onTriggerEnter and
 * leave as OnTouchWall or OnTouchUnit, where the derived class decides what happens, usually by
 * way of deal. Decorators found beside the projectile are told of start, hit and end by the three
 * calls that loop over them.
 */
#include "game/views/WdProjectile.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/core/Log.hpp"
#include "game/app/SoundService.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/views/WdUnitActorCore.hpp"

void WdProjectile::fields(rec::Fields& v) {
    v("code", _code)("codes", codes)("art", art)("life", _life)("core", _core)("target", _target)(
        "fireSound", _fireSound)("hitSound", _hitSound)("deathSound", _deathSound);
}

void WdProjectile::Ready() {
    direction = {0, 1};
    if (art) need(getInChildren<Animator>(true), "a shot with a picture needs an animator").clips = art;
    for (const Ref<Component>& part : node().components())
        if (Ref<WdPtDcDecorator> decorator = cast<WdPtDcDecorator>(part)) decorators.push_back(decorator);
}

void WdProjectile::receive(const Ref<SceneNode>& radar) {
    // Triggers may sit on child nodes; naming this projectile as receiver brings their contacts
    // into onTriggerEnter as well.
    for (Collider* trigger : radar->allInChildren<Collider>(true)) trigger->receiver = this;
}

void WdProjectile::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    this->owner = &owner;
    this->attack = attack;
    this->from = from;
    this->to = to;
    // Copies are used again, so units spared by the last shot must not be spared by this one.
    whiteList.clear();
}

void WdProjectile::take(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    // The qualified call runs just this base version; a virtual call would enter a derived Fire
    // again if that is where take was called from.
    WdProjectile::Fire(owner, attack, from, to);
    calculator = make<WdAttackCalculator>(owner);
    direction = Normalized(to - from);
}

void WdProjectile::loseCc(const Ref<WdAttack>& attack) {
    if (!attack) return;
    // Clears the lines of the attack itself, so whoever else holds the same attack sees them
    // without cc too.
    for (WdStat& line : attack->attacks) line.cc = nullptr;
}

// --- Decorators

void WdProjectile::BootDecorators(WdProjectile& prj) {
    for (const auto& decorator : decorators) decorator->Boot(prj);
}
void WdProjectile::HitDecorators(bool isDead) {
    for (const auto& decorator : decorators) decorator->OnHit(isDead);
}
void WdProjectile::DeadDecorators(Ref<WdUnit> unit) {
    for (const auto& decorator : decorators) decorator->OnDead(unit);
}

// --- Contacts

void WdProjectile::onTriggerEnter(Collider& other) {
    // A contact reported after the copy went back to the pool must not count for its finished
    // shot.
    if (isInPool) return;
    if (IsWall(other)) return OnTouchWall();
    if (Ref<WdUnit> unit = GetHitUnit(other.node())) OnTouchUnit(*unit);
}

bool WdProjectile::IsWall(const Collider& collider) {
    auto* tag = collider.get<WdColliderTag>();
    return tag && tag->colliderType == WdUnitColliderType::Wall;
}

Ref<WdUnit> WdProjectile::GetHitUnit(SceneNode& node) const {
    if (auto* core = node.get<WdUnitActorCore>()) return ValidateTarget(core->unit);
    // The touched node may carry the core itself or its animator relay; either leads to the unit.
    if (auto* relay = node.get<WdUnitActorCoreAnimator>()) return ValidateTarget(relay->unit);
    return nullptr;
}

Ref<WdUnit> WdProjectile::ValidateTarget(Ref<WdUnit> unit) const {
    // The white list isn't consulted here, so OnTouchUnit can also be told of a unit on it.
    return unit && !unit->IsDead() && unit->type() == _target ? unit : nullptr;
}

void WdProjectile::deal(WdAttack& attack, WdUnit& unit, WdVec origin) {
    const bool fits = (owner->type() == WdUnitType::Enemy && unit.type() == WdUnitType::Hero) ||
                      (owner->type() == WdUnitType::Hero && unit.type() == WdUnitType::Enemy);
    // Needs the calculator that take makes; the plain Fire doesn't set one.
    if (fits) owner->Attack(unit, *calculator->MakeDamages(attack, unit, origin));
}

// --- Looks and sounds

bool WdProjectile::play(const std::string& sound) {
    return !sound.empty() && soundService->PlayFx(sound, true);
}

void WdProjectile::playFireSound() {
    if (!_fireSound.empty() && !play(_fireSound) && owner->type() == WdUnitType::Hero) log::debug("skipped");
}

Ref<WdPxEffect> WdProjectile::playEffect(const Ref<WdPxEffect>& mold, Vec2 place) {
    return WdShotScene::PlayEffect(mold, node().parent(), place);
}

// atan2 counts from the right, while the art points up, hence the 90 degrees less: direction (0,
// 1) gives 90 - 90 = 0, and (1, 0) gives 0 - 90 = -90, a quarter turn clockwise.
float WdProjectile::angle() const { return std::atan2(direction.y, direction.x) * 57.29578f - 90; }

void WdProjectile::pointTo(const std::vector<Ref<SceneNode>>& targets) const {
    for (const Ref<SceneNode>& target : targets) target->setLocalAngles({0, 0, angle()});
}
