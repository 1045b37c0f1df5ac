#include <fstream>

#include "game/app/GoPooler.hpp"
#include "tests/play/Adventurer.hpp"

namespace {
/// What became of one floor, for who looks after the balance.
struct FloorLog {
    int floor = 0, level = 0;
    float time = 0, hp = 0;
    std::string end;
};

class RunTest : public Adventurer {
  public:
    std::vector<FloorLog> journal;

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
    /// Reads what was kept, and is home.
    void goHome() {
        ASSERT_TRUE(until([&] { return isOver(); }));
        listen();
        ASSERT_TRUE(until([&] { return at(0, 1); }));
        seconds(2);
    }
    void goDown() {
        use(object(VillageGate), [&] { return popups().IsOpened(WduPopupType::StartDungeon); });
        seconds(0.5f);
        picture("down");
        listen();
        if (!until([&] { return at(1, 1); })) picture("lost");
        ASSERT_TRUE(at(1, 1));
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
    /// One run, from the gate to the return.
    void run() {
        goDown();
        while (!HasFatalFailure() && !at(0, 1)) {
            const int floor = area().key().level;
            const double start = Time::now;
            const bool cleared = fightOn(200);
            const WdHeroEntity& teasel = *hero().entity;
            journal.push_back({floor, teasel.level, float(Time::now - start), teasel.stats.hp(),
                               cleared    ? "clear"
                               : isOver() ? "fell"
                                          : "slow"});
            std::cout << floor << " lv" << teasel.level << ' ' << int(Time::now - start) << "s hp"
                      << int(teasel.stats.hp()) << '/' << int(teasel.stats.totalLife) << ' '
                      << journal.back().end << " left " << area().enemies.size();
            for (WdSkillKey skill : teasel.skills) std::cout << ' ' << skill.code << '.' << skill.level;
            std::cout << std::endl;
            if (isOver()) {
                goHome();
                break;
            }
            if (!cleared) picture("slow");
            ASSERT_TRUE(cleared) << "floor " << floor << " was never cleared";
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
};
}  // namespace

TEST_F(RunTest, Balance) {
    if (const char* seed = std::getenv("SEED")) Random::seed(uint64_t(atoi(seed)));
    if (std::getenv("WIDE")) Input::resize({1280, 720});
    startStory();
    struct Hits : Component {
        std::map<int, float> by;
        RunTest* t;
        void on(Ref<WdDamageSet> set) {
            for (auto& d : set->damages)
                if (d.from.type == WdUnitType::Enemy)
                    if (auto e = t->area().GetEnemy(d.from.no)) {
                        by[e->code()] += d.amount;
                        if (false)
                            std::cout << "   mangold " << Time::now << " hits " << d.amount << " at "
                                      << WdUnitUtil::GetDistance(t->hero(), *e) << " state "
                                      << int(e->state()) << " his hp " << e->hp() << std::endl;
                    }
        }
    };
    auto hits = make<Hits>();
    hits->t = this;
    world().eventBus->onAttack.Add(hits.get(), &Hits::on);
    leaveCellar();
    for (int day = 1; day < 9 && !HasFatalFailure(); ++day) {
        const double start = Time::now;
        liveAtHome();
        picture(str("home", day));
        std::cout << "day " << day << " home " << int(Time::now - start) << "s player lv "
                  << world().player()->level << " chest:";
        for (const auto& material : materials->GetChestAll())
            std::cout << ' ' << material->code << 'x' << material->amount;
        std::cout << " buildings";
        for (const auto& [no, building] : area().buildings) std::cout << ' ' << building->code();
        std::cout << std::endl;
        run();
        std::cout << "damage by";
        for (auto [code, amount] : hits->by) std::cout << ' ' << code << ':' << int(amount);
        std::cout << std::endl;
        hits->by.clear();
    }
}
