/*
 * Keeps the units inside a trigger circle in one list per kind and finds the nearest among them.
 * Trigger contacts add and remove units, and bus events drop those that go away without a contact.
 * Boot() subscribes to the bus for a new owner and onDisable() undoes it, so the two must
 * alternate. The hero radar at the end keeps no list: it only passes on contacts of heroes that
 * may interact.
 */
#include "game/views/WdUnitRadar.hpp"

#include "engine/core/Log.hpp"
#include "engine/motion/NavGrid.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitRadar);
REGISTER(WdHeroRadar);

// In the order in which GetNearest prefers them
static constexpr WdUnitType kindOrder[] = {WdUnitType::Hero,     WdUnitType::Enemy,    WdUnitType::Npc,
                                           WdUnitType::Resource, WdUnitType::Building, WdUnitType::Object};

/// -1 for kinds that radars don't keep.
int WdUnitRadar::indexOf(WdUnitType type) {
    // The position in kindOrder is the index into `units`: Hero is 0, Object is 5. Another kind
    // there needs a larger `kinds` as well, or its index would lie past the end of the array.
    const auto* found = std::ranges::find(kindOrder, type);
    return found == std::end(kindOrder) ? -1 : int(found - kindOrder);
}

const WdUnitRadar::Units& WdUnitRadar::of(WdUnitType type) const {
    // Static, because a reference to it is returned.
    static const Units none;
    const int i = indexOf(type);
    return i < 0 ? none : units[size_t(i)];
}

Ref<WdUnit> WdUnitRadar::UnitOf(const Collider& collider) {
    if (auto* core = collider.get<WdUnitActorCore>()) return core->unit;
    if (auto* relay = collider.get<WdUnitActorCoreAnimator>()) return relay->unit;
    return nullptr;
}

// --- Life

void WdUnitRadar::Boot() {
    // Drops the last owner's listeners, so a new owner has to add his after Boot().
    unitEnter.Clear();
    unitExit.Clear();
    Clear();
    if (worldService->world) listen(true);
    if (auto* circle = get<CircleCollider>()) circle->setEnabled(true);
    // One listen(true) since the last disable gives 1. A second Boot() without a disable between
    // gives 2, and a Boot() without a world gives 0; both are logged.
    if (eventRefCount != 1) log::error("Event ref count has some bugs");
}

void WdUnitRadar::onDisable() {
    Clear();
    // `bus` is null if Boot() found no world or the radar is already off. Without this test the
    // count would fall below zero and listen() would use a null bus.
    if (bus) listen(false);
    if (auto* circle = get<CircleCollider>()) circle->setEnabled(false);
}

void WdUnitRadar::listen(bool on) {
    // Remembered so that switching off reaches the same bus, even if the service holds another
    // world by then.
    if (on) bus = worldService->world->eventBus;
    eventRefCount += on ? 1 : -1;
    // Enemies leave the lists when their actor returns, not when they die, so dead ones can still
    // be listed. Heroes have no event here: they go by trigger exit or when everything is cleared.
    bus->onEnemyActorReturn.Switch(on, this, &WdUnitRadar::OnEnemyActorReturn);
    bus->onNpcDead.Switch(on, this, &WdUnitRadar::OnNpcGone);
    bus->onNpcRemoved.Switch(on, this, &WdUnitRadar::OnNpcGone);
    bus->onBuildingDead.Switch(on, this, &WdUnitRadar::OnBuildingDead);
    bus->onObjectDead.Switch(on, this, &WdUnitRadar::OnObjectDead);
    bus->onResourceDead.Switch(on, this, &WdUnitRadar::OnResourceDead);
    bus->onAreaTearDown.Switch(on, this, &WdUnitRadar::OnAreaTearDown);
    if (!on) bus = nullptr;
}

void WdUnitRadar::SetRange(float radius) {
    if (auto* circle = get<CircleCollider>()) circle->radius = radius;
}

void WdUnitRadar::Clear() {
    for (Units& kind : units) kind.clear();
}

// Fires no unitExit. Listeners hear that only from onTriggerExit, not when a unit is dropped by a
// bus event.
void WdUnitRadar::remove(const Ref<WdUnit>& unit) {
    if (const int i = indexOf(unit->type()); i >= 0) std::erase(units[size_t(i)], unit);
}

void WdUnitRadar::OnEnemyActorReturn(Ref<WdEnemy> enemy) { remove(enemy); }
void WdUnitRadar::OnNpcGone(Ref<WdNpc> npc) { remove(npc); }
void WdUnitRadar::OnBuildingDead(Ref<WdBuilding> building) { remove(building); }
void WdUnitRadar::OnObjectDead(Ref<WdObject> object) { remove(object); }
void WdUnitRadar::OnResourceDead(Ref<WdResource> resource) { remove(resource); }
void WdUnitRadar::OnAreaTearDown(WdAreaKey) { Clear(); }

// --- Contacts

void WdUnitRadar::onTriggerEnter(Collider& other) {
    const Ref<WdUnit> unit = UnitOf(other);
    if (!unit) return;
    if (const int i = indexOf(unit->type()); i >= 0)
        if (Units& kind = units[size_t(i)]; std::ranges::find(kind, unit) == kind.end()) kind.push_back(unit);
    // Fires for kinds that aren't stored too, such as pets, and for a unit that was already
    // listed.
    unitEnter.Fire(unit);
}

void WdUnitRadar::onTriggerExit(Collider& other) {
    const Ref<WdUnit> unit = UnitOf(other);
    if (!unit) return;
    remove(unit);
    unitExit.Fire(unit);
}

// --- Questions

bool WdUnitRadar::IsInRadar(WdUnit& unit) const {
    const Units& kind = of(unit.type());
    // Buildings are stored like the rest, so they need their own test here.
    return unit.type() != WdUnitType::Building && std::ranges::find(kind, Ref<WdUnit>(&unit)) != kind.end();
}

static float distance2(const WdUnit& unit, Vec2 from) { return (Vec2(unit.gatePos()) - from).length2(); }

/// From where `me` looks around.
static Vec2 eye(const Component& radar, const WdUnit& me) {
    // Favours what lies ahead. For a radar at (3, 2) facing (1, 0) the eye is at (3.5, 2): a gate
    // at (4, 2) has the squared distance 0.25, one at (2, 2) has 2.25.
    return radar.node().position() + Vec2(me.direction()) * 0.5f;
}

Ref<WdUnit> WdUnitRadar::nearest(WdUnit& me, const Units& units) const {
    const Vec2 from = eye(*this, me);
    Ref<WdUnit> best;
    // A squared distance, so units more than about 316 away are not found.
    float bestDistance = 99999;
    for (const Ref<WdUnit>& unit : units) {
        if (!unit || unit->IsDead()) continue;
        const float distance = distance2(*unit, from);
        if (distance < bestDistance) best = unit, bestDistance = distance;
    }
    return best;
}

Ref<WdUnit> WdUnitRadar::GetNearestEnemy(WdUnit& me) const { return nearest(me, of(WdUnitType::Enemy)); }
Ref<WdUnit> WdUnitRadar::GetNearestHero(WdUnit& me) const { return nearest(me, of(WdUnitType::Hero)); }
Ref<WdUnit> WdUnitRadar::GetNearestNpc(WdUnit& me) const { return nearest(me, of(WdUnitType::Npc)); }
Ref<WdUnit> WdUnitRadar::GetNearestBuilding(WdUnit& me) const {
    return nearest(me, of(WdUnitType::Building));
}
Ref<WdResource> WdUnitRadar::GetNearestResource(WdUnit& me) const {
    return WdUnitUtil::ToResource(nearest(me, of(WdUnitType::Resource)));
}

Ref<WdUnit> WdUnitRadar::GetNearest(WdUnit& me, int types) const {
    // Holds the winner of each wanted kind, in the order of kindOrder. As nearest() replaces its
    // best only by a smaller distance, a hero beats an enemy that is equally near.
    Units candidates;
    for (WdUnitType type : kindOrder)
        if (types & int(type))
            if (Ref<WdUnit> found = nearest(me, of(type))) candidates.push_back(found);
    return nearest(me, candidates);
}

// Unlike the nearest searches, this doesn't filter out the dead.
WdUnitRadar::Units WdUnitRadar::GetUnits(int types) const {
    Units all;
    for (WdUnitType type : kindOrder)
        if (types & int(type)) all.insert(all.end(), of(type).begin(), of(type).end());
    return all;
}

bool WdUnitRadar::Sees(WdVec place) const {
    constexpr Walker shot{.areas = NavArea::Walkable | NavArea::Deck | NavArea::Sea, .flying = true};
    // Without a grid nothing blocks the view. The shot counts as flying and may cross sea and
    // decks.
    return !NavGrid::exists() || NavGrid::sees(node().position(), place, shot, 0.1f);
}

Ref<WdHero> WdUnitRadar::GetHero(int no) const {
    for (const Ref<WdUnit>& hero : heroes())
        if (hero && !hero->IsDead() && hero->no() == no) return WdUnitUtil::ToHero(hero);
    return nullptr;
}

// --- Heroes only

/// None for others and for heroes that may not touch things now.
static Ref<WdHero> heroOf(Collider& other) {
    Ref<WdHero> hero = WdUnitUtil::ToHero(WdUnitRadar::UnitOf(other));
    return hero && hero->interaction ? hero : nullptr;
}

// Whether the hero may interact is asked at each contact anew; nothing is kept from enter to exit.
void WdHeroRadar::onTriggerEnter(Collider& other) {
    if (Ref<WdHero> hero = heroOf(other)) onHeroEnter.Fire(hero);
}
void WdHeroRadar::onTriggerExit(Collider& other) {
    if (Ref<WdHero> hero = heroOf(other)) onHeroExit.Fire(hero);
}
