// Areas on the screen, without the rest of the world scene.
#include "game/app/App.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/SettingService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdAreaPreview.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "tests/engine/GameTest.hpp"

namespace {
/// The area and its camera alone.
struct Stage : Component, IWorldPresenter {
    Ref<WdAreaPresenter> area;
    Ref<WdCamera> camera;
    std::vector<Ref<NavSurface>> surfaces;

    Ref<WdCamera> mainCam() const override { return camera; }
    Ref<WdHeroPresenter> heroPresenter() const override { return nullptr; }
    Ref<WdEnemyPresenter> enemyPresenter() const override { return nullptr; }
    Ref<WdObjectPresenter> objectPresenter() const override { return nullptr; }
    Ref<WdResourcePresenter> resourcePresenter() const override { return nullptr; }
    Ref<WdDropMaterialPresenter> dropMaterialPresenter() const override { return nullptr; }
    Ref<WdNpcPresenter> npcPresenter() const override { return nullptr; }
    Ref<WdBuildingPresenter> buildingPresenter() const override { return nullptr; }
    Ref<WdAreaPresenter> areaPresenter() const override { return area; }
    const std::vector<Ref<NavSurface>>& navMeshes() const override { return surfaces; }
    Ref<WdScriptPresenter> scriptPresenter() const override { return nullptr; }
    Ref<WdIScriptPresenter> scripts() const override { return nullptr; }
    Ref<WduUIPresenter> ui() const override { return nullptr; }
    Ref<WduIPopups> popups() const override { return nullptr; }
    Ref<WduIAlerts> alerts() const override { return nullptr; }
    Ref<WduColorPalette> palette() const override { return nullptr; }
    Ref<WdUnitFactory> unitFactory() const override { return nullptr; }
    void SetUnitFactory(Ref<WdUnitFactory>) override {}
};

class AreaViewTest : public GameTest {
  protected:
    AutoWired<WorldService> worldService;
    AutoWired<SettingService> settingService;
    Ref<Stage> stage;

    void SetUp() override {
        GameTest::SetUp();
        Engine::renderInterval = 1;
        Handle<bool> beans = run(nullptr, BeanContainer::Initialize());
        ASSERT_TRUE(until([&] { return beans.done(); }));
        App::ready = true;
    }
    void TearDown() override {
        App::ready = false;
        GameTest::TearDown();
    }

    WdAreaPresenter& view() { return *stage->area; }
    void enter(const std::string& area, int hour = 12, int seed = 5) {
        WdAreaPreview::ReadyWorld({WdAreaPreview::ReadKey(area), hour, seed});
        worldService->Boot();
        show();
    }
    void show() {
        SceneNode* root = Scenes::root().addChild("World");
        stage = root->add<Stage>();
        stage->area = Molds::instantiate("World/Area", root)->get<WdAreaPresenter>();
        stage->camera = Molds::instantiate("World/Camera", root)->get<WdCamera>();
        stage->surfaces = {stage->area->getInChildren<NavSurface>()};
        worldService->presenters = stage.get();
        stage->area->Boot(*worldService->world);
    }
};
}  // namespace

TEST_F(AreaViewTest, Look) {
    enter("Act1_2", 12);
    frames(60);
    picture("cave");
}
