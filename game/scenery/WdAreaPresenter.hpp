#pragma once
#include "engine/motion/TileCollider.hpp"
#include "game/app/GoPooler.hpp"
#include "game/base/SettingService.hpp"
#include "game/scenery/WdAreaLightBox.hpp"
#include "game/scenery/WdAreaPainter.hpp"
#include "game/scenery/WdDgClearLightBox.hpp"
#include "game/scenery/WdTutorialPresenter.hpp"
#include "game/scenery/WdWeatherPresenter.hpp"
#include "game/world/WdUnitAction.hpp"

class AccountService;
class WdArchitect;
class WdCamera;
class WdTileWork;

/// Active exactly while an area is up: what runs on it ends with the area.
class WdAreaContainer : public Component {
  public:
    void Boot(World& world);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { node().setActive(true); }
    void OnAreaTearDown(WdAreaKey key) { node().setActive(false); }
};

/// The current area on the screen: ground, light, weather, and the curtain between two areas.
class WdAreaPresenter : public Component {
    AutoWired<WorldService> worldService;
    AutoWired<SettingService> settingService;
    AutoWired<SoundService> soundService;
    AutoWired<AccountService> accountService;
    AutoWired<WdAreaService> areaService;
    AutoWired<GoPooler> goPooler;

  public:
    // Authored
    Ref<WdAreaPainter> painter;
    Ref<WdArchitect> architect;
    Ref<WdTileWork> tileWork;
    Ref<WdAreaLightBox> lightBox;
    Ref<WdDgClearLightBox> clearLightBox;
    Ref<WdTutorialPresenter> tutorialPresenter;
    Ref<WdWeatherPresenter> weatherPresenter;
    Ref<WdAreaContainer> container;
    Ref<SceneNode> heroBucket, petBucket, enemyBucket, objectBucket, npcBucket, resourceBucket,
        dropMaterialBucket, dropItemBucket, buildingBucket;

    Ref<World> world;
    std::vector<Ref<TileCollider>> colliders;

    void Boot(World& world);
    /// Of the camera in this area, before anybody zooms.
    float GetCurrentZoom() const;
    float currentZoom() const { return GetCurrentZoom(); }
    /// Its part that the player chooses.
    static float GetResolutionZoom(SettingResolution resolution);
    /// Where the views of a kind of unit hang; none for a mask of several.
    Ref<SceneNode> GetBucketFor(WdUnitType type) const;

    /// Paints the area anew and rebuilds the ground that units walk on.
    void RefreshArea();
    void RefreshTilemap();
    void RefreshShakeIntensity();

    void onCreate() override;
    void onDestroy() override;
    void fields(rec::Fields& v) override;

  private:
    WdCamera& mainCam() const;
    bool isBossArea(WdAreaKey key) const;
    void RefreshNavigation();
    void ReadyArea(WdAreaKey to);
    void ShowArea(float zoomTime);
    void ReturnLeftovers();

    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
    void OnAreaEnd(WdAreaKey from, WdAreaKey to);
    void OnTearDown(WdAreaKey key);
    void OnChangeTime();
    void OnEnemyDead(Ref<WdEnemy>) { painter->RefreshBgm(); }
    void OnHeroDead() { OnChangeTime(); }
    void OnHeroBack() { OnChangeTime(); }
    void OnAreaLandUpdate() { RefreshArea(); }
    void OnSettingUpdate(Ref<Setting>) { RefreshShakeIntensity(); }
    void OnApplicationPause(bool paused);
};
