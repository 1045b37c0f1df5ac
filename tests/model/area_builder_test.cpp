/*
 * Checks how floors are built from profiles and rules: what a seed places and where, where gates
 * stand and lead, how cave rooms get their profiles, and how profile texts are read. The fixture
 * puts rules and profiles of its own into the shared services; a test fills the profiles further
 * and then calls build, since the builder reads them from there. Logged errors are gathered as
 * text, so tests can compare them too. The reset at the end keeps one test's data from the next.
 */
#include <gmock/gmock.h>

#include "game/area/WdAreaService.hpp"
#include "game/area/WdPartyAreaHelper.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdResourceEntity.hpp"
#include "game/world/RuleService.hpp"
#include "tests/Scratch.hpp"

using testing::ElementsAre;

/// A builder with data of its own: act 3, floor 5.
class AreaBuilderTest : public testing::Test {
  protected:
    // Members are set up in the order they stand, so the rules are in the container before the
    // area service is wired.
    Ref<RuleService> rules = BeanContainer::Put(make<RuleService>());
    AutoWired<WdAreaService> areas;
    const WdAreaKey key{3, 5, {}};
    Ref<WdAreaProfile> profile = make<WdAreaProfile>();
    Ref<WdRoomProfile> room = make<WdRoomProfile>();
    std::string errors;

    void SetUp() override {
        // Keeps errors alone, one per line and in the order logged. The listener holds this
        // fixture, so TearDown has to take it away again.
        log::listener = [this](const LogRecord& r) {
            if (r.type == LogType::Error) errors += r.text + "\n";
        };
        rules->matUsage = {{13, 50}, {21, 30}, {31, 20}, {41, 10}, {51, 5}};
        for (int code : {211, 213, 226, 55, 301, 302}) {
            auto row = rules->objets.add(code, make<RuleObject>());
            row->width = row->height = 1;
        }
        for (int code : {13, 21, 31, 201}) rules->resources.add(code, make<RuleResource>());
        for (int code : {10, 20, 30, 110}) rules->enemies.add(code, make<RuleEnemy>())->code = code;
        // Areas are found by code, act times 100 plus level, here 305; rooms are found by name.
        // Both entries share the fixture's objects, so a test can go on filling them after this.
        areas->areaProfiles[key.code()] = profile;
        room->name = "Room";
        areas->roomProfiles["Room"] = room;
    }
    void TearDown() override {
        log::listener = nullptr;
        BeanContainer::Reset();
    }

    // Makes a block, hands it to the profile and returns it for filling. The profile holds it by
    // Ref, so the returned reference stays good when more blocks are added.
    template <class Block, class Profile>
    static Block& add(Profile& profile) {
        auto block = make<Block>();
        profile.blocks.push_back(block);
        return *block;
    }
    /// "226 (10.5, 12.5)" for everything placed, in order.
    static std::vector<std::string> list(const WdAreaBuildResult& result) {
        // Keyed by type and number together, since units of different types may carry the same
        // number.
        std::map<WdUnitKey, std::string> texts;
        auto describe = [&](const auto& records, WdUnitType type) {
            for (const auto& r : records) {
                char text[64];
                // Five significant digits leave out the float noise of the last places: 4.8191,
                // but 10.5 without zeros.
                std::snprintf(text, sizeof text, "%d (%.5g, %.5g)", r->code, r->pos.x, r->pos.y);
                texts[{type, r->no}] = text;
            }
        };
        describe(result.objects, WdUnitType::Object);
        describe(result.enemies, WdUnitType::Enemy);
        describe(result.resources, WdUnitType::Resource);
        std::vector<std::string> all;
        // The created list mixes objects, enemies and resources in the order they were placed,
        // which the three separate lists can't show. A key without a record would come out as an
        // empty text.
        for (WdUnitKey key : result.created) all.push_back(texts[key]);
        return all;
    }

    /// One room with a gate, a chest, a pack of enemies and what every room gets.
    void fillRoom(int seed) {
        auto& layout = *add<WdApBpSketchStatic>(*profile).option;
        layout.width = 20;
        layout.height = 16;
        layout.seed = seed;
        layout.profiles = {room};
        profile->baseObstacle = {{{301, 100}, {302, 300}}, 2, 3};
        profile->baseBarrel = {{WdRpBarrel{}}, 1, 2};
        auto& ground = add<WdRpRoom>(*room);
        // Eight by seven cells on the 20 by 16 map. The expected places all lie between 6.5 and
        // 13.5 across and 4.5 and 10.5 up, so the room starts at 6, 4.
        for (int i = 0; i < 7; ++i) ground.cells.lines += "1 1 1 1 1 1 1 1\n";
        auto& gate = add<WdRpGate>(*room);
        gate.direction = WdGateDirection::Up;
        gate.target = WdGateTarget::Next;
        // Cell 1, 1 of the room comes out at 7.5, 5.5: room start 6, 4 plus the cell plus half a
        // tile.
        add<WdRpGoldChest>(*room).pos = {1, 1};
        auto& pack = add<WdRpEnemyFormation>(*room);
        // A formation is seven rows of seven marks. Two different marks stand here, 1 twice and 2
        // once.
        pack.formation.lines = "1 1 2 0 0 0 0";
        for (int i = 0; i < 6; ++i) pack.formation.lines += "\n0 0 0 0 0 0 0";

        auto group = make<RuleAreaEnemy>();
        group->formation = 2;
        group->codes = {10, 20, 30};
        // Lets the first code, 10, stand at most once, which fits the single mark 2.
        group->maxMainCount = 1;
        group->rate = 100;
        rules->areaEnemies.add(key, make<RuleAreaEnemies>(key))->size2 = {group};
        // Gives enemy 10 an elite form. With seed 7 the draw picks it, so the expected list has
        // 110 and no 10.
        rules->enemies.at(10)->elite = 110;
        rules->acts.add(3, make<RuleAct>())->eliteRate = 25;
    }
    Ref<WdAreaBuildResult> build() { return make<WdAreaBuilder>()->Build(key, 0); }
};

// The order of all draws belongs to what is saved: the same seed gives the same rooms for ever.

TEST_F(AreaBuilderTest, SeedsFurnishRoomsTheSameWay) {
    fillRoom(7);
    auto result = build();
    // The list pins the order as well as the places. 211 comes first though fillRoom never names
    // it, which makes the gate objects[1] and the chest objects[2] in the checks below.
    EXPECT_THAT(list(*result),
                ElementsAre("211 (11.5, 11.495)", "226 (10.5, 12.5)", "55 (7.5, 5.5)", "110 (6.961, 4.8191)",
                            "30 (7.4787, 4.9699)", "30 (8.3884, 4.6719)", "302 (13.5, 4.5)",
                            "302 (13.5, 10.5)", "301 (6.5, 10.5)", "21 (12.5, 7.5)", "13 (10.5, 4.5)",
                            "201 (11.5, 4.5)", "201 (9.5, 4.5)"));
    // The state left in the generator shows a draw too many or too few, even where the placed
    // units look the same.
    EXPECT_EQ(result->random.seed, 229576995912770u);
    // Next from act 3, floor 5 is floor 6: 3 times 100 plus 6.
    EXPECT_EQ(WdGateValue::From(result->objects[1]->value).to.code(), 306);
    EXPECT_EQ(WdChestValue::From(result->objects[2]->value).rewards.front().amount, 63);
    for (const auto& enemy : result->enemies) EXPECT_EQ(enemy->level, 7);
    EXPECT_EQ(errors, "");
}

TEST_F(AreaBuilderTest, OtherSeedsFurnishThemAnotherWay) {
    fillRoom(2024);
    auto result = build();
    EXPECT_EQ(result->random.seed, 168989072960009u);
    EXPECT_EQ(WdChestValue::From(result->objects[2]->value).rewards.front().amount, 64);
    // Four places are enough here to tell the seeds apart; the rest of the list isn't pinned.
    EXPECT_THAT(list(*result), testing::IsSupersetOf({"302 (13.5, 4.5)", "302 (6.5, 10.5)", "21 (9.5, 5.5)",
                                                      "201 (13.5, 10.5)"}));
}

// --- Gates and places

/// Act 1, floor 4, at this very moment: two logs and the sacks between them closed the only way on.
TEST(AreaBuilder, NothingThatLiesAboutClosesAFloor) {
    // Runs without the fixture, so it clears the container itself before loading the local rules,
    // and again at the end.
    BeanContainer::Reset();
    AutoWired<RuleService>()->LoadLocalRules();
    // Subtracts the running clock, so that the value with Time::real added is 1700001230 again.
    // The seed follows from this moment; -1 afterwards undoes the fixing.
    Time::fixedDate = 1700001230 - Time::real;
    const auto floor = make<WdAreaBuilder>()->Build({1, 4}, 0);
    Time::fixedDate = -1;
    // Proves that the floor meant was built before its objects are looked at. The cast to 32 bits
    // keeps 3125144426 of the long number, which as an int is -1169822870.
    EXPECT_EQ(floor->bp->seed, int(uint32_t(40624925829994)));
    for (const auto& object : floor->objects) EXPECT_NE(object->pos, WdVec(18.5f, 18.5f)) << object->code;
    BeanContainer::Reset();
}

TEST_F(AreaBuilderTest, GatesAreCutIntoTheRock) {
    WdAreaBuildResult result;
    result.bp = make<WdBluePrint>();
    result.bp->width = result.bp->height = 24;
    // All rock at first; the loop below opens a room of 6 by 6 from 4 to 9, which has to agree
    // with the rectangle given to cave.
    result.bp->map = make<BpMap>(24, 24, BpTile{BpTileType::None, 0, 0, 1});
    for (int y = 4; y < 10; ++y)
        for (int x = 4; x < 10; ++x) result.bp->map->At(x, y) = {BpTileType::Room, 1, 1, 0};
    BpRoom cave(1, {4, 4, 6, 6});
    WdAreaBuildHelper helper(key, result.random);

    helper.AddGate(result, cave, 226, WdGateDirection::Up, true, key, false);
    // The room's top row is 9, so the gate stands two tiles into the rock at row 11, in the middle
    // of the room's width: 4 plus 3 plus a half.
    EXPECT_EQ(result.objects[0]->pos, WdVec(7.5f, 11.5f));
    EXPECT_EQ(result.bp->map->At(7, 12).type, BpTileType::Corridor);  // behind the gate
    // The room tile in front of the passage is taken, so nothing else is put in the way. The
    // gate's own tile isn't marked.
    EXPECT_TRUE(result.occupied.contains({7, 9}));
    EXPECT_FALSE(result.occupied.contains({7, 11}));
    // Sideways the passage itself keeps the rock open: it always runs its full length.
    helper.AddGate(result, cave, 226, WdGateDirection::Right, true, key, false);
    // Four tiles beyond column 9, where upwards it was two.
    EXPECT_EQ(result.objects[1]->pos, WdVec(13.5f, 7.5f));
    helper.AddGate(result, cave, 226, WdGateDirection::Center, true, key, false);
    EXPECT_EQ(result.objects[2]->pos, WdVec(7.5f, 7.5f));

    std::vector<WdAreaGate> doors{{WdPartyAreaType::Battle, {}}, {WdPartyAreaType::Boss, {}}};
    helper.AddSurvivalGate(result, cave, doors, {101, 3}, false);
    // Two doors share the width, so the first moves half way left of the middle, to 6.5, and both
    // codes and places differ from the single gate's.
    EXPECT_EQ(result.objects[3]->pos, WdVec(6.5f, 10.5f));
    EXPECT_EQ(result.objects[4]->code, 266);
    const WdGateValue boss = WdGateValue::From(result.objects[4]->value);
    // Act 101 and level 3 give 10103, and the leading 6 comes from the Boss type.
    EXPECT_EQ(boss.to.code(), 610103);
    EXPECT_EQ(boss.keyRequired, 429);
}

TEST_F(AreaBuilderTest, WaysBackLeadHome) {
    struct Case {
        int act, level;
        WdAreaKey fromKey;
        int target;
    };
    fillRoom(7);
    // Changes the block that fillRoom added, and so turns the room's gate into a way back for all
    // cases.
    room->GetBlock<WdRpGate>()->target = WdGateTarget::Prev;
    // Floors 1 and 11 lead to the village, code 1, while floor 12 leads to 311. A fromKey in the
    // profile goes before that: 2, 4 gives 204. Act 101 has a home of its own, 10001.
    for (const Case& c :
         {Case{3, 11, {}, 1}, {3, 12, {}, 311}, {3, 1, {}, 1}, {3, 12, {2, 4}, 204}, {101, 1, {}, 10001}}) {
        const WdAreaKey from{c.act, c.level};
        profile->fromKey = c.fromKey;
        rules->partyAreas.set(c.level, make<RulePartyAreaSet>(c.level, WdPartyTheme::Forest));
        areas->areaProfiles[from.code()] = profile;
        // The same profile is entered by theme as well, for the case of act 101.
        areas->survivalProfiles[{WdPartyTheme::Forest, {}}] = profile;
        auto result = make<WdAreaBuilder>()->Build(from, 0);
        EXPECT_EQ(WdGateValue::From(result->objects[1]->value).to.code(), c.target) << from.ToString();
    }
}

TEST_F(AreaBuilderTest, PartyGatesShareWhatIsLeftToLearn) {
    for (auto [type, reward, amount] : {std::tuple{WdPartyAreaType::Battle, WdRewardType::Skill, 1},
                                        {WdPartyAreaType::Survival, WdRewardType::Skill, 2},
                                        {WdPartyAreaType::Gold, WdRewardType::Coin, 1}}) {
        auto row = rules->parties.add(type, make<RuleParty>());
        row->rewardType = reward;
        row->rewardAmount = amount;
    }
    WdPartyAreaHelper helper;
    const std::vector all{WdPartyAreaType::Battle, WdPartyAreaType::Survival, WdPartyAreaType::Gold};
    // Battle takes one skill and Survival two. With one left to learn Battle uses it up and
    // Survival drops out; Gold pays coins and stays regardless. With three left, 1 plus 2 just
    // fits and all remain.
    EXPECT_THAT(helper.SelectGates(all, 1), ElementsAre(WdPartyAreaType::Battle, WdPartyAreaType::Gold));
    EXPECT_EQ(helper.SelectGates(all, 3), all);

    // Four rewards are asked for, but one hero and two support codes make three skills, so the
    // fourth has to be something else, noted as 0.
    rules->parties.at(WdPartyAreaType::Battle)->rewardAmount = 4;
    WdPartyAreaHelper::Codes heroes{1}, support{2, 3};
    std::vector<int> codes;  // in turn: support, hero, support; then coins or a potion
    for (const WdReward& reward : helper.MakeRewards(WdPartyAreaType::Battle, {101, 2}, heroes, support))
        codes.push_back(reward.type == WdRewardType::Skill ? reward.code : 0);
    EXPECT_THAT(codes, ElementsAre(2, 1, 3, 0));
}

// --- Caves

TEST_F(AreaBuilderTest, RoomsAreGivenAway) {
    profile->type = WdActBuildType::Dynamic;
    auto& sketch = *add<WdApBpSketchCave>(*profile).option;
    sketch.seed = 3;
    sketch.roomCount = 3;
    add<WdApPainters>(*profile).profiles = {{nullptr, 100}, {nullptr, 300}};
    // Switched off before the copies are made, since named copies this room with its flags.
    room->hasTorch = room->hasBaseObstacle = room->hasBaseResource = room->hasBaseBarrel = false;
    // Makes a copy under its own name and enters it where rooms are looked up.
    auto named = [&](const std::string& name) {
        auto copy = make<WdRoomProfile>(*room);
        copy->name = name;
        areas->roomProfiles[name] = copy;
        return copy;
    };
    // With three rooms, Entry counts 0 from the end and gets room 2, and Exit gets room 0. Other
    // counts 2 from the end and meets room 0 again, which is refused. Nowhere asks for a place
    // that three rooms don't have.
    add<WdApRoomFundamentals>(*profile).rooms = {{named("Entry"), WdApRoomOrder::End, 0},
                                                 {named("Exit"), WdApRoomOrder::Start, 0},
                                                 {named("Other"), WdApRoomOrder::End, 2},
                                                 {named("Nowhere"), WdApRoomOrder::End, 5}};
    auto& extras = add<WdApRoomOptionals>(*profile);
    extras.rooms = {{named("Extra")}};
    // Equal bounds take chance out of the number. Three extras are wanted, but only room 1 is
    // left, so one is placed and a single message tells of the lack.
    extras.minCount = extras.maxCount = 3;
    auto& never = add<WdApRoomOptionals>(*profile);
    never.rooms = {{named("Never")}};
    // The remaining room isn't the starting one, so this optional doesn't apply and logs nothing.
    never.conditions = {{WdApRoomConditionType::IsStarting}};
    add<WdApRoomNormals>(*profile).rooms = {{named("Normal")}};

    auto result = build();
    std::vector<std::string> decos;
    for (const auto& r : result->bp->rooms) decos.push_back(r->deco);
    EXPECT_THAT(decos, ElementsAre("Exit", "Extra", "Entry"));
    EXPECT_EQ(errors,
              "room 0 is already decorated by Exit\n"
              "can not found room for:Nowhere\n"
              "no free room for Extra\n");
    EXPECT_EQ(sketch.roomCount, 3);
    WdAreaBuildOption more;
    more.roomCount = 5;
    // The option overrides the sketch's three rooms for this build alone.
    EXPECT_EQ(make<WdAreaBuilder>()->Build(key, 0, more)->bp->rooms.size(), 5u);
    EXPECT_EQ(sketch.roomCount, 3);  // the profile stays as it was
}

// --- Profiles

TEST(Profiles, GridsAndFormations) {
    WdRpTilemapCells cells;
    cells.lines = "0 1 1\r\n1 1 0\n";
    // The text has its top row first, the result its bottom row, as y grows upwards. A carriage
    // return is no part of a number, and the last line break adds no row.
    EXPECT_EQ(cells.GetCells(), (std::vector<std::vector<int>>{{1, 1, 0}, {0, 1, 1}}));
    EXPECT_EQ(cells.GetRoomRect(), (RectInt{0, 0, 3, 2}));
    cells.lines = "0  1";
    // Two blanks in a row leave an empty field between them, which is no number.
    EXPECT_THROW(cells.GetCells(), std::invalid_argument);

    WdRpEnemyFormation pack;
    const std::string rest =
        "\n0 0 0 0 0 0 0\n0 0 0 0 0 0 0\n0 0 0 0 0 0 0\n0 0 0 0 0 0 0\n0 0 0 0 0 0 0\n0 0 0 0 0 0 0";
    auto codes = [&](const std::string& line) {
        pack.formation.lines = line + rest;
        // A fresh generator for each call makes the result independent of the calls before.
        WdRandom random(1);
        std::vector<int> found;
        for (const auto& enemy : pack.GetEnemies({10, 20}, 1, random)) found.push_back(enemy.code);
        return found;
    };
    // Cells with the same mark get the same enemy. At most one 10 is allowed, so the single 2
    // becomes 10 and the two 1s become 20.
    EXPECT_THAT(codes("1 1 2 0 0 0 0"), ElementsAre(10, 20, 20));
    // With one mark standing twice, either code may be drawn, but both cells must agree.
    EXPECT_THAT(codes("1 1 0 0 0 0 0"), testing::AnyOf(ElementsAre(10, 10), ElementsAre(20, 20)));
}

TEST_F(AreaBuilderTest, AMissingProfileIsLookedForOnceAStart) {
    int attempts = 0;
    // Takes the place of the fixture's listener and counts the attempts to load; TearDown clears
    // it like the other.
    log::listener = [&](const LogRecord& r) {
        attempts += r.text.starts_with("loading World/Act/Area/Act9_9");
    };
    // The second call is answered from memory, a failed search included. Initialize forgets it, so
    // the file is looked for once more.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(areas->GetAreaProfile({9, 9}));
    EXPECT_EQ(attempts, 1);
    areas->Initialize();
    EXPECT_FALSE(areas->GetAreaProfile({9, 9}));
    EXPECT_EQ(attempts, 2);
}

/// A room profile read from a text as if it were a file.
static std::string faultIn(const std::string& text) {
    const Scratch scratch("profiles");
    const std::string authored = Files::resources();
    Files::makeFolder(scratch.folder + "/World/Act/Room");
    // A new path for each call, so that nothing remembered from an earlier text can answer for
    // this one.
    static int number = 0;
    const std::string path = str("World/Act/Room/Test", ++number);
    Files::setResources(scratch.folder);
    // A missing file gives an empty result without throwing, and this failure must not hide the
    // file written next.
    EXPECT_FALSE(LoadProfile<WdRoomProfile>(path)) << "not yet; once it is there it's found";
    Files::write(scratch.folder + "/" + path + ".yaml", text);
    std::string fault;
    try {
        LoadProfile<WdRoomProfile>(path);
    } catch (const std::exception& e) {
        // Cuts off the file name, leaving the line number and the message. Without an exception
        // the fault stays empty.
        fault = std::string(e.what()).substr(("resources/" + path + ".yaml:").size());
    }
    // Reached after a caught fault as well, so the resources folder doesn't stay on the scratch
    // folder.
    Files::setResources(authored);
    return fault;
}

TEST(Profiles, FaultsNameTheirLine) {
    EXPECT_EQ(faultIn("blocks:\n- block: WdRpGate\n  target: Next\n"), "");
    struct Case {
        const char *text, *fault;
    };
    // The number is the line in the file. For cells it is the line where their text begins, 4, and
    // the message counts on within the cells: their second line has the two blanks.
    for (const Case& c : {Case{"blocks:\n- block: WdRpGat\n", "2: there is no \"WdRpGat\""},
                          {"blocks:\n- block: WdRpGate\n  target: Nxt\n", "3: \"Nxt\" is no WdGateTarget"},
                          {"blocks:\n- block: WdApPainters\n", "2: \"WdApPainters\" doesn't belong here"},
                          {"hasTorches: true\n", "1: WdRoomProfile has no \"hasTorches\""},
                          {"blocks:\n- block: WdRpRandomEnemyFormation\n  formations: [Nobody]\n",
                           "3: there is no resources/World/Act/Room/Nobody.yaml"},
                          {"blocks:\n- block: WdRpRoom\n  cells:\n    lines: |\n      1 1\n      1  1\n",
                           "4: line 2 of the cells: expected whole numbers and single blanks, found \"\""}})
        EXPECT_EQ(faultIn(c.text), c.fault);
}
