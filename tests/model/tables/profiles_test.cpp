// Checks over all authored areas, rooms and paints: what no loader can see, and that all of them can be
// built.
#include <nlohmann/json.hpp>

#include "TableCheck.hpp"
#include "engine/core/Log.hpp"
#include "engine/core/Yaml.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/base/BlockMenu.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResourceEntity.hpp"
#include "game/world/WorldService.hpp"

// Relative to the resources: Files::list gets it behind Files::resources(), while LoadProfile
// takes it as it is, without a file ending.
static const std::string folder = "World/Act/";

template <class Profile>
std::vector<Ref<Profile>> all(const std::string& kind) {
    std::vector<Ref<Profile>> profiles;
    // For the kind Area, Act0_1.yaml is loaded as World/Act/Area/Act0_1; the name is cut at its
    // last dot.
    for (const std::string& file : Files::list(Files::resources() + "/" + folder + kind))
        profiles.push_back(LoadProfile<Profile>(folder + kind + "/" + file.substr(0, file.rfind('.'))));
    return profiles;
}
static std::vector<Ref<WdAreaProfile>> allAreas() {
    auto areas = all<WdAreaProfile>("Area");
    for (const auto& party : all<WdAreaProfile>("Party")) areas.push_back(party);
    return areas;
}

/// The rooms that an area may have.
static std::vector<Ref<WdRoomProfile>> roomsOf(const WdAreaProfile& area) {
    std::vector<Ref<WdRoomProfile>> rooms;
    auto add = [&](const auto& entries) {
        for (const auto& entry : entries) rooms.push_back(entry.profile);
    };
    for (const auto& block : area.GetBlocks<WdApRoomFundamentals>()) add(block->rooms);
    for (const auto& block : area.GetBlocks<WdApRoomOptionals>()) add(block->rooms);
    for (const auto& block : area.GetBlocks<WdApRoomNormals>()) add(block->rooms);
    // A static sketch brings its own list, which replaces whatever the blocks above gave.
    if (auto sketch = area.GetBlock<WdApBpSketchStatic>()) rooms = sketch->option->profiles;
    return rooms;
}

/// Codes of objects that need no state.
static std::vector<int> plainObjects(const WdRoomProfile& room) {
    // Chests and gates with blocks of their own aren't gathered, so a caller that counts them must
    // add them, as the village test does with chests.
    std::vector<int> codes;
    for (const auto& block : room.GetBlocks<WdRpObjects>())
        for (const auto& object : block->objects) codes.push_back(object.code);
    for (const auto& block : room.GetBlocks<WdRpRandomObject>())
        for (const auto& object : block->objects) codes.push_back(object.code);
    for (const auto& block : room.GetBlocks<WdRpDiceObject>()) codes.push_back(block->target.code);
    return codes;
}

TEST(Profiles, Rooms) {
    // Names that some area can lead to. Packs of enemies count as well, since their profiles are
    // read from the same Room folder that the loop below goes through.
    std::set<std::string> used;
    for (const auto& area : allAreas())
        for (const auto& room : roomsOf(*area)) {
            used.insert(room->name);
            for (const auto& set : room->GetBlocks<WdRpEnemyFormationSet>())
                for (int count = 1; count <= 12; ++count)
                    for (const auto& pack : *set->GetFormation(count)) used.insert(pack->name);
            for (const auto& set : room->GetBlocks<WdRpRandomEnemyFormation>())
                for (const auto& pack : set->formations) used.insert(pack->name);
        }
    for (const auto& room : all<WdRoomProfile>("Room")) {
        check(used.contains(room->name), room->name, ": no area uses this room");
        for (const auto& block : room->GetBlocks<WdRpRoom>()) {
            // The first row sets the length for the others. front() is called only inside the
            // loop, so a grid without rows passes.
            const auto rows = block->GetCells();
            for (const auto& row : rows)
                check(row.size() == rows.front().size(), room->name, ": all rows of a grid have one length");
        }
        for (const auto& block : room->GetBlocks<WdRpEnemyFormation>()) {
            const int kinds = block->GetUnitCount();
            bool hasMain = false;
            // codeHolder counts from 0, so the mark 1 in the grid is holder 0. One such mark is
            // enough.
            for (const auto& mark : block->Parse()) hasMain |= mark.codeHolder == 0;
            check(hasMain && kinds <= 2, room->name, ": a formation has 7 x 7 marks of 0, 1 and 2, and a 1");
        }
        for (int code : plainObjects(*room)) {
            const auto& rule = rules().objets.find(code);
            // Types that a bare code can't describe. They have to come through other blocks, such
            // as WdRpGate or WdRpChests.
            const std::set<WdObjectType> withState = {
                WdObjectType::Chest, WdObjectType::Gate,       WdObjectType::Waypoint,   WdObjectType::Portal,
                WdObjectType::Trap,  WdObjectType::LandSwitch, WdObjectType::RewardPlate};
            check(rule && !withState.contains(rule->type), room->name, ": object ", code,
                  " has no row or needs a block of its own");
        }
    }
}

TEST(Profiles, Areas) {
    for (const auto& area : allAreas()) {
        const std::string& name = area->name;
        // Names that start with Act belong to the story; all others are treated as party areas.
        const bool isParty = !name.starts_with("Act");
        auto painters = area->GetBlock<WdApPainters>();
        check(painters && !painters->profiles.empty(), name, ": an area has painters");
        // The check above doesn't stop the test, so a missing block has to be stepped over.
        if (painters)
            for (const auto& info : painters->profiles)
                check(bool(info.profile->GetBlock<WdPpLight>()), info.profile->name,
                      ": a paint profile has a light");
        if (auto sketch = area->GetBlock<WdApBpSketchStatic>()) {
            // Only the first profile is searched for the start, so the marker may not stand in a
            // later one alone.
            auto ground = sketch->option->profiles.at(0)->GetBlock<WdRpRoom>();
            check(ground && std::any_of(ground->markers.begin(), ground->markers.end(),
                                        [](const WdBpMarker& marker) { return marker.key == "S"; }),
                  name, ": a static area starts at a marker S");
        } else {
            // An area without a static sketch must have a cave block, as its option is read
            // straight away.
            const BpSketchOption& o = area->GetBlock<WdApBpSketchCave>()->GetOption();
            // Closer rooms are hard to place: in the tests of the sketcher, most attempts for 16
            // rooms fail at a distance of 1.1.
            check(o.roomCount <= 20 && o.roomSize >= 5 && o.roomDistance >= 1.45f, name,
                  ": a cave has at most 20 rooms of at least 5 x 5, not closer than 1.45");
        }
        // Gathered over all rooms of the area, so one room with the needed object is enough.
        std::set<int> objects;
        for (const auto& room : roomsOf(*area)) {
            for (int code : plainObjects(*room)) objects.insert(code);
            check(name.starts_with("Act0") || !room->GetBlock<WdRpRegenResources>(), name,
                  ": nothing grows again outside the village");
            check(!isParty || name == "Village" ||
                      (!room->GetBlock<WdRpGate>() && !room->GetBlock<WdRpGateDownStair>()),
                  name, ": a floor of the play has no gates but its stage doors");
        }
        // The start of the name decides: an area that begins with Battle needs a Crack, one that
        // begins with Survival or MiddleBoss a Grave. Other names pass whatever they hold.
        for (auto [kind, type] : {std::pair{"Battle", WdObjectType::Crack},
                                  {"Survival", WdObjectType::Grave},
                                  {"MiddleBoss", WdObjectType::Grave}}) {
            const bool has = std::any_of(objects.begin(), objects.end(), [&, type = type](int code) {
                return rules().objets.at(code)->type == type;
            });
            check(!name.starts_with(kind) || has, name, ": nobody comes without an object of type ", type);
        }
    }
    // An act 3 with maxLevel 2 needs Act3_1.yaml and Act3_2.yaml. Level 0 and acts from 99 on
    // aren't looked at.
    for (const auto& [act, row] : rules().acts)
        for (int level = 1; level <= row->maxLevel && act < 99; ++level)
            check(Files::exists(str(Files::resources(), '/', folder, "Area/Act", act, '_', level, ".yaml")),
                  "no profile for act ", act, ", floor ", level);
}

// What stands in the way stands on ground that is not for building, and each thing of the village is there.
TEST(Profiles, KindsOfBlockAreListedAsTheyAreWritten) {
    auto room = make<WdRoomProfile>(), copy = make<WdRoomProfile>();
    BlockEditor editor(*room);
    // The hash of an editor without blocks, which Reset has to bring back at the end.
    EXPECT_EQ(editor.GetHashCode(), 17);
    // One block of each kind, so that a kind that can't be added, written or read back fails here.
    for (const BlockMenu& kind : BlockUtils::GetAllTypesDerivedFrom<WdRpBlock>()) editor.Add(kind);
    EXPECT_GT(room->blocks.size(), 30u);
    // A grid must have cells.
    room->GetBlock<WdRpRoom>()->cells.lines = room->GetBlock<WdRpTilemap>()->cells.lines = "1";
    // All blocks are written as one list and read into a second room; equal hashes then tell that
    // the values came through.
    std::string text = "blocks:\n";
    for (const Ref<WdRpBlock>& block : room->blocks) text += BlockUtils::ToText(*block);
    rec::YamlReader{"list", {}, {}}.read(rec::parseYaml(text, "list"), *copy);
    EXPECT_EQ(BlockEditor(*copy).GetHashCode(), editor.GetHashCode());
    // The light is a block of areas, not of rooms, so the room's editor refuses it.
    EXPECT_THROW(editor.Add(BlockUtils::GetMenu(*make<WdApLight>())), std::invalid_argument);

    const Ref<WdRpGate> gate = room->GetBlock<WdRpGate>(), other = copy->GetBlock<WdRpGate>();
    // Throws for an unknown name, so that a renamed field fails the test instead of giving an
    // empty parameter.
    auto of = [](WdRpGate& gate, std::string_view name) {
        for (const BlockParameter& parameter : BlockUtils::GetParameters(gate))
            if (parameter.name == name) return parameter;
        throw std::invalid_argument("no such parameter");
    };
    EXPECT_EQ(of(*gate, "direction").ToString(), "Down");
    EXPECT_EQ(of(*gate, "area").parameters().front().name, "act");
    EXPECT_EQ(of(*gate, "keyRequired").GetHashCode(), 8993);
    // Only the copy changes. Its values no longer match but its kinds of block do, so GetHashCode
    // differs while GetComponentListHashCode stays the same.
    other->gate = 7;
    EXPECT_NE(of(*gate, "gate"), of(*other, "gate"));
    EXPECT_NE(BlockEditor(*copy).GetHashCode(), editor.GetHashCode());
    EXPECT_EQ(BlockEditor(*copy).GetComponentListHashCode(), editor.GetComponentListHashCode());
    // Copies the 7 from one gate to the other. The last call of this group tries the same with an
    // area, whose type doesn't fit, and must throw.
    of(*gate, "gate").SetValue(of(*other, "gate"));
    EXPECT_EQ(of(*gate, "gate").GetValue<int>(), 7);
    EXPECT_THROW(of(*gate, "gate").SetValue(of(*other, "area")), std::invalid_argument);

    editor.Remove(0);
    // The editor works on the room's own list, so removing a block there leaves the copy as it
    // was.
    EXPECT_NE(room->blocks.size(), copy->blocks.size());
    editor.Reset();
    EXPECT_EQ(editor.GetHashCode(), 17);
}

TEST(Profiles, Village) {
    auto sketch = LoadProfile<WdAreaProfile>(folder + "Area/Act0_1")->GetBlock<WdApBpSketchStatic>();
    std::map<int, int> counts;
    for (const auto& land : sketch->option->profiles) {
        for (int code : plainObjects(*land)) ++counts[code];
        // plainObjects leaves out chests, and code 54 in the list below is one.
        for (const auto& block : land->GetBlocks<WdRpChests>())
            for (const auto& chest : block->chests) ++counts[chest.code];
        auto ground = land->GetBlock<WdRpRoom>();
        const auto cells = ground->GetCells();
        const RectInt rect = ground->GetRoomRect();
        for (const auto& block : land->GetBlocks<WdRpTilemap>()) {
            if (block->tilemap != WdApTilemap::Billboard) continue;
            // A tilemap counts from the corner of the room's rectangle, the ground from the corner
            // of its whole grid. With the rectangle at (3, 2), the billboard's cell x 0, y 1 lies
            // over column 3, row 3 of the ground, which must not be 1.
            const auto rows = block->GetCells();
            for (size_t y = 0; y < rows.size(); ++y)
                for (size_t x = 0; x < rows[y].size(); ++x)
                    check(rows[y][x] == 0 || cells.at(size_t(rect.yMin) + y).at(size_t(rect.xMin) + x) != 1,
                          land->name, ": a billboard stands on ground to build on at ", x, ", ", y);
        }
    }
    // A limit of 1 means exactly one, since at least one must be there. A code that was never
    // counted gives 0 and fails.
    for (auto [code, most] : {std::pair{54, 1},
                              {252, 1},
                              {821, 1},
                              {822, 1},
                              {823, 1},
                              {829, 1},
                              {831, 1},
                              {832, 1},
                              {841, 1},
                              {842, 1},
                              {833, 11},
                              {843, 9}})
        check(counts[code] >= 1 && counts[code] <= most, "Act0_1: ", counts[code], " objects ", code,
              " of 1 to ", most);
}

TEST(Profiles, TilesExist) {
    std::string tiles, index;
    // Without the generated files there is nothing to compare with, so the test is skipped rather
    // than failed.
    if (!Files::read(Files::generated() + "/Art/tiles.json", tiles) ||
        !Files::read(Files::generated() + "/Art/index.json", index))
        GTEST_SKIP() << "the pictures aren't made yet";
    std::set<std::string> known{""};
    const auto grounds = nlohmann::json::parse(tiles), pictures = nlohmann::json::parse(index);
    for (const auto& ground : grounds["grounds"]) known.insert(ground["name"]);
    for (const auto& frame : pictures["frames"]) {
        std::string name = frame["name"];
        // A tile may name a single frame or the group it is in: a frame cave/wall/3 makes both
        // cave/wall/3 and cave/wall known. A name without a slash stays whole.
        known.insert({name, name.substr(0, name.rfind('/'))});
    }
    // need reads this by reference, so each loop sets it first to have its own profile named in a
    // breach.
    std::string place;
    auto need = [&](const std::string& tile) { check(known.contains(tile), place, ": no tile ", tile); };
    for (const auto& room : all<WdRoomProfile>("Room")) {
        place = room->name;
        for (const auto& block : room->GetBlocks<WdRpTilemap>()) {
            for (const auto& tile : block->tiles) need(tile.tile);
            const auto byCode = block->GetTiles();
            for (const auto& row : block->GetCells())
                for (int code : row)
                    check(code == 0 || byCode.contains(code), place, ": no tile for code ", code);
        }
    }
    for (const auto& paint : all<WdPaintProfile>("Paint")) {
        place = paint->name;
        for (const auto& block : paint->GetBlocks<WdPpDefaultPaint>())
            for (const auto& tile : block->tiles) need(tile.tile);
        for (const auto& block : paint->GetBlocks<WdPpEdgePaint>()) {
            need(block->tile);
            need(block->baseTile);
            need(block->emptyTile);
        }
        for (const auto& block : paint->GetBlocks<WdPpSeaPaint>()) {
            need(block->deep);
            for (const auto& edge : block->edges) need(edge.tile);
        }
        for (const auto& block : paint->GetBlocks<WdPpDeckPaint>())
            for (const auto& tile : block->tiles.tiles) need(tile.tile);
    }
}

// --- All areas can be built

class BuildAll : public testing::Test {
  protected:
    // Each error ends in a semicolon and a space, which build relies on when it takes out one
    // known message.
    std::string errors;
    WdAreaBuildOption option;

    void SetUp() override {
        // The container gets the very service that rules() holds, so the tables aren't read again
        // for each test.
        BeanContainer::Put(Ref<RuleService>(&rules()));
        log::listener = [this](const LogRecord& r) {
            if (r.type == LogType::Error) errors += r.text + "; ";
        };
    }
    void TearDown() override {
        // First the listener, which points at this fixture, then the world's objects, while the
        // container is still filled, and the container last.
        log::listener = nullptr;
        WdWorldObject::EndAll();
        BeanContainer::Reset();
    }
    void enterWorld(WorldType type, int hero) {
        auto record = make<WorldEntity>();
        record->type = type;
        // The world comes first, since the hero is booted in it and the party test later calls
        // FillOption on it.
        auto world = AutoWired<WorldService>()->world = make<World>(record);
        AutoWired<WdPlayerRepository>()->Create(make<WdPlayerEntity>());
        world->hero = make<WdHero>(AutoWired<WdHeroService>()->NewHero(hero, WdVec::zero));
        world->hero->Boot(*world);
    }
    /// Everything has a place of its own.
    static void checkRoom(const WdAreaBuildResult& result, const std::string& place) {
        // Cells, not exact positions: things at x 2.3 and x 2.9 in one row share a cell.
        std::set<WdVecInt> ores, lamps, rails;
        for (const auto& ore : result.resources) ores.insert(ore->pos.Floor());
        for (const auto& enemy : result.enemies)
            check(!ores.contains(enemy->pos.Floor()), place, ": enemy ", enemy->code, " stands in an ore");
        for (const auto& room : result.bp->rooms) {
            const auto deco = AutoWired<WdAreaService>()->GetRoomProfile(room->deco);
            if (!deco) continue;
            for (const auto& block : deco->GetBlocks<WdRpTilemap>()) {
                const auto rows = block->GetCells();
                // Only a tilemap with keepsFree adds cells. Its rows begin at the lower left
                // corner of the room, so with that corner at (10, 20) a mark at x 2, y 1 keeps
                // (12, 21) free.
                for (int y = 0; block->keepsFree && y < int(rows.size()); ++y)
                    for (int x = 0; x < int(rows[size_t(y)].size()); ++x)
                        if (rows[size_t(y)][size_t(x)])
                            rails.insert(room->rect.leftBottom().Round() + WdVecInt{x, y});
            }
        }
        for (const auto& thing : result.objects) {
            const WdVecInt cell = thing->pos.Floor();
            if (thing->code == 211) check(lamps.insert(cell).second, place, ": two lamps in one place");
            if (thing->code == 213)
                check(result.bp->map->At(cell).type != BpTileType::None, place, ": a lamp over a hole");
            // Objects of type Trap may lie on the rails; whatever else stands there is a breach.
            const bool rolls = rules().objets.at(thing->code)->type == WdObjectType::Trap;
            check(rolls || !rails.contains(cell), place, ": object ", thing->code, " lies on the rails");
        }
        for (WdVecInt ore : ores) check(!rails.contains(ore), place, ": something to dig lies on the rails");
    }
    void build(WdAreaKey key) {
        const std::string place = str(key.act, '_', key.level, ' ', rec::enumName(key.type));
        AutoWired<WdAreaService> areas;
        auto profile = areas->GetAreaProfile(key);
        ASSERT_TRUE(profile) << place;
        // Errors from earlier builds, or from booting the hero, must not count against this area.
        errors.clear();
        Ref<WdAreaBuildResult> result;
        try {
            result = make<WdAreaBuilder>()->Build(key, 0, option);
        } catch (const std::exception& e) {
            // Without a result there is nothing to look at, so this area ends here and the test
            // goes on with the next.
            ADD_FAILURE() << place << ": " << e.what();
            return;
        }
        // A crowded room may have no place for another root to mine.
        for (size_t at; (at = errors.find("there is no empty space; ")) != errors.npos;) errors.erase(at, 25);
        // The loop above cuts 25 characters each time, the message with its semicolon and space,
        // so whatever is left is an error that fails the area.
        EXPECT_EQ(errors, "") << place;
        for (const auto& enemy : result->enemies) {
            const BpTile& tile = result->bp->map->At(enemy->pos.Floor());
            check(tile.type != BpTileType::None, place, ": enemy ", enemy->code, " stands in the rock");
        }
        checkRoom(*result, place);
        for (const auto& object : result->objects) {
            if (rules().objets.at(object->code)->type != WdObjectType::Gate) continue;
            // The goal is packed into the object's value. It only has to have a profile; it isn't
            // built from here.
            const WdAreaKey to = WdGateValue::From(object->value).to;
            check(bool(areas->GetAreaProfile(to)), place, ": a gate leads to ", to.code());
        }
    }
};

TEST_F(BuildAll, Story) {
    enterWorld(WorldType::Scenario, 1);
    // Four rounds over all floors. Act 1 starts at level 0, the others at level 1. Act 99 is
    // included, acts from 100 on are not.
    for (int seed = 0; seed < 4; ++seed)
        for (const auto& [act, row] : rules().acts)
            for (int level = act == 1 ? 0 : 1; level <= row->maxLevel && act < 100; ++level)
                build({act, level});
    build({4, 8});  // above the last floor
}

TEST_F(BuildAll, Party) {
    enterWorld(WorldType::Party, 11);
    build(WdAreaKey::partyVillage);
    for (const auto& [floor, set] : rules().partyAreas) {
        std::set<WdPartyAreaType> types;
        // Several choices of a floor may offer the same type; the set has it built once.
        for (const auto& row : set->gates) types.insert(row->gates.begin(), row->gates.end());
        for (WdPartyAreaType type : types) {
            // The gates of a floor lead to the next one: those of floor 3 are built as level 4.
            // The last floor has no gates, so nothing is built for it.
            const WdAreaKey key{101, floor + 1, type};
            // FillOption works on the fixture's option, so it is cleared first, lest settings for
            // one area reach the next.
            option = {};
            option.rewards = {
                {WdRewardType::Coin, 0, 0}, {WdRewardType::Skill, 11, 0}, {WdRewardType::Potion, 0, 0}};
            AutoWired<WorldService>()->world->FillOption(key, option);
            build(key);
        }
    }
}
