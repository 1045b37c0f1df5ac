/*
 * Takes the screen from one area to the next: events of the world lead from the fade to black
 * through tear-down to painting, light, colliders, navigation and the fade back in. Boot must come
 * first, since it stores the world that the later steps read and adds the handlers. The change is
 * spread over frames: after an area starts, one frame passes before it is rebuilt and another
 * before it is shown. A new hour only touches light and music, and a return from the background
 * rebuilds the area without the fade.
 */
#include "game/scenery/WdAreaPresenter.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/presentation/WdCamMask.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdArchitect.hpp"
#include "game/scenery/WdTileWork.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduDashboard.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdAreaContainer);
REGISTER(WdAreaPresenter);

// One name for adding and removing, so that tear-down takes back the very request that ReadyArea
// made.
static const std::string bossRendering = "boss";

void WdAreaContainer::Boot(World& world) {
    world.eventBus->onAreaTearDown.Add(this, &WdAreaContainer::OnAreaTearDown);
    world.eventBus->onAreaStart.Add(this, &WdAreaContainer::OnAreaStart);
}

void WdAreaPresenter::fields(rec::Fields& v) {
    v("painter", painter)("architect", architect)("tileWork", tileWork)("lightBox", lightBox)("clearLightBox",
                                                                                              clearLightBox);
    v("tutorialPresenter", tutorialPresenter)("weatherPresenter", weatherPresenter)("container", container);
    v("heroBucket", heroBucket)("petBucket", petBucket)("enemyBucket", enemyBucket);
    v("objectBucket", objectBucket)("npcBucket", npcBucket)("resourceBucket", resourceBucket);
    v("dropMaterialBucket", dropMaterialBucket)("dropItemBucket", dropItemBucket);
    v("buildingBucket", buildingBucket);
}

void WdAreaPresenter::onCreate() {
    // Collected once: a collider that joins the node later isn't reached by RefreshTilemap.
    for (TileCollider* collider : node().allInChildren<TileCollider>(true)) colliders.push_back(collider);
}

void WdAreaPresenter::onDestroy() {
    // Both topics were joined in Boot and call back through `this`, so they have to be left before
    // it is gone.
    settingService->onSettingUpdate.Remove(this, &WdAreaPresenter::OnSettingUpdate);
    Input::onPause.Remove(this, &WdAreaPresenter::OnApplicationPause);
}

void WdAreaPresenter::Boot(World& world) {
    this->world = &world;
    WdEventBus& bus = *world.eventBus;
    bus.onAreaStart.Add(this, &WdAreaPresenter::OnAreaStart);
    bus.onAreaEnd.Add(this, &WdAreaPresenter::OnAreaEnd);
    bus.onAreaTearDown.Add(this, &WdAreaPresenter::OnTearDown);
    bus.onTimeChange.Add(this, &WdAreaPresenter::OnChangeTime);
    bus.onEnemyDead.Add(this, &WdAreaPresenter::OnEnemyDead);
    bus.onHeroDead.Add(this, &WdAreaPresenter::OnHeroDead);
    bus.onHeroBack.Add(this, &WdAreaPresenter::OnHeroBack);
    bus.onAreaLandUpdate.Add(this, &WdAreaPresenter::OnAreaLandUpdate);
    settingService->onSettingUpdate.Add(this, &WdAreaPresenter::OnSettingUpdate);
    Input::onPause.Add(this, &WdAreaPresenter::OnApplicationPause);

    architect->Boot(world);
    tileWork->Boot(world);
    clearLightBox->Boot(world);
    tutorialPresenter->Boot(world);
    weatherPresenter->Boot(world);
    container->Boot(world);
    // Needs the world stored above and the booted helpers. The first area is already there and is
    // painted at once, then shown a frame later with no time for the zoom.
    RefreshArea();
    RefreshShakeIntensity();
    runNextFrame([this] { ShowArea(0); });
}

WdCamera& WdAreaPresenter::mainCam() const { return *worldService->presenters->mainCam(); }

float WdAreaPresenter::GetCurrentZoom() const {
    // The factors multiply: an area zoom of 2 with the Wider resolution in a party world gives 2 *
    // 0.8 * 0.87 = 1.392.
    const float zoom = areaService->GetAreaProfile(world->area->key())->zoom *
                       GetResolutionZoom(settingService->value->resolution);
    return world->type() == WorldType::Party ? zoom * 0.87f : zoom;
}

float WdAreaPresenter::GetResolutionZoom(SettingResolution resolution) {
    if (resolution == SettingResolution::Wide) return 0.9f;
    return resolution == SettingResolution::Wider ? 0.8f : 1;
}

Ref<SceneNode> WdAreaPresenter::GetBucketFor(WdUnitType type) const {
    switch (type) {
        case WdUnitType::Hero:
            return heroBucket;
        case WdUnitType::Enemy:
            return enemyBucket;
        case WdUnitType::Npc:
            return npcBucket;
        case WdUnitType::Object:
            return objectBucket;
        case WdUnitType::Resource:
            return resourceBucket;
        case WdUnitType::DropMaterial:
            return dropMaterialBucket;
        case WdUnitType::DropItem:
            return dropItemBucket;
        case WdUnitType::Building:
            return buildingBucket;
        case WdUnitType::Pet:
            return petBucket;
        default:
            // Types without a bucket end here, so callers have to expect null.
            return nullptr;
    }
}

// --- The picture of the area

/// What goes wrong is logged and doesn't keep the next step from its turn: the player would look at a black
/// screen for ever.
template <class Step>
static void Try(const char* what, Step step) {
    try {
        // Only a std::exception is held back; anything else that is thrown still ends the caller's
        // work.
        step();
    } catch (const std::exception& e) {
        log::error(str(what, ": ", e.what()));
    }
}

void WdAreaPresenter::RefreshArea() {
    if (!world || !world->area) return;
    // The order matters: colliders take in the tiles just painted, and navigation is built last,
    // over the finished area. The first two steps are guarded, so an area that fails to be painted
    // or lit still gets its colliders and navigation.
    Try("painting the area", [&] { painter->Paint(*world->area); });
    Try("lighting the area", [&] { lightBox->Boot(*world->area); });
    RefreshTilemap();
    RefreshNavigation();
}

void WdAreaPresenter::RefreshTilemap() {
    for (const Ref<TileCollider>& collider : colliders) collider->processChanges();
}

void WdAreaPresenter::RefreshNavigation() {
    const WdAreaKey key = world->area->key();
    const bool isExact = key.IsTutorialDungeon() || (key.IsShelter() && !key.IsVillage());
    for (const Ref<NavSurface>& surface : worldService->presenters->navMeshes()) {
        // Drawn anew for each surface and each build, so outside the exact areas the same map can
        // give slightly different meshes, even after a mere pause.
        surface->voxelSize = isExact ? 0.05f : WdRandom::instance().Range(0.05f, 0.065f);
        surface->build();
    }
}

void WdAreaPresenter::RefreshShakeIntensity() {
    // The setting is a percentage: 40 becomes a factor of 0.4.
    mainCam().SetShakeMagnitudeScaler(float(settingService->value->vibrationIntensity) / 100);
}

void WdAreaPresenter::OnChangeTime() {
    lightBox->ResetLight(world->time.hour, true);
    painter->RefreshBgm();
}

// --- From one area to the next

/// Through a door, down the stairs, with the water or by a pond's magic. A fallen hero is carried.
static const char* soundOfWay(WdAreaEntranceMethod method, WdAreaKey from, WdAreaKey to) {
    // Comes first, so the way out of the tutorial sounds of water whatever the method.
    if (from.IsTutorialDungeon()) return "water";
    if (method == WdAreaEntranceMethod::Waypoint) return from.IsDungeon() ? "water" : "portal";
    if (method == WdAreaEntranceMethod::Portal) return "portal";
    if (method != WdAreaEntranceMethod::Gate) return "";
    // Stairs join floors of one dungeon: a gate from a dungeon to an area of the same act gives
    // "stairs", one to another act gives "gate".
    return from.act == to.act && from.IsDungeon() && !from.IsParty() ? "stairs" : "gate";
}

void WdAreaPresenter::OnAreaEnd(WdAreaKey from, WdAreaKey to) {
    mainCam().blackMask->FadeOut(0.2f);
    // The method is known only from nextArea, so without one the change is silent.
    if (world->nextArea) soundService->PlayFx(soundOfWay(world->nextArea->method, from, to));
}

void WdAreaPresenter::OnTearDown(WdAreaKey key) {
    painter->Clear();
    for (const Ref<NavSurface>& surface : worldService->presenters->navMeshes()) surface->removeData();
    if (isBossArea(key)) App::mainUI->RemoveDemandRendering(bossRendering);
    // A frame later the other handlers of this event have run, and what they gave back themselves
    // is no longer among the living items.
    runNextFrame([this] { ReturnLeftovers(); });
}

void WdAreaPresenter::ReturnLeftovers() {
    // Other kinds of pooled items are left alone, as they may still be in use.
    for (const Ref<GoItem>& item : goPooler->GetAliveItems())
        if (cast<WdProjectile>(item) || cast<WdPxEffect>(item)) goPooler->Return(item);
}

void WdAreaPresenter::OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) {
    // `to` is captured by value, since the parameter is gone when the next frame runs this.
    runNextFrame([this, to] { ReadyArea(to); });
}

void WdAreaPresenter::ReadyArea(WdAreaKey to) {
    RefreshArea();
    // The mask stays black for one more frame, so the player doesn't see the rebuilding.
    runNextFrame([this] {
        ShowArea(0.2f);
        Ui::layout();
    });
    if (isBossArea(to)) App::mainUI->AddDemandRendering(bossRendering);
    accountService->SaveAll();
}

void WdAreaPresenter::ShowArea(float zoomTime) {
    // Fading in means the picture, not the mask: this undoes the FadeOut of OnAreaEnd.
    mainCam().blackMask->FadeIn(0.5f);
    mainCam().Zoom(EaseType::easeOutQuad, zoomTime, currentZoom());
    // Who wants to see more gets just as much more.
    mainCam().SetAreaZoom(settingService->value->resolution == SettingResolution::Normal ? currentZoom() : 1);
}

bool WdAreaPresenter::isBossArea(WdAreaKey key) const {
    // Asks by key and not for the current area, so tear-down judges the area being left and
    // ReadyArea the new one, and requests for rendering stay paired.
    const WdAreaType type = areaService->GetAreaProfile(key)->areaType;
    return type == WdAreaType::Boss || type == WdAreaType::MultiBoss;
}

// --- The application goes to the background, and comes back

void WdAreaPresenter::OnApplicationPause(bool paused) {
    // Coming back repaints the same area, so the painter doesn't start its music over another
    // tune.
    if (!paused) {
        runNextFrame([this] { RefreshArea(); });
        return;
    }
    const Ref<IWorldPresenter> presenters = worldService->presenters;
    const Ref<WduUIPresenter> ui = presenters ? presenters->ui() : nullptr;
    // A pause can arrive when there is no UI yet, hence the null checks first. The menu also stays
    // shut over an open popup or while the dashboard is at its data work.
    if (!ui || !ui->dashboard || ui->dashboard->doingDataThings || App::mainUI->HasPopup()) return;
    ui->dashboard->OnClickMenu();
}
