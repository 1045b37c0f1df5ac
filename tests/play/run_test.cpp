// Runs through the Rootcellars, played as a new player would.
#include <malloc.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

#include "game/app/GoPooler.hpp"
#include "game/views/WdThingActor.hpp"
#include "game/views/WdUnitActor.hpp"
#include "tests/play/Adventurer.hpp"

namespace {
class RunTest : public Adventurer {
  public:
    int deepest = 0;

    void startStory() {
        // Another player: SEED=5 ./test_play
        if (const char* seed = std::getenv("SEED")) Random::seed(uint64_t(std::atoi(seed)));
        openTitle();
        tap("Story");
        ASSERT_TRUE(until(isPlaying, 20));
        seconds(2);
    }
    /// Digs, shoots, lights the lamp and lets the water take the hero home.
    void leaveCellar() {
        ASSERT_TRUE(at(1, 0));
        const Ref<WdUnit> rubble = area().resources.begin()->second;
        ASSERT_TRUE(use(rubble, [&] { return area().resources.empty(); })) << "the way is dug free";
        ASSERT_TRUE(fightOn(60)) << "the hero shoots by himself";
        use(object(Lamp), [] { return false; }, 8);
        picture("cellar");
        ASSERT_TRUE(use(object(Drain), [&] { return isOver(); }));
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
        if (at(1, 1)) return;  // went through the gate by mistake
        setsOut = true;
        use(object(VillageGate), [&] { return popups().IsOpened(WduPopupType::StartDungeon); });
        seconds(0.5f);
        picture("down");
        listen();
        setsOut = false;
        if (!until([&] { return at(1, 1); })) picture("lost");
        ASSERT_TRUE(at(1, 1)) << "no way from the village to its gate";
        seconds(2);
    }
    /// The run is over and waits to be read. A fallen hero may still get up again.
    bool isOver() const { return popups().IsOpened(WduPopupType::WrapUp); }
    /// False when the hero fell or it took too long.
    bool fightOn(float atMost) {
        for (float t = 0; t < atMost && !area().enemies.empty() && !isOver(); t += frameTime) {
            if (!isFree()) listen();
            if (!hero().IsDead() && isFree()) learn(), dress();
            fight();
        }
        return area().enemies.empty() && !isOver();
    }
    /// From a cleared floor: down the stairs, or home with the water.
    void goOn() {
        const WdAreaKey here = area().key();
        const auto gone = [&] { return area().key() != here || isOver(); };
        if (const Ref<WdObject> lever = object(Lever)) {
            use(lever, gone, 8);  // opens the drain, and new land at home
            listen();
        }
        if (!gone()) {
            const Ref<WdObject> stairs = doorTo(WdAreaKey::Build(here.act, here.level + 1));
            const Ref<WdObject> way = stairs ? stairs : object(Drain);
            ASSERT_TRUE(way) << "no way on from floor " << here.level;
            // Without the key of the king's door it is the water again
            if (!use(way, gone, 20) && object(Drain)) use(object(Drain), gone);
            if (!gone()) picture("stuck");
            ASSERT_TRUE(gone()) << "locked in on floor " << here.level;
        }
        if (isOver()) goHome();
        seconds(1);
        listen();
    }
    /// One run, from the gate to the return. Tells how each floor went, for who looks after the balance.
    void run() {
        goDown();
        while (!HasFatalFailure() && !at(0, 1)) {
            const int floor = area().key().level;
            const double start = Time::now;
            const bool cleared = fightOn(600);
            const WdHeroEntity& teasel = *hero().entity;
            std::cout << "floor " << floor << (cleared ? " cleared" : " lost") << " in "
                      << int(Time::now - start) << " s, level " << teasel.level << ", life "
                      << int(teasel.stats.hp()) << '/' << int(teasel.stats.totalLife) << std::endl;
            deepest = std::max(deepest, floor);
            if (isOver()) return goHome();
            if (!cleared) picture("slow");
            ASSERT_TRUE(cleared) << "nobody finds the last ones on floor " << floor;
            expectTidy();
            gather();
            dress();
            if (area().key().level == floor) goOn();
        }
    }
    int inChest() const {
        int all = 0;
        for (const auto& material : materials->GetChestAll()) all += material->amount;
        return all;
    }
    /// Every view belongs to somebody who is here.
    void expectTidy() {
        const WdArea& a = area();
        const auto units = [&] {
            return a.enemies.size() + a.deadBodies.size() + a.objects.size() + a.npcs.size() +
                   a.resources.size() + a.buildings.size() + a.dropItems.size() + a.dropMaterials.size() +
                   world().pets.size() + 1;
        };
        const auto views = [] {
            const auto items = BeanContainer::GetBean<GoPooler>()->GetAliveItems();
            return size_t(std::ranges::count_if(items, [](const Ref<GoItem>& item) {
                return dynamic_cast<const WdUnitActor*>(item.get()) ||
                       dynamic_cast<const WdThingActor*>(item.get());
            }));
        };
        EXPECT_TRUE(until([&] { return views() == units(); }))
            << views() << " views of " << units() << " units in area " << a.key().code();
    }
    /// Everyone who listens to what happens most; gates of new land listen to other things.
    size_t listeners() const {
        const WdEventBus& bus = *world().eventBus;
        return bus.onAreaStart.size() + bus.onHeroUpdated.size() + bus.onTimeChange.size() +
               bus.onMaterialUpdate.size() + bus.onScriptPlayStart.size() + bus.onAttack.size() +
               bus.onHeroTarget.size();
    }
    /// What the program holds, in MB.
    static double memory() {
#if __has_feature(address_sanitizer)
        return double(__sanitizer_get_current_allocated_bytes()) / 1e6;
#else
        return double(mallinfo2().uordblks) / 1e6;
#endif
    }
};
}  // namespace

TEST_F(RunTest, ANewPlayerGetsThroughTheFirstDay) {
    startStory();
    leaveCellar();
    picture("village");
    for (int day = 1; day <= 3 && deepest < 2 && !HasFatalFailure(); ++day) run();
    ASSERT_TRUE(at(0, 1)) << "one way or the other, the day ends at home";
    EXPECT_GT(deepest, 1);
    const int kept = inChest();
    EXPECT_GT(kept, 3);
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

TEST_F(RunTest, NobodyIsShutInOnAnyFloor) {
    for (int act = 1; act <= 4; ++act)
        for (int seed = 1; seed <= 12; ++seed) {
            const int level = std::array{1, 2, 4, 5}[size_t(seed % (act == 1 ? 3 : 4))];
            openTest();
            WdTrial::ReadyWorld(
                {.key = WdAreaKey::Build(act, level == 4 && act > 1 ? 3 : level), .seed = seed});
            scene("World");
            ASSERT_TRUE(until(isPlaying));
            seconds(0.1f);
            for (const auto& [no, resource] : area().resources)  // can be dug away
                if (resource->rule->minPickaxe <= act) NavGrid::addObstacle(Cell::at(resource->pos()), -1);
            const Cell me = Cell::at(hero().pos());
            const auto reaches = [&](const WdUnit& unit) {  // or comes as near as one cell
                const Cell c = Cell::at(unit.gatePos());
                for (int i = 0; i < 9; ++i)
                    if (NavGrid::distance(me, {c.x + i % 3 - 1, c.y + i / 3 - 1}, {}) >= 0) return true;
                return false;
            };
            for (const auto& [no, enemy] : area().enemies)
                EXPECT_TRUE(reaches(*enemy)) << area().key().code() << " seed " << seed;
            for (const auto& [key, doors] : area().GetGates())
                EXPECT_TRUE(reaches(*doors.front())) << area().key().code() << " seed " << seed;
        }
}

/// Run after run, with whatever the village has to offer in between.
TEST_F(RunTest, HalfAnHourInTheRootcellars) {
    startStory();
    leaveCellar();
    std::vector<double> costs;
    size_t listening = 0;
    for (const double end = Time::real + 1800; Time::real < end && !HasFatalFailure();) {
        liveAtHome();
        if (at(0, 1)) expectTidy();
        if (costs.empty()) listening = listeners();
        if (at(0, 1)) EXPECT_EQ(listeners(), listening);
        costs.push_back(memory());
        std::cout << "at home: player level " << world().player()->level << ", " << area().buildings.size()
                  << " buildings, " << inChest() << " things, " << costs.back() << " MB" << std::endl;
        run();
    }
    EXPECT_EQ(deepest, 5);
    EXPECT_GT(world().player()->level, 8);
    EXPECT_TRUE(world().player()->IsUnlockedInScenario(1)) << "the first quest pays a plan";
    // The first runs fill the pools.
    ASSERT_GT(costs.size(), 2u);
    EXPECT_LT(costs.back(), costs[1] * 1.15);
}
