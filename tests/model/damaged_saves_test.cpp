// Whatever a save has suffered, it starts, with all in it that is sound.
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <random>

#include "game/area/WdArea.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdQuestService.hpp"
#include "game/world/RuleService.hpp"
#include "tests/model/whole_world.hpp"

using Json = nlohmann::ordered_json;

namespace {
struct DamagedSaves : WholeWorld {
    std::mt19937 dice;
    std::string done;  // to the save
    std::vector<std::string> troubles;

    int roll(size_t sides) { return int(dice() % std::max<size_t>(1, sides)); }

    void enter(WdAreaKey key) {
        service->world->ChangeArea({key, WdAreaEntranceMethod::Gate, {}});
        play(0.5f);
    }
    /// Of somebody who has seen much of both worlds and is on a run in each of them.
    std::string richSave() {
        AutoWired<WdItemService> items;
        AutoWired<WdHeroService> heroes;
        AutoWired<WdPetService> pets;
        World& story = boot();
        for (int code : {13, 21, 31, 41, 51, 205}) materials->AddToChest(code, 7, false);
        for (int code : {8, 9, 12})
            if (AutoWired<RuleService>()->buildings.contains(code))
                AutoWired<WdBuildingService>()->NewBuilding(WdAreaKey::village, code, {20.f + float(code), 20});
        story.player()->AddWaypoint({1, 1});
        story.player()->AddUnlockedInScenario(4);
        story.hero->entity->pets = {pets->NewPet(1, 1, 2, story.hero->pos())->no};
        enter({1, 1});
        enter({1, 2});
        materials->AddToBag(13, 33, false);
        materials->AddToBag(21, 5, false);
        heroes->EquipItem(1, WdEquipSlotType::Weapon, *items->AddItem(WdItemCategory::Rare, 101, 3, 70));
        story.hero->entity->skills.push_back({2, 1});
        story.hero->entity->exp = 60;
        story.area->DropMaterial(13, 2, story.hero->pos(), story.hero->pos());
        saves->Save();
        World& party = boot(WorldType::Party);
        party.player()->SetPartyUpgrade(101, 1);
        enter({101, 1, WdPartyAreaType::Battle});
        party.AddHelper(12, party.hero->pos());
        materials->AddToBag(429, 1, false);
        return saves->Save();
    }

    /// Any value in a record, the record itself included.
    Json& anyIn(Json& record, std::string& path) {
        Json* at = &record;
        while (at->is_structured() && !at->empty() && roll(5) != 0) {
            auto child = at->begin();
            std::advance(child, roll(at->size()));
            path += at->is_object() ? "." + child.key() : "[]";
            at = &*child;
        }
        return *at;
    }
    void spoil(Json& value) {
        static const Json others[] = {9999,
                                      -1,
                                      0,
                                      2147483647,
                                      -2147483648LL,
                                      99999999999LL,
                                      1e30,
                                      "many",
                                      "",
                                      nullptr,
                                      true,
                                      Json::array(),
                                      Json::object(),
                                      Json::array({nullptr, 1, "x"})};
        value = others[roll(std::size(others))];
        done += " = " + value.dump();
    }
};
}  // namespace

TEST_F(DamagedSaves, StartWithAllThatIsSound) {
    const std::string good = richSave();
    if (getenv("RICH")) Files::write("/tmp/saves/rich.json", good);
    const Json whole = Json::parse(good);
    log::listener = [&](const LogRecord& r) {
        if (r.type == LogType::Exception) troubles.push_back(r.text);
    };
    const int from = std::getenv("FROM") ? atoi(std::getenv("FROM")) : 0;
    const int count = std::getenv("COUNT") ? atoi(std::getenv("COUNT")) : 300;
    std::map<std::string, int> kinds;
    for (int seed = from; seed < from + count; ++seed) {
        dice.seed(unsigned(seed));
        troubles.clear();
        alerts.clear();
        Json save = whole;
        Json& slot = save["slots"][0];
        auto list = slot.begin();
        std::advance(list, 1 + seed % (slot.size() - 1));
        done = str(seed, ": ", list.key());
        Json& record = list->is_array() && !list->empty() ? (*list)[size_t(roll(list->size()))] : *list;
        spoil(anyIn(record, done));
        for (int more = roll(4); more > 0; --more) {
            auto l = slot.begin(); std::advance(l, roll(slot.size())); done += " & " + l.key();
            spoil(anyIn(*l, done));
        }
        Files::write(URL::localSlots(), save.dump());
        Files::remove(URL::localSlotsPrev());
        try {
            saves->Load();
            for (WorldType type : {WorldType::Scenario, WorldType::Party}) {
                World& world = boot(type);
                play(0.25f);
                if (!world.area || !world.hero || world.hero->IsDead()) troubles.push_back("nothing to play");
            }
            saves->Save();
        } catch (const std::exception& e) {
            troubles.push_back(std::string("doesn't start: ") + e.what());
        }
        for (const std::string& a : alerts) troubles.push_back(a);
        if (!troubles.empty()) {
            std::cout << "TROUBLE " << done << " -> " << troubles.front().substr(0,200) << std::endl;
            ++kinds[troubles.front()];
        }
    }
    for (auto& [k, n] : kinds) std::cout << "KIND " << n << ' ' << k << std::endl;
    log::listener = nullptr;
}
