// Shows what the tables do to players: how often bots of three skills win each act, how long its floors take
// them and who stops them where; and what each weapon does in a second. No test: see README.md.
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <span>
#include <sstream>

#include "game/scenery/WdProvingGround.hpp"
#include "tests/play/Senses.hpp"
#include "tests/play/Settler.hpp"

namespace {
using Report = Member::Report;

constexpr std::pair<int, const char*> raws[] = {
    {13, "cinder"}, {21, "bogwood"}, {31, "bog iron"}, {41, "rain quartz"}, {51, "fulgurite"}};

/// From the village to the end of an act or of the hero. Tells of each floor: number, whether it was cleared,
/// seconds, how often bosses showed each of their skills, and who hurt the hero last.
class Ride : public Mortal {
  public:
    Ride(int act, bool isGrown, int seed, const Skill& skill, Report report)
        : Mortal(skill), act(act), isGrown(isGrown), seed(seed), report(std::move(report)) {}
    void TestBody() override {
        shuffle(seed);
        openVillage(isGrown ? act : act - 1);
        world().eventBus->onAttack.Add(this->wounds.get(), &Wounds::OnAttack);
        enter(act, 1);
        run();
        tell(deepest == lastFloor(act));
    }

  private:
    const int act;
    const bool isGrown;
    const int seed;
    const Report report;
    const Ref<Wounds> wounds = make<Wounds>();
    struct Trick {
        double ready = 0;  // what its cool-down runs from
        double seen = 0;
        int times = 0;
    };
    std::map<std::pair<int, WdUnitActionType>, Trick> tricks;  // of the bosses

    void fight() override {
        for (const auto& [no, e] : area().enemies) {
            if (!e->entity->boss) continue;
            for (const auto& [type, rule] : e->skills) {
                const double ready = e->attackCores.at(type).lastAttack;
                Trick& trick = tricks.try_emplace({no, type}, Trick{ready}).first->second;
                if (ready == std::exchange(trick.ready, ready)) continue;
                trick.times += Time::now > trick.seen + 2;  // some strike several times
                trick.seen = Time::now;
            }
        }
        Mortal::fight();
    }
    void onFloor(int floor, bool cleared, double time) override {
        tell(true);
        last = str(floor, ' '), isCleared = cleared, lasted = int(time), shown = "-";
        for (const auto& [whose, trick] : tricks) shown += str(trick.times, ',');
        tricks.clear();
    }
    /// He may still fall on a cleared floor: there are pans and poison.
    void tell(bool wentOn) {
        if (!last.empty())
            report(str(last, int(isCleared && wentOn), ' ', lasted, ' ', shown, ' ', wounds->from));
    }
    std::string last, shown;  // floor, and skills of its boss
    bool isCleared = false;
    int lasted = 0;
};

/// The story from the first evening at home, run after run. Tells of each run: act, its number there, the
/// last floor and whether the act was beaten; then of each raw material whether it was short before, and how
/// much lay unused.
class Life : public Settler {
  public:
    Life(int seed, const Skill& skill, Report report)
        : Settler(skill), seed(seed), report(std::move(report)) {}
    void TestBody() override {
        scenes = true;
        shuffle(seed);
        openArea(WdAreaKey::village);
        listen();
        for (int no = 1; act <= 4 && no <= 20 && !HasFatalFailure(); ++no) {
            settle();
            std::string stock;
            for (const auto& [raw, name] : raws)
                stock += str(' ', int(missing.contains(raw)), ' ', atChest(raw));
            floor = 0, won = false;
            run();
            // Who falls before he gets to the lever hasn't opened the way to the next act
            if (act < 4) won = at(0, 1) && doorTo(WdAreaKey::Build(act + 1, 1));
            report(str(act, ' ', no, ' ', floor, ' ', int(won), stock));
            if (won) ++act, no = 0;
        }
    }

  private:
    const int seed;
    const Report report;
    int act = 1, floor = 0;
    bool won = false;

    /// Who has overlooked the cloud in its jar goes back for it.
    Ref<WdObject> gate() const override {
        return doorTo(WdAreaKey::Build(world().pets.empty() ? 1 : act, 1));
    }
    void onFloor(int level, bool cleared, double) override {
        floor = level;
        won = cleared && level == lastFloor(act);
    }
    void onCleared() override { talkToAll(); }  // somebody in a jar
};

/// Straw Pals before a hero who stands still. Tells the damage that they take in a second.
class Drill : public Player {
  public:
    Drill(WdSkillKey weapon, int enemies, float away, Report report)
        : weapon(weapon), enemies(enemies), away(away), report(std::move(report)) {}
    void TestBody() override {
        scenes = false;
        openArea(WdAreaKey::Build(99, 1));
        World& w = world();
        for (const auto& [no, e] : std::map(w.area->enemies)) e->Kill();
        seconds(2);
        // Teasel's skills go along with the bow
        const bool isSecond = weapon.code > 1 && weapon.code < 10;
        WdProvingGround::BringHero(
            w, {.skills = isSecond ? std::vector<WdSkillKey>{{1, 1}, weapon} : std::vector{weapon}});
        const WdVec middle = w.area->bp().rooms.back()->rect.center();
        walkTo(middle - WdVec(away, 0), 0.1f, 6);
        for (int i = 0; i < enemies; ++i) {
            const WdVec place = WdVec(0.9f * std::sqrt(float(i)), 0).Rotate(float(i) * 2.39996f);
            WdProvingGround::Put(w, 190, middle + place);
        }
        seconds(3);
        w.eventBus->onAttack.Add(blows.get(), &Blows::OnAttack);
        for (float t = 0; t < 20; t += frameTime) stand();
        report(str(blows->sum / 20));
    }

  private:
    struct Blows : Object {
        float sum = 0;
        void OnAttack(Ref<WdDamageSet> hit) {
            for (const WdDamage& d : hit->damages)
                if (d.to.type == WdUnitType::Enemy) sum += d.amount;
        }
    };
    const WdSkillKey weapon;
    const int enemies;
    const float away;
    const Report report;
    const Ref<Blows> blows = make<Blows>();
};

/// What `count` scenes report, some of them played at the same time. Each has a process of its own: whatever
/// happens there harms no other, and their output is not for us.
std::vector<std::string> playAll(int count, int atOnce,
                                 const std::function<testing::Test*(int, Report)>& scene) {
    std::FILE* file = std::tmpfile();
    const int lines = fileno(file);
    fcntl(lines, F_SETFL, O_APPEND);
    for (int i = 0; i < count; ++i) {
        if (i >= atOnce) wait(nullptr);
        if (fork() != 0) continue;
        if (!std::freopen("/dev/null", "w", stdout) || !std::freopen("/dev/null", "w", stderr)) std::_Exit(1);
        const Report report = [&](const std::string& line) { dprintf(lines, "%d %s\n", i, line.c_str()); };
        testing::RegisterTest("Measure", "Scene", nullptr, nullptr, __FILE__, __LINE__,
                              [&]() -> testing::Test* { return scene(i, report); });
        std::_Exit(RUN_ALL_TESTS());
    }
    while (wait(nullptr) > 0) {
    }
    std::rewind(file);
    std::vector<std::string> all;
    for (char line[200]; std::fgets(line, sizeof line, file);) all.emplace_back(line);
    std::fclose(file);
    if (all.empty()) std::fprintf(stderr, "nobody could play: does the game start?\n"), std::exit(1);
    return all;
}

void tellFloors(const std::vector<std::string>& lines, int rides, int last) {
    struct Floor {
        int came = 0, cleared = 0, seconds = 0;
        std::vector<int> tricks;  // of a boss until he falls
        std::map<std::string, int> killers;
    };
    std::map<int, Floor> floors;
    for (const std::string& line : lines) {
        int ride, no, cleared, seconds;
        std::string tricks, killer;
        std::istringstream in(line);
        in >> ride >> no >> cleared >> seconds >> tricks >> std::ws;
        std::getline(in, killer);
        Floor& f = floors[no];
        ++f.came, f.cleared += cleared, f.seconds += seconds;
        if (!cleared) ++f.killers[killer];
        std::istringstream shown(tricks.substr(1));
        int times;
        for (size_t i = 0; cleared && shown >> times; ++i, shown.ignore()) {
            f.tricks.resize(std::max(i + 1, f.tricks.size()));
            f.tricks[i] += times;
        }
    }
    std::printf("%d %% win\n", 100 * floors[last].cleared / rides);
    for (const auto& [no, f] : floors) {
        if (f.came == 0) continue;
        std::printf("    floor %d: %d came, %d fell, %d s", no, f.came, f.came - f.cleared,
                    f.seconds / f.came);
        if (!f.tricks.empty()) std::printf(", skills of the boss shown");
        for (int times : f.tricks) std::printf(" %.1f", double(times) / f.cleared);
        for (const auto& [who, times] : f.killers) std::printf(", %s %d", who.c_str(), times);
        std::printf("\n");
    }
    std::fflush(stdout);
}

void measureActs(const std::string& acts, const std::string& who, int rides, int atOnce) {
    for (char sign : acts)
        for (const Skill& player : players)
            for (bool isGrown : {false, true}) {
                if (!who.empty() && who != player.name) continue;
                const int act = sign - '0';
                const auto floors = playAll(rides, atOnce, [&](int i, Report report) {
                    return new Ride(act, isGrown, i + 1, player, report);
                });
                std::printf("act %d, %s, %s: ", act, player.name, isGrown ? "grown" : "new");
                tellFloors(floors, rides, Mortal::lastFloor(act));
            }
}

void measureStories(const std::string& who, int rides, int atOnce) {
    struct Act {
        int runs = 0;
        std::vector<int> beatenAt;
        std::map<int, int> ends;  // floors on which runs were lost
        std::array<int, 5> missing{}, left{};
    };
    for (const Skill& player : players) {
        if (!who.empty() && who != player.name) continue;
        std::map<int, Act> acts;
        for (const std::string& line :
             playAll(rides, atOnce, [&](int i, Report report) { return new Life(i + 1, player, report); })) {
            std::istringstream in(line);
            int ride, act, run, floor, won;
            in >> ride >> act >> run >> floor >> won;
            Act& a = acts[act];
            ++a.runs;
            won ? a.beatenAt.push_back(run) : (void)++a.ends[floor];
            for (size_t i = 0; i < a.left.size(); ++i) {
                int isMissing, left;
                in >> isMissing >> left;
                a.missing[i] += isMissing;
                if (won) a.left[i] += left;
            }
        }
        for (const auto& [no, a] : acts) {
            const double wins = std::max(1., double(a.beatenAt.size()));
            double mean = 0, spread = 0;
            for (int at : a.beatenAt) mean += at / wins;
            for (int at : a.beatenAt) spread += (at - mean) * (at - mean) / wins;
            std::printf("act %d, %s: %d of %d beat it, at run %.1f +- %.1f; lost", no, player.name,
                        int(a.beatenAt.size()), rides, mean, std::sqrt(spread));
            for (const auto& [floor, times] : a.ends) std::printf(" %d on floor %d,", times, floor);
            std::printf("\n   ");
            for (size_t i = 0; i < a.left.size(); ++i)
                std::printf(" %s short %d %%, %.0f unused;", raws[i].second, 100 * a.missing[i] / a.runs,
                            a.left[i] / wins);
            std::printf("\n");
        }
        std::fflush(stdout);
    }
}

constexpr int cast[] = {11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23,
                        24, 25, 26, 27, 28, 29, 30, 31, 32, 34, 35, 36, 37};

/// All who could come to the weather play.
struct Troupe {
    Wardrobe bought;
    int plays;  // of each who leads
    Doors doors = Doors::Any;
    std::vector<int> leads{std::begin(cast), std::end(cast)};
    std::vector<Skill> skills{std::begin(players), std::end(players)};

    /// The average one, or who was asked for.
    const Skill& usual() const { return skills[skills.size() / 2]; }
    int count() const { return plays * int(leads.size()); }
    Member::Part part(int i, const Skill& skill) const {
        return {leads[size_t(i) % leads.size()], i + 1, bought, doors, skill};
    }
};

/// Tells where whole plays end, what they pay, and of the floors.
void measurePlays(const Troupe& troupe, int atOnce) {
    const int count = troupe.count();
    for (const Skill& player : troupe.skills) {
        const auto lines = playAll(
            count, atOnce, [&](int i, Report report) { return new Play(troupe.part(i, player), report); });
        std::vector<std::string> floors;
        std::vector<int> ends;
        std::map<int, float> byHero;  // the floor that they reach
        int stuck = 0, time = 0, coins = 0;
        for (const std::string& line : lines) {
            int ride, end, isStuck, seconds, coin;
            if (std::sscanf(line.c_str(), "%d end %d %d %d %d", &ride, &end, &isStuck, &seconds, &coin) < 5) {
                floors.push_back(line);
                continue;
            }
            ends.push_back(end);
            byHero[troupe.part(ride, player).hero] += float(end) / float(troupe.plays);
            stuck += isStuck, time += seconds, coins += coin;
        }
        std::ranges::sort(ends);
        std::printf(
            "weather play, %s, upgrades at %d: half of them end by floor %d, after %d s with %d coins, "
            "%d got stuck, ",
            player.name, troupe.bought.upgrades, ends.at(ends.size() / 2), time / count, coins / count,
            stuck);
        tellFloors(floors, count, 21);
        std::printf("    ended on floor:");
        for (int floor = 1; floor <= 21; ++floor) std::printf(" %d", int(std::ranges::count(ends, floor)));
        std::printf("\n    floors that each hero reaches:");
        for (const auto& [hero, floor] : byHero) std::printf(" %d %.1f", hero, double(floor));
        std::printf("\n");
    }
}

/// Of single floors: how many fall there who fight, and how many who stand still.
void measureScenes(const Troupe& troupe, WdPartyAreaType type, const std::vector<int>& floors, int atOnce) {
    struct Theme {
        int came[2] = {}, fell[2] = {}, time[2] = {};  // who fight, who stand still
        std::set<int> alive;
    };
    const Skill& player = troupe.usual();
    for (int floor : floors) {
        std::map<int, Theme> themes;
        for (bool isIdle : {false, true}) {
            if (isIdle && type != WdPartyAreaType::Survival) continue;
            for (const std::string& line :
                 playAll(troupe.count(), atOnce, [&](int i, Report report) -> testing::Test* {
                     const Member::Part part = troupe.part(i, player);
                     if (isIdle) return new Idler(part, type, floor, report);
                     return new Scene(part, type, floor, report);
                 })) {
                int ride, cleared, time, theme;
                std::sscanf(line.c_str(), "%d %d %d %d", &ride, &cleared, &time, &theme);
                Theme& t = themes[theme];
                ++t.came[isIdle], t.fell[isIdle] += !cleared, t.time[isIdle] += time;
                if (isIdle && cleared) t.alive.insert(troupe.part(ride, player).hero);
            }
        }
        for (const auto& [no, t] : themes) {
            std::printf("floor %d, theme %d: %d of %d fall who fight, after %d s", floor, no, t.fell[0],
                        t.came[0], t.time[0] / std::max(1, t.came[0]));
            if (t.came[1] > 0)
                std::printf(", %d of %d who stand still, after %d s", t.fell[1], t.came[1],
                            t.time[1] / t.came[1]);
            for (int hero : t.alive) std::printf("%s%d", hero == *t.alive.begin() ? ", but not " : " ", hero);
            std::printf("\n");
        }
        std::fflush(stdout);
    }
}

/// How well the hero is seen on some floors, and how loud they are.
void measureSenses(const Troupe& troupe, const std::vector<int>& floors, int atOnce) {
    for (int floor : floors)
        for (WdPartyAreaType type : {WdPartyAreaType::Battle, WdPartyAreaType::Survival}) {
            const auto lines = playAll(troupe.count(), atOnce, [&](int i, Report report) {
                return new Witness(troupe.part(i, troupe.usual()), type, floor, report);
            });
            int moments = 0, hidden = 0;
            double sum = 0, loudest = -100;
            for (const std::string& line : lines) {
                int ride, all, some;
                double loudness;
                std::sscanf(line.c_str(), "%d %d %d %lf", &ride, &all, &some, &loudness);
                moments += all, hidden += some, sum += loudness, loudest = std::max(loudest, loudness);
            }
            std::printf(
                "floor %d, %s: the hero hidden in %.1f %% of %d moments; %.1f LUFS, the loudest %.1f\n",
                floor, std::string(rec::enumName(type)).c_str(), 100. * hidden / moments, moments,
                sum / double(lines.size()), loudest);
            std::fflush(stdout);
        }
}

/// What there is to measure at the weather play, on one floor or on all that matter; false: something else.
bool measureTheatre(const std::string& what, const Troupe& troupe, int only, int atOnce) {
    using enum WdPartyAreaType;
    const auto floors = [&](std::vector<int> all) { return only != 0 ? std::vector{only} : all; };
    if (what == "play") {
        measurePlays(troupe, atOnce);
    } else if (what == "idle") {
        measureScenes(troupe, Survival, floors({3, 4, 6, 7, 8, 9, 12, 13, 14, 17, 18, 19}), atOnce);
    } else if (what == "boss") {
        for (int floor : floors({5, 10, 15, 20, 21}))
            measureScenes(troupe, floor == 21 ? Boss : MiddleBoss, {floor}, atOnce);
    } else if (what == "senses") {
        measureSenses(troupe, floors({13, 18}), atOnce);
    } else {
        return false;
    }
    return true;
}

void measureWeapons(int level, int atOnce) {
    std::vector<int> weapons;
    for (int code = 1; code <= 37; ++code)
        if (code != 10 && code != 33) weapons.push_back(code);
    std::vector<float> damage(weapons.size() * 4);
    for (const std::string& line : playAll(int(damage.size()), atOnce, [&](int i, Report report) {
             const int code = weapons[size_t(i / 4)];
             return new Drill({code, code == 1 ? 1 : level}, i % 4 < 2 ? 1 : 6, i % 2 == 0 ? 1.2f : 4.2f,
                              report);
         })) {
        int i;
        float value;
        std::sscanf(line.c_str(), "%d %f", &i, &value);
        damage[size_t(i)] = value;
    }
    std::printf("weapon  1 near   1 far  6 near   6 far\n");
    for (size_t i = 0; i < weapons.size(); ++i) {
        std::printf("%6d", weapons[i]);
        for (size_t k = 0; k < 4; ++k) std::printf("%8.1f", double(damage[i * 4 + k]));
        std::printf("\n");
    }
}
}  // namespace

constexpr const char* help = R"(Bots play, and you read what the tables do to them.
  --acts=234          how often they win a run through these acts, and who stops them on which floor
  --acts=story        the whole story, with a life at home: at which run each act is beaten, and what is short
  --acts=play         the weather play, with each of the cast: where it ends, what it pays
  --acts=idle         its survival floors, for those who fight there and those who stand still
  --acts=boss         its bosses, for those who come unhurt
  --acts=senses       in how many moments more than half of the hero is hidden there, and how loud it is
  --upgrades=5        level of all upgrades bought for the weather play; --lead=3: at which the hero begins
  --hero=11           who leads; else each of the cast
  --doors=two         which they take there: with two skills, or fight; else any
  --floor=7           only this floor
  --weapons=6         what each weapon of this level does in a second
  --player=average    or clumsy, or skilful; else all three
  --rides=10          how many times each of them plays
  --at-once=3         how many of them at the same time
)";

int main(int argc, char** argv) {
    if (std::ranges::count(std::span(argv + 1, size_t(argc - 1)), std::string("--help")))
        return std::fputs(help, stdout), 0;
    testing::InitGoogleTest(&argc, argv);
    const auto option = [&](const std::string& name, const std::string& otherwise) {
        for (const std::string arg : std::span(argv + 1, size_t(argc - 1)))
            if (arg.starts_with("--" + name + '=')) return arg.substr(name.size() + 3);
        return otherwise;
    };
    const int atOnce = std::stoi(option("at-once", "3"));
    if (const int level = std::stoi(option("weapons", "0"))) return measureWeapons(level, atOnce), 0;
    const std::string player = option("player", "");
    const int rides = std::stoi(option("rides", "10"));
    const std::string acts = option("acts", "1234");
    const Wardrobe bought{std::stoi(option("upgrades", "0")), std::stoi(option("lead", "1"))};
    Troupe troupe{.bought = bought, .plays = rides};
    const std::string doors = option("doors", "");
    if (doors == "two") troupe.doors = Doors::Two;
    if (doors == "fight") troupe.doors = Doors::Fight;
    if (const int hero = std::stoi(option("hero", "0"))) troupe.leads = {hero};
    if (!player.empty()) troupe.skills = {*std::ranges::find(players, player, &Skill::name)};
    if (measureTheatre(acts, troupe, std::stoi(option("floor", "0")), atOnce)) return 0;
    acts == "story" ? measureStories(player, rides, atOnce) : measureActs(acts, player, rides, atOnce);
}
