#include "game/scenery/WdTrial.hpp"

#include <filesystem>

#include "game/area/WdAreaService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"

WdAreaKey WdTrial::ReadKey(const std::string& name) {
    WdAreaKey key;
    int end = 0;
    const int numbers = std::sscanf(name.c_str(), "Act%d_%d%n", &key.act, &key.level, &end);
    const std::string type = numbers == 2 ? name.substr(size_t(end)) : "?";
    if (type.empty() ||
        (type[0] == '_' && rec::readText(type.substr(1), &key.type, rec::typeOf<WdPartyAreaType>())))
        return key;
    throw std::invalid_argument("An area is written like Act1_2 or Act101_3_Battle.");
}

std::string WdTrial::Place::Read(const std::string& option, const std::string& value) {
    auto read = [&](auto& field) {
        return rec::readText(value, &field, rec::typeOf<std::decay_t<decltype(field)>>());
    };
    if (option == "area") {
        try {
            key = ReadKey(value);
        } catch (const std::invalid_argument& e) {
            return e.what();
        }
        return "";
    }
    const bool isGood = option == "hour"   ? read(hour) && hour >= 0 && hour < 24
                        : option == "seed" ? read(seed)
                                           : read(zoom) && zoom > 0;
    return isGood ? "" : "A number is missing: --" + option + "=…";
}

void WdTrial::SetSeed(const WdAreaProfile& profile, int seed) {
    if (auto layout = profile.GetBlock<WdApBpSketchStatic>()) layout->option->seed = seed;
    if (auto cave = profile.GetBlock<WdApBpSketchCave>()) cave->option->seed = seed;
}

void WdTrial::ReadyWorld(const Place& place) {
    AutoWired<WorldService> worldService;
    AutoWired<WdAreaService> areaService;
    const Ref<WdAreaProfile> profile = areaService->GetAreaProfile(place.key);
    if (!profile) throw std::invalid_argument("There is no area " + place.key.ToString() + ".");
    if (place.seed != 0) SetSeed(*profile, place.seed);

    const WorldType type = place.key.GetWorldType();
    AutoWired<WorldSaveService>()->Clear();
    AutoWired<WorldSaveService>()->ChangeType(type);
    worldService->world = worldService->NewWorld(type, place.key);
    if (place.hour < 0) return;
    const int hours = (place.hour - World::firstHour + 24) % 24;
    worldService->world->entity->playTime = hours * worldService->world->time.hourSec;
}

void WdTrial::ForgetScenes() {
    for (const auto& [owner, scripts] : AutoWired<RuleService>()->scripts)
        if (owner.type == WdUnitType::Hero) scripts->scripts.clear();
}

std::string WdTrial::dataFolder() {
    return (std::filesystem::temp_directory_path() / "mizzlewick-preview").string();
}
