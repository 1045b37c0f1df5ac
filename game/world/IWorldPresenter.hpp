#pragma once
// What the rest of the game sees of the world scene, reached as WorldService.presenters.
#include <vector>

#include "engine/core/Object.hpp"

class NavSurface;
class WdAreaPresenter;
class WdBuildingPresenter;
class WdCamera;
class WdDropMaterialPresenter;
class WdEnemyPresenter;
class WdHeroPresenter;
class WdIScriptPresenter;
class WdNpcPresenter;
class WdObjectPresenter;
class WdResourcePresenter;
class WdUnitFactory;
class WduColorPalette;
class WduIAlerts;
class WduIPopups;
class WduUIPresenter;

class IWorldPresenter {
  public:
    virtual ~IWorldPresenter() = default;
    virtual Ref<WdCamera> mainCam() const = 0;
    virtual Ref<WdHeroPresenter> heroPresenter() const = 0;
    virtual Ref<WdEnemyPresenter> enemyPresenter() const = 0;
    virtual Ref<WdObjectPresenter> objectPresenter() const = 0;
    virtual Ref<WdResourcePresenter> resourcePresenter() const = 0;
    virtual Ref<WdDropMaterialPresenter> dropMaterialPresenter() const = 0;
    virtual Ref<WdNpcPresenter> npcPresenter() const = 0;
    virtual Ref<WdBuildingPresenter> buildingPresenter() const = 0;
    virtual Ref<WdAreaPresenter> areaPresenter() const = 0;
    virtual const std::vector<Ref<NavSurface>>& navMeshes() const = 0;
    virtual Ref<WdIScriptPresenter> scripts() const = 0;  // none in a scene without stories
    virtual Ref<WduUIPresenter> ui() const = 0;
    virtual Ref<WduIPopups> popups() const = 0;  // those of `ui`
    virtual Ref<WduIAlerts> alerts() const = 0;
    virtual Ref<WduColorPalette> palette() const = 0;
    virtual Ref<WdUnitFactory> unitFactory() const = 0;
    /// The factory's scene is loaded later and enters itself here.
    virtual void SetUnitFactory(Ref<WdUnitFactory> factory) = 0;
};
