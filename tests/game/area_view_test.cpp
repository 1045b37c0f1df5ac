// Areas on the screen, without the rest of the world scene.
#include <gmock/gmock.h>

#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/SettingService.hpp"
#include "game/presentation/WdCamMask.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdAreaPreview.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "tests/game/AppTest.hpp"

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

class AreaViewTest : public AppTest {
  protected:
    AutoWired<WorldService> worldService;
    AutoWired<SettingService> settingService;
    AutoWired<WdAreaService> areaService;
    AutoWired<RuleService> ruleService;
    Ref<Stage> stage;

    void SetUp() override {
        AppTest::SetUp();
        openTest();
    }

    WdAreaPresenter& view() { return *stage->area; }
    void enter(const std::string& area, int hour = 12) { enter(WdAreaPreview::ReadKey(area), hour); }
    void enter(WdAreaKey area, int hour = 12) {
        WdAreaPreview::ReadyWorld({area, hour, 5});
        worldService->Boot();
        show();
    }
    void leave() {
        stage->node().destroy();
        frames();
        worldService->Initialize();
    }
    void show() {
        SceneNode* root = Scenes::root().addChild("World");
        stage = root->add<Stage>();
        Molds::instantiate("World/Scenery", root);
        stage->area = root->getInChildren<WdAreaPresenter>();
        stage->camera = root->getInChildren<WdCamera>();
        stage->surfaces = {stage->area->getInChildren<NavSurface>()};
        worldService->presenters = stage.get();
        stage->camera->baseSize = 8;
        stage->area->Boot(*worldService->world);
        const WdVec at = worldService->world->hero->pos();
        stage->camera->node().setPosition({at.x, at.y});
    }
};
}  // namespace

TEST_F(AreaViewTest, EveryAreaHasItsPicture) {
    std::map<Ref<WdAreaProfile>, WdAreaKey> areas;
    auto add = [&](WdAreaKey key) {
        if (auto profile = areaService->GetAreaProfile(key)) areas.try_emplace(profile, key);
    };
    for (const std::string& file : Files::list(Files::resources() + "/World/Act/Area"))
        add(WdAreaPreview::ReadKey(file.substr(0, file.find('.'))));
    add(WdAreaKey::partyVillage);
    for (const auto& [floor, row] : ruleService->partyAreas)
        for (int type = 1; type < 20; ++type) add(WdAreaKey::Build(101, floor, WdPartyAreaType(type)));
    ASSERT_EQ(areas.size(), 45u);
    for (const auto& [profile, key] : areas) {
        SCOPED_TRACE(profile->name);
        enter(key);
        frames(3);
        const WdBluePrint& bp = worldService->world->area->bp();
        int painted = 0;
        for (int y = 0; y < bp.height; ++y)
            for (int x = 0; x < bp.width; ++x) painted += view().painter->floor->get(x, y) != nullptr;
        EXPECT_GT(painted, 100);
        // The hero stands on firm ground.
        const WdVec at = worldService->world->hero->pos();
        EXPECT_TRUE(NavGrid::canStand(Cell::at({at.x, at.y}), {})) << at.x << ", " << at.y;
        leave();
    }
    EXPECT_THAT(logged("there is no music"), testing::IsEmpty());
}

TEST_F(AreaViewTest, TheLightOfADay) {
    enter("Act0_1", 6);
    const WdPpLight& light = *view().lightBox->litSetting;
    const Lighting& sky = *view().lightBox->lm;
    const std::pair<int, Color> hours[] = {
        {6, light.lightDawn},    {7, light.lightDay},    {18, light.lightDay},  {19, light.lightSunset},
        {21, light.lightSunset}, {22, light.lightNight}, {3, light.lightNight}, {4, light.lightDawn}};
    for (auto [hour, color] : hours) {
        view().lightBox->ResetLight(hour, false);
        EXPECT_EQ(sky.darknessColor, color) << hour;
    }
    EXPECT_EQ(stage->camera->cam->clearColor, light.cam);

    // The next hour comes slowly.
    World& world = *worldService->world;
    world.time.SetPlayTime(19 * world.time.hourSec);
    world.eventBus->onTimeChange.Fire();
    seconds(1);
    EXPECT_FALSE(sky.darknessColor == light.lightDawn || sky.darknessColor == light.lightSunset);
    EXPECT_EQ(view().lightBox->lightColor, light.lightSunset);
    seconds(1.1f);
    EXPECT_EQ(sky.darknessColor, light.lightSunset);

    settingService->value->shadowEffect = false;
    settingService->Sync(true);
    EXPECT_FALSE(Lighting::main());
}

TEST_F(AreaViewTest, WhatListensEndsWithTheScene) {
    const size_t settings = settingService->onSettingUpdate.size(), pauses = Input::onPause.size();
    enter("Act0_1");
    EXPECT_GT(settingService->onSettingUpdate.size(), settings);
    leave();
    EXPECT_EQ(settingService->onSettingUpdate.size(), settings);
    EXPECT_EQ(Input::onPause.size(), pauses);
    EXPECT_FALSE(WdAreaLightBox::instance);
}

TEST_F(AreaViewTest, AFaultyAreaStillOpensTheCurtain) {
    enter("Act1_2");
    WdArea& area = *worldService->world->area;
    area.entity->painterIndex = 7;  // of a paint that was taken out since
    expectLog("no paint 7");
    view().RefreshArea();
    EXPECT_TRUE(view().lightBox->litSetting);

    area.bp().map = make<BpMap>();  // a save without its map
    area.bp().overlayWalls = {{{1, 1}, 1}};
    stage->camera->blackMask->FillColor({0, 0, 0, 1});
    worldService->world->eventBus->onAreaStart.Fire({}, area.key(), nullptr);
    seconds(1);
    EXPECT_FALSE(stage->camera->blackMask->node().active());
}

TEST_F(AreaViewTest, Weather) {
    enter("Act0_1");
    WdWeatherPresenter& weather = *view().weatherPresenter;
    weather.Refresh(WdWeatherType::Rain);
    frames(2);
    picture("rain");
    Ref<WdWeatherPlayer> rain = weather.lastWeather;
    ASSERT_TRUE(rain && rain->activeInScene());
    // Lightning comes after 7 to 13 seconds.
    ASSERT_TRUE(until([&] { return stage->camera->GetColorFilter().r > 1.5f; }, 14));
    weather.Refresh(WdWeatherType::Snow);
    EXPECT_EQ(stage->camera->GetColorFilter(), Color());
    EXPECT_FALSE(rain->activeInScene());
    frames(2);
    picture("snow");
    weather.Refresh(WdWeatherType::Normal);
    EXPECT_FALSE(weather.lastWeather);
}

TEST_F(AreaViewTest, LightsOfAClearedFloor) {
    enter("Act1_2");
    WdArea& area = *worldService->world->area;
    WdDgClearLightBox& lights = *view().clearLightBox;
    EXPECT_FALSE(lights.isShown);
    area.enemies.clear();
    area.pulsars.clear();
    lights.OnEnemyDead(nullptr);
    seconds(0.2f);
    EXPECT_FALSE(lights.isShown);
    seconds(0.1f);
    EXPECT_TRUE(lights.isShown);
    seconds(1);
    picture("cleared");
    lights.OnAreaStart({}, {}, nullptr);
    EXPECT_FALSE(lights.body->active());
}

TEST_F(AreaViewTest, FromAreaToArea) {
    enter("Act1_2");
    World& world = *worldService->world;
    const Ref<WdAreaContainer> container = view().container;
    int ended = 0;
    container->runAfter(1, [&] { ++ended; });  // belongs to the area
    Engine::renderInterval = 2;
    App::mainUI->DefaultRenderFrameInterval(2);

    world.ChangeArea({WdAreaKey::Build(1, 5), WdAreaEntranceMethod::Portal, {}});
    ASSERT_TRUE(until([&] { return world.activeArea().level == 5; }));
    EXPECT_TRUE(stage->camera->blackMask->node().active());
    seconds(1);
    EXPECT_FALSE(stage->camera->blackMask->node().active());
    EXPECT_EQ(ended, 0);
    EXPECT_EQ(Engine::renderInterval, 1) << "a boss is seen in every frame";
    EXPECT_TRUE(Files::exists(URL::localSlots()) && Files::exists(URL::localAccount()));

    world.ChangeArea({WdAreaKey::Build(0, 1), WdAreaEntranceMethod::HeroBack, {}});
    seconds(1);
    EXPECT_EQ(Engine::renderInterval, 2);
    EXPECT_TRUE(container->activeInScene());
}

TEST_F(AreaViewTest, Zoom) {
    enter("Act1_2");
    EXPECT_FLOAT_EQ(view().currentZoom(), 1);
    settingService->value->resolution = SettingResolution::Wide;
    EXPECT_FLOAT_EQ(view().currentZoom(), 0.9f);
    leave();
    enter("Act100_1");
    settingService->value->resolution = SettingResolution::Wider;
    EXPECT_FLOAT_EQ(view().currentZoom(), 0.8f * 0.87f);
}
