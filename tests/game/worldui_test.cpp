// HUD, popups and alerts in the running game.
#include <gmock/gmock.h>

#include "engine/draw/Renderer.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/ScrollView.hpp"
#include "game/app/ScreenUtil.hpp"
#include "game/app/TypedText.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/progression/WduRewardPopup.hpp"
#include "game/progression/WduRunPopups.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduAccountPopup.hpp"
#include "game/worldui/WduCommonStatPresenter.hpp"
#include "game/worldui/WduDamageBox.hpp"
#include "game/worldui/WduDevTools.hpp"
#include "game/worldui/WduMenuPopup.hpp"
#include "game/worldui/WduMinimap.hpp"
#include "game/worldui/WduNavBars.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduStatusBoxes.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/AppTest.hpp"

using testing::ElementsAre;
using testing::IsEmpty;

// The fixture runs the real World scene and drives it as a player does, through presses and taps,
// then reads popups, HUD and world back. world(), ui() and popups() follow worldService anew on
// each call, so they give the current objects after a scene switch, but they need presenters to
// exist.
class WorldUiTest : public AppTest {
  protected:
    AutoWired<WorldService> worldService;

    void SetUp() override {
        AppTest::SetUp();
        Bec::instance.Clear();
        openTest();
        for (const auto& [owner, own] : AutoWired<RuleService>()->scripts)
            own->scripts.clear();  // nobody talks in between
        Scenes::load("World");
        // The order in the condition matters: ui() goes through presenters, so that pointer is
        // tested first while the scene is still coming up. A failed ASSERT in SetUp also keeps the
        // test body from running.
        ASSERT_TRUE(until([&] { return worldService->presenters && ui().world; }));
        seconds(0.5);
    }
    World& world() { return *worldService->world; }
    WduUIPresenter& ui() { return *worldService->presenters->ui(); }
    WduPopups& popups() { return *ui().popups; }
    // 1 is fully shown and 0 hidden. The tests compare it exactly, so they let some time pass
    // after a change before they read it.
    float hud() { return ui().dashboard->get<CanvasGroup>()->alpha; }
    // Lists the kinds from bottom to top: the popup opened last stands last. It is a copy, so it
    // doesn't change when popups open or close afterwards.
    std::vector<WduPopupType> stack() {
        std::vector<WduPopupType> kinds;
        for (const Ref<IPopupPanel>& panel : popups().opened) kinds.push_back(WduPopupType(panel->GetKey()));
        return kinds;
    }
    // Waits for both the new area and the end of the move, since an area can be active while the
    // move is still going on. A failed ASSERT leaves only this helper; the calling test goes on
    // with its failure recorded.
    void go(WdAreaKey to) {
        world().ChangeArea({to, WdAreaEntranceMethod::Gate});
        ASSERT_TRUE(until([&] { return world().activeArea() == to && !world().IsMovingArea(); }));
        seconds(1.5);
    }
    // One button opens and closes, so calls come in pairs. The wait lets the menu become ready for
    // taps; a row tapped after two frames is ignored.
    void menu() {
        press(PadButton::Menu);
        seconds(0.4);
    }
    // Hits the hero directly with a single damage entry, its first field left at the default. The
    // tests pass 100000 or more where he is to die.
    void hurtHero(float damage) {
        WdDamageSet hit;
        hit.damages = {{{}, world().hero->key(), damage}};
        world().hero->Hit(hit);
    }
    // The list belongs to popups of kind Menu, so it serves the main menu as well as the choices
    // opened from the settings. The pointers own nothing; fetch them again after another list has
    // opened.
    std::vector<WduMenuItem*> items() {
        return popups().GetPopup<WduMenuPopup>(WduPopupType::Menu)->node().allInChildren<WduMenuItem>();
    }
    std::vector<int> rows() {
        std::vector<int> keys;
        for (WduMenuItem* item : items()) keys.push_back(item->key);
        return keys;
    }
    // Counts the buttons that are enabled, not those that exist. That tells whether a popup is
    // covered: its count falls to 0 while something lies on top and returns to the old number
    // afterwards.
    int buttons(WduPopupType type) {
        int enabled = 0;
        for (Button* button : popups().GetPopup<PopupBase>(type)->node().allInChildren<Button>())
            enabled += button->enabled();
        return enabled;
    }
};

// The first popup pauses the world, slows time and hides the HUD, and only closing the last one
// undoes this. Popups opened on top must neither end the pause early nor leave it behind.
TEST_F(WorldUiTest, PopupsLieOnAStackWhileTheWorldWaits) {
    go(WdAreaKey::village);
    EXPECT_THAT(world().pausedList, IsEmpty());
    menu();
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::Menu));
    EXPECT_THAT(rows(), ElementsAre(1, 5, 100)) << "there is no server";
    // Closes the menu before the addresses are set, so that the next one is opened with them in
    // place. Rows 3 and 4 appear only then.
    menu();
    setAddresses();
    menu();
    EXPECT_THAT(rows(), ElementsAre(1, 3, 4, 5, 100));
    // The height follows the number of rows: 85 for each and 80 around them. Five rows give 5 * 85
    // + 80 = 505, and the 13 languages below give 13 * 85 + 80 = 1185.
    EXPECT_EQ(popups().GetTop()->rt()->size(), (Vec2{520, 505}));
    EXPECT_THAT(world().pausedList, ElementsAre("Dashboard"));
    // Time is slowed to a thousandth, not stopped, so a check for a scale of exactly 0 would miss
    // the pause.
    EXPECT_FLOAT_EQ(Time::scale, 0.001f);
    EXPECT_EQ(hud(), 0);
    menu();
    EXPECT_THAT(stack(), IsEmpty());
    EXPECT_EQ(Time::scale, 1);
    EXPECT_EQ(hud(), 1);

    menu();
    tap("Settings");
    seconds(0.6);
    // The menu makes way for the popup its row opens instead of staying below it, and the pause is
    // now listed under the name of the new one.
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::Setting));
    EXPECT_THAT(world().pausedList, ElementsAre("Setting"));
    // Taken while nothing covers the popup; it is the number that must come back once the list
    // above it has closed.
    const int all = buttons(WduPopupType::Setting);
    // The button showing the current language opens its choices as another popup of kind Menu,
    // this time above Setting.
    tap("English");
    seconds(0.4);
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::Setting, WduPopupType::Menu));
    EXPECT_EQ(rows().size(), 13);
    EXPECT_EQ(popups().GetTop()->rt()->size(), (Vec2{520, 1185}));
    EXPECT_EQ(buttons(WduPopupType::Setting), 0) << "covered";
    // The menu button takes away just the top popup. Setting is still open, so the HUD has to stay
    // hidden.
    menu();
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::Setting));
    EXPECT_EQ(buttons(WduPopupType::Setting), all);
    EXPECT_EQ(hud(), 0);
    press(Key::Escape);
    seconds(0.4);
    EXPECT_THAT(stack(), IsEmpty());
    EXPECT_THAT(world().pausedList, IsEmpty());
    EXPECT_EQ(hud(), 1);

    for (const bool open : {true, false}) {  // with nothing to close Escape opens the menu
        press(Key::Escape);
        seconds(0.4);
        EXPECT_EQ(popups().IsOpened(WduPopupType::Menu), open);
    }
}

TEST_F(WorldUiTest, ARowTappedTooEarlyDoesNothing) {
    go(WdAreaKey::village);
    press(PadButton::Menu);
    frames(2);
    tap("Settings");
    seconds(0.6);
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::Menu));
    menu();
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(WorldUiTest, LayingTilesGivesTheHudBackHoweverOftenItWasAskedFor) {
    go(WdAreaKey::village);
    AutoWired<WdHistoryService>()->AddActionHistory(WdActionHistoryType::Deck);
    AutoWired<WdMaterialService>()->AddToChest(WdMaterialService::duckboard, 5, true);
    // Asks twice without leaving in between. The single Escape below must be enough, so the second
    // request may not hide the HUD once more or add another camera target.
    for (int i = 0; i < 2; ++i) ui().dashboard->_villageNav->OnClickDeck();
    seconds(0.5);
    EXPECT_EQ(hud(), 0);
    EXPECT_FALSE(ui().dashboard->get<CanvasGroup>()->hits) << "nobody taps what he doesn't see";
    press(Key::Escape);
    seconds(0.5);
    EXPECT_EQ(hud(), 1);
    // The hero must be the one target left; anything laying tiles had added would keep pulling the
    // camera away.
    EXPECT_EQ(worldService->presenters->mainCam()->targets,
              WdCamera::Targets{Ref<WdICamTarget>(world().hero)});
}

TEST_F(WorldUiTest, KindsWithoutAPopupAreHarmless) {
    // Waiting for a kind that opens nothing has to be over at once, otherwise the coroutine that
    // waits would never go on. The last value is made by a cast.
    for (auto kind : {WduPopupType::None, WduPopupType::Skill, WduPopupType::NewSkill, WduPopupType(33)})
        EXPECT_TRUE(run(nullptr, popups().OpenPopupWait(kind)).done());
    EXPECT_THAT(stack(), IsEmpty());
    expectLog("Can not open Portal");
    popups().OpenPopup(WduPopupType::Portal, world().hero->key());
    seconds(0.4);
    EXPECT_THAT(stack(), IsEmpty());
    EXPECT_EQ(hud(), 1);
}

TEST_F(WorldUiTest, DeathClosesAllAndWrapsTheRunUp) {
    go(WdAreaKey::Build(1, 1));
    popups().OpenPopup(WduPopupType::Minimap);
    seconds(0.4);
    // Puts a second popup over the map, so that death has to clear a stack and not just its top.
    popups().OpenPopup(WduPopupType::StartDungeon, WdAreaKey::Build(1, 2));
    seconds(0.4);
    hurtHero(1e6f);
    seconds(0.5);
    EXPECT_THAT(stack(), IsEmpty());
    EXPECT_EQ(hud(), 0) << "the hero is gone";
    // The wrap-up comes a while after the fall: half a second after the hit the stack is still
    // empty, and two seconds later the popup is there.
    seconds(2);
    ASSERT_THAT(stack(), ElementsAre(WduPopupType::WrapUp));
    // A dead hero isn't offered to stay, whereas the living one in the next test is.
    EXPECT_FALSE(shown("Stay"));
    // Neither a tap near the corner nor the menu button may close this popup, as the dead hero
    // would then be left without a way home.
    tap(Vec2{10, 10});
    menu();
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::WrapUp)) << "there is one way only";
    tap("Go home");
    ASSERT_TRUE(until([&] { return world().activeArea() == WdAreaKey::village; }));
    seconds(2);
    EXPECT_FALSE(world().hero->IsDead());
    EXPECT_THAT(stack(), IsEmpty());
    EXPECT_EQ(hud(), 1);
}

TEST_F(WorldUiTest, WhoStaysAtTheDrainHasBroughtNothingHomeYet) {
    go(WdAreaKey::Build(1, 1));
    AutoWired<WdMaterialService> materials;
    materials->AddToBag(21, 5, true);
    // Neither evaluating the battle nor opening the wrap-up may put the bag into the chest while
    // the hero can still stay. The five pieces of material 21 must be missing there even after he
    // has left by another way.
    world().EvaluateBattle();
    popups().OpenPopup(WduPopupType::WrapUp);
    seconds(1);
    tap("Stay");
    seconds(1);
    EXPECT_THAT(stack(), IsEmpty());
    world().ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::Gate});  // he climbs out after all
    ASSERT_TRUE(until([&] { return world().activeArea() == WdAreaKey::village; }));
    EXPECT_FALSE(materials->GetAtChest(21));
}

TEST_F(WorldUiTest, WhoFallsOnTheThresholdIsWellAtHome) {
    go(WdAreaKey::Build(1, 1));
    world().ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::Gate});
    // The deadly hit lands after the move has begun and before it ends. The 3 seconds below are
    // longer than a wrap-up needs to appear after a death, so a late one would be noticed.
    hurtHero(1e6f);
    ASSERT_TRUE(until([&] { return world().activeArea() == WdAreaKey::village; }));
    seconds(3);
    EXPECT_FALSE(world().hero->IsDead());
    EXPECT_THAT(stack(), IsEmpty());
    EXPECT_EQ(hud(), 1);
}

TEST_F(WorldUiTest, AFallenHeroWhoGetsUpAfterARestartHasHisHudBack) {
    go(WdAreaKey::Build(1, 1));
    // Gives the hero a way to rise again; the stats are refreshed before the hit so that the skill
    // counts when he falls.
    world().hero->entity->skills.push_back({83, 1});  // a bonus life
    AutoWired<WdHeroService>()->RefreshHeroStats();
    hurtHero(1e6f);
    const Ref<World> before = &world();
    App::mainUI->SwitchScene(SceneType::World);
    // Waits until another world has replaced the old one and the UI belongs to it. Without the
    // second condition the checks below could read the HUD of the old scene.
    ASSERT_TRUE(until([&] { return worldService->world != before && ui().world == worldService->world; }));
    EXPECT_TRUE(world().hero->IsDead());
    EXPECT_EQ(hud(), 0);
    EXPECT_TRUE(until([&] { return !world().hero->IsDead() && hud() == 1; }, 4));
}

TEST_F(WorldUiTest, NobodyFightsWhileHeIsAskedWhetherHeClimbsOut) {
    go(WdAreaKey::Build(1, 1));
    // "No" comes first because "Yes" takes him out of the area. Time must run normally after
    // either answer.
    for (const char* answer : {"No", "Yes"}) {
        ui().dashboard->OnClickExit();
        seconds(0.5);
        EXPECT_LT(Time::scale, 0.01f);
        tap(answer);
        seconds(0.5);
        EXPECT_EQ(Time::scale, 1);
    }
    EXPECT_TRUE(until([&] { return world().activeArea() == WdAreaKey::village; }));
}

TEST_F(WorldUiTest, ARewardIsRevealedBeforeItCanBeTaken) {
    // The handle is done when the popup has closed, so it shows whether whoever waits for the
    // reward can go on.
    Handle<> wait =
        run(nullptr, popups().OpenPopupWait(WduPopupType::Reward, WdReward{WdRewardType::Material, 21, 3}));
    seconds(1);
    EXPECT_TRUE(shown("Bogwoodx3"));
    EXPECT_FALSE(shown("Take")) << "the button comes last";
    // Closing from outside during the reveal must also end the wait, or the waiting coroutine
    // would hang.
    popups().HideAll();  // in the middle of it
    seconds(0.5);
    EXPECT_TRUE(wait.done());
    EXPECT_EQ(hud(), 1);

    wait = run(nullptr, popups().OpenPopupWait(WduPopupType::Reward, WdReward{WdRewardType::Leaf, 0, 5}));
    seconds(2.4);
    EXPECT_TRUE(shown("x5"));
    press(PadButton::Menu);
    EXPECT_FALSE(wait.done()) << "only its own button closes it";
    tap("Take");
    seconds(0.4);
    EXPECT_TRUE(wait.done());
    EXPECT_EQ(hud(), 1);
}

TEST_F(WorldUiTest, AMessageIsReadBeforeItGoes) {
    popups().OpenPopup(WduPopupType::Minimap);
    seconds(0.4);
    Handle<> wait = run(nullptr, ui().alerts->OpenAlertWait(WduAlertType::System, std::string("  Hello \n")));
    const Ref<Text> text = ui().alerts->node().find("System")->getInChildren<Text>();
    // The text is trimmed and present in full from the first letter on. Letters still to come, and
    // the mark behind them, are only transparent, so the line keeps its layout while it is typed.
    EXPECT_EQ(text->text, "H<color=#FFFFFF00>ello _</color>");
    EXPECT_EQ(buttons(WduPopupType::Minimap), 0) << "it covers popups";
    // An Escape that comes while letters are still missing doesn't close the message; one pressed
    // when all are there does. Neither reaches the map popup below, which stays on the stack.
    press(Key::Escape);
    EXPECT_FALSE(wait.done());
    seconds(0.4);
    EXPECT_EQ(text->text, "Hello<color=#FFFFFF00> _</color>");
    press(Key::Escape);
    seconds(0.2);
    EXPECT_TRUE(wait.done());
    EXPECT_GT(buttons(WduPopupType::Minimap), 0);
    EXPECT_THAT(stack(), ElementsAre(WduPopupType::Minimap));

    for (const bool pad : {true, false}) {
        wait = run(nullptr, ui().alerts->OpenAlertWait(WduAlertType::System, std::string("Hello")));
        // Long enough for the five letters to be written, so that a single press or tap closes the
        // message.
        seconds(0.6);
        pad ? press(PadButton::A) : tap(place(text->node()));
        seconds(0.2);
        EXPECT_TRUE(wait.done()) << (pad ? "the button that acts" : "a tap on the message");
        EXPECT_THAT(stack(), ElementsAre(WduPopupType::Minimap));
    }
}

TEST_F(WorldUiTest, TheHudShowsPotionsFloorAndHits) {
    go(WdAreaKey::Build(1, 3));
    EXPECT_TRUE(shown("3/5F"));
    Text& floor = *ui().dashboard->_minimap->floorLabel;
    const AutoWired<StringBundleService> texts;
    // Tries the floor label in each language with two-digit numbers. A translation too wide or too
    // high for its box fails here, and its text is printed with the failure.
    for (const char* key : {"common.floor", "common.floor.noon"})
        for (const auto& [language, text] : texts->bundleSet.at(key)) {
            floor.text = texts->Format(text, {"21", "21"});
            EXPECT_LE(floor.preferredWidth(), floor.get<UiRect>()->size().x) << floor.text;
            EXPECT_LE(floor.preferredHeight(), floor.get<UiRect>()->size().y) << floor.text;
        }

    world().player()->NeedBattleBook().potions = {make<WdPotion>(), make<WdPotion>(), make<WdPotion>()};
    for (const Ref<WdPotion>& potion : world().player()->battleBook->potions) potion->code = 451;
    // The event only tells the box to refresh: its own potion isn't shown, just the three in the
    // battle book. Row i lies at -80 * i.
    world().eventBus->onPotionGet.Fire(make<WdPotion>());
    std::vector<float> places;
    for (auto* row : ui().dashboard->_potionBox->node().allInChildren<WduPotionItem>())
        places.push_back(row->get<UiRect>()->anchoredPosition().y);
    EXPECT_THAT(places, ElementsAre(0, -80, -160));

    // Fires only the attack event and returns the labels it brings up. The wait at the end lets
    // them go, so that the next call doesn't read them again.
    auto hit = [&](std::vector<float> amounts) {
        auto set = make<WdDamageSet>();
        for (float amount : amounts) set->damages.push_back({{}, world().hero->key(), amount});
        world().eventBus->onAttack.Fire(set);
        frames();
        std::string seen;
        for (auto* label : ui().damageBox->node().allInChildren<WduDamageLabel>())
            seen += label->text->text + " ";
        seconds(0.6);
        return seen;
    };
    // Hits on one target in one set are added before rounding: 3 * 10.2 = 30.6 gives 31, not three
    // times 10. Halves go to the even number, so 2.5 gives 2 and 3.5 gives 4, and 0.5 becomes 0,
    // for which no label appears.
    EXPECT_EQ(hit({10.2f, 10.2f, 10.2f}), "31 ");
    EXPECT_EQ(hit({2.5f}), "2 ");
    EXPECT_EQ(hit({3.5f}), "4 ");
    EXPECT_EQ(hit({0.5f}), "");
    EXPECT_EQ(hit({1234567}), "1,234,567 ");
}

/// What is ground in the area has one colour there and nothing else has it, so it isn't mirrored.
TEST_F(WorldUiTest, TheSmallMapIsTheRightWayRound) {
    go(WdAreaKey::Build(1, 3));
    const WduMinimap& minimap = *ui().dashboard->_minimap;
    // The markers lie over the map and would be sampled instead of its tiles, so they are hidden
    // before the picture is taken.
    minimap.tags->node().setActive(false);
    const Renderer::Picture seen = Renderer::picture();
    const Rect all = minimap.mapImage->get<UiRect>()->worldBounds();
    const BpMap& map = *world().area->bp().map;
    const WdVecInt hero = world().hero->pos().Floor();
    // Holds the red values found at the centres of the tiles. With a map 40 tiles wide drawn 400
    // wide, tile 3 is read at (3 + 0.5) * 400 / 40 = 35 from the left edge. Mirrored, ground tiles
    // would be read where others lie, and the two sets would mix.
    std::set<float> ground, other;
    for (int y = hero.y; y < hero.y + 9; ++y)  // the window shows no more
        for (int x = hero.x - 9; x < hero.x + 9; ++x)
            if (map.Contains(x, y))
                (map.At(x, y).type == BpTileType::None ? other : ground)
                    .insert(seen.at(int(all.x + (float(x) + 0.5f) * all.w / float(map.width())),
                                    int(all.y + (float(y) + 0.5f) * all.h / float(map.height())))
                                .r);
    ASSERT_EQ(ground.size(), 1u);
    EXPECT_FALSE(other.empty() || other.contains(*ground.begin()));
}

TEST_F(WorldUiTest, TheMapOfTheLargestFloorIsWholeWhereverTheHeroIs) {
    go(WdAreaKey::Build(1, 1));
    // Sets the size of a floor of 49 by 47 tiles by hand instead of building one. The hero then
    // stands 7 tiles from the left edge and 7 from the right, and the map has to be centred in the
    // view both times.
    ui().dashboard->_minimap->mapImage->get<UiRect>()->setSize(Vec2{49, 47} * WduMinimapTags::tile);
    for (const float x : {7.f, 42.f}) {
        world().hero->SetPosition({x, 20});
        popups().OpenPopup(WduPopupType::Minimap);
        seconds(0.4);
        const auto popup = popups().GetPopup<WduMinimapPopup>(WduPopupType::Minimap);
        const float middle = popup->scrollRect->view().worldBounds().center().x;
        EXPECT_NEAR(popup->anchor->worldBounds().center().x, middle, 1);
        popups().HideAll();
        seconds(0.4);
    }
}

TEST_F(WorldUiTest, SettingsCountAtOnce) {
    // This is the object the game itself uses, so each choice can be checked while the popup is
    // still open.
    const Ref<Setting> setting = AutoWired<SettingService>()->value;
    // Begins beside 20%, so that choosing it later has to write exactly 0.2 over the old value.
    setting->soundFxVolume = 0.24f;
    popups().OpenPopup(WduPopupType::Setting);
    seconds(0.4);
    SceneNode& panel = popups().GetTop()->GetMono().node();
    auto tapAt = [&](const char* path) {
        tap(place(*panel.childAt(path)));
        seconds(0.4);
    };
    // Opens the list of a row and taps the entry with the given text. The entries are fetched
    // after the first tap since that is what opens the list. The ASSERT leaves only this lambda,
    // not the test.
    auto choose = [&](const char* row, const char* value) {
        tapAt(row);
        const std::vector<WduMenuItem*> all = items();
        auto item =
            std::find_if(all.begin(), all.end(), [&](auto* item) { return item->text->text == value; });
        ASSERT_NE(item, all.end()) << value;
        tap(place((*item)->node()));
        seconds(0.4);
    };
    choose("Music/Choose", "0%");
    EXPECT_EQ(setting->bgmVolume, 0);
    choose("Music/Choose", "30%");
    EXPECT_EQ(setting->bgmVolume, 0.3f);
    tapAt("Music/Choose");
    EXPECT_EQ(UiFocus::get(), &items().at(3)->node()) << "the list begins where it was left";
    press(Key::Escape);
    seconds(0.4);
    choose("Effects/Choose", "20%");
    EXPECT_EQ(setting->soundFxVolume, 0.2f);
    choose("Pad/Choose", "10%");
    // The opacity is kept in whole per cent, unlike the volumes, which are fractions of 1.
    EXPECT_EQ(setting->padOpacity, 10);
    tapAt("Aura/Switch");
    EXPECT_FALSE(setting->heroAura);
    // Read from the renderer before the tap, because the switch turns round what is really in
    // force at that moment.
    const bool waited = Renderer::waitsForScreen();
    tapAt("Vsync/Switch");
    EXPECT_EQ(setting->vsync, !waited);
    std::string kept;
    // The file is read with the popup still open: choices are written as they are made, not when
    // the settings close.
    ASSERT_TRUE(Files::read(URL::localSetting(), kept));
    EXPECT_THAT(kept, testing::HasSubstr("\"padOpacity\":10"));
    EXPECT_THAT(kept, testing::HasSubstr("\"vsyncChosen\":true"));

    for (char digit : std::string("1258467935")) tap(str("Digit", digit));
    seconds(0.4);
    ASSERT_THAT(stack(), ElementsAre(WduPopupType::Setting, WduPopupType::DevPassword));
    cast<WduDevPasswordPopup>(popups().GetTop())->inputField->text = " Tam+J72 ";
    // Here Escape hands in what was typed, as well as closing the popup.
    press(Key::Escape);
    EXPECT_TRUE(AutoWired<SettingService>()->isDev);
    seconds(0.4);

    choose("Language/Choose", "English");
    EXPECT_FALSE(App::mainUI->currentCommonAlert) << "it is set already";
    // A different language asks first, and does so in the new language. Only once that is accepted
    // does the game restart from the intro.
    choose("Language/Choose", "Deutsch");
    EXPECT_TRUE(shown("zurück zum Titel")) << "he hears where he is taken";
    press(Key::Enter);
    ASSERT_TRUE(until([] { return Scenes::active() == "Intro"; }));
    EXPECT_EQ(setting->language, "de");
}

TEST_F(WorldUiTest, OnlyTabletsChooseTheirSide) {
    popups().OpenPopup(WduPopupType::Setting);
    seconds(0.4);
    EXPECT_FALSE(shown("Landscape"));
    popups().HideAll();
    seconds(0.4);
    // The flag is read while the popup opens, so it is set just around that call. It is global and
    // would otherwise change the screens of later tests.
    ScreenUtil::tablet = true;
    popups().OpenPopup(WduPopupType::Setting);
    ScreenUtil::tablet = false;
    seconds(0.4);
    picture("tablet");
    tap(place(*popups().GetTop()->GetMono().node().childAt("Landscape/Switch")));
    EXPECT_TRUE(AutoWired<SettingService>()->value->landscape);
    seconds(0.6);
    press(Key::Enter);
    EXPECT_TRUE(until([] { return Scenes::active() == "Intro"; }));
}

TEST_F(WorldUiTest, WhoErasesAllBeginsAnew) {
    WduAccountPopup::EraseAll();
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
    // Leaves time for an alert or a late save to show up; the file with the slots must still be
    // gone afterwards.
    seconds(1.5f);
    EXPECT_FALSE(App::mainUI->currentCommonAlert) << "nothing is lost that he wants back";
    EXPECT_FALSE(Files::exists(URL::localSlots()));
}

TEST_F(WorldUiTest, StatLinesAreWrittenForThePlayer) {
    auto frost = make<RuleCc>();
    // 12.5 per cent, which the line for the fire attack shows as 12, halves again going to the
    // even number.
    frost->fireRate = 0.125f;
    const std::string magic = "<color=\"#3B4FAE\">";
    struct Case {
        WdStat stat;
        float attackCool;
        std::string prefix, text;
    };
    // The second number scales attacks only: 10 * 1.5 gives 15, while a cool reduction of 0.125
    // stays 12.5% at 2. Life rounds 10.5 to 10 and 11.5 to 12, but speed keeps its decimals. A
    // stat without a value gets neither number nor prefix, only the blank after its name. Boosted
    // stats colour the number, magic ones the name too.
    const Case cases[] = {
        {{WdStatType::Life, 10.5f, 11.5f}, 1, "", "Life 10-12"},
        {{WdStatType::PhysicalAttack, 10}, 1.5f, "+", "Attack +15"},
        {{WdStatType::CoolReduction, 0.125f, 0.25f}, 2, "", "Faster skills 12.5-25%"},
        {{WdStatType::MoveSpeed, 2.5f}, 1, "", "Speed 2.5"},
        {{WdStatType::NeverCancel, 1}, 1, "+", "Steady hands "},
        {{WdStatType::Defense, 5, 5, WdStatMagicType::MagicBoosted}, 1, "", "Defence " + magic + "5</color>"},
        {{WdStatType::FireAttack, 5, 8, WdStatMagicType::Magic, frost},
         1,
         "",
         magic + "Fire</color> " + magic + "5-8 (chance 12%)</color>"},
    };
    WduCommonStatPresenter presenter;
    for (const Case& c : cases) {
        presenter.valuePrefix = c.prefix;
        EXPECT_EQ(presenter.GetText({c.stat}, c.attackCool), c.text + "\n");
    }
}

/// Every popup must open under the name of its kind.
TEST_F(WorldUiTest, EveryPopupTemplateIsOfItsKind) {
    for (const std::string& path : Molds::all()) {
        if (!path.starts_with("UI/Popups/")) continue;
        WduPopupType kind{};
        // The folder prefix has 10 characters, and what follows must be the name of a kind:
        // "UI/Popups/Menu" is looked up as Menu. A template with another name fails here.
        ASSERT_TRUE(rec::enumValue(path.substr(10), kind)) << path;
        const auto popup = popups().GetPopup<PopupBase>(kind);
        ASSERT_TRUE(popup) << path;
        EXPECT_EQ(popup->GetKey(), int(kind)) << path;
        EXPECT_TRUE(popup->get<CanvasGroup>()) << path;
    }
}

TEST(HudNumbers, AreRoundedAndWritten) {
    EXPECT_EQ(WduTimeBox::Format(75), "1:15");
    EXPECT_EQ(WduTimeBox::Format(126), "2:06");
    // The gauge doesn't run from 0 to 1. The expected values are all sixteenths, from 3/16 when
    // empty to 12/16 when nearly full, with 5, 7 and 10 between.
    for (auto [exp, shown] : std::vector<std::pair<float, float>>{
             {0, 0.1875f}, {50, 0.3125f}, {100, 0.4375f}, {150, 0.625f}, {199, 0.75f}})
        EXPECT_FLOAT_EQ(WduHeroButton::FillGauge(exp / 200), shown) << exp;
    EXPECT_EQ(WduDamageLabel::Format(-1234), "-1,234");
    // The ending depends on the language: 2 becomes "2ª" in Portuguese and stays a bare number in
    // Korean.
    for (auto [n, language, text] : std::vector<std::tuple<int, const char*, const char*>>{
             {1, "en", "1st"}, {3, "en", "3rd"}, {21, "en", "21th"}, {2, "pt", "2ª"}, {2, "ko", "2"}})
        EXPECT_EQ(WduStartDungeonPopup::ordinal(n, language), text);
}

TEST(TypedTextTest, LettersComeOneByOneWithTheirColours) {
    const std::string text = "a<color=red>안녕</color>!";
    // Counts letters, neither tags nor bytes: a, 안, 녕 and ! make 4.
    EXPECT_EQ(TypedText::Length(text), 4);
    // When the cut falls inside a coloured part, its tag is closed there and the rest goes without
    // it into the transparent span. Otherwise the red would make the hidden letters visible.
    EXPECT_EQ(TypedText::Visible(text, 2), "a<color=red>안</color><color=#FFFFFF00>녕!</color>");
    // Asking for more letters than there are gives the whole text and an empty transparent span.
    EXPECT_EQ(TypedText::Visible(text, 9), text + "<color=#FFFFFF00></color>");
}

/// Whoever opens one on his way through a gate would fight behind it.
TEST_F(WorldUiTest, PopupsStayBehindWithTheirArea) {
    go({1, 1});
    world().ChangeArea({WdAreaKey{1, 2}, WdAreaEntranceMethod::Gate});
    // Short enough for the move to be still under way, so the popup opens between two areas and
    // must be gone on arrival.
    seconds(0.2);
    popups().OpenPopup(WduPopupType::Hero);
    ASSERT_TRUE(until([&] { return !world().IsMovingArea(); }));
    seconds(0.5);
    EXPECT_FALSE(App::mainUI->HasPopup());
    EXPECT_EQ(hud(), 1);
}

TEST_F(WorldUiTest, NobodyIsCarriedHomeTwice) {
    go({1, 1});
    // No pause follows, so the menu is opened while the death is still being handled. Two ways
    // home are then under way, and the hero must arrive once, alive and without a wrap-up.
    hurtHero(100000);
    menu();
    tap("Climb out");
    ASSERT_TRUE(until([&] { return bool(App::mainUI->currentCommonAlert); }));
    // Gives the question time to accept an answer; a tap that comes too early could be lost, as
    // with menu rows.
    seconds(0.55f);
    tap("Yes");
    seconds(3);
    EXPECT_EQ(world().activeArea(), WdAreaKey::village);
    EXPECT_FALSE(world().hero->IsDead());
    EXPECT_THAT(stack(), IsEmpty());
}
