// Shows level designers what a seed makes of their profiles, as JSON:
//     areatool sketch seed=7 roomCount=10 …                 any options of a sketch, written as in a profile
//     areatool build Act1_2 seed=5 clock=0 …                an area as a new player finds it
//     areatool build Act101_3 type=Battle save=slots.json   a party floor, for the player of a save
// and what they can write into them:
//     areatool blocks                                       all kinds of block with their defaults
//     areatool table Enemy                                  a table of the rules as JSON
// Further words of "build": mode=Hard, id=2 (a land of a static area), and any list of a save, for what the
// player has: "buildings=[{no: 1, area: 1, code: 8, level: 2}]". `clock` is the Unix time.
#include <cstdio>

#include "engine/core/Yaml.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuildingEntity.hpp"
#include "game/areagen/BluePrintSketcher.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/base/BlockMenu.hpp"
#include "game/base/Csv2Json.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/story/WdScriptProfile.hpp"
#include "game/units/WdDropMaterialEntity.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdNpcEntity.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResourceEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"

namespace {

struct SketchReport : Object {
    Ref<BpSketchOption> option;
    int width = 0, height = 0;
    int64_t seed = 0;
    std::vector<Ref<BpRoom>> rooms;
    std::vector<Ref<BpCorridor>> corridors;
    std::vector<DgRoomEdgeInfo> edges, delaunay;
    std::string serializedMap;

    void fields(rec::Fields& v) {
        v("option", option)("width", width)("height", height)("seed", seed)("rooms", rooms);
        v("corridors", corridors)("edges", edges)("delaunay", delaunay)("serializedMap", serializedMap);
    }
};

struct Failure {
    Ref<BpSketchOption> option;
    std::string error;
    void fields(rec::Fields& v) { v("option", option)("error", error); }
};

struct Unit {
    std::string kind;
    int code = 0, level = 0;
    float x = 0, y = 0;
    std::string extra;  // what the record remembers
    void fields(rec::Fields& v) {
        v("kind", kind)("code", code)("level", level)("x", x)("y", y)("extra", extra);
    }
};

struct AreaReport {
    int width = 0, height = 0;
    std::string mapText;
    int seed = 0;
    std::vector<Ref<BpRoom>> rooms;
    std::vector<Unit> units;
    std::vector<BpOverlayTile> overlayWalls;
    std::vector<WdBpResource> resources;
    std::vector<WdDropMatInfo> dropMatInfo;
    int painterIndex = 0;
    WdWeatherType weather{};
    uint64_t state = 0;  // of the generator
    Ref<SketchReport> sketch;

    void fields(rec::Fields& v) {
        v("width", width)("height", height)("mapText", mapText)("seed", seed)("rooms", rooms)("units", units);
        v("overlayWalls", overlayWalls)("resources", resources)("dropMatInfo", dropMatInfo);
        v("painterIndex", painterIndex)("weather", weather)("state", state)("sketch", sketch);
    }
};

/// Words like roomCount=10 or cliffs=[{direction: Left}].
using Words = std::map<std::string, std::string>;

Words ReadWords(int argc, char** argv, int first) {
    Words words;
    for (int i = first; i < argc; ++i) {
        std::string word = argv[i];
        size_t equals = word.find('=');
        if (equals == word.npos) throw std::invalid_argument("\"" + word + "\": expected name=value");
        words[word.substr(0, equals)] = word.substr(equals + 1);
    }
    return words;
}

/// Takes a word out, or answers the default.
template <class T>
T Take(Words& words, const std::string& name, T value) {
    auto word = words.find(name);
    if (word == words.end()) return value;
    if (!rec::readText(word->second, &value, rec::typeOf<T>()))
        throw std::invalid_argument(str(name, "=", word->second, ": expected ", rec::typeName<T>()));
    words.erase(word);
    return value;
}

/// Words that name fields of a record, their values written as in a profile.
template <class Record>
void ReadWords(const Words& words, Record& record) {
    rec::YamlReader reader{"areatool", {}, {}};
    for (const auto& [name, value] : words)
        reader.read(rec::parseYaml("{" + name + ": " + value + "}", "areatool"), record);
}

void Print(const std::string& json) { std::printf("%s\n", json.c_str()); }

// --- Sketches

Ref<SketchReport> Sketch(Ref<BpSketchOption> option) {
    auto bp = BluePrintSketcher().Build(option);
    if (!bp) return nullptr;
    auto report = make<SketchReport>();
    report->option = option;
    report->width = bp->width;
    report->height = bp->height;
    report->seed = bp->seed;
    report->rooms = bp->rooms;
    report->corridors = bp->corridors;
    report->edges = bp->edges;
    report->delaunay = bp->delaunay;
    report->serializedMap = WriteMapText(*bp->map);
    return report;
}

int Sketch(const Words& words) {
    auto option = make<BpSketchOption>();
    ReadWords(words, *option);
    std::string error;
    log::listener = [&](const LogRecord& record) { error = record.text; };
    auto report = Sketch(option);
    log::listener = nullptr;
    Print(report ? rec::toJson(*report) : rec::toJson(Failure{option, error}));
    return report ? 0 : 1;
}

// --- Areas

/// "Act1_2"; party floors need their type as well.
WdAreaKey ReadKey(const std::string& name, WdPartyAreaType type) {
    WdAreaKey key{0, 0, type};
    char rest = 0;
    if (std::sscanf(name.c_str(), "Act%d_%d%c", &key.act, &key.level, &rest) != 2)
        throw std::invalid_argument("\"" + name + "\": expected an area like Act1_2");
    return key;
}

/// The records of a save, or none, with the lists that the words name in their place.
void ReadyRecords(const std::string& save, const Words& lists) {
    AutoWired<WorldSaveService> saves;
    std::string text;
    if (!save.empty() && !Files::read(save, text)) throw std::invalid_argument("there is no " + save);
    if (saves->Import(text).isTorn && !save.empty()) throw std::invalid_argument(save + " is no save");
    if (lists.empty()) return;
    ReadWords(lists, saves->GetCurrentSlot());
    if (saves->Import(rec::toJson(*saves->all)).isTorn)
        throw std::invalid_argument("no save could hold this");
}

void ReadyWorld(WorldType type, WdGameMode mode) {
    AutoWired<WorldService> worldService;
    AutoWired<WdHeroService> heroService;
    AutoWired<WdPlayerRepository> players;
    if (!players->Read(1)) players->Create(make<WdPlayerEntity>());
    Ref<WorldEntity> record;
    for (const auto& world : AutoWired<WorldRepository>()->ReadAll())
        if (world->type == type) record = world;
    if (!record) {
        record = make<WorldEntity>();
        record->no = 1;
        record->type = type;
        record->mode = mode;
        record->activeHero = type == WorldType::Party ? 11 : 1;
    }
    auto world = worldService->world = make<World>(record);
    auto hero = heroService->GetHero(record->activeHero);
    world->hero = make<WdHero>(hero ? hero : heroService->NewHero(record->activeHero, WdVec::zero));
    world->hero->Boot(*world);
}

template <class Record>
Unit Describe(const Record& record) {
    Unit unit{"", record.code, 0, record.pos.x, record.pos.y, ""};
    if constexpr (requires { record.level; }) unit.level = record.level;
    if constexpr (requires { record.value; }) unit.extra = record.value;
    if constexpr (requires { record.amount; }) unit.extra = str("{\"amount\":", record.amount, "}");
    if constexpr (requires { record.lifeBoost; })
        if (record.boss) unit.extra = str("{\"boss\":true,\"lifeBoost\":", record.lifeBoost, "}");
    return unit;
}

std::vector<Unit> GetUnits(const WdAreaBuildResult& result) {
    std::map<WdUnitKey, Unit> byKey;
    auto add = [&](const auto& records, WdUnitType type) {
        for (const auto& record : records) byKey[{type, record->no}] = Describe(*record);
    };
    add(result.enemies, WdUnitType::Enemy);
    add(result.objects, WdUnitType::Object);
    add(result.resources, WdUnitType::Resource);
    add(result.npcs, WdUnitType::Npc);
    add(result.buildings, WdUnitType::Building);
    add(result.dropMaterials, WdUnitType::DropMaterial);
    std::vector<Unit> units;
    for (WdUnitKey key : result.created) {
        units.push_back(byKey[key]);
        units.back().kind = rec::enumName(key.type);
    }
    return units;
}

int Build(const std::string& name, Words words) {
    const WdAreaKey key = ReadKey(name, Take(words, "type", WdPartyAreaType::None));
    const int seed = Take(words, "seed", 0), id = Take(words, "id", 0);
    Time::fixedDate = Take(words, "clock", Time::unixNow());
    const auto mode = Take(words, "mode", WdGameMode::Normal);
    const auto save = Take(words, "save", std::string());

    AutoWired<RuleService>()->LoadLocalRules();
    ReadyRecords(save, words);
    ReadyWorld(key.GetWorldType(), mode);
    auto profile = AutoWired<WdAreaService>()->GetAreaProfile(key);
    if (!profile) throw std::invalid_argument("there is no profile for " + name);
    WdAreaBuildOption option;
    if (key.IsParty()) AutoWired<WorldService>()->world->FillOption(key, option);

    AreaReport report;
    if (auto layout = profile->GetBlock<WdApBpSketchStatic>()) {
        if (seed != 0) layout->option->seed = seed;
    } else if (auto cave = profile->GetBlock<WdApBpSketchCave>()) {
        if (seed != 0) cave->option->seed = seed;
        auto sketchOption = cave->option->Clone();
        if (option.roomCount > 0) sketchOption->roomCount = option.roomCount;
        report.sketch = Sketch(sketchOption);
    }
    auto result = make<WdAreaBuilder>()->Build(key, id, option);
    report.width = result->bp->width;
    report.height = result->bp->height;
    report.mapText = WriteMapText(*result->bp->map);
    report.seed = result->bp->seed;
    report.rooms = result->bp->rooms;
    report.units = GetUnits(*result);
    report.overlayWalls = result->bp->overlayWalls;
    report.resources = result->bp->resources;
    report.dropMatInfo = result->bp->dropMatInfo;
    report.painterIndex = result->painterIndex;
    report.weather = result->weather;
    report.state = result->random.seed;
    Print(rec::toJson(report));
    return 0;
}

// --- What there is to write

/// Ready to be copied into a profile of that kind.
template <class T>
void PrintBlocks(const char* profile) {
    for (const BlockMenu& kind : BlockUtils::GetAllTypesDerivedFrom<T>())
        std::printf("# %s: %s\n%s\n", profile, kind.menu.data(), BlockUtils::ToText(*kind.make()).c_str());
}

int Blocks() {
    PrintBlocks<WdApBlock>("Area");
    PrintBlocks<WdRpBlock>("Room");
    PrintBlocks<WdPpBlock>("Paint");
    PrintBlocks<WdScBlock>("Script");
    return 0;
}

int Table(const std::string& name) {
    const std::string text = PersistenceUtil::LoadTextResource("Rules/" + name);
    if (text.empty()) throw std::invalid_argument("there is no table " + name);
    Print(Csv2Json::ToJson(text));
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    log::quietBelow = LogType::Error;
    const std::string command = argc > 1 ? argv[1] : "";
    try {
        if (command == "sketch") return Sketch(ReadWords(argc, argv, 2));
        if (command == "build" && argc > 2) return Build(argv[2], ReadWords(argc, argv, 3));
        if (command == "blocks") return Blocks();
        if (command == "table" && argc > 2) return Table(argv[2]);
    } catch (const std::exception& e) {
        std::fprintf(stderr, "%s\n", e.what());
        return 1;
    }
    std::fprintf(
        stderr,
        "areatool sketch [seed=7 roomCount=10 …]\n"
        "areatool build Act1_2 [seed=5 clock=0 type=Battle mode=Hard id=2 save=slots.json buildings=[…]]\n"
        "areatool blocks\n"
        "areatool table Enemy\n");
    return 2;
}
