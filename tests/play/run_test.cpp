#include <fstream>

#include "game/app/GoPooler.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/WdEventBus.hpp"
#include "tests/play/Player.hpp"

namespace {
constexpr int KeyBox = 52, Lever = 101, Drain = 223, Lamp = 305, VillageGate = 226;

class RunTest : public Player {
  public:
    static bool isPlaying() {
        const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
        return Scenes::active() == "World" && world && world->hero && world->hero->actor;
    }
    void startStory() {
        openTitle();
        tap("Story");
        ASSERT_TRUE(until(isPlaying, 20));
        seconds(2);
    }
    /// Digs, shoots, lights the lamp and lets the water take the hero home.
    void leaveCellar() {
        ASSERT_TRUE(at(1, 0));
        const WdVec rubble = area().resources.begin()->second->gatePos();
        ASSERT_TRUE(use(rubble, [&] { return area().resources.empty(); })) << "the way is dug free";
        ASSERT_TRUE(fightOn(60)) << "the hero shoots by himself";
        use(object(Lamp)->gatePos(), [] { return false; }, 8);
        picture("cellar");
        ASSERT_TRUE(use(object(Drain)->gatePos(), [&] { return isOver(); }));
        seconds(1);
        picture("home");
        goHome();
    }
    /// Reads what was kept, and is home.
    void goHome() {
        ASSERT_TRUE(until([&] { return isOver(); }));
        listen();
        ASSERT_TRUE(until([&] { return at(0, 1); }));
        seconds(2);
    }
    void goDown() {
        use(object(VillageGate)->gatePos(), [&] { return popups().IsOpened(WduPopupType::StartDungeon); });
        seconds(0.5f);
        picture("down");
        listen();
        ASSERT_TRUE(until([&] { return at(1, 1); }));
        seconds(2);
    }
    /// From a cleared floor: down the stairs, or home with the water.
    void goOn() {
        if (isOver()) return goHome();
        const WdAreaKey here = area().key();
        const auto gone = [&] { return area().key() != here || isOver(); };
        if (const Ref<WdObject> box = object(KeyBox)) {
            use(box->gatePos(), [&] { return gone() || WdChestValue::From(box->entity->value).opened; });
            for (float t = 0; t < 3 && !gone(); t += frameTime) stand();  // the key comes by itself
        }
        if (const Ref<WdObject> lever = object(Lever); lever && !gone())
            use(lever->gatePos(), gone, 8);  // opens the drain, and new land at home
        if (!gone()) {
            const Ref<WdObject> stairs = doorTo(WdAreaKey::Build(here.act, here.level + 1));
            const Ref<WdObject> way = stairs ? stairs : object(Drain);
            ASSERT_TRUE(way) << "no way on from floor " << here.level;
            if (!use(way->gatePos(), gone)) {  // somebody is left whom he can't find
                picture("stuck");
                world().ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::Waypoint});
                until(gone);
            }
        }
        if (isOver()) goHome();
        seconds(1);
        listen();
    }
    /// The run is over and waits to be read. A fallen hero may still get up again.
    bool isOver() const { return popups().IsOpened(WduPopupType::WrapUp); }
    /// False when the hero fell or it took too long.
    bool fightOn(float atMost) {
        for (float t = 0; t < atMost && !area().enemies.empty() && !isOver(); t += frameTime) {
            if (!isFree()) listen();
            fight();
        }
        return area().enemies.empty() && !isOver();
    }
    int inChest() const {
        int all = 0;
        for (const auto& material : BeanContainer::GetBean<WdMaterialService>()->GetChestAll())
            all += material->amount;
        return all;
    }
    /// Everyone who listens to what happens most.
    size_t listeners() const {
        const WdEventBus& bus = *world().eventBus;
        return bus.onAreaStart.size() + bus.onEnemyDead.size() + bus.onHeroUpdated.size() +
               bus.onTimeChange.size() + bus.onMaterialUpdate.size() + bus.onScriptPlayStart.size() +
               bus.onPartySurvivalDone.size() + bus.onAttack.size();
    }
    size_t views() const { return BeanContainer::GetBean<GoPooler>()->GetAliveItems().size(); }
};

/// In MB.
double memory() {
    std::ifstream in("/proc/self/statm");
    double all = 0, resident = 0;
    in >> all >> resident;
    return resident * 4096 / 1e6;
}
}  // namespace

TEST_F(RunTest, ANewPlayerGetsThroughTheFirstDay) {
    startStory();
    leaveCellar();
    picture("village");
    goDown();
    picture("floor");
    const size_t enemies = area().enemies.size();
    ASSERT_GT(enemies, 5u);
    fightOn(10);
    picture("fight");
    fightOn(240);
    EXPECT_LT(area().enemies.size(), enemies) << "arrows hit";
    for (int floor = 1; floor < 9 && !at(0, 1) && !isOver(); ++floor) {
        goOn();
        fightOn(240);
    }
    if (isOver()) {
        picture("fallen");
        goHome();
    }
    ASSERT_TRUE(at(0, 1)) << "one way or the other, the day ends at home";
    const int kept = inChest();
    EXPECT_GT(kept, 0);
    picture("back");

    // The next evening: the same folder, a new start.
    const double played = world().playTime();
    restart();
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
    seconds(1.5f);
    tap("Story");
    ASSERT_TRUE(until(isPlaying, 20));
    EXPECT_TRUE(at(0, 1));
    EXPECT_GE(world().playTime(), played - 1);
    EXPECT_EQ(inChest(), kept);
}

/// Half an hour through the Rootcellars, again and again, with a bottomless bottle.
TEST_F(RunTest, HalfAnHourInTheRootcellars) {
    startStory();
    leaveCellar();
    // What the village costs, by the number of units in it: it grows.
    struct Cost {
        size_t views, listeners;
        double memory;
    };
    std::map<size_t, Cost> costs;
    int deepest = 0;
    bottomless = true;
    for (const double end = Time::real + 1800; Time::real < end && !HasFatalFailure();) {
        if (at(0, 1)) {
            const size_t units = area().objects.size() + area().npcs.size() + area().resources.size();
            const auto [first, isNew] = costs.try_emplace(units, Cost{views(), listeners(), memory()});
            if (!isNew) {
                EXPECT_NEAR(double(views()), double(first->second.views), 3);
                EXPECT_EQ(listeners(), first->second.listeners);
#if !__has_feature(address_sanitizer)  // which keeps for a while what was given back
                EXPECT_LT(memory(), first->second.memory * 1.1);
#endif
            }
            goDown();
        }
        deepest = std::max(deepest, area().key().level);
        fightOn(400);
        goOn();
    }
    EXPECT_GE(deepest, 3);
}
