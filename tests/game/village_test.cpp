// What the player puts on the ground of the village, in the running game.
#include <gmock/gmock.h>

#include "engine/animation/Animator.hpp"
#include "engine/motion/NavGrid.hpp"
#include "game/area/WdAreaEntity.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/progression/WduMaterialPopups.hpp"
#include "game/progression/WduRunPopups.hpp"
#include "game/scenery/WdArchitect.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdTileWork.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

// Starts in the village with a second gone by. The helpers either go through popups and the
// architect as a player would, or write to the land directly where the way there isn't the point.
class VillageTest : public WorldTest {
  protected:
    // `saw` is a code of the buildings, the other two are codes of the materials.
    static constexpr int saw = 1, duckboard = 14, cobbles = 245;
    AutoWired<RuleService> rules;
    AutoWired<WdMaterialService> materials;

    void SetUp() override {
        WorldTest::SetUp();
        openArea(WdAreaKey::village);
        seconds(1);
    }
    WdAreaPresenter& view() const { return *presenters().areaPresenter(); }
    const WdBluePrint& land() const { return world().area->bp(); }
    // The chest has no entry for what was not put in, which counts as 0 here.
    int atChest(int code) const {
        const Ref<WdMaterialEntity> found = materials->GetAtChest(code);
        return found ? found->amount : 0;
    }
    // What is checked afterwards has been set up again on entering. Changes made straight to the
    // map, as by level(), are gone and have to be repeated.
    void leaveAndComeBack() {
        enter(1, 1);
        seconds(1);
        enter(0, 1);
        seconds(1.5);
    }
    /// Of the things that a popup lists.
    void tapFirst(WduPopupType list) {
        // The popup must be open and list at least one thing, since front() of an empty list is
        // undefined.
        const auto popup = presenters().ui()->popups->GetPopup<WduChestPopupBase>(list);
        tap(place(popup->materialList->items.front()->node()));
    }
    static Vec2 onScreen(Vec2 place) { return Camera::main()->worldToScreen(place); }
    /// Ground to build on everywhere.
    void level() const {
        // Overwrites walls, floors and laid ground alike, and reports it once at the end rather
        // than for each cell.
        for (int x = 0; x < land().width; ++x)
            for (int y = 0; y < land().height; ++y) land().map->At({x, y}) = {BpTileType::Room, 1, 0, 0};
        world().eventBus->onAreaLandUpdate.Fire();
    }
    // Sets up a building without the popup and without looking for a place. It is booted before
    // the area takes it in.
    Ref<WdBuilding> put(int code, WdVec pos) const {
        auto building = make<WdBuilding>(
            BeanContainer::GetBean<WdBuildingService>()->NewBuilding(WdAreaKey::village, code, pos));
        building->Boot(world());
        world().area->AddBuilding(building, true);
        return building;
    }
    /// Opens the mode in which the player looks for its place.
    void choose(int building) {
        // Twice the cost goes into the chest, so that a double payment shows: paid once, exactly
        // one recipe is left.
        for (const Ref<WdMaterialEntity>& m : rules->buildings.at(building)->recipe)
            materials->AddToChest(m->code, m->amount * 2, true);
        presenters().ui()->popups->OpenPopup(WduPopupType::Build, building);
        seconds(0.5);
        press(Key::Enter);
        seconds(1);
        ASSERT_TRUE(view().architect->isShown);
    }
};

class BuildingTest : public VillageTest {
  protected:
    /// A saw of 3 x 2 cells goes where three cells are taken and all others are free.
    void SetUp() override {
        VillageTest::SetUp();
        WdArea& area = *world().area;
        // The size is changed in the table itself, so it has to happen before choose() opens the
        // mode that reads it.
        rules->buildings.at(saw)->width = 3;
        rules->buildings.at(saw)->height = 2;
        level();
        // The keys are what counts here: three cells are taken, by no building in particular.
        area.occupied = {{{10, 3}, nullptr}, {{12, 4}, nullptr}, {{9, 5}, nullptr}};
        hero().SetPosition({10.6f, 4.4f});
        choose(saw);
    }
    // The cell at the lower left of the house, not its centre: at (11, 2) the saw covers x 11 to
    // 13 and y 2 to 3.
    WdVecInt ghost() const { return view().architect->node().getInChildren<WdArchtectBd>()->pos; }
};

TEST_F(BuildingTest, ABuildingIsPaidOnceAndStays) {
    // Close to the hero at (10.6, 4.4), and clear of the taken cells (10, 3), (12, 4) and (9, 5).
    EXPECT_EQ(ghost(), WdVecInt(11, 2));
    picture("place");
    Input::press(place(*find("OK")));
    frames();
    Input::release();  // confirmed with the finger and with the pad
    press(PadButton::A);
    frames(2);
    EXPECT_FALSE(view().architect->isShown);
    for (const Ref<WdMaterialEntity>& m : rules->buildings.at(saw)->recipe)
        EXPECT_EQ(atChest(m->code), m->amount);
    // The camera must rest on the new house for the first 0.8 seconds and have moved on after
    // another 0.8.
    const Vec2 seen = Camera::main()->node().position();
    seconds(0.8f);
    picture("built");
    EXPECT_EQ(Camera::main()->node().position(), seen) << "the player looks at it";
    seconds(0.8f);
    EXPECT_NE(Camera::main()->node().position(), seen);
    leaveAndComeBack();
    ASSERT_TRUE(world().area->GetBuildingByCode(saw));
    // The centre: the corner (11, 2) plus half of 3 x 2.
    EXPECT_EQ(world().area->GetBuildingByCode(saw)->pos(), WdVec(12.5f, 3));
}

TEST_F(BuildingTest, AFingerDragsTheHouseAndNothingElse) {
    // A tap on open ground centres the house there and rounds its corner: 9.6 - 1.5 and 4.1 - 1
    // give (8, 3), and 12.4 - 1.5 and 3.1 - 1 give (11, 2). A tap on the house leaves it where it
    // is, and the roof, which rises above its cells, belongs to it. Taken cells don't hinder the
    // moving.
    for (const auto& [place, corner] : {std::pair{Vec2{9.6f, 4.1f}, WdVecInt{8, 3}},
                                        {{8.2f, 3.2f}, {8, 3}},  // it stands there already
                                        {{12.4f, 3.1f}, {11, 2}},
                                        {{12.4f, 4.6f}, {11, 2}}}) {  // on its roof
        tap(onScreen(place));
        EXPECT_EQ(ghost(), corner);
        seconds(1);
    }
    // The size of a cell on the screen, so that the drag can be given in cells: two to the right
    // and one up take (11, 2) to (13, 3).
    const Vec2 cell = onScreen({1, 0}) - onScreen({0, 0}), up = onScreen({0, 1}) - onScreen({0, 0});
    const Vec2 house = onScreen({12.5f, 4.6f});
    drag(house, house + cell * 2 + up);
    EXPECT_EQ(ghost(), WdVecInt(13, 3));
    seconds(1);
    for (int side : {1, -1}) {  // a jerk: one event from its start to its end
        Input::press(onScreen({14, 4}));
        frames();
        // 1.3 cells are rounded to the nearest: 13 becomes 14.3 and so 14, then 14 becomes 12.7
        // and so 13 again.
        Input::movePointer(onScreen({14 + 1.3f * float(side), 4}));
        frames(2);
        Input::release();
        seconds(1);
        EXPECT_EQ(ghost(), WdVecInt(side == 1 ? 14 : 13, 3));
    }
    drag(onScreen({10, 1}), onScreen({8, 1}));  // beside it
    EXPECT_EQ(ghost(), WdVecInt(13, 3));

    Input::steer({-1, 0});
    seconds(0.3f);  // three steps: at once, and after 1/8 and 2/8 of a second
    Input::steer({});
    EXPECT_EQ(ghost(), WdVecInt(10, 3));  // on the cell that is taken
    // The layer marks the cell that is in the way, and while one is marked the button must not
    // build.
    EXPECT_EQ(view().architect->node().child("Taken")->get<TileLayer>()->get(10, 3),
              need(view().architect->get<WdArchitectSelector>()).selTileR);
    press(PadButton::A);
    frames(2);
    picture("taken");
    EXPECT_TRUE(view().architect->isShown);
    Input::steer({-1, 0});
    // Far more steps than the ten cells to the edge, where the house has to stop.
    seconds(3);
    Input::steer({});
    EXPECT_EQ(ghost(), WdVecInt(0, 3)) << "who holds it down still sees the village";
    press(PadButton::B);
    EXPECT_FALSE(view().architect->isShown);
    EXPECT_FALSE(world().area->GetBuildingByCode(saw));
}

TEST_F(BuildingTest, WhoBuildsHimselfInStepsOutAgain) {
    // Six of the eight cells around (10, 3) are blocked. The last two, (11, 2) and (11, 3), are
    // covered by the house, so the hero would be shut in.
    for (Cell cell : {Cell{9, 2}, {9, 3}, {9, 4}, {10, 2}, {10, 4}, {11, 4}}) NavGrid::addObstacle(cell, 1);
    hero().SetPosition({10.5f, 3.5f});  // the house closes the last gap
    press(PadButton::A);
    seconds(0.5f);
    ASSERT_TRUE(world().area->GetBuildingByCode(saw));
    // He is taken to the starting place of the area. Only the cells are compared, not the exact
    // position.
    EXPECT_EQ(hero().pos().Floor(), world().area->GetStartingPos().Floor());
}

// Leaving for another area while the house is being placed must end the mode, remove the house
// that was shown and bring the dashboard back to full opacity.
TEST_F(BuildingTest, WhoLeavesMeanwhileHasGivenUp) {
    enter(0, 2);
    seconds(1);
    EXPECT_FALSE(view().architect->isShown);
    EXPECT_FALSE(view().architect->node().getInChildren<WdArchtectBd>());
    EXPECT_FALSE(App::mainUI->HasPopup());
    EXPECT_EQ(presenters().ui()->dashboard->get<CanvasGroup>()->alpha, 1);
}

TEST_F(VillageTest, WhoTapsATalkOnLaysNoBoards) {
    materials->AddToChest(duckboard, 1, true);
    const Vec2 button = place(presenters().ui()->dashboard->getInChildren<WduDeckButton>()->node());
    const Handle<> words = run(nullptr, presenters().scripts()->PlayTalk(&hero(), "Lovely weather."));
    // The counter goes down only once the talk is over, so besides the taps that carry it on there
    // is the one that ends it and three more, all on the button. None of them may open anything.
    for (int more = 4; more > 0; more -= words.done()) tap(button), seconds(0.25f);
    EXPECT_FALSE(view().tileWork->isShown || App::mainUI->HasPopup());
    EXPECT_EQ(atChest(duckboard), 1);
    // The button is deaf for a while after the talk, but not for good.
    seconds(1.5f);
    tap(button);
    EXPECT_TRUE(until([] { return App::mainUI->HasPopup(); }, 1)) << "now he wants to";
}

/// A cell is chosen as soon as the panel comes up, and nobody takes a board up again.
TEST_F(VillageTest, TheSecondOfTwoPressesLaysNothing) {
    AutoWired<WdHistoryService>()->AddActionHistory(WdActionHistoryType::Deck);  // needs no explanation
    materials->AddToChest(duckboard, 1, true);
    tap(place(presenters().ui()->dashboard->getInChildren<WduDeckButton>()->node()));
    // Short on purpose: both presses come while the panel has barely appeared. It must stay open,
    // and the board must still be in the chest.
    seconds(0.15f);
    tap("OK");
    press(PadButton::A);
    seconds(0.5f);
    EXPECT_TRUE(view().tileWork->isShown);
    EXPECT_EQ(atChest(duckboard), 1);
}

TEST_F(VillageTest, GroundThatWasLaidStays) {
    materials->AddToChest(duckboard, 2, true);
    tap(place(presenters().ui()->dashboard->getInChildren<WduDeckButton>()->node()));
    seconds(1);
    press(Key::Enter);  // after the explanation
    seconds(1);
    picture("lay");
    // Taken before the board is laid, to see that it ends up in the cell that the frame showed.
    const WdVec frame = view().tileWork->node().getInChildren<SpriteRenderer>()->cover(0).center();
    tap("OK");
    EXPECT_EQ(atChest(duckboard), 1);
    ASSERT_EQ(land().deck.size(), 1u);
    // Copied, as are the values of the floor below, because the land is set up anew when the
    // player comes back.
    const WdVecInt deck = land().deck[0].pos;
    EXPECT_EQ(frame.Floor(), deck);

    materials->AddToChest(cobbles, 1, true);
    hero().SetPosition({18.5f, 28.5f});  // before the wall in the north
    presenters().ui()->popups->OpenPopup(WduPopupType::Chest);
    seconds(0.5);
    picture("trunk");
    tap("Lay floor");
    seconds(1);
    picture("tiles");
    tapFirst(WduPopupType::Tile);
    seconds(1);
    press(PadButton::A);
    frames(2);
    EXPECT_FALSE(view().tileWork->isShown);
    ASSERT_EQ(world().area->entity->laidTiles.size(), 1u);
    const BpOverlayTile floor = world().area->entity->laidTiles[0];
    EXPECT_NE(floor.pos, deck);
    // The tile that a material becomes is named by v1 of its rule, not by the material's own code.
    EXPECT_EQ(floor.code, int(rules->materials.at(cobbles)->v1));

    leaveAndComeBack();
    const WdVec onDeck = deck.ToWdVec() + WdVec(0.5f, 0.5f),
                onFloor = floor.pos.ToWdVec() + WdVec(0.5f, 0.5f);
    for (WdVec place : {onFloor, onDeck}) {
        hero().SetPosition(place);
        seconds(1);
        // After a second he must not have been pushed aside. The distance below is negative if no
        // way exists, so 0 or more means that the start can be reached from there.
        EXPECT_LT((hero().pos() - place).Len(), 0.3f) << "one can stand there";
        EXPECT_GE(NavGrid::distance(Cell::at(place), Cell::at(world().area->GetStartingPos()), {}), 0);
        picture(place == onDeck ? "deck" : "floor");
    }
    ASSERT_EQ(land().deck.size(), 1u);
    EXPECT_EQ(land().deck[0].pos, deck);
    // The board is found again in the list of the land, the floor in the map itself.
    EXPECT_EQ(land().map->At(floor.pos).code, floor.code);
}

/// From wherever he comes, the player finds in each building what it was built for.
TEST_F(VillageTest, EveryBuildingHasItsUse) {
    // What each building opens when used. A code that isn't listed must lead to the area named in
    // its rule.
    const std::map<int, WduPopupType> opens{
        {1, WduPopupType::BuildingMenu},  {2, WduPopupType::BuildingMenu},  {3, WduPopupType::BuildingMenu},
        {4, WduPopupType::Artifact},      {5, WduPopupType::BuildingInfo},  {6, WduPopupType::BuildingInfo},
        {8, WduPopupType::BuildingInfo},  {9, WduPopupType::BuildingInfo},  {10, WduPopupType::BuildingInfo},
        {11, WduPopupType::BuildingInfo}, {12, WduPopupType::BuildingInfo}, {18, WduPopupType::BuildingInfo},
        {20, WduPopupType::BuildingMenu},
    };
    const Ref<WduPopups> popups = presenters().ui()->popups;
    for (const auto& [code, rule] : rules->buildings) {
        SCOPED_TRACE(BeanContainer::GetBean<StringBundleService>()->Get(str("building.", code, ".name")));
        // Done for each building, since the one before may have left its marks on the land.
        level();
        hero().SetPosition({40, 38});  // far from all else
        std::map<WdStatType, float> before;
        const auto gifts = BeanContainer::GetBean<WdBuildingService>()->GetBuildingStats(code, 1);
        // Taken before the building stands, so that its gift can be told from what the hero had
        // already.
        for (const WdStat& gift : gifts) before[gift.type] = hero().stats()->GetMinSum(gift.type);
        choose(code);
        press(PadButton::A);
        seconds(1);
        const Ref<WdBuilding> building = world().area->GetBuildingByCode(code);
        ASSERT_TRUE(building);
        if (code != 5)  // that one helps the pets
            for (const WdStat& gift : gifts)
                EXPECT_FLOAT_EQ(hero().stats()->GetMinSum(gift.type), before[gift.type] + gift.minV);
        for (WdVec side : {WdVec(0, -1), WdVec(1, 0), WdVec(0, 1), WdVec(-1, 0)}) {
            // Half the size of the building plus 0.8 puts him just outside it: for 3 x 2 that is
            // 2.3 to the side and 1.8 above or below. The extra 0.1 moves him a little off the
            // middle line.
            hero().SetPosition(building->pos() + WdVec(side.x * (float(rule->width) / 2 + 0.8f) + 0.1f,
                                                       side.y * (float(rule->height) / 2 + 0.8f)));
            // His own position as the target, so that he stands still and doesn't walk on to an
            // earlier one.
            hero().Steer(hero().pos());
            seconds(1);
            press(PadButton::A);
            const bool leads = !opens.contains(code);
            EXPECT_TRUE(until(
                [&] {
                    return leads ? world().area->key() == WdAreaKey::From(rule->area)
                                 : popups->IsOpened(opens.at(code));
                },
                5))
                << "from " << side.x << ' ' << side.y;
            if (leads) {
                // `building` still comes from before the area was left. From here on only its
                // position is read, which is the same.
                leaveAndComeBack();
                level();
            } else {
                seconds(0.5);  // in the middle of its animation it would stay
                if (side.y < 0) picture(str(code));
                popups->HideAll();
                seconds(0.5);
            }
        }
        // Makes room for the next one and takes its gift away, so that the next comparison starts
        // without it.
        world().area->RemoveBuilding(code);
        seconds(0.2f);
    }
}

/// A hole in the air leads to the Organ Garden until the village has a pond that does.
TEST_F(VillageTest, AScrollOpensAWay) {
    constexpr int scroll = 871;
    const WdAreaKey garden = WdAreaKey::Build(0, 2);
    materials->AddToChest(scroll, 1, true);
    presenters().ui()->popups->OpenPopup(WduPopupType::Chest);
    seconds(0.5);
    tapFirst(WduPopupType::Chest);
    seconds(0.5);
    picture("scroll");
    tap(place(
        *presenters().ui()->popups->GetPopup<WduPortalPopup>(WduPopupType::Portal)->node().child("Open")));
    seconds(1.5);
    picture("hole");
    EXPECT_EQ(atChest(scroll), 0);
    // Searched for anew at each call, since entering the village again sets up its objects again.
    // Dead ones don't count, and without a living one the result is null.
    const auto hole = [this]() -> Ref<WdObject> {
        for (const auto& [no, thing] : WdArea::Units<WdObject>(world().area->objects))
            if (thing->rule->type == WdObjectType::Portal && !thing->IsDead()) return thing;
        return nullptr;
    };
    ASSERT_TRUE(hole());
    hole()->OnTarget(hero());
    ASSERT_TRUE(until([&] { return world().area->key() == garden; }));
    seconds(1.5);
    enter(0, 1);
    seconds(1.5);
    EXPECT_TRUE(hole()) << "it stays";
    // Once the village is a waypoint the hole isn't needed, and it goes without anybody leaving
    // the area.
    BeanContainer::GetBean<WdPlayerService>()->AddWaypoint(WdAreaKey::village);
    seconds(0.5);
    EXPECT_FALSE(hole());
}

TEST_F(VillageTest, NoHoleOpensInAHouseOrBehindIt) {
    for (const WdVec beside : {WdVec(24.5f, 27.5f), WdVec(20.5f, 29.5f), WdVec(19.5f, 28.5f)}) {
        hero().SetPosition(beside);
        // Twenty tries for each place, as a single good one would say little. A distance of 0 or
        // more means that the hero can walk there.
        for (int i = 0; i < 20; ++i)
            EXPECT_GE(NavGrid::distance(Cell::at(world().area->GetEmptyPlace()), Cell::at(beside), {}), 0);
    }
}

TEST_F(VillageTest, BuildingsShowWhatTheyDo) {
    // Set before the buildings are made. All the states expected below end in "_XM" because of it.
    Time::fixedDate = 1'702'000'000;  // December
    auto look = [](const Ref<WdBuilding>& building) {
        const WdUnitActorCore& core = *cast<WdUnitActorCore>(building->core());
        return core.node().getInChildren<Animator>()->state();
    };
    constexpr int tower = 5, other = 6, peg = 12;
    const Ref<WdBuilding> mill = put(saw, {8, 8}), a = put(tower, {12, 8}), b = put(other, {16, 8});
    frames(2);
    EXPECT_EQ(look(mill), "Idle_XM");
    for (const Ref<WdMaterialEntity>& m : rules->materials.at(peg)->recipe)
        materials->AddToChest(m->code, m->amount, true);
    auto work = make<WdBuildingWork>();
    work->type = WdBuildingWorkType::MaterialCrafting;
    work->code = peg;
    work->amount = 1;
    work->duration = 2;
    // The work starts now and runs for 2, so the mill has to change at once and fall back to Idle
    // by itself.
    work->start = world().time.timestamp;
    ASSERT_TRUE(mill->AddWork(work));
    EXPECT_EQ(look(mill), "Play_XM");
    EXPECT_TRUE(until([&] { return look(mill) == "Idle_XM"; }));

    EXPECT_EQ(look(a), "Lv1_XM");
    for (const Ref<WdMaterialEntity>& m : rules->GetBuildingLevelUpRule(tower, 2)->recipe)
        materials->AddToChest(m->code, m->amount, true);
    // The building shows its old look until the dust hides the change, and its neighbour of
    // another kind must not change along with it.
    BeanContainer::GetBean<WdBuildingService>()->ReqLevelUpBuilding(*a->entity);
    EXPECT_EQ(look(a), "Lv1_XM") << "only when the dust rises";
    seconds(0.5f);
    EXPECT_EQ(look(a), "Lv2_XM");
    EXPECT_EQ(look(b), "Lv1_XM");
}

// Unlike the look of a building, its effect on the heroes comes without any delay: no time passes
// between the steps.
TEST_F(VillageTest, HeroesFeelWhatBecomesOfABuilding) {
    constexpr int soupHut = 6;
    const auto life = [this] { return hero().totalLife(); };
    const int before = life();
    const Ref<WdBuilding> hut = put(soupHut, {16, 22});
    const int fed = life();
    EXPECT_GT(fed, before);
    for (const Ref<WdMaterialEntity>& m : rules->GetBuildingLevelUpRule(soupHut, 2)->recipe)
        materials->AddToChest(m->code, m->amount, true);
    BeanContainer::GetBean<WdBuildingService>()->ReqLevelUpBuilding(*hut->entity);
    EXPECT_GT(life(), fed);
    hut->Kill();
    // Exactly the old value, so the gifts of both levels are taken back and nothing is left over.
    EXPECT_EQ(life(), before);
}
