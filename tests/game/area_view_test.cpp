// Areas on the screen: ground, light, weather, the way from one to the next.
#include <gmock/gmock.h>

#include "engine/draw/Sprite.hpp"
#include "game/app/SoundService.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/SettingService.hpp"
#include "game/presentation/WdCamMask.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdActRoomEditor.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdTrial.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdResource.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"
#include "tests/game/WorldTest.hpp"

// Short ways to what an area shows. view and camera ask the current world at each call, so they
// stay right when openArea has made a new one, but they need a world that is already open.
class AreaViewTest : public WorldTest {
  protected:
    AutoWired<SettingService> settingService;
    AutoWired<WdAreaService> areaService;

    /// One for each profile.
    std::map<Ref<WdAreaProfile>, WdAreaKey> allAreas() {
        // The profile is the key, so areas that share one are visited once, with the first key
        // that was found. Keys without a profile are left out.
        std::map<Ref<WdAreaProfile>, WdAreaKey> areas;
        auto add = [&](WdAreaKey key) {
            if (auto profile = areaService->GetAreaProfile(key)) areas.try_emplace(profile, key);
        };
        // The key is read from the file name up to its first dot.
        for (const std::string& file : Files::list(Files::resources() + "/World/Act/Area"))
            add(WdTrial::ReadKey(file.substr(0, file.find('.'))));
        add(WdAreaKey::partyVillage);
        // Tries types 1 to 19 on each floor without knowing which exist; add drops those that have
        // no profile.
        for (const auto& [floor, row] : AutoWired<RuleService>()->partyAreas)
            for (int type = 1; type < 20; ++type) add(WdAreaKey::Build(101, floor, WdPartyAreaType(type)));
        // An exact number, so that an area which is lost or no longer found is noticed. It changes
        // when a profile is added.
        EXPECT_EQ(areas.size(), 45u);
        return areas;
    }
    WdAreaPresenter& view() { return *presenters().areaPresenter(); }
    WdCamera& camera() { return *presenters().mainCam(); }
};

TEST_F(AreaViewTest, EveryAreaHasItsPicture) {
    openTest();
    for (const auto& [profile, key] : allAreas()) {
        SCOPED_TRACE(profile->name);
        openArea(key);
        const WdBluePrint& bp = world().area->bp();
        // Counts the cells that have a floor tile. An area whose paint failed would load but stay
        // nearly bare.
        int painted = 0;
        for (int y = 0; y < bp.height; ++y)
            for (int x = 0; x < bp.width; ++x) painted += view().painter->floor->get(x, y) != nullptr;
        EXPECT_GT(painted, 100);
        // The hero stands on firm ground.
        const WdVec at = world().hero->pos();
        EXPECT_TRUE(NavGrid::canStand(Cell::at({at.x, at.y}), {})) << at.x << ", " << at.y;
    }
    EXPECT_THAT(logged("there is no music"), testing::IsEmpty());
}

TEST_F(AreaViewTest, TheLightOfADay) {
    openArea({0, 1}, 6);
    const WdPpLight& light = *view().lightBox->litSetting;
    const Lighting& sky = *view().lightBox->lm;
    // Both ends of each stretch: dawn from 4 to 6, day from 7 to 18, sunset from 19 to 21, night
    // from 22 to 3.
    const std::pair<int, Color> hours[] = {
        {6, light.lightDawn},    {7, light.lightDay},    {18, light.lightDay},  {19, light.lightSunset},
        {21, light.lightSunset}, {22, light.lightNight}, {3, light.lightNight}, {4, light.lightDawn}};
    for (auto [hour, color] : hours) {
        // With false the colour changes at once, so it can be compared without waiting.
        view().lightBox->ResetLight(hour, false);
        EXPECT_EQ(sky.darknessColor, color) << hour;
    }
    EXPECT_EQ(camera().cam->clearColor, light.cam);

    // The next hour comes slowly.
    world().time.SetPlayTime(19 * world().time.hourSec);
    world().eventBus->onTimeChange.Fire();
    seconds(1);
    EXPECT_FALSE(sky.darknessColor == light.lightDawn || sky.darknessColor == light.lightSunset);
    // lightColor names the goal as soon as the change begins, while darknessColor is still on its
    // way and arrives after about two seconds.
    EXPECT_EQ(view().lightBox->lightColor, light.lightSunset);
    seconds(1.1f);
    EXPECT_EQ(sky.darknessColor, light.lightSunset);

    view().lightBox->ShowNoon();
    view().RefreshArea();  // as when the window was minimised
    // It is still 19 o'clock, so a refresh that went by the hour would bring the sunset back.
    EXPECT_EQ(view().lightBox->lightColor, light.lightDay) << "until the hero leaves";
    enter(0, 2);
    seconds(0.1f);
    // Reads the setting again, because the new area may have a light of its own.
    EXPECT_EQ(view().lightBox->lightColor, view().lightBox->litSetting->lightSunset);

    settingService->value->shadowEffect = false;
    settingService->Sync(true);
    // Without shadows there is no main lighting at all, not just a brighter one.
    EXPECT_FALSE(Lighting::main());
}

TEST_F(AreaViewTest, MusicFollowsNightAndVictory) {
    AutoWired<SoundService> sound;
    openArea({0, 1});
    EXPECT_EQ(sound->currentBgmPath, "Bgm/village");
    auto passHours = [&](int hours) {
        // Moves the clock on from where it stands. openArea begins at 12, so 11 hours lead to 23
        // o'clock and 10 more to 9 in the morning.
        world().time.SetPlayTime(world().time.timestamp + hours * world().time.hourSec);
        world().eventBus->onTimeChange.Fire();
    };
    passHours(11);
    EXPECT_EQ(sound->currentBgmPath, "Bgm/night");
    sound->PlayBGM("Bgm/about");
    passHours(10);
    view().RefreshArea();  // as when the window was minimised
    // By the hour the music of the day would be due, but neither the new time nor the refresh may
    // replace what a page has chosen.
    EXPECT_EQ(sound->currentBgmPath, "Bgm/about") << "a page of its own";

    openArea({4, 8});
    EXPECT_EQ(sound->currentBgmPath, "Bgm/boss");
    for (const auto& [no, cloud] : WdArea::Units<WdEnemy>(world().area->enemies)) cloud->Kill();
    seconds(0.5f);
    EXPECT_EQ(sound->currentBgmPath, "Bgm/ending");
    enter(0, 2);
    // The area just entered would have its own music, so the ending has to survive the change of
    // area.
    EXPECT_EQ(sound->currentBgmPath, "Bgm/ending") << "until the colours are poured up";
}

TEST_F(AreaViewTest, TheFirstCellarIsDarkUntilItsLampIsLit) {
    const auto lit = [] { return Lighting::main() != nullptr; };
    openArea(WdAreaKey::tutorial);
    frames(3);
    EXPECT_FALSE(lit());
    // Without the lighting, the darkness comes from the camera's colour filter, whose red lies
    // well below 1.
    EXPECT_LT(camera().GetColorFilter().r, 0.6f);
    enter(0, 1);
    EXPECT_TRUE(until(lit, 2)) << "whoever doesn't care for the lamp has nights all the same";
    // The filter fades out, so it needs a moment before it is back at its plain colour.
    seconds(0.9f);
    EXPECT_EQ(camera().GetColorFilter(), Color());

    openArea(WdAreaKey::tutorial);
    // The entry in the history is what lights the lamp. The lighting is there in the same frame,
    // and the filter follows.
    AutoWired<WdHistoryService>()->AddActionHistory(WdActionHistoryType::BasicTutorial5);
    EXPECT_TRUE(lit());
    seconds(0.9f);
    EXPECT_EQ(camera().GetColorFilter(), Color()) << "also for those who want no shadows";
}

TEST_F(AreaViewTest, ASceneThatWasHeldOutShowsThatItIsWon) {
    openArea(WdAreaKey::Build(101, 3, WdPartyAreaType::Survival));
    seconds(0.2f);
    EXPECT_FALSE(shown("Won"));
    // Ends the time that has to be held out. The word takes the place of the clock, which must not
    // stay behind at 0:00.
    world().area->entity->duration = 0;
    seconds(0.2f);
    EXPECT_TRUE(shown("Won"));
    EXPECT_FALSE(shown("0:00"));
}

TEST_F(AreaViewTest, WhatListensEndsWithTheScene) {
    openTest();
    // Counted in the test scene, before the area adds its listeners. One left behind would be
    // called for objects that are gone.
    const size_t settings = settingService->onSettingUpdate.size(), pauses = Input::onPause.size();
    openArea({0, 1});
    // Shows that the area does listen; otherwise the equal counts afterwards would prove nothing.
    EXPECT_GT(settingService->onSettingUpdate.size(), settings);
    scene("Test");
    EXPECT_EQ(settingService->onSettingUpdate.size(), settings);
    EXPECT_EQ(Input::onPause.size(), pauses);
    EXPECT_FALSE(WdAreaLightBox::instance);
}

TEST_F(AreaViewTest, AFaultyAreaStillOpensTheCurtain) {
    openArea({1, 2});
    WdArea& area = *world().area;
    area.entity->painterIndex = 7;  // of a paint that was taken out since
    expectLog("no paint 7");
    view().RefreshArea();
    // The refresh reports the missing paint and goes on, so the light is still set.
    EXPECT_TRUE(view().lightBox->litSetting);

    area.bp().map = make<BpMap>();  // a save without its map
    // With the new map in place, this wall belongs to a cell that the map doesn't have.
    area.bp().overlayWalls = {{{1, 1}, 1}};
    // The curtain is closed by hand and the start of the area announced by hand. It has to open
    // within 1.5 seconds although the area can't be painted properly.
    camera().blackMask->FillColor({0, 0, 0, 1});
    world().eventBus->onAreaStart.Fire({}, area.key(), nullptr);
    EXPECT_TRUE(until([&] { return !camera().blackMask->node().active(); }, 1.5f));
}

TEST_F(AreaViewTest, Weather) {
    openArea({0, 1});
    WdWeatherPresenter& weather = *view().weatherPresenter;
    weather.Refresh(WdWeatherType::Rain);
    seconds(1.5f);
    picture("rain");
    sounds.clear();
    settingService->value->bgmVolume = 0;
    seconds(1);
    EXPECT_THAT(sounds, testing::IsEmpty()) << "silent";
    settingService->value->bgmVolume = 0.5f;
    frames();
    // Exactly one sound: the rain starts again once and not in each frame.
    EXPECT_THAT(sounds, testing::ElementsAre(testing::HasSubstr("rain"))) << "heard again";
    const Ref<WdWeatherPlayer> rain = weather.lastWeather;
    ASSERT_TRUE(rain && rain->activeInScene());
    // Lightning comes after 7 to 13 seconds.
    for (int i = 0; i < 2; ++i) {
        // A red above 1.5 brightens the picture beyond normal, which is the flash. 14 seconds
        // cover the longest wait of 13.
        ASSERT_TRUE(until([&] { return camera().GetColorFilter().r > 1.5f; }, 14));
        seconds(1.6f);  // perhaps a second flash
    }
    weather.Refresh(WdWeatherType::Snow);
    // Checked without a frame in between: a change of weather has to take a flash back at once, or
    // the picture would stay too bright.
    EXPECT_EQ(camera().GetColorFilter(), Color());
    EXPECT_FALSE(rain->activeInScene());
    frames(2);
    picture("snow");
    weather.Refresh(WdWeatherType::Normal);
    EXPECT_FALSE(weather.lastWeather);
}

TEST_F(AreaViewTest, ItRainsInTheVillageUntilTheEnd) {
    openArea({0, 1});
    // Holds the node itself, so that the same one is looked at after the refresh.
    const Ref<SceneNode> drizzle = view().lightBox->drizzle;
    EXPECT_TRUE(drizzle->active());
    AutoWired<WdHistoryService>()->AddActionHistory(WdActionHistoryType::Ending);
    view().RefreshArea();
    EXPECT_FALSE(drizzle->active());
}

TEST_F(AreaViewTest, LightsOfAClearedFloor) {
    openArea({1, 2});
    WdArea& area = *world().area;
    WdDgClearLightBox& lights = *view().clearLightBox;
    EXPECT_FALSE(lights.isShown);
    // Empties both lists directly instead of killing, then reports a death by hand. The lights
    // come when neither enemies nor pulsars are left.
    area.enemies.clear();
    area.pulsars.clear();
    lights.OnEnemyDead(nullptr);
    seconds(0.2f);
    // The lights wait a little after the last death: not yet at 0.2 seconds, but there at 0.3.
    EXPECT_FALSE(lights.isShown);
    seconds(0.1f);
    EXPECT_TRUE(lights.isShown);
    seconds(1);
    picture("cleared");
    resize(1280, 720);
    seconds(1);
    // The place depends on the width of the view, so it has to be worked out again when the window
    // changes.
    EXPECT_EQ(lights.body->localPosition().x, -camera().GetScreenSize().x) << "in its corner";
    resize(720, 1280);
    lights.OnAreaStart({}, {}, nullptr);
    EXPECT_FALSE(lights.body->active());
}

TEST_F(AreaViewTest, FromAreaToArea) {
    openArea({1, 2});
    const Ref<WdAreaContainer> container = view().container;
    int ended = 0;
    // Due after one second. The container lives on in the next area, so the change has to cancel
    // its timers; ended must still be 0 once that second is over.
    container->runAfter(1, [&] { ++ended; });  // belongs to the area

    // Starts with two, so that the change to one in the boss's area and back to two in the village
    // can be seen.
    Engine::renderInterval = 2;
    world().ChangeArea({WdAreaKey::Build(1, 5), WdAreaEntranceMethod::Portal, {}});
    ASSERT_TRUE(until([&] { return world().activeArea().level == 5; }));
    // The world has already changed areas while the curtain is closed, which hides the rebuilding.
    EXPECT_TRUE(camera().blackMask->node().active());
    seconds(1);
    EXPECT_FALSE(camera().blackMask->node().active());
    EXPECT_EQ(ended, 0);
    EXPECT_EQ(Engine::renderInterval, 1) << "a boss is seen in every frame";
    // Going from one area to the next also saves the slots and the account.
    EXPECT_TRUE(Files::exists(URL::localSlots()) && Files::exists(URL::localAccount()));

    world().ChangeArea({WdAreaKey::Build(0, 1), WdAreaEntranceMethod::HeroBack, {}});
    seconds(1);
    EXPECT_EQ(Engine::renderInterval, 2);
    EXPECT_TRUE(container->activeInScene());
}

TEST_F(AreaViewTest, Zoom) {
    openArea({1, 2});
    EXPECT_FLOAT_EQ(view().currentZoom(), 1);
    settingService->value->resolution = SettingResolution::Wide;
    EXPECT_FLOAT_EQ(view().currentZoom(), 0.9f);
    openArea({100, 1});
    settingService->value->resolution = SettingResolution::Wider;
    EXPECT_FLOAT_EQ(view().currentZoom(), 0.8f * 0.87f);
}

TEST_F(AreaViewTest, PicturesAreSharpInWindowsOfAnySize) {
    for (const WdAreaKey key : {WdAreaKey::Build(1, 2), WdAreaKey::Build(101, 3, WdPartyAreaType::Battle)}) {
        openArea(key);
        for (const Vec2 size : {Vec2{1280, 720}, {540, 960}, {1920, 1080}, {1366, 768}}) {
            resize(int(size.x), int(size.y));
            seconds(0.5);
            // The number of screen pixels that one pixel of a sprite covers. orthographicSize is
            // half the height of the view: if that view held 240 sprite pixels, a window 720 high
            // would give 3. A fraction would make some pixels wider than others.
            const float pixel = size.y / (2 * camera().orthographicSize() * Sprite::pixelsPerUnit);
            EXPECT_NEAR(pixel, std::round(pixel), 0.001f) << key.act << ": " << size.x;
            // At least three screen pixels, with some room for rounding.
            EXPECT_GE(pixel, 2.9f);
        }
    }
    resize(720, 1280);
}

TEST_F(AreaViewTest, ALessonWaitsForTheHeroAndHoldsTheWorld) {
    openArea({1, 0});
    Ref<WdUnit> ore;
    for (const auto& [no, resource] : world().area->resources)
        if (resource->code() == 31) ore = resource;
    ASSERT_TRUE(ore);
    hero().SetPosition(ore->pos() + WdVec(4, 0));
    // The ore is now the hero's target, but from four units away the lesson doesn't open yet.
    world().eventBus->onHeroTarget.Fire(nullptr, ore);
    seconds(1);
    EXPECT_FALSE(App::mainUI->HasPopup());

    hero().SetPosition(ore->pos() + WdVec(1, 0));
    // Coming near is enough; the target isn't announced a second time.
    ASSERT_TRUE(until([] { return App::mainUI->HasPopup(); }, 1));
    // The lesson holds the world under its own name, so ending it must take out that entry or the
    // world would stay paused.
    EXPECT_TRUE(world().pausedList.contains("TutorialPresenter"));
    // Whatever ends the lesson lets the world go on.
    view().tutorialPresenter->ClearTutorialRoutine();
    EXPECT_FALSE(world().pausedList.contains("TutorialPresenter"));
}

class RoomEditorTest : public AreaViewTest {
  protected:
    Ref<WdActRoomEditor> open(WdTrial::Place place) {
        Files::makeFolder(URL::localRoot());
        // Set before the scene is loaded, because the editor reads its first place from here.
        WdActRoomEditor::wish = place;
        scene("ActRoomEdit");
        const Ref<WdActRoomEditor> editor = cast<WdActRoomEditor>(App::mainUI);
        // EXPECT and not ASSERT, since ASSERT can't be used in a function that returns a value.
        EXPECT_TRUE(until([&] { return editor->area; }));
        return editor;
    }
};

TEST_F(RoomEditorTest, ShowsEveryAreaWithAllThatStandsInIt) {
    const Ref<WdActRoomEditor> editor = open({.key = {1, 2}, .seed = 5});
    for (const auto& [profile, key] : allAreas()) {
        SCOPED_TRACE(profile->name);
        editor->act = key.act;
        editor->level = key.level;
        editor->type = key.type;
        // More than there are rooms, so the editor has to settle on the last one. The camera is
        // compared with that room's centre below.
        editor->center = 99;  // the last room
        editor->Refresh();
        const WdAreaBuildResult& all = *editor->buildResult;
        // One core for each thing in the build result. A kind that the editor didn't show would
        // make the sum too small.
        EXPECT_EQ(editor->cores.size(), all.objects.size() + all.npcs.size() + all.buildings.size() +
                                            all.resources.size() + all.enemies.size() +
                                            all.dropMaterials.size());
        EXPECT_EQ(editor->cam->node().localPosition().xy(), Vec2(all.bp->rooms.back()->rect.center()));
        frames();
    }
    editor->act = 77;  // isn't there: all stays
    expectLog("There is no area");
    const Ref<WdArea> before = editor->area;
    tap("Refresh");
    // The same object as before: a failed refresh must not throw away the area that is on the
    // screen.
    EXPECT_EQ(editor->area, before);
}

TEST_F(RoomEditorTest, ADayAndAFlight) {
    const Ref<WdActRoomEditor> editor = open({.key = {1, 2}, .seed = 5});
    const WdPpLight& light = *editor->lightBox->litSetting;
    editor->autoCam = true;
    tap("Refresh");
    EXPECT_EQ(editor->lightBox->lightColor, light.lightDay);
    seconds(5);
    // After five seconds the flight has moved from the first room to the second, and the camera
    // stands at its centre.
    EXPECT_EQ(editor->camTarget, 1u);
    const RectInt& room = editor->buildResult->bp->rooms[1]->rect;
    EXPECT_EQ(editor->cam->node().localPosition().xy(), Vec2(room.center()));
    seconds(8.1f);  // 22 o'clock
    EXPECT_EQ(editor->lightBox->lightColor, light.lightNight);

    // Leaves the editor for the normal start of the game, which leads to the title.
    tap("Play");
    EXPECT_TRUE(until([] { return Scenes::active() == "Title"; }));
}
