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
    void onCleared() override { listen(), expectTidy(); }
    void startStory() {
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
    int inChest() const {
        int all = 0;
        for (const auto& material : materials->GetChestAll()) all += material->amount;
        return all;
    }
    /// Every view belongs to somebody who is here.
    void expectTidy() {
        const auto units = [&] {
            const WdArea& a = area();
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
            << views() << " views of " << units() << " units in area " << area().key().code();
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
            ASSERT_TRUE(until([&] { return NavGrid::canStand(Cell::at(hero().pos()), {}); }))
                << "in the door";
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
TEST_F(RunTest, AnHourInTheRootcellars) {
    startStory();
    leaveCellar();
    std::vector<double> costs;
    size_t listening = 0;
    for (const double end = Time::real + 3600; Time::real < end && !HasFatalFailure();) {
        liveAtHome();
        if (at(0, 1)) expectTidy();
        if (costs.empty()) listening = listeners();
        // Buttons listen from the day on which they first appear; what floors leave behind would be far more
        if (at(0, 1)) EXPECT_LE(listeners(), listening + 3);
        costs.push_back(memory());
        std::cout << "at home: player level " << world().player()->level << ", " << area().buildings.size()
                  << " buildings, " << inChest() << " things, " << costs.back() << " MB" << std::endl;
        run();
    }
    EXPECT_EQ(deepest, 5);
    EXPECT_GT(world().player()->level, 8);
    EXPECT_TRUE(world().player()->IsUnlockedInScenario(1)) << "the first quest pays a plan";
    // The first runs fill the pools.
    ASSERT_GT(costs.size(), 3u);
    EXPECT_LT(costs.back(), costs[costs.size() / 2] * 1.1);
}
