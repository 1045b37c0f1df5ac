// What the things of an area do for a hero who comes to them.
#include "engine/motion/NavGrid.hpp"
#include "game/app/GoEffect.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdTrial.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdObjectActor.hpp"
#include "game/views/WdUnitDcWaypoint.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleItemTypes.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldService.hpp"
#include "tests/game/AppTest.hpp"

// Fixture for tests that play in a running world. enter() must come first, for the accessors below
// look through pointers that are filled only once the World scene has loaded. After that put() and
// touch() set up a meeting, go() changes the area and clearArea() empties a floor. Results are
// read from the record's value, the bag or the presenters, mostly after some seconds of play,
// since few of them come at once.
class ThingsTest : public AppTest {
  protected:
    AutoWired<WorldService> worldService;
    AutoWired<WdMaterialService> materials;
    AutoWired<WdObjectService> objects;
    AutoWired<GoPooler> goPooler;

    World& world() { return *worldService->world; }
    // Looked up anew at each call, so after a change of area the same words mean the new one. A
    // Ref kept from before still holds a thing of the old area.
    WdArea& area() { return *world().area; }
    WdHero& hero() { return *world().hero; }
    bool canMove() { return worldService->presenters->heroPresenter()->CanMove(); }

    /// The real world scene, in a new world that begins there.
    void enter(WdAreaKey key) {
        // The world is readied before the scene is loaded, with a fixed hour and seed, so that
        // each run begins alike.
        openTest();
        WdTrial::ForgetScenes();
        WdTrial::ReadyWorld({.key = key, .hour = 12, .seed = 5});
        scene("World");
        // The order of the three matters: canMove() goes through the presenters and is asked only
        // once world and hero are there. ASSERT_TRUE needs a void function and leaves just this
        // helper; the test itself goes on.
        ASSERT_TRUE(until([&] { return worldService->world && worldService->world->hero && canMove(); }));
        seconds(1);
    }
    Ref<WdObject> thing(int code) {
        // Gives the first thing with this code, or null if there is none. Some tests use the null
        // to show that a thing has gone.
        for (const auto& [no, obj] : area().objects)
            if (obj->code() == code) return obj;
        return nullptr;
    }
    /// A new thing beside the hero.
    Ref<WdObject> put(int code, const std::string& value = "") {
        // It lies 1.5 to the right of where the hero stands now, so a test that wants it elsewhere
        // moves him first.
        const WdVec place = hero().pos() + WdVec(1.5f, 0);
        const Ref<WdObjectEntity> record = objects->NewObject(area().key(), code, place);
        // The value goes into the record before the object is made from it and booted, so that
        // neither step meets the old one.
        record->value = value;
        const auto obj = make<WdObject>(record);
        obj->Boot(world());
        area().AddObject(obj, true);
        frames(2);
        return obj;
    }
    /// The hero stands a step away and is sent there.
    void touch(const Ref<WdObject>& obj) {
        ASSERT_TRUE(obj);
        // He is placed one below the gate position and given two frames there before he chooses.
        // Choose() stands for a tap on the thing; tests of walking steer him instead.
        hero().SetPosition(obj->gatePos() + WdVec(0, -1));
        frames(2);
        hero().Choose(obj);
    }
    void go(WdAreaKey to) {
        // ChangeArea() doesn't finish at once, hence the wait for the new key. Things must be
        // looked up again with thing() afterwards.
        world().ChangeArea({to, WdAreaEntranceMethod::Boot, {}});
        ASSERT_TRUE(until([&] { return area().key() == to; }));
        seconds(0.2f);
    }
    void clearArea() {
        // Kills them without a fight. The half second lets the gates notice that nobody is left
        // before a test goes up to them.
        for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(area().enemies)) enemy->Kill();
        seconds(0.5f);
    }
};

/// Counts what the world tells.
struct Count : Object {
    // Shared by both handlers. A test hooks up just one of them, so the number belongs to that
    // event alone.
    int count = 0;
    void OnSkill(WdSkillKey) { ++count; }
    void OnAttack(Ref<WdDamageSet>) { ++count; }
};

TEST_F(ThingsTest, AVillageGateAsksFirst) {
    enter({0, 1});
    // One whole question: it comes within three seconds, holds back the change of area, and stays
    // away for two seconds after it is closed. The stick is let go before the popup is hidden, or
    // he would walk on and be asked again.
    const auto asks = [&] {
        EXPECT_TRUE(until([] { return App::mainUI->HasPopup(); }, 3));
        EXPECT_FALSE(world().IsMovingArea());
        seconds(1);
        Input::steer({});
        App::mainUI->popups.back()->Hide();
        seconds(2);
        EXPECT_FALSE(App::mainUI->HasPopup());  // once is enough
    };
    touch(thing(226));
    asks();
    // Two below the gate, so that this time he has to walk there himself.
    hero().SetPosition(thing(226)->gatePos() + WdVec(0, -2));
    seconds(0.2);
    for (int i = 0; i < 2; ++i) {
        Input::steer({0, 1});  // who walks in is asked too, and so is who walks on from where he was asked
        asks();
    }
    hero().SetPosition(thing(226)->gatePos() + WdVec(0, -2));
    Input::steer({0, 1});
    ASSERT_TRUE(until([] { return App::mainUI->HasPopup(); }, 3));
    seconds(0.5);
    // Unlike in asks(), the stick is still held up while the popup closes, and even so no second
    // one may follow.
    press(Key::Escape);
    seconds(1);
    EXPECT_FALSE(App::mainUI->HasPopup()) << "he only holds on";
    Input::steer({});
}

TEST_F(ThingsTest, APopupComesOutOfTheDark) {
    enter({0, 1});
    // A panel that is switched off counts as clear, whatever alpha it was left with.
    const auto dark = [] {
        return App::mainUI->blinkPanel->cv->enabled() ? App::mainUI->blinkPanel->cg->alpha : 0;
    };
    // Patience is how long the popup stays open after its first check: 0.2 s and then the rest, so
    // 0.8 s more in the first round and 0.15 s in the second. Either way the dark must be gone
    // half a second after closing.
    for (const float patience : {1.f, 0.35f}) {
        touch(thing(821));
        ASSERT_TRUE(until([] { return App::mainUI->HasPopup(); }, 3));
        EXPECT_GT(dark(), 0.7f);
        seconds(0.2f);
        EXPECT_GT(dark(), 0.05f);
        picture("clearing");
        seconds(patience - 0.2f);
        App::mainUI->popups.back()->Hide();
        seconds(0.5f);
        EXPECT_EQ(dark(), 0) << "also for who closes it at once";
    }
}

TEST_F(ThingsTest, WhoComesInAndTurnsRoundGoesOutAgain) {
    enter({0, 1});
    // He comes in by the gate instead of being set down by Boot, and from the village, which is
    // where the way out has to lead back to.
    world().ChangeArea({WdAreaKey{99, 1}, WdAreaEntranceMethod::Gate, {}});
    ASSERT_TRUE(until([&] { return area().key().IsGym() && canMove(); }));
    seconds(3);
    Input::steer({0, 1});
    EXPECT_TRUE(until([&] { return area().key() == WdAreaKey::village; }, 4));
    Input::steer({});
}

TEST_F(ThingsTest, TheWayOutSaysWhereItLeadsToWhoHasWalkedThere) {
    enter({0, 1});
    // Puts him so far below the way out, lets him walk for a tenth of a second if asked to, and
    // reads the label half a second later. Near without a step shows nothing, near after a step
    // shows it, and four away shows nothing again.
    const auto says = [&](float away, bool walks) {
        hero().SetPosition(thing(252)->gatePos() - WdVec(0, away));
        if (walks) Input::steer({0, 1});
        seconds(0.1);
        Input::steer({});
        seconds(0.5);
        return shown("Back to the title");
    };
    EXPECT_FALSE(says(0.4f, false)) << "he has only just come";
    EXPECT_TRUE(says(0.6f, true));
    EXPECT_FALSE(says(4, false));
}

TEST_F(ThingsTest, WhoWalksUpToTheWayOutStopsBeforeIt) {
    for (const WdAreaKey village : {WdAreaKey::village, WdAreaKey::partyVillage}) {
        enter(village);
        // Held as a WdUnit so that it can be compared with the hero's target below.
        const Ref<WdUnit> door = thing(252);
        // Three lanes, left of the middle, on it and right of it, each begun two below the door.
        for (float aside : {-0.4f, 0.f, 0.4f}) {
            hero().SetPosition(door->pos() + WdVec(aside, -2));
            Input::steer({0, 1});
            seconds(1.2f);
            Input::steer({});
            seconds(0.2f);
            // A smaller y is nearer to the viewer, so he has to end up below the door to be seen
            // in front of it. It must be his target as well, so that a press would use it.
            EXPECT_LT(hero().pos().y, door->pos().y) << "it hides him in act " << village.act;
            EXPECT_TRUE(hero().target == door) << "in act " << village.act;
        }
    }
}

TEST_F(ThingsTest, WhoStoodBesideTheWayOutWhenTheGameWasSavedIsntLockedIn) {
    enter(WdAreaKey::village);
    hero().SetPosition(thing(252)->pos() - WdVec(2, 0));
    seconds(0.5);
    // A distance below zero means here that no way leads from his cell to the starting place; zero
    // itself is fine.
    EXPECT_GE(NavGrid::distance(Cell::at(hero().pos()), Cell::at(area().GetStartingPos()), {}), 0);
}

TEST_F(ThingsTest, AVillageFromAnOldSaveStandsAsItIsPlannedNow) {
    enter({0, 1});
    // A copy of the place, taken before the record is changed, to compare with after the return.
    const WdVec planned = thing(252)->pos();
    // Only the record is changed, as an old save would have it. Leaving and coming back then sets
    // the village up from that record.
    thing(252)->entity->pos = thing(226)->pos() + WdVec(1, 0);  // once the way out was beside the cellar
    go({1, 2});
    go({0, 1});
    EXPECT_EQ(thing(252)->pos(), planned);
}

TEST_F(ThingsTest, GatesOfAFloorOpenWhenNobodyIsLeft) {
    enter({1, 2});
    const Ref<WdObject> down = thing(221);
    // With enemies about, the same touch that works further down must leave him on this floor for
    // two whole seconds.
    touch(down);
    seconds(2);
    EXPECT_EQ(area().key(), WdAreaKey::Build(1, 2));
    clearArea();
    touch(down);
    ASSERT_TRUE(until([&] { return area().key() == WdAreaKey::Build(1, 3); }));
}

TEST_F(ThingsTest, WhoIsOnHisWayToSomethingPassesOverTheStairs) {
    enter({1, 2});
    clearArea();
    const Ref<WdObject> down = thing(221);
    // This place is for put(): the cup comes to lie at 1.5 right of the stairs and 2 below them.
    hero().SetPosition(down->pos() + WdVec(0, -2));
    const Ref<WdObject> cup = put(241);
    // From up here the straight line to the cup runs across the stairs: halfway between (-1.5,
    // 2.8) and (1.5, -2) lies (0, 0.4), seen from them. He must reach the cup without being taken
    // down.
    hero().SetPosition(down->pos() + WdVec(-1.5f, 2.8f));
    frames(2);
    hero().Choose(cup);
    EXPECT_TRUE(until([&] { return cup->IsDead(); }, 4));
    // Now by stick, sideways and a little below the stairs, until he is more than one past them.
    hero().SetPosition(down->pos() + WdVec(-1.5f, -1.1f));
    Input::steer({1, 0});
    EXPECT_TRUE(until([&] { return hero().pos().x > down->pos().x + 1; }, 2));
    Input::steer({});
    // Standing this near without steering isn't enough to go down; the push upwards that follows
    // is.
    hero().SetPosition(down->pos() + WdVec(0, -0.8f));  // he might have stopped on them, too
    seconds(0.3f);
    EXPECT_FALSE(world().IsMovingArea());
    Input::steer({0, 1});
    EXPECT_TRUE(until([&] { return area().key() == WdAreaKey::Build(1, 3); }, 4));
    Input::steer({});
}

TEST_F(ThingsTest, AClosedWaySaysSoOnceAndHoldsNobodyUp) {
    enter({1, 2});
    const Ref<WdIScriptPresenter> scripts = worldService->presenters->scripts();
    // Walks him against the stairs for a second, from 1.8 below. The floor isn't cleared in this
    // test, so they stay closed both times.
    const auto bump = [&] {
        hero().SetPosition(thing(221)->pos() + WdVec(0, -1.8f));
        seconds(0.1f);
        Input::steer({0, 1});
        seconds(1);
        Input::steer({});
    };
    bump();
    EXPECT_TRUE(scripts->hasMonologue());
    EXPECT_TRUE(canMove());
    EXPECT_LT(hero().pos().y, thing(221)->pos().y - 0.4f) << "it would hide him";
    // The menu must open although words are showing, and must take them away, or the last check
    // could be fooled by the first monologue.
    press(PadButton::Menu);
    seconds(0.5f);
    EXPECT_TRUE(App::mainUI->HasPopup());
    EXPECT_FALSE(scripts->hasMonologue());
    press(Key::Escape);
    ASSERT_TRUE(until([&] { return canMove(); }, 1));
    bump();
    EXPECT_FALSE(scripts->hasMonologue()) << "he has heard it";
}

TEST_F(ThingsTest, WhoStandsBeforeStairsThatOpenWalksIn) {
    // Once he lets go before the floor is cleared and must stay until he steers again, once he
    // pushes on all the time. In the second case he may already be through after clearArea(), so
    // the floor is checked in the first only.
    for (const bool letsGo : {true, false}) {
        enter({1, 2});
        hero().SetPosition(thing(221)->pos() + WdVec(0, -1.5f));
        seconds(0.1f);
        Input::steer({0, 1});
        seconds(0.5f);
        if (letsGo) Input::steer({});
        clearArea();
        if (letsGo) EXPECT_EQ(area().key(), WdAreaKey::Build(1, 2)) << "he only stands there";
        Input::steer({0, 1});
        EXPECT_TRUE(until([&] { return area().key() == WdAreaKey::Build(1, 3); }, 2));
        Input::steer({});
    }
}

TEST_F(ThingsTest, WhoWalksStraightOnStaysOnARestFloor) {
    for (const WdAreaKey floor : {WdAreaKey{1, 3}, {2, 4}, {3, 4}, {4, 4}}) {
        enter(floor);
        // He starts right below the gate and walks away from it for six seconds, the line a player
        // takes without thinking.
        hero().SetPosition(thing(226)->gatePos() + WdVec(0, -1));
        Input::steer({0, -1});
        seconds(6);
        Input::steer({});
        EXPECT_TRUE(area().key() == floor && !world().IsMovingArea()) << floor.act;
        // Whoever takes one cup loses the others too, so all three still being there shows that
        // none was touched.
        EXPECT_TRUE(thing(241) && thing(242) && thing(243)) << "he has drunk something";
    }
}

TEST_F(ThingsTest, ALockedGateWantsItsKeyAndKeepsIt) {
    enter({1, 4});
    clearArea();
    const Ref<WdObject> gate = thing(238);
    ASSERT_TRUE(gate);
    // Read from the gate itself, so the test holds whichever key this floor asks for. The check
    // above zero makes sure that it is locked at all.
    const int key = WdGateValue::From(gate->entity->value).keyRequired;
    ASSERT_GT(key, 0);
    touch(gate);
    seconds(2);
    EXPECT_FALSE(world().IsMovingArea());

    materials->AddToBag(key, 1, false);
    touch(gate);
    seconds(1);
    // One second after the touch the gate is already opening, and an order to walk away must not
    // call it off.
    hero().WalkTo(hero().pos() + WdVec(0, -3));  // the player can't change his mind now
    ASSERT_TRUE(until([&] { return area().key() == WdAreaKey::Build(1, 5); }));
    // The key is still in the bag on the next floor: the gate asks for it but doesn't use it up.
    EXPECT_TRUE(materials->GetAtBag(key));
}

TEST_F(ThingsTest, WhoHasTheKeyWalksThroughALockedGate) {
    enter({1, 4});
    clearArea();
    const Ref<WdObject> gate = thing(238);
    materials->AddToBag(WdGateValue::From(gate->entity->value).keyRequired, 1, false);
    // Here he walks in from below instead of choosing the gate. The stick is let go after a
    // second, and what he has begun must run to its end without it.
    hero().SetPosition(gate->gatePos() - WdVec(0, 1.5f));
    seconds(0.2);
    Input::steer({0, 1});
    seconds(1);
    Input::steer({});
    EXPECT_TRUE(until([&] { return area().key() == WdAreaKey::Build(1, 5); }));
}

TEST_F(ThingsTest, WhoTapsOnIsNotToldOfTheMissingKeyAgain) {
    enter({1, 4});
    clearArea();
    const Ref<WdIScriptPresenter> scripts = worldService->presenters->scripts();
    touch(thing(238));
    ASSERT_TRUE(until([&] { return scripts->hasMonologue(); }, 3));
    int words = 0;
    for (int i = 0; i < 5; ++i) {
        // Counts only words that begin anew: none before the press and some after it adds 1. The
        // first monologue, still open at the first press, adds nothing, and neither does closing
        // it.
        const bool before = scripts->hasMonologue();
        press(PadButton::A);
        seconds(0.3f);
        words += scripts->hasMonologue() && !before;
    }
    EXPECT_EQ(words, 0);
}

TEST_F(ThingsTest, TheMissingKeyIsNamedOnce) {
    enter({1, 4});
    clearArea();
    const Ref<WdIScriptPresenter> scripts = worldService->presenters->scripts();
    touch(thing(238));
    ASSERT_TRUE(until([&] { return scripts->hasMonologue(); }, 3));
    seconds(2);
    // One press ends the words, and two seconds later no others may have taken their place.
    press(PadButton::A);
    seconds(2);
    EXPECT_FALSE(scripts->hasMonologue());
}

TEST_F(ThingsTest, OnlyTheLastLockedGateHintsAtItsKey) {
    enter({1, 4});
    clearArea();
    WdGateValue value;
    value.keyRequired = 427;
    // The same key for both gates; only the place they lead to differs, floor 7 of act 1 and of
    // act 4. The hint is expected for the second alone.
    for (const int act : {1, 4}) {
        value.to = WdAreaKey::Build(act, 7);
        touch(put(238, value.Serialize()));
        // Each look also touches the screen, which moves the talk along to its next words. For act
        // 1 all six seconds have to pass without the hint.
        const auto isHinted = [&] {
            worldService->presenters->scripts()->OnTouch();
            return shown("The keyhole has");
        };
        EXPECT_EQ(until(isHinted, 6), act == 4);
    }
}

// Two of material 13, the reward in the chest tests, so a chest that gave twice would leave 4 in
// the bag.
static const std::vector<WdUnitRewardValue> twoLogs{{WdResourceType::Material, 13, 2}};

TEST_F(ThingsTest, AChestGivesOnce) {
    enter({1, 2});
    clearArea();
    WdChestValue value;
    value.rewards = twoLogs;
    const Ref<WdObject> chest = put(51, value.Serialize());
    touch(chest);
    // Fifty tries over five seconds, so some fall before, some during and some after the opening.
    for (int i = 0; i < 50; ++i) {
        chest->OnTarget(hero());  // impatient
        seconds(0.1f);
    }
    // Parsed again from the record, since the local value is only what the chest began with.
    EXPECT_TRUE(WdChestValue::From(chest->entity->value).opened);
    ASSERT_TRUE(materials->GetAtBag(13));
    EXPECT_EQ(materials->GetAtBag(13)->amount, 2);
    EXPECT_NE(hero().target, Ref<WdUnit>(chest)) << "an empty box stays marked";
}

TEST_F(ThingsTest, AChestThatIsLeftTooSoonStaysFull) {
    enter({1, 2});
    clearArea();
    WdChestValue full;
    full.rewards = twoLogs;
    const Ref<WdObject> chest = put(51, full.Serialize());
    touch(chest);
    // This sound marks the moment between: the opening has begun, the reward isn't given yet. An
    // empty list is checked first, as back() needs at least one entry.
    ASSERT_TRUE(until([&] { return !sounds.empty() && sounds.back().ends_with("unlock"); }));
    // Takes the actor away in the middle of it, as leaving the area would. The record must still
    // say closed and full a second later.
    goPooler->Return(cast<WdObjectActor>(chest->actor));
    seconds(1);
    const auto value = WdChestValue::From(chest->entity->value);
    EXPECT_FALSE(value.opened);
    EXPECT_FALSE(value.rewards.empty());
}

TEST_F(ThingsTest, ALockedChestTakesItsKeyInTheVillageOnly) {
    WdChestValue value;
    value.locked = 424;
    value.rewards = twoLogs;
    enter({1, 2});
    clearArea();
    // The keys are in the chest at home, not in the bag, which is why the box out on the floor
    // can't be opened and names the key instead.
    materials->AddToChest(424, 2, false);
    Ref<WdObject> chest = put(52, value.Serialize());
    touch(chest);
    seconds(3);
    EXPECT_TRUE(shown("Root Key"));
    EXPECT_FALSE(WdChestValue::From(chest->entity->value).opened);

    go(WdAreaKey::village);
    // A second box from the same value, since the first stayed behind on its floor. Opening it
    // uses up one key, 2 down to 1.
    chest = put(52, value.Serialize());
    touch(chest);
    seconds(3);
    EXPECT_TRUE(WdChestValue::From(chest->entity->value).opened);
    EXPECT_EQ(materials->GetAtChest(424)->amount, 1);
}

TEST_F(ThingsTest, APlateGivesItsSkillOnce) {
    enter({101, 1, WdPartyAreaType::Gold});
    WdPartyRewardPlateValue value;
    value.reward = {WdRewardType::Skill, 101, 1};
    const Ref<WdObject> plate = put(111, value.Serialize());
    const auto counter = make<Count>();
    // Hooked up before the first step; put() has laid the plate 1.5 away, so he isn't on it yet.
    world().eventBus->onSkillLevelUp.Add(counter.get(), &Count::OnSkill);
    seconds(1);
    for (int step = 0; step < 6; ++step) {  // on and off the plate
        // Even steps put him 0.1 from its middle, odd ones 2 away. That makes three visits, at
        // steps 0, 2 and 4, for one skill.
        hero().SetPosition(plate->pos() + WdVec(step % 2 ? 2 : 0.1f, 0));
        seconds(0.3f);
    }
    seconds(1);
    EXPECT_EQ(counter->count, 1);
    EXPECT_TRUE(WdPartyRewardPlateValue::From(plate->entity->value).received);
}

TEST_F(ThingsTest, WhoTakesOneCupLeavesTheOthers) {
    enter({1, 3});
    const Ref<WdObject> nettle = thing(241), honey = thing(242);
    // Close enough to read its name, too far to take it.
    hero().SetPosition(honey->pos() + WdVec(0, -0.7f));
    seconds(0.3f);
    EXPECT_FALSE(honey->IsDead()) << "he only passes by";
    EXPECT_TRUE(shown("Honey Cup"));
    hero().SetPosition(nettle->pos() + WdVec(-1, 0));
    hero().Choose(honey);  // behind the first one
    seconds(0.4f);
    EXPECT_FALSE(nettle->IsDead()) << "on the way to another";
    // 0.4 left of the middle and one below, so walking up takes him over the edge rather than the
    // centre.
    hero().SetPosition(nettle->pos() + WdVec(-0.4f, -1));
    frames(2);
    Input::steer({0, 1});  // over its edge
    seconds(1);
    Input::steer({});
    EXPECT_TRUE(nettle->IsDead());
    // The Ref still answers for a cup that was removed, while thing() finds the third no longer.
    // One potion in the book shows that the others vanished without being drunk.
    EXPECT_TRUE(honey->IsDead());
    EXPECT_FALSE(thing(243));
    ASSERT_TRUE(world().player()->battleBook);
    EXPECT_EQ(world().player()->battleBook->potions.size(), 1u);
}

TEST_F(ThingsTest, ARollingPanHurtsTwiceASecondAtMost) {
    enter({1, 2});
    clearArea();
    put(702, WdTrapValue().Serialize());
    const auto hits = make<Count>();
    world().eventBus->onAttack.Add(hits.get(), &Count::OnAttack);
    for (int i = 0; i < 60; ++i) {
        // The pan rolls on, so he is set beside it again at every step. Sixty steps of 0.1 s make
        // six seconds, and two hits a second allow 12.
        hero().SetPosition(thing(702)->pos() + WdVec(1.5f, 0));
        seconds(0.1f);
    }
    EXPECT_GT(hits->count, 0);
    EXPECT_LE(hits->count, 12);
}

TEST_F(ThingsTest, ALeverLetsGoOfTheHeroWhateverHappens) {
    enter({1, 5});
    BeanContainer::GetBean<WdAreaService>()->NewArea(WdAreaKey::empty, WdAreaKey::village);
    clearArea();
    const Ref<WdObject> lever = thing(101);
    // The collider is kept from the start, as the same one is asked before and after the lever.
    const Ref<Collider> drain = cast<WdObjectActor>(thing(223)->actor)->unitCore->coll2D;
    EXPECT_FALSE(drain->enabled());  // first the lever, then the way home
    touch(lever);
    ASSERT_TRUE(until([&] { return !canMove(); }));
    // Checked while the hero is still held, so the act is unlocked before the scene is over and
    // can't be lost by what breaks it off.
    EXPECT_TRUE(WdLands::IsUnlocked(WdSwitchValue::From(lever->entity->value).act));
    EXPECT_TRUE(until([&] { return drain->enabled(); }));
    // The lever's actor goes in the middle of its scene, and the hero must be let go even so.
    goPooler->Return(cast<WdObjectActor>(lever->actor));
    // The comma runs OnTouch() at each look, to click the words away, and hands on only canMove().
    EXPECT_TRUE(until([&] { return worldService->presenters->scripts()->OnTouch(), canMove(); }));
}

TEST_F(ThingsTest, DropsFlyToTheHeroOrStillLieThere) {
    enter({1, 2});
    clearArea();
    const WdVec here = hero().pos();
    // The two differ in amount so that the bag tells which one came: 2 means the first, lying 2.2
    // away, and not the second at 2.5.
    area().DropMaterial(13, 2, here + WdVec(2.2f, 0), here + WdVec(3, 0));
    area().DropMaterial(13, 1, here + WdVec(2.5f, 0), here + WdVec(3, 0));
    // Counts every drop in the current area, so the checks compare with the number at the start
    // and not with two.
    const auto near = [&] { return area().dropMaterials.size(); };
    const size_t all = near();
    seconds(0.75f);
    EXPECT_EQ(near(), all);
    seconds(0.5f);
    EXPECT_EQ(near(), all - 1);
    ASSERT_TRUE(materials->GetAtBag(13));
    EXPECT_EQ(materials->GetAtBag(13)->amount, 2);

    // The second one is in the air when the hero leaves.
    world().ChangeArea({WdAreaKey::Build(1, 1), WdAreaEntranceMethod::Boot, {}});
    seconds(0.1f);
    // Half a step brings the second one from 2.5 to 2 away, within reach, just as the area is
    // about to change.
    hero().SetPosition(here + WdVec(0.5f, 0));
    ASSERT_TRUE(until([&] { return area().key() == WdAreaKey::Build(1, 1); }));
    seconds(0.5f);
    // It isn't in the bag, and after the return it lies there again: neither lost nor counted
    // twice.
    EXPECT_EQ(materials->GetAtBag(13)->amount, 2);
    go(WdAreaKey::Build(1, 2));
    EXPECT_EQ(near(), all - 1);
}

TEST_F(ThingsTest, WhoStandsOnACupCanDrinkIt) {
    enter({1, 2});
    clearArea();
    const Ref<WdUnit> cup = put(241);
    hero().SetPosition(cup->pos());
    ASSERT_TRUE(until([&] { return hero().target == cup; }, 4));
    // Standing on it only marks it as his target. It takes the press to drink.
    EXPECT_FALSE(cup->IsDead());
    press(PadButton::A);
    EXPECT_TRUE(until([&] { return cup->IsDead(); }, 1));
}

TEST_F(ThingsTest, ATapOnWhatLiesThereFetchesIt) {
    enter({1, 2});
    clearArea();
    const WdVec there = hero().pos() + WdVec(3, 0);
    area().DropMaterial(13, 2, there, there);
    seconds(1);
    // It must not have come by itself in that second, or the tap would prove nothing.
    ASSERT_FALSE(materials->GetAtBag(13));
    tap(Camera::main()->worldToScreen(Vec2(there) + Vec2{0, 0.5f}));
    EXPECT_TRUE(until([&] { return materials->GetAtBag(13); }, 3));

    // The floor is cleared, so these stairs are open, and the tap lands close to them. He has to
    // fetch the drop without going down.
    const WdVec stairs = thing(221)->pos(), behind = stairs + WdVec(0.8f, 0.6f);
    hero().SetPosition(stairs + WdVec(0, -3));
    area().DropMaterial(21, 1, behind, behind);
    seconds(1);
    tap(Camera::main()->worldToScreen(Vec2(behind) + Vec2{0, 0.5f}));
    EXPECT_TRUE(until([&] { return materials->GetAtBag(21); }, 3)) << "it lies half behind open stairs";
    seconds(1);
    EXPECT_FALSE(world().IsMovingArea());

    const Ref<WdUnit> cup = put(241);
    ASSERT_TRUE(until([&] { return hero().target == cup; }, 4));
    // This drop lies at his feet and flies to him anyway, so a tap on it must go to the cup that
    // is his target.
    area().DropMaterial(13, 1, hero().pos(), hero().pos());
    tap(Camera::main()->worldToScreen(Vec2(hero().pos()) + Vec2{0, 0.5f}));
    EXPECT_TRUE(until([&] { return cup->IsDead(); }, 3)) << "what comes by itself takes no press";
}

TEST_F(ThingsTest, AnAreaLeavesNothingBehind) {
    enter({1, 3});
    // Numbers of handlers on each event, compared as one array, so a single one left behind fails
    // the test.
    const auto handlers = [&] {
        const WdEventBus& bus = *world().eventBus;
        return std::array{bus.onEnemyDead.size(),      bus.onPartySurvivalDone.size(),
                          bus.onHeroTarget.size(),     bus.onObjectDead.size(),
                          bus.onNewWaypoint.size(),    bus.onLeverOn.size(),
                          bus.onAreaTearDown.size(),   bus.onObjectActorReturn.size(),
                          bus.onScriptPlayDone.size(), bus.onMaterialUpdate.size()};
    };
    const WdAreaKey rest = WdAreaKey::Build(1, 3), village = WdAreaKey::village;
    // One round trip before counting, so that what the first visits create for good isn't taken
    // for a leak.
    go(village);
    go(rest);
    seconds(1);
    const auto before = handlers();
    const auto views = [&] {
        // Sounds are left out, because they end in their own time and would make the number depend
        // on the moment.
        return std::ranges::count_if(goPooler->GetAliveItems(),
                                     [](auto& item) { return !cast<GoSfx>(item); });
    };
    const auto alive = views();
    // Something left behind once a trip would show up here as 25.
    for (int i = 0; i < 25; ++i) {
        go(village);
        go(rest);
    }
    seconds(1);
    EXPECT_EQ(handlers(), before);
    EXPECT_EQ(views(), alive);
}
