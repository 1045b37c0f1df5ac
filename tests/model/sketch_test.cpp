/*
 * Pins the sketcher to stored results, so that a map text still reads back and a seed still gives
 * the cave it gave before. Tests fill the fixture's option, or hand data straight to the map, the
 * path finder or the cliffs, and compare layouts, tiles and the state of the random generator.
 * Others check what must hold for a whole range of seeds. A failed sketch or search gives an empty
 * result and logs an error, which the fixture gathers for the tests to read.
 */
#include <gmock/gmock.h>

#include "game/areagen/BluePrintSketcher.hpp"
#include "game/areagen/BpRoomPathFinder.hpp"
#include "game/areagen/ByteBuffer.hpp"
#include "game/areagen/WdBluePrint.hpp"

using testing::ElementsAre;
using testing::HasSubstr;

static std::string Hex(const std::vector<uint8_t>& bytes) {
    std::string text;
    for (uint8_t b : bytes) {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%02X", b);
        text += digits;
    }
    return text;
}

class SketchTest : public testing::Test {
  protected:
    // One line for each logged error, ended by a line feed, so counting line feeds counts errors.
    std::string errors;
    Ref<BpSketchOption> option = make<BpSketchOption>();

    void SetUp() override {
        log::listener = [this](const LogRecord& r) {
            if (r.type == LogType::Error) errors += r.text + "\n";
        };
    }
    // The listener holds this fixture's address and must be gone before the fixture is.
    void TearDown() override { log::listener = nullptr; }
};

// Saves hold such texts, and seeds build such caves, for ever.

TEST_F(SketchTest, MapTexts) {
    struct Case {
        int width, height;
        std::vector<BpTile> tiles;
        std::string bytes;
    };
    // A text starts with width and height in two bytes each, low byte first, then has four bytes a
    // tile. For {Room, 1, 3, 0} the bytes 11 30 00 00 make 0x3011: type 1 in the lowest bits, no 1
    // from bit 4, and 3 from bit 12. The None tile of the last case shows group 1 at bit 16.
    for (const Case& c : {Case{0, 0, {}, "00000000"},
                          {1, 1, {{BpTileType::Room, 1, 3, 0}}, "0100010011300000"},
                          {2,
                           1,
                           {{BpTileType::None, 0, 0, 1}, {BpTileType::Corridor, 0, 2, 0}},
                           "020001000000100003200000"}}) {
        BpMap map(c.width, c.height);
        for (int i = 0; i < int(c.tiles.size()); ++i) map.At(i, 0) = c.tiles[size_t(i)];
        const std::string text = WriteMapText(map);
        EXPECT_EQ(Hex(FromBase64(text)), c.bytes);
        EXPECT_EQ(WriteMapText(*ReadMapText(text)), text);
    }
    // The top four bits belong to no field and are dropped: 0xF0000011 reads like 0x11.
    EXPECT_EQ(BpTile::Unpack(0xF0000011), (BpTile{BpTileType::Room, 1, 0, 0}));
}

TEST_F(SketchTest, RefusesDamagedMaps) {
    EXPECT_THROW(ReadMapText(""), std::runtime_error);
    EXPECT_THROW(ReadMapText("AQA*"), std::runtime_error);
    ByteWriter huge;  // announces 65535 x 65535 tiles and holds none
    huge.PutUIntLe(0xFFFFFFFF);
    EXPECT_THROW(ReadMapText(ToBase64(huge.ToBytes())), std::runtime_error);

    auto stored = make<WdBluePrint>();
    stored->width = stored->height = 2;
    stored->map = make<BpMap>(2, 2);
    stored->needSerializedMap = true;
    std::string json = rec::toJson(*stored);
    WdBluePrint read;
    rec::fromJson(json, read);
    EXPECT_EQ(read.map->width(), 2);
    // The width stands beside the map as well as in it, and a 9 over a map 2 wide is refused.
    // Should find miss the text, replace throws and the test fails.
    json.replace(json.find("\"width\":2"), 9, "\"width\":9");
    EXPECT_THROW(rec::fromJson(json, read), std::runtime_error);
}

TEST_F(SketchTest, SeedsBuildTheSameCavesForEver) {
    option->roomCount = 6;
    option->seed = 1;
    auto bp = BluePrintSketcher().Build(option);
    const RectInt first = bp->rooms.front()->rect;
    std::vector<std::string> rooms;
    for (const auto& room : bp->rooms) {
        std::string text =
            str(room->no, " ", room->rect.xMin - first.xMin, ",", room->rect.yMin - first.yMin);
        EXPECT_EQ(room->rect.width * room->rect.height, 36);
        // Strips lie just outside the room and are told from its corner: in a room 6 wide, x = -1
        // is the column before it and x = 6 the one after it.
        for (RectInt strip : room->noise)
            text += " [" + strip.Translate(-room->rect.xMin, -room->rect.yMin).ToString() + "]";
        rooms.push_back(text);
    }
    EXPECT_THAT(rooms, ElementsAre("4 0,0 [-1, 1, 1, 3] [6, 1, 1, 3]", "6 14,6", "5 -4,8",
                                   "2 -2,17 [-1, 1, 1, 3] [1, 6, 3, 1]", "3 16,20 [6, 1, 1, 2]",
                                   "1 7,23 [-1, 1, 1, 3] [6, 1, 1, 3] [1, -1, 3, 1]"));
    EXPECT_EQ(bp->edges.size(), 7u);
}

/// Computed apart from this code: every draw, every corridor and every tile counts.
TEST_F(SketchTest, SeedsBuildTheSameMapsToTheLastTile) {
    struct Case {
        int seed, roomCount;
        bool extendRoom;
        int64_t state;  // of the generator in the end
        uint64_t map;   // FNV-1a of its text
    };
    for (const Case& c : {Case{1, 6, false, 72254720791217, 9771360328012062785u},
                          {7, 12, false, 219432608232730, 569078848283778392u},
                          {2024, 20, true, 10758814860102, 2431908849741179899u}}) {
        option->seed = c.seed;
        option->roomCount = c.roomCount;
        option->extendRoom = c.extendRoom;
        auto bp = BluePrintSketcher().Build(option);
        uint64_t hash = 14695981039346656037u;
        // Xor first, then multiply; the product is meant to wrap at 64 bits. The cast keeps a
        // signed char from spreading its sign over the hash.
        for (char letter : WriteMapText(*bp->map)) hash = (hash ^ uint8_t(letter)) * 1099511628211u;
        // The state moves with the draws, so one draw too many shows even where the map comes out
        // alike.
        EXPECT_EQ(bp->seed, c.state) << "seed " << c.seed;
        EXPECT_EQ(hash, c.map) << "seed " << c.seed;
    }
}

/// Every room can be reached on foot.
static bool IsConnected(const BluePrint& bp) {
    // A flood fill from the middle of the first room. A cell enters seen when it is queued, not
    // when it is taken, so none waits twice.
    std::vector<WdVecInt> waiting{bp.rooms.front()->rect.center2Int()};
    std::set<WdVecInt> seen(waiting.begin(), waiting.end());
    while (!waiting.empty()) {
        WdVecInt pos = waiting.back();
        waiting.pop_back();
        for (WdVecInt step : WdVecInt::news)
            if (bp.map->At(pos + step).type != BpTileType::None && seen.insert(pos + step).second)
                waiting.push_back(pos + step);
    }
    return std::all_of(bp.rooms.begin(), bp.rooms.end(),
                       [&](const auto& room) { return seen.contains(room->rect.center2Int()); });
}

TEST_F(SketchTest, CavesHoldTogether) {
    for (int seed = 1; seed <= 60; ++seed) {
        // Room counts run from 4 to 20: seed 16 gives 20 and seed 17 gives 4 again. Seed 15 is the
        // first to join extendRoom with the Room type.
        option->seed = seed;
        option->roomCount = 4 + seed % 17;
        option->extendRoom = seed % 3 == 0;
        option->mapType = seed % 5 == 0 ? BpMapType::Room : BpMapType::Cave;
        auto bp = BluePrintSketcher().Build(option);
        ASSERT_TRUE(bp) << "seed " << seed << ": " << errors;
        EXPECT_TRUE(IsConnected(*bp)) << "seed " << seed;
        EXPECT_EQ(int(bp->rooms.size()), option->roomCount);
        EXPECT_EQ(bp->map->At(0, 0).group, 1);
    }
}

TEST_F(SketchTest, RetriesOnOtherSeeds) {
    option->roomDistance = 1.1f;  // most attempts fail
    option->roomCount = 16;
    Time::fixedDate = 1000;  // all within one millisecond
    int found = 0;
    for (int i = 0; i < 10; ++i, Time::fixedDate += 1) found += bool(BluePrintSketcher().Build(option));
    // The clock is shared by all tests, and TearDown doesn't put it back.
    Time::fixedDate = -1;
    EXPECT_EQ(found, 10);
    // Proves that attempts did fail, so the ten caves weren't all found at the first try.
    EXPECT_THAT(errors, HasSubstr("Can not place room"));

    option->roomCount = 40;
    option->emptyRoomRate = -0.5f;
    option->seed = 5;
    errors.clear();
    EXPECT_FALSE(BluePrintSketcher().Build(option));
    EXPECT_EQ(std::count(errors.begin(), errors.end(), '\n'), 1);  // a fixed seed has one attempt
}

TEST_F(SketchTest, CorridorsLikeToGoStraight) {
    BpMap map(128, 128);
    Grid<int> corridors(128, 128);
    BpRoomPathFinder finder(map, corridors, 128, 128);
    BpRoom from(1, {10, 10, 3, 3}), to(2, {20, 16, 3, 3});
    // The finder knows its goal by the no on the tile; the rectangle alone isn't enough, as the
    // second search shows.
    map.At(21, 17).no = 2;
    const auto path = finder.BuildPath(from, to);
    // From (11, 11) to (21, 17) are 10 + 6 = 16 steps, so a shortest path has 17 cells with both
    // ends.
    ASSERT_EQ(path.size(), 17u);
    EXPECT_EQ(path.front(), (WdVecInt{11, 11}));
    int turns = 0;
    // A turn is a step that differs from the one before it, so counting begins at the third cell.
    for (size_t i = 2; i < path.size(); ++i) turns += path[i] - path[i - 1] != path[i - 1] - path[i - 2];
    EXPECT_LE(turns, 2);

    map.At(21, 17).no = 0;  // nowhere to arrive
    EXPECT_TRUE(finder.BuildPath(from, to).empty());
    EXPECT_EQ(errors, "Exceed search limit\n");
}

TEST_F(SketchTest, Cliffs) {
    WdBluePrint bp;
    bp.width = 40;
    bp.height = 30;
    bp.map = make<BpMap>(40, 30, BpTile{BpTileType::None, 0, 0, 1});
    WdRandom random(42);
    bp.AttachCliff({BpCliffDirection::Top, 0.25f, 0.75f, {{7, 1}, {9, 3}}, 100, false}, random);
    EXPECT_EQ(random.seed, 154689748186168u);
    int count = 0, left = 0, right = 0;
    for (int y = 0; y < 30; ++y) {
        left += bp.map->At(0, y).group == 9;
        right += bp.map->At(39, y).group == 9;
        for (int x = 0; x < 40; ++x) count += bp.map->At(x, y).group == 9;
    }
    // 560 cells over 40 columns are 14 a column on average, between the 12 of the first column and
    // the 16 of the last.
    EXPECT_EQ(std::tuple(count, left, right), std::tuple(560, 12, 16));
}
