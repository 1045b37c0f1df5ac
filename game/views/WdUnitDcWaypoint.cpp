/*
 * Three ways out of an area: a portal to a fixed target, the exit that ends a run, and a waypoint
 * with a travel menu. In all three a touch only sends the hero walking, and the callback at the
 * end of the walk does the real work. Whether a way is open or closing is worked out anew from the
 * world, the enemies, the levers or the player's visits, at boot and on the events that can change
 * it.
 */
#include "game/views/WdUnitDcWaypoint.hpp"

#include "engine/draw/Light2D.hpp"
#include "engine/motion/Collider.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcPortal);
REGISTER(WdUnitDcWaypointD);
REGISTER(WdUnitDcWaypointV);

// --- Portals

void WdUnitDcPortal::fields(rec::Fields& v) { v("range", range)("isLocked", isLocked)("light", light2D); }

void WdUnitDcPortal::onCreate() {
    // Kept apart because shine() overwrites the light's colour; each later fade starts from this
    // one.
    if (light2D) baseColor = light2D->color;
}

void WdUnitDcPortal::OnBoot() {
    shine(0, baseColor.a);
    listen(this, unit->ws().eventBus->onNewWaypoint, &WdUnitDcPortal::OnNewWaypoint);
    // Must be reset before the check, which returns early while it is set. The check is needed at
    // boot because the reason to close may already hold, with no event to follow.
    needDeath = false;
    CheckDeath();
}

void WdUnitDcPortal::shine(float from, float to) {
    if (!light2D) return;
    run(TweenExtensions::RunEase(EaseType::easeOutQuad, 0.5f, [this, from, to](float v) {
        light2D->color = baseColor.withAlpha(lerp(from, to, std::clamp(v, 0.f, 1.f)));
    }));
}

bool WdUnitDcPortal::mustClose() const {
    const auto portal = value<WdPortalValue>();
    if (!portal) return false;
    const World& world = *worldService->world;
    // Used closes the portal when the world's last gate is this very unit; WayPoint closes it when
    // the player has visited closeTarget. A portal that remembers nothing stays open.
    return (portal->closeType == WdPortalCloseType::Used && world.lastGate == unit) ||
           (portal->closeType == WdPortalCloseType::WayPoint &&
            world.player()->IsVisited(portal->closeTarget));
}

void WdUnitDcPortal::CheckDeath() {
    if (needDeath || !mustClose()) return;
    // Set before the routine starts: a second waypoint event during its delay must not start
    // another death, and OnTouch ignores heroes from here on.
    needDeath = true;
    run(PlayDeath());
}

Routine<> WdUnitDcPortal::PlayDeath() {
    co_await seconds(0.1);
    unit->Kill();
    shine(baseColor.a, 0);
}

void WdUnitDcPortal::OnTouch(WdHero& hero) {
    if (needDeath) return;
    if (isLocked) return say("enter.area.error.Locked");
    walkHere(hero, range, [this] {
        // Read on arrival, not at the touch. Without a value the hero just ends his walk here.
        if (const auto portal = value<WdPortalValue>())
            worldService->world->ChangeArea({portal->to, WdAreaEntranceMethod::Portal, {}});
    });
}

// --- The end of a run

void WdUnitDcWaypointD::fields(rec::Fields& v) { v("effect", effect)("collider", collider); }

// Reads the village's own record, so it can be asked from any area. Without that record every land
// counts as closed.
bool WdLands::IsUnlocked(int act) {
    const Ref<WdAreaEntity> village = BeanContainer::GetBean<WdAreaService>()->GetArea(WdAreaKey::village);
    return village && std::ranges::count(village->unlocked, act) > 0;
}

void WdUnitDcWaypointD::OnBoot() {
    isOpen = false;
    SceneNodeExtensions::SetActive(effect, false);
    listen(this, unit->ws().eventBus->onEnemyDead, &WdUnitDcWaypointD::OnEnemyDead);
    listen(this, unit->ws().eventBus->onLeverOn, &WdUnitDcWaypointD::RefreshPortal);
    RefreshPortal();
}

void WdUnitDcWaypointD::OnReturn() {
    WdUnitDcThing::OnReturn();
    SceneNodeExtensions::SetActive(effect, false);
    isOpen = false;
}

void WdUnitDcWaypointD::OnEnemyDead(Ref<WdEnemy>) {
    // The enemy list is read a quarter of a second after the death, not in the middle of the
    // event.
    runAfter(0.25, [this] { RefreshPortal(); });
}

void WdUnitDcWaypointD::RefreshPortal() {
    const bool cleared = area().enemies.empty();
    isOpen = cleared && CheckSwitch();
    // While enemies are left the collider keeps its state; only a cleared area switches it, off if
    // a lever is still missing and on otherwise.
    if (cleared && collider) collider->setEnabled(isOpen);
    SceneNodeExtensions::SetActive(effect, isOpen);
}

// Objects of other types and levers without a value don't hold the exit back, so a floor without
// levers passes. With levers for acts 2 and 3 and only 2 unlocked in the village, the answer is
// false.
bool WdUnitDcWaypointD::CheckSwitch() const {
    return std::ranges::all_of(area().objects, [](const auto& thing) {
        const WdObject& lever = *thing.second;
        if (lever.rule->type != WdObjectType::LandSwitch || lever.entity->value.empty()) return true;
        return WdLands::IsUnlocked(WdSwitchValue::From(lever.entity->value).act);
    });
}

/// Who spars may leave at any time.
WdUnitUse WdUnitDcWaypointD::use() const {
    return isOpen || area().key().IsGym() ? WdUnitUse::Way : WdUnitUse::Closed;
}

void WdUnitDcWaypointD::OnTouch(WdHero& hero) {
    const Ref<WdObject> thing = obj();
    if (thing && thing->rule->type == WdObjectType::Waypoint) walkHere(hero, 0.05f, [this] { OnEnter(); });
}

void WdUnitDcWaypointD::OnEnter() {
    const Ref<WdHero> hero = unit->ws().hero;
    const auto gate = value<WdGateValue>();
    Ref<WdUnitAction> leave;
    // A gym with a known gate leads straight to another area; in all other cases the run is
    // wrapped up.
    if (area().key().IsGym() && gate) {
        leave = enterArea(gate->to, 0);
    } else {
        leave = make<WdUnitAction>(WdUnitActionType::WrapUp);
        leave->target = unit->key();
    }
    hero->actor->PlayActions({leave});
}

// --- Travelling

void WdUnitDcWaypointV::fields(rec::Fields& v) { v("effect", effect); }

void WdUnitDcWaypointV::Refresh() { SceneNodeExtensions::SetActive(effect, IsVisited(area().key())); }

bool WdUnitDcWaypointV::IsVisited(WdAreaKey key) const {
    const Ref<WdPlayerEntity> player = unit ? unit->ws().player() : nullptr;
    return player && player->IsVisited(key);
}

void WdUnitDcWaypointV::OnTouch(WdHero& hero) {
    walkTo(hero, unit->gatePos(), 0.05f, [this] { OnEnter(); });
}

void WdUnitDcWaypointV::OnEnter() {
    // Taken before AddWaypoint, since the pause below depends on how things stood before. On a
    // first visit the effect shows for half a second before the menu opens.
    const bool isNew = !IsVisited(area().key());
    if (isNew) {
        playerService->AddWaypoint(area().key());
        Refresh();
    }
    runAfter(isNew ? 0.5 : 0, [this] {
        presenters().popups()->OpenPopup(WduPopupType::BuildingMenu, Ref<BuildingMenuProvider>(this));
    });
}

BuildingMenuSet WdUnitDcWaypointV::GetBuildingMenu() {
    std::vector<WdAreaKey> keys;
    for (const auto& [code, row] : ruleService->waypoints) keys.push_back(WdAreaKey::From(code));
    // The place after sorting is also the picture number. Codes 10, 20 and 30 get pictures 0, 1
    // and 2; a new code 15 would move 20 and 30 on to 2 and 3.
    std::ranges::sort(keys, {}, &WdAreaKey::code);
    BuildingMenuSet set{20, {}};
    for (WdAreaKey key : keys) set.menus.push_back(NewMenu(key, int(set.menus.size())));
    return set;
}

BuildingMenu WdUnitDcWaypointV::NewMenu(WdAreaKey key, int picture) {
    // The village counts as visited from the start. The current area shows its name but can't be
    // chosen, and places not yet visited show neither name nor way.
    const bool visited = key == WdAreaKey::village || IsVisited(key),
               enabled = visited && key != area().key();
    return {visited ? sbService->Get(str("waypoint.name.", key.code())) : "????",
            spritePooler->GetWaypoint(picture), enabled, [this, key, enabled](IPopupPanel&) {
                if (enabled) worldService->world->ChangeArea({key, WdAreaEntranceMethod::Waypoint, {}});
            }};
}
