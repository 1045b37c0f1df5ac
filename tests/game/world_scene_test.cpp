/*
 * Plays the world scene as a player would: a test opens a world or an area, sends input through
 * Input, press() or tap(), lets time pass with frames(), seconds() or until(), and then reads the
 * hero, the area, the camera and the interface. The groups go from the start of a game over
 * steering, orders and areas to the camera; one plain test of a life bar closes the file. Input,
 * Time, Desktop and App::mainUI are global, so a stick that is held, a finger that is down or a
 * window that was resized is usually put back before a test goes on or ends. Many waits are chosen
 * just short of or beyond a time that the game keeps, so changing one may empty the test of its
 * meaning.
 */
#include "engine/motion/Agent.hpp"
#include "engine/motion/Motion.hpp"
#include "engine/net/Desktop.hpp"
#include "game/presentation/WdCamEvo.hpp"
#include "game/presentation/WduTouchPad.hpp"
#include "game/presentation/WduUnitGauge.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/story/WduInteractiveMenu.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdNpc.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/worldui/WduNavBars.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

// --- Start

TEST_F(WorldTest, ANewPlayerStandsInTheFirstRoom) {
    openWorld();
    EXPECT_TRUE(world().area->key() == WdAreaKey::tutorial);
    EXPECT_EQ(hero().code(), 1);
    // The hero of the model and the figure in the scene have to be a pair, not two that merely
    // look alike.
    EXPECT_EQ(hero().actor.get(), &actor());
    EXPECT_EQ(BeanContainer::GetBean<SettingService>()->value->shared.nextScene, SceneType::World);
    EXPECT_TRUE(App::mainUI->node().activeInScene());
    EXPECT_TRUE(hero().interaction);

    // The curtain is up and the hero in the middle.
    seconds(1);
    WdCamera& camera = *presenters().mainCam();
    EXPECT_FALSE(camera.blackMask->node().active());
    EXPECT_NEAR((camera.node().position() - Vec2(hero().pos())).length(), 0, 0.01f);
    EXPECT_FLOAT_EQ(camera.orthographicSize(), 8);
}

TEST_F(WorldTest, TheHudComesWithTheWorld) {
    openTest();
    WdTrial::ReadyWorld({.key = WdAreaKey::village});
    scene("World");
    // Read at once after the scene has come, when alpha must still be 0, and then again in each
    // frame until it is 1.
    const CanvasGroup& hud = *presenters().ui()->get<CanvasGroup>();
    EXPECT_EQ(hud.alpha, 0) << "nothing has its place yet";
    EXPECT_TRUE(until([&] { return hud.alpha == 1; }, 1));
    EXPECT_TRUE(world().hero->actor);
}

TEST_F(WorldTest, TheLastWorldGoesOnWhereItMay) {
    openTest();
    const Ref<WorldSaveService> saves = BeanContainer::GetBean<WorldSaveService>();
    const Ref<WorldService> service = BeanContainer::GetBean<WorldService>();
    // The presenter sits on a node that is switched off, and the test calls its ReadyWorld() by
    // hand, once to get a world and once to judge it.
    SceneNode& apart = *Scenes::root().addChild("World");
    apart.setActive(false);
    auto& root = *apart.add<WorldPresenter>();
    struct Case {
        WorldType type;
        WdAreaKey active, expected;
        int no, hero;
    };
    // Without an active area the number of the game decides: 1 leads to the tutorial, 2 to the
    // village. A floor is kept as it is, but a party whose area is the plain village goes to the
    // party's own. Hero 12 is entered everywhere and remains only in a party.
    const WdAreaKey floor = WdAreaKey::Build(1, 3), partyFloor = WdAreaKey::Build(101, 2);
    for (const Case& c : {Case{WorldType::Scenario, WdAreaKey::empty, WdAreaKey::tutorial, 1, 1},
                          Case{WorldType::Scenario, WdAreaKey::empty, WdAreaKey::village, 2, 1},
                          Case{WorldType::Scenario, floor, floor, 1, 1},
                          Case{WorldType::Party, WdAreaKey::village, WdAreaKey::partyVillage, 9999, 12},
                          Case{WorldType::Party, partyFloor, partyFloor, 9999, 12}}) {
        saves->all->last = c.type;
        // This first call only provides an entity of the wanted type. The second one, after the
        // changes, is the one under test.
        root.ReadyWorld();
        WorldEntity& entity = *service->world->entity;
        entity.activeArea = c.active;
        entity.activeHero = 12;
        entity.no = c.no;
        root.ReadyWorld();
        // Goes through the service again, because the reference above belongs to the world from
        // before the second call, which may have been replaced.
        EXPECT_EQ(service->world->entity->activeArea.GetCode(), c.expected.GetCode()) << c.no;
        EXPECT_EQ(service->world->entity->activeHero, c.hero);
    }
}

namespace {
// A listener that throws, so that the start of a world fails in the middle of its boot event.
struct StuckCurtain : Object {
    void OnBoot() { throw std::runtime_error("the curtain is stuck"); }
};
}  // namespace

TEST_F(WorldTest, AStartThatFailsLeadsBackToTheIntro) {
    openTest();
    auto curtain = make<StuckCurtain>();
    // The listener hangs on the bus that exists now, so this must come after openTest() and before
    // the scene. It is never taken off, yet the later start from the title is expected to succeed.
    BeanContainer::GetBean<WorldService>()->eventBus->onBoot.Add(curtain.get(), &StuckCurtain::OnBoot);
    expectLog("the curtain is stuck");
    scene("World");
    ASSERT_TRUE(until([] { return App::mainUI->currentCommonAlert; }));
    seconds(0.5);
    App::mainUI->currentCommonAlert->OnClickRetry();
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
    seconds(1.5);

    tap("Story");
    ASSERT_TRUE(until([] { return Scenes::active() == "World"; }));
    seconds(3);
    EXPECT_TRUE(world().area->key() == WdAreaKey::tutorial) << "he is as new as before";
}

/// Each save is tried in its turn, but a new game never takes the place of a village that starts again.
TEST_F(WorldTest, AVillageIsThereAgainWhenTheTroubleHasPassed) {
    openWorld();
    enter(0, 1);
    // Saved twice, so that there is more than one save to try when a start fails.
    BeanContainer::GetBean<AccountService>()->SaveAll();
    BeanContainer::GetBean<AccountService>()->SaveAll();
    restart();
    expectLog("the curtain is stuck");
    auto curtain = make<StuckCurtain>();
    Ref<WorldService::EventBus> stuck;
    // A condition that also acts: until() calls it again and again, and it puts the listener on
    // each new bus before that bus boots. exchange() stores the bus and returns the one before, so
    // the same bus gets the listener only once.
    auto isAsked = [&] {
        const auto bus = BeanContainer::GetBean<WorldService>()->eventBus;
        if (bus && std::exchange(stuck, bus) != bus)  // after each intro
            bus->onBoot.Add(curtain.get(), &StuckCurtain::OnBoot);
        return App::mainUI && App::mainUI->currentCommonAlert;
    };
    // The first failure is told as a passing trouble, the second as a lasting one. Both times OK
    // leads back to the title.
    for (const char* told : {"That did not work.", "This game doesn't start any more."}) {
        ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
        seconds(1.5);
        tap("Story");
        ASSERT_TRUE(until(isAsked, 20));
        seconds(0.5);
        EXPECT_TRUE(shown(told));
        App::mainUI->currentCommonAlert->OnClickOk();
    }
    // From here on nobody calls isAsked(), so the new bus has no listener that throws and the
    // third start can succeed. The village proves that the failures didn't cost the saved game.
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
    seconds(1.5);
    tap("Story");
    ASSERT_TRUE(until([] { return Scenes::active() == "World"; }));
    seconds(3);
    EXPECT_TRUE(world().area->key() == WdAreaKey::village);
}

TEST_F(WorldTest, ThePlayerHearsThatNothingIsKept) {
    openWorld();
    expectLog("Nowhere");
    URL::phase = "Nowhere";  // a folder that isn't there
    // Changing the area is what makes the game try to save, so the folder has to be wrong before
    // that.
    enter(0, 1);
    ASSERT_TRUE(until([&] { return shown("Your game can't be saved."); }, 3));
    EXPECT_LT(Time::scale, 0.1f) << "nobody fights while he reads";
    seconds(0.5);
    tap("OkButton");
    EXPECT_TRUE(until([] { return Time::scale == 1; }, 1));

    // When he leaves he may mend it first.
    Desktop::asked = [](const std::string&) { return Files::makeFolder(URL::localRoot()); };
    // The question on leaving is answered by the function above, which creates the folder. The two
    // files can only be there if the game is saved after the answer, not before it.
    Engine::quit();
    Engine::onQuit.Fire();
    // It is global and would otherwise answer for later tests too.
    Desktop::asked = nullptr;
    EXPECT_TRUE(Files::exists(URL::localAccount()));
    EXPECT_TRUE(Files::exists(URL::localSlots()));
}

// --- Steering

/// Somebody whom no stroller disturbs.
static Ref<WdNpc> findBaker(const World& world) {
    // Takes the first npc of the map, so the area must have one. The others are put 8 units below
    // him, where they neither get in the way nor become the target.
    const Ref<WdNpc> baker = world.area->npcs.begin()->second;
    for (const auto& [no, stroller] : world.area->npcs)
        if (stroller != baker) stroller->SetPosition(baker->pos() + WdVec(0, -8));
    return baker;
}

TEST_F(WorldTest, WhoOpensTheSettingsOnHisWayOutComesToTheTitle) {
    openWorld();
    // Holds the world by a Ref of its own, because the scene that is about to change may let go of
    // it while SetState() is still to be called.
    const Ref<World> last = &world();
    App::mainUI->SwitchScene(SceneType::Intro);
    last->SetState(WorldState::Pause, "Setting");
    EXPECT_TRUE(until([] { return Scenes::active() == "Title"; }));
}

TEST_F(WorldTest, TheHeroAnswersAtOnce) {
    openWorld();
    const WdVec from = hero().pos();
    Input::steer({1, 0});
    // The state has to change within the first frame, the place by the second. More frames here
    // would hide a delay that a player feels.
    frames(1);
    EXPECT_EQ(hero().state(), WdUnitState::Walk);
    frames(1);
    EXPECT_GT(hero().pos().x, from.x);
    frames(20);
    EXPECT_NEAR(hero().pos().y, from.y, 0.05f);
    Input::steer({});
    frames(1);
    EXPECT_EQ(hero().state(), WdUnitState::Idle);

    // Hold has to win over a stick that is moved afterwards.
    presenters().heroPresenter()->SetHold(true);
    Input::steer({1, 0});
    frames(5);
    EXPECT_EQ(hero().state(), WdUnitState::Idle);
}

TEST_F(WorldTest, TheStickAppearsUnderTheFinger) {
    openWorld();
    WduTouchPad& stick = *presenters().ui()->touchPad;
    // Moves in two steps with a frame after each, as a slow finger does. The flick further down
    // does without the step in between.
    auto drag = [&](Vec2 from, Vec2 to) {
        Input::press(from);
        frames(1);
        for (Vec2 at : {lerp(from, to, 0.5f), to}) {
            Input::movePointer(at);
            frames(1);
        }
    };
    // Where the finger comes down is what counts. In a window 1280 high the limit lies at 768, so
    // this drag starts above it at 900, and ending below it at 700 doesn't help.
    drag({200, 900}, {200, 700});
    EXPECT_FALSE(stick.isMoving) << "above the lower 60 % of the screen";
    Input::release();
    frames(2);

    drag({200, 400}, {500, 400});
    EXPECT_TRUE(stick.isMoving);
    EXPECT_EQ(stick.direction, Vec3(1, 0));
    // The finger went 300 to the side, but the knob stays 64 from its middle.
    EXPECT_NEAR(stick.core->anchoredPosition().length(), 64, 0.01f);
    EXPECT_EQ(hero().state(), WdUnitState::Walk);
    Input::release();
    frames(2);
    EXPECT_FALSE(stick.isMoving);
    EXPECT_EQ(hero().state(), WdUnitState::Idle);

    // A flick: one event from its start to its end
    Input::press({200, 400});
    frames(1);
    Input::movePointer({200, 200});
    frames(2);
    EXPECT_EQ(stick.direction, Vec3(0, -1));
    EXPECT_EQ(hero().state(), WdUnitState::Walk);
    Input::release();
    frames(2);
}

TEST_F(WorldTest, AThumbThatWaitedBeneathAPopupSteersOnceItHasGone) {
    openWorld();
    const Ref<WduPopups> popups = presenters().ui()->popups;
    popups->OpenPopup(WduPopupType::Setting);
    seconds(0.5);
    // The finger comes down and moves while the popup is open, and stays down. Once the popup has
    // gone there is no further event, so the stick has to take up the finger that is already
    // there.
    Input::press({360, 300});
    frames(1);
    Input::movePointer({460, 300});
    frames(2);
    EXPECT_FALSE(presenters().ui()->touchPad->isMoving);
    popups->HideAll();
    EXPECT_TRUE(until([&] { return hero().state() == WdUnitState::Walk; }, 1));
    EXPECT_EQ(presenters().ui()->touchPad->direction, Vec3(1, 0));
    Input::release();
    frames(2);
    EXPECT_EQ(hero().state(), WdUnitState::Idle);

    popups->OpenPopup(WduPopupType::TutorialMessage);
    seconds(0.5);
    EXPECT_TRUE(presenters().heroPresenter()->CanMove()) << "it tells him to walk";
}

TEST_F(WorldTest, AFingerMeansWhatLiesUnderIt) {
    openArea(WdAreaKey::village);
    seconds(2);
    const Ref<WdNpc> baker = findBaker(world());
    hero().SetPosition(baker->pos() + WdVec(3, 0.5f));
    seconds(0.5f);
    const Vec2 ground = Vec2(hero().pos()) + Vec2{0, -1.5f};
    // He is marked by hand, so the tap on the ground would have somebody to talk to if distance
    // didn't matter.
    hero().SetTarget(baker);
    tap(Camera::main()->worldToScreen(ground));
    seconds(1.5f);
    EXPECT_FALSE(world().isScriptPlaying) << "he isn't beside him";
    hero().SetPosition(baker->pos() + WdVec(1, 0.5f));
    seconds(0.5f);
    // The same kind of tap, now beside the baker and made by a mouse, which is what the second
    // argument says.
    Input::press(Camera::main()->worldToScreen(Vec2(hero().pos()) + Vec2{0, -4}), true);
    Input::release();
    seconds(1.5f);
    EXPECT_FALSE(world().isScriptPlaying) << "a mouse points at the ground";
    // With no mark left, the tap on the body has to find the baker by itself.
    hero().SetTarget(nullptr);  // whatever is marked
    const Vec2 body = Vec2(baker->pos()) + Vec2{0, 0.6f};
    tap(Camera::main()->worldToScreen(body));
    EXPECT_EQ(hero().target, Ref<WdUnit>(baker));
    EXPECT_TRUE(until([&] { return world().isScriptPlaying || App::mainUI->HasPopup(); })) << "nobody talks";
}

TEST_F(WorldTest, ATapOnAFoeInReachCostsNoShot) {
    openArea(WdAreaKey::Build(1, 5));
    seconds(2);
    const Ref<WdUnit> king = world().area->enemies.begin()->second;
    // At 3 the enemy is in reach, at 7 it isn't. The near case comes first, because a walk that
    // the far one orders could still be going on.
    for (const float away : {3.f, 7.f}) {
        hero().SetPosition(king->pos() - WdVec(0, away));
        frames(2);
        // Makes sure that the two places really lie on either side of the reach; otherwise the
        // check after the tap would say nothing.
        ASSERT_EQ(hero().IsInAttackRange(*king), away < 5);
        tap(Camera::main()->worldToScreen(Vec2(king->pos()) + Vec2{0, 0.5f}));
        EXPECT_EQ(actor().HasAction(WdUnitActionType::Walk), away > 5) << away;
    }
}

TEST_F(WorldTest, WhoTapsOnAfterReadingMeansNothing) {
    struct Case {
        const char* why;
        float rhythm;
        int presses;
        bool talks;
    };
    // Five presses 0.2 apart end after one second and are still taken for the old tapping. Nine go
    // on for 1.8 seconds and count as a wish. A single press after a pause of 0.6 counts at once.
    for (const Case& c :
         {Case{"he was still closing it", 0.2f, 5, false}, Case{"a calm press means it", 0.6f, 1, true},
          Case{"whoever goes on pressing wants something", 0.2f, 9, true}}) {
        openArea(WdAreaKey::village);
        seconds(2);
        const Ref<WdNpc> baker = findBaker(world());
        const Handle<> words = run(nullptr, presenters().scripts()->PlayTalk(&hero(), "Lovely weather."));
        seconds(2);
        // This press closes the talk. The ones in the loop below are those whose meaning is in
        // question.
        press(PadButton::A);
        EXPECT_TRUE(until([&] { return !words.running(); }, 1));
        hero().SetPosition(baker->pos() + WdVec(1, 0.5f));
        for (int i = 0; i < c.presses; ++i) {
            seconds(c.rhythm);
            // Marked again before each press, so a silent baker can't be due to a lost target.
            hero().SetTarget(baker);
            press(PadButton::A);
        }
        EXPECT_EQ(until([&] { return world().isScriptPlaying || App::mainUI->HasPopup(); }, 1), c.talks)
            << c.why;
    }
}

TEST_F(WorldTest, WhoTapsOnAnswersNothingThatHeHasNotSeen) {
    openWorld();
    const Ref<WduPopups> popups = presenters().ui()->popups;
    // Starts at -1, because 0 is a real answer, the first one in the menu.
    int chosen = -1;
    const WduInteractiveMenu::MenuSet set{{{0, "Sell the house"}, {1, "Leave"}},
                                          [&](int no) { chosen = no; }};
    press(PadButton::A);
    popups->OpenPopup(WduPopupType::InteractiveMenu, set);
    // Nine presses over 3.6 seconds answer nothing, yet one after a pause of 0.7 does. So it is
    // the pause between presses that matters, not the time since the menu opened.
    for (int i = 0; i < 9; ++i) seconds(0.4f), press(PadButton::A);
    EXPECT_EQ(chosen, -1);
    seconds(0.7f);
    press(PadButton::A);
    EXPECT_EQ(chosen, 0);
}

TEST_F(WorldTest, TheHeroGoesRoundWhatStandsBeforeHisGoal) {
    openArea(WdAreaKey::village);
    seconds(2);
    const Cell here = Cell::at(hero().pos());
    hero().SetPosition(WdVec(here.center()) + WdVec(0.4f, 0));
    for (int x : {1, 2}) NavGrid::addObstacle({here.x + x, here.y}, 1);  // a lamp, and a rock in its shade
    const auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = WdVec(here.center()) + WdVec(1.6f, 0);
    // He starts 1.2 from the goal, so he isn't there from the beginning, and he may stop 0.8 short
    // of it, which matters if he can't stand on the goal itself.
    walk->range = 0.8f;
    bool isThere = false;
    walk->onDone = [&] { isThere = true; };
    hero().PlayAction(walk);
    EXPECT_TRUE(until([&] { return isThere; }, 5));
    EXPECT_LT((hero().pos() - walk->to).Len(), 0.8f);
}

TEST_F(WorldTest, AWordOnTheWayHoldsNobodyUp) {
    openWorld();
    WdIScriptPresenter& scripts = *presenters().scripts();
    scripts.PlaySimpleMonolog("Somebody has moved the well.");
    Input::steer({-1, 0});
    // While he walks, the word is still there after 2 seconds and gone after 4 without a press.
    // For one who stands still the same is checked at 2.5 and 4.5.
    seconds(2);
    EXPECT_TRUE(shown("Somebody has moved the well.")) << "he had no time to read it";
    EXPECT_EQ(hero().state(), WdUnitState::Walk);
    seconds(2);
    Input::steer({});
    EXPECT_FALSE(scripts.hasMonologue() || App::mainUI->HasPopup());
    scripts.PlaySimpleMonolog("It closed behind you.");
    seconds(2.5);
    EXPECT_TRUE(scripts.hasMonologue());
    seconds(2);
    EXPECT_FALSE(scripts.hasMonologue()) << "it has been there long enough";

    scripts.PlaySimpleMonolog("Twice.");
    seconds(1);
    // A press closes the word after one second, long before its time is up.
    press(PadButton::A);
    seconds(0.5);
    EXPECT_FALSE(scripts.hasMonologue());
    enter(1, 1);
    seconds(1);
    scripts.PlaySimpleMonolog("And back again.");
    seconds(0.5);
    // The skill button lies where the message appears, so its alpha tells whether it has made
    // room.
    const CanvasGroup& skills = *presenters().ui()->dashboard->_dungeonNav->skillButton2->get<CanvasGroup>();
    picture("word");
    EXPECT_EQ(skills.alpha, 0) << "it would lie over the message";
    enter(1, 2);
    seconds(0.5);
    EXPECT_FALSE(scripts.hasMonologue()) << "it was about the area before";
    EXPECT_EQ(skills.alpha, 1);
}

TEST_F(WorldTest, WordsWaitForEachOtherAndForPopups) {
    openArea(WdAreaKey::Build(1, 1));
    seconds(1);
    WdIScriptPresenter& scripts = *presenters().scripts();
    const CanvasGroup& skills = *presenters().ui()->dashboard->_dungeonNav->skillButton2->get<CanvasGroup>();
    scripts.PlaySimpleMonolog("The first.");
    seconds(1.5);
    scripts.PlaySimpleMonolog("The second.");
    // One press closes only the first word; the second has to follow it and must not be lost or
    // closed along with it.
    press(PadButton::A);
    seconds(1.5);
    EXPECT_TRUE(scripts.hasMonologue() && shown("The second."));
    EXPECT_EQ(skills.alpha, 0);
    press(PadButton::A);
    seconds(1);
    EXPECT_EQ(skills.alpha, 1);

    presenters().ui()->popups->OpenPopup(WduPopupType::Setting);
    // Asked for while a popup is open. It must still be there a second after the popup has gone,
    // so it can't have run out unseen.
    scripts.PlaySimpleMonolog("The third.");
    seconds(1);
    presenters().ui()->popups->HideAll();
    seconds(1);
    EXPECT_TRUE(scripts.hasMonologue());
}

// --- Orders

namespace {
// Builds an order that only waits and then adds one to done. The counter is held by reference, so
// it has to live as long as the order may run.
Ref<WdUnitAction> wait(int milliseconds, bool irrevocable, int& done) {
    auto action = make<WdUnitAction>(WdUnitActionType::Wait);
    action->param1 = milliseconds;
    action->irrevocable = irrevocable;
    action->onDone = [&done] { ++done; };
    return action;
}
}  // namespace

TEST_F(WorldTest, AnOrderThatCantBeRevokedIsCarriedOut) {
    openWorld();
    int first = 0, second = 0, beside = 0;
    actor().PlayActions({wait(500, true, first), wait(500, false, second)});
    seconds(0.2);
    // Comes after 0.2 of 0.5 seconds. The running order is irrevocable, so this Stop must leave it
    // alone.
    actor().PlayAction(make<WdUnitAction>(WdUnitActionType::Stop));
    EXPECT_TRUE(actor().HasAction(WdUnitActionType::Wait));
    // Runs beside the order in progress instead of taking its place; at 0.6 seconds both must have
    // finished.
    actor().PlayParallelAction(wait(100, false, beside));
    seconds(0.4);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(beside, 1);
    actor().PlayAction(make<WdUnitAction>(WdUnitActionType::Stop));
    // The second order would have been done about one second after the start, so waiting this long
    // shows that it was dropped and not merely late.
    seconds(1);
    EXPECT_EQ(second, 0);
    EXPECT_FALSE(actor().currentAction());
}

TEST_F(WorldTest, OrdersMayGiveNewOrders) {
    openWorld();
    int first = 0, next = 0, dropped = 0;
    auto action = wait(100, false, first);
    // Replaces the callback that wait() has set, so the new orders are given while the old one is
    // just finishing. The order queued behind it must go, and both new ones must run: 100, 50 and
    // 50 milliseconds fit well into the half second below.
    action->onDone = [&] { actor().PlayActions({wait(50, false, next), wait(50, false, next)}); };
    actor().PlayActions({action, wait(50, false, dropped)});
    seconds(0.5);
    EXPECT_EQ(next, 2);
    EXPECT_EQ(dropped, 0);
}

TEST_F(WorldTest, WhereNoWayLeadsTheHeroGivesUp) {
    openWorld();
    enter(0, 1);
    seconds(1.5);
    int arrived = 0;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = hero().pos() + WdVec{50, 0};
    walk->onDone = [&] { ++arrived; };
    // The wait behind the walk adds to the same counter and lasts 5 seconds. If giving up ended
    // only the walk, this wait would still be the current action below.
    actor().PlayActions({walk, wait(5000, false, arrived)});
    seconds(0.5);
    EXPECT_EQ(hero().state(), WdUnitState::Walk);
    EXPECT_TRUE(until([&] { return hero().state() == WdUnitState::Idle; }, 20));
    seconds(0.5);
    EXPECT_FALSE(actor().currentAction());
    EXPECT_EQ(arrived, 0);
}

TEST_F(WorldTest, NobodyWalksOnTheSpotWhileHeTalks) {
    openWorld();
    // The stick stays pushed while the talk begins, so he has to stop although the steering still
    // tells him to go.
    Input::steer({1, 0});
    frames(10);
    const Handle<> talk = run(nullptr, presenters().scripts()->PlayTalk(&hero(), "Where is the well?"));
    seconds(0.5);
    EXPECT_EQ(hero().state(), WdUnitState::Idle);
    Input::steer({});
    // Nobody presses a button here, so the talk is ended by hand.
    talk.stop();
}

// --- Areas

TEST_F(WorldTest, BarsAndNamesFadeWithTheAreaThatTheHeroLeaves) {
    openArea(WdAreaKey::partyVillage);
    seconds(1.5f);
    const CanvasGroup& bars = *presenters().ui()->gaugePresenter->get<CanvasGroup>();
    // They stay away while somebody talks.
    ASSERT_TRUE(until([&] { return presenters().scripts()->OnTouch(), bars.alpha == 1; }, 10));
    // The change is started directly, so that the frames in which the curtain closes can be
    // watched.
    world().ChangeArea({WdAreaKey::Build(101, 1, WdPartyAreaType::Battle), WdAreaEntranceMethod::Gate, {}});
    // Both must be true in the same frame: a bar that is still visible when all is black would
    // shine through the curtain.
    EXPECT_TRUE(
        until([&] { return presenters().mainCam()->blackMask->opacity() == 1 && bars.alpha == 0; }, 1));
    EXPECT_TRUE(until([&] { return bars.alpha == 1; }, 2));
}

TEST_F(WorldTest, HowEverTheHeroComesInItCanBeHitAndTouchesGates) {
    openWorld();
    enter(0, 1);  // to where gates lead back and forth
    // The hero walks in once to the end and once cut short by StopAction(). Both ways have to give
    // back his collider and his interaction, which are off on the way in.
    for (bool interrupted : {false, true}) {
        enter(interrupted ? 0 : 1, 1);
        ASSERT_TRUE(until([&] { return !actor().unitCore->coll2D->enabled(); }, 2)) << "it walks in";
        EXPECT_FALSE(hero().interaction);
        EXPECT_FALSE(presenters().scripts()->isPlaying()) << "told at once that the way back is closed";
        if (interrupted) actor().StopAction();  // as a blow or a story does
        // After an interruption nothing is left to wait for, so 0.1 must do; the whole walk gets
        // up to 4.
        EXPECT_TRUE(until([&] { return hero().interaction; }, interrupted ? 0.1f : 4));
        EXPECT_TRUE(actor().unitCore->coll2D->enabled());
        const WdAreaKey area = world().area->key();
        // With the collider on again he may touch the gate that he came through. A second later he
        // must be neither elsewhere nor on his way.
        seconds(1);
        EXPECT_TRUE(world().area->key() == area && !world().IsMovingArea()) << "sent back through its gate";
    }
}

TEST_F(WorldTest, ABlastDoesntFollowTheHeroIntoTheNextArea) {
    openWorld();
    enter(1, 1);
    auto blast = make<WdDamageSet>();
    // The blow lands after 0.4 seconds, and the wait in the next area is 0.5. Had it followed him,
    // the 20 would be missing from his life by then.
    blast->delay = 0.4f;
    blast->damages = {{{}, hero().key(), 20}};
    hero().Hit(*blast);
    enter(1, 2);
    seconds(0.5);
    EXPECT_EQ(hero().hpRate(), 1);
}

TEST_F(WorldTest, WhoComesInWhileABlowPushesHimIsntLockedInBehindTheGate) {
    openWorld();
    enter(1, 1);
    enter(1, 2);
    // Pushes the body as a blow would, just after he has come in. If that carried him past the
    // gate's barrier, steering down would no longer bring him a whole unit lower.
    actor().get<Body>()->setVelocity({0, 3});
    seconds(1);
    const float before = hero().pos().y;
    Input::steer({0, -1});
    seconds(1);
    Input::steer({});
    EXPECT_LT(hero().pos().y, before - 1);
}

TEST_F(WorldTest, WhoHoldsOnThroughAGateDoesntWalkBackIntoIt) {
    openArea(WdAreaKey::village);
    const WdAreaKey garden = WdAreaKey::Build(0, 2);
    // The stick is held from before the change until well after it. Only letting go and pushing
    // anew, as below, may lead him through the gate again.
    Input::steer({0, 1});
    enter(0, 2);
    seconds(3);
    EXPECT_EQ(world().area->key(), garden);
    Input::steer({});
    // The release has to last some frames, or the game might not see that the stick was let go.
    frames(2);
    Input::steer({0, 1});  // now he means it
    EXPECT_TRUE(until([&] { return world().area->key() == WdAreaKey::village; }, 3));
    Input::steer({});
}

TEST_F(WorldTest, WhoHoldsOnSlantwiseThroughAGateWalksAwayBesideIt) {
    openArea(WdAreaKey::village);
    for (const float side : {-1.f, 1.f}) {
        Input::steer({side * 0.56f, 0.83f});  // as a finger may: farther aside than the gate takes him
        enter(0, 2);
        seconds(3);
        // Multiplied by side, so one check serves both directions: 0.5 to the left is -1 times
        // -0.5.
        EXPECT_GT(side * (hero().pos().x - world().lastGate->pos().x), 0.3f);
        Input::steer({});
        // Back to the village, so the second side starts from the same area.
        enter(0, 1);
    }
}

TEST_F(WorldTest, WhoHoldsOnDoesntTryTheDoorThatClosedBehindHim) {
    openWorld();
    enter(1, 1);
    // Held through the change, so he would run into the closed door at once if the old push still
    // counted as a wish.
    Input::steer({0, 1});
    enter(1, 2);
    seconds(2);
    EXPECT_FALSE(presenters().scripts()->hasMonologue()) << "he is told that it has closed";
    Input::steer({});
}

TEST_F(WorldTest, WhoHoldsOnWalksPastStairsThatClosedBehindHim) {
    openWorld();
    enter(1, 3);
    Input::steer({0, 1});
    enter(1, 4);
    seconds(2);
    // Here it isn't enough to stay: he must have got past the stairs he came by, higher than their
    // gate.
    EXPECT_GT(hero().pos().y, world().lastGate->pos().y);
    Input::steer({});
}

TEST_F(WorldTest, AFallenHeroLeavesAnUmbrellaAndComesBack) {
    openWorld();
    enter(1, 1);
    // On his way in the hero may not have his navigation yet. Without this wait, finding it off
    // after his death would prove nothing.
    ASSERT_TRUE(until([&] { return hero().interaction && actor().nav->enabled(); }));
    hero().Kill();
    frames(1);
    EXPECT_FALSE(actor().nav->enabled());
    seconds(1.1);
    EXPECT_TRUE(shown("Rip"));
    // Only the anchor of the picture is moved, so his place in the world stays as it was, as the
    // check with the stick shows.
    EXPECT_FLOAT_EQ(actor().anchorNode->localPosition().y, 100) << "its body is out of sight";
    const WdVec place = hero().pos();
    Input::steer({1, 0});
    seconds(0.3);
    EXPECT_EQ(hero().pos(), place);
    Input::steer({});

    // Life comes first, then the figure. OnBack() has to undo all that his death did: the
    // umbrella, the lifted body and the navigation.
    hero().stats()->RecoverAll();
    actor().OnBack();
    EXPECT_FALSE(shown("Rip"));
    EXPECT_FLOAT_EQ(actor().anchorNode->localPosition().y, 0);
    EXPECT_TRUE(actor().nav->enabled());
}

// --- Camera

namespace {
// A target without a body, which the camera can follow to whatever place the test writes into it.
struct Spot : Object, WdICamTarget {
    Vec3 at;
    Vec3 camFocusPos() const override { return at; }
    Vec3 talkBoxPos() const override { return at; }
};
}  // namespace

TEST_F(WorldTest, TheCameraFollowsCalmly) {
    openWorld();
    WdCamera& camera = *presenters().mainCam();
    auto spot = make<Spot>();
    camera.SetTarget(spot, 0);
    // Gives the camera time to fill its samples with the resting place, so that the steps below
    // start from 0.
    seconds(0.5);
    auto x = [&] { return camera.node().localPosition().x; };
    spot->at = {16, 0};
    frames(1);
    EXPECT_NEAR(x(), 1, 0.01f);  // one of the 16 samples of a quarter of a second
    frames(7);
    // After 8 frames half of the samples see the new place: 8 times 16 plus 8 times 0, divided by
    // 16, is 8. After 16 frames none of the old ones is left.
    EXPECT_NEAR(x(), 8, 0.01f);
    frames(8);
    EXPECT_NEAR(x(), 16, 0.01f);

    auto other = make<Spot>();
    camera.SetTargets({spot, other}, 0);
    EXPECT_FLOAT_EQ(x(), 8) << "at once, in the middle of both";
    const auto before = camera.SetTarget(other, 0.5f);
    // SetTarget() hands back the targets that it replaces, so a caller can restore them later.
    EXPECT_EQ(before.size(), 2u);
    seconds(0.25);
    // Half of the 0.5 seconds is over, so x should be about halfway from 8 to 0. The tolerance
    // leaves room for the easing.
    EXPECT_NEAR(x(), 4, 0.7f);
    seconds(0.4);
    EXPECT_FLOAT_EQ(x(), 0);

    camera.Zoom(EaseType::easeOutQuad, 0, 2);
    EXPECT_FLOAT_EQ(camera.orthographicSize(), 4);
    // One nod in the other doesn't bring it closer for good.
    camera.PlayZoomInAndBackEffect();
    // The second nod starts while the first is under way. If it took the size of that moment for
    // its base, the camera would end nearer than 4.
    frames(5);
    camera.PlayZoomInAndBackEffect();
    seconds(1);
    EXPECT_FLOAT_EQ(camera.orthographicSize(), 4);

    // Another window shows more of the world, but isn't nearer to it.
    camera.PlayZoomInAndBackEffect();
    // Height grows from 1280 to 1600 at the same width, so the size grows alike: 4 times 1600 /
    // 1280 is 5. The nod under way must not bring back the old 4.
    Input::resize({720, 1600});
    seconds(1);
    EXPECT_FLOAT_EQ(camera.orthographicSize(), 5);
    Input::resize({720, 1280});
    frames(1);
    EXPECT_FLOAT_EQ(camera.orthographicSize(), 4);

    // While an edge of the window is dragged, pixels of the pictures stay as large as they are, or grow
    // calmly to the next whole size.
    auto pixels = [&] { return Input::screen.y / (camera.orthographicSize() * 2 * 32); };
    // A size of 10 in a window 1600 high gives 1600 / (10 * 2 * 32) = 2.5 pixels. Both zooms have
    // to end at 3, one of them not starting from a round value.
    for (const float zoom : {1.f, 0.87f}) {
        Input::resize({720, 1600});
        camera.Zoom(EaseType::easeOutQuad, 0, zoom);
        camera.SetAreaZoom(zoom);
        seconds(0.3);
        float last = pixels();
        for (int width = 720; width <= 900; width += 6) {
            Input::resize({float(width), 1600});
            frames(1);
            // Compared with the step before and not with the start, so slow growth is fine and
            // only a jump fails.
            EXPECT_LT(std::abs(pixels() - last), 0.25f) << zoom << ": " << width;
            last = pixels();
        }
        seconds(0.3);
        EXPECT_FLOAT_EQ(pixels(), 3) << zoom;
    }
    Input::resize({720, 1280});
}

TEST_F(WorldTest, TwoWeaponsAreCompletedOneAfterTheOther) {
    openWorld();
    WdCamera& camera = *presenters().mainCam();
    std::vector<float> times;
    float time = 0;
    // Both are asked for at once. If they ran together, the two times would be equal; one after
    // the other, the second is twice the first.
    for (int i = 0; i < 2; ++i) camera.evo->Play(&hero(), [&] { times.push_back(time); });
    for (; time < 6; time += frameTime) frames();
    ASSERT_EQ(times.size(), 2u);
    EXPECT_NEAR(times[1], 2 * times[0], 0.1f);
    EXPECT_FALSE(camera.evo->isPlaying);
    // Looks into the pool, because a circle that was not given back would stay in the scene
    // without anybody holding it.
    for (const Ref<GoItem>& item : AutoWired<GoPooler>()->GetAliveItems())
        EXPECT_FALSE(cast<WdCamEvoCircle>(item)) << "its light is left";
}

TEST_F(WorldTest, WhoMinimisesTheWindowWhileAWeaponIsCompletedFindsTheMenu) {
    openWorld();
    presenters().mainCam()->evo->Play(&hero(), nullptr);
    seconds(1);
    // Sends the event of a minimised window one second into the effect, when the white panel may
    // be covering everything.
    Input::onPause.Fire(true);
    seconds(3);
    EXPECT_TRUE(App::mainUI->HasPopup());
    EXPECT_FALSE(App::mainUI->blinkPanel->cv->enabled()) << "all is white";
}

TEST_F(WorldTest, TheCameraFindsBackFromATalkDuringWhichAWeaponWasCompleted) {
    openWorld();
    enter(0, 1);
    seconds(3);
    const Ref<WdNpc> npc = world().area->npcs.begin()->second;
    int done = 0;
    Handle<> talk = run(nullptr, presenters().scripts()->PlayTalk(npc, "Hello"));
    // The effect moves the camera while it belongs to the talk, so each of them may restore
    // targets that the other has set. In the end only the hero may be left as a target.
    presenters().mainCam()->evo->Play(&hero(), [&] { ++done; });
    seconds(1);
    press(PadButton::A);
    // Exactly one call is expected: the callback must neither get lost in the talk nor come twice.
    EXPECT_TRUE(until([&] { return talk.done() && done == 1; }));
    seconds(0.6);
    EXPECT_EQ(presenters().mainCam()->targets, WdCamera::Targets{Ref<WdICamTarget>(&hero())});
}

// --- Bars

TEST(UnitGaugeTest, AHerosBarGrowsWithItsLife) {
    // The width goes up in steps and not in proportion: 40 and 65 both give 60, 75 and 85 both
    // give 70, and twice the life of 100 adds only 10.
    for (auto [life, width] : {std::pair{40, 60}, {65, 60}, {75, 70}, {85, 70}, {100, 80}, {200, 90}})
        EXPECT_EQ(WduHeroHpGauge::WidthFor(float(life)), float(width)) << life;
}
