/*
 * Holds the presenters of the world scene in one component and hands them out through
 * IWorldPresenter. During boot it enters itself in WorldService.presenters, and from there other
 * code reaches the camera, the palette or the popups. The getters only read. The references behind
 * them come in through fields, apart from the unit factory, which is handed over by
 * SetUnitFactory.
 */
#pragma once
#include "engine/scene/Component.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/IWorldPresenter.hpp"

class AccountService;
class SettingService;
class WdAreaService;
class WdDropItemPresenter;
class WdGymPresenter;
class WdPetPresenter;
class World;
class WorldSaveService;
class WorldService;

/// Root of the world scene: starts the world, then shows it. Others reach it as WorldService.presenters.
class WorldPresenter : public Component, public IWorldPresenter {
    AutoWired<WorldService> worldService;
    AutoWired<WorldSaveService> worldSaveService;
    AutoWired<WdAreaService> areaService;
    AutoWired<AccountService> accountService;
    AutoWired<SettingService> settingService;

  public:
    Ref<WdCamera> mainCam() const override { return mainCam_; }
    Ref<WdHeroPresenter> heroPresenter() const override { return heroPresenter_; }
    // Not part of IWorldPresenter, like dropItemPresenter and gymPresenter below: whoever holds
    // only the interface can't call it.
    Ref<WdPetPresenter> petPresenter() const { return petPresenter_; }
    Ref<WdEnemyPresenter> enemyPresenter() const override { return enemyPresenter_; }
    Ref<WdObjectPresenter> objectPresenter() const override { return objectPresenter_; }
    Ref<WdResourcePresenter> resourcePresenter() const override { return resourcePresenter_; }
    Ref<WdDropMaterialPresenter> dropMaterialPresenter() const override { return dropMaterialPresenter_; }
    Ref<WdDropItemPresenter> dropItemPresenter() const { return dropItemPresenter_; }
    Ref<WdNpcPresenter> npcPresenter() const override { return npcPresenter_; }
    Ref<WdBuildingPresenter> buildingPresenter() const override { return buildingPresenter_; }
    Ref<WdGymPresenter> gymPresenter() const { return gymPresenter_; }
    Ref<WdAreaPresenter> areaPresenter() const override { return areaPresenter_; }
    // Returns a reference to the member, so it must not be kept longer than this component lives.
    const std::vector<Ref<NavSurface>>& navMeshes() const override { return navMeshes_; }
    Ref<WdIScriptPresenter> scripts() const override;
    Ref<WduUIPresenter> ui() const override { return ui_; }
    Ref<WduIPopups> popups() const override;
    Ref<WduIAlerts> alerts() const override;
    Ref<WduColorPalette> palette() const override { return palette_; }
    Ref<WdUnitFactory> unitFactory() const override { return unitFactory_; }
    // unitFactory() gives null until this has been called. A later call replaces the earlier
    // factory.
    void SetUnitFactory(Ref<WdUnitFactory> factory) override { unitFactory_ = factory; }
    /// None before the world has booted.
    World* world() const;

    /// Chooses the world to play and where it goes on.
    void ReadyWorld();

    void onStart() override;
    void onDestroy() override;
    void fields(rec::Fields& v) override;

  private:
    // Wraps boot and turns its exceptions into a return to the intro.
    Routine<> start();
    // Handles no failure itself, so it should be run through start.
    Routine<> boot();
    // Needs a world that worldService has already booted, since the presenters take it by
    // reference.
    void bootPresenters(World& world);
    void OnImportAccount();
    void OnPause(bool paused);
    // Hooked to quitting directly, and reached on a pause through OnPause.
    void save();

    // The presenters from here on are used by bootPresenters without a test, so they must be set
    // before the scene starts; scriptPresenter_ is the exception.
    Ref<WdAreaPresenter> areaPresenter_;
    Ref<WdCamera> mainCam_;
    Ref<WdHeroPresenter> heroPresenter_;
    Ref<WdPetPresenter> petPresenter_;
    Ref<WdEnemyPresenter> enemyPresenter_;
    Ref<WdObjectPresenter> objectPresenter_;
    Ref<WdResourcePresenter> resourcePresenter_;
    Ref<WdDropMaterialPresenter> dropMaterialPresenter_;
    Ref<WdDropItemPresenter> dropItemPresenter_;
    Ref<WdNpcPresenter> npcPresenter_;
    Ref<WdBuildingPresenter> buildingPresenter_;
    Ref<WdGymPresenter> gymPresenter_;
    std::vector<Ref<NavSurface>> navMeshes_;
    // May be null; the story is then left out of the boot.
    Ref<WdIScriptPresenter> scriptPresenter_;
    Ref<WduUIPresenter> ui_;
    Ref<WduColorPalette> palette_;
    // Set while the scene runs, so it isn't listed in fields().
    Ref<WdUnitFactory> unitFactory_;
};
