/*
 * Damages a known save in one random place per round and watches whether the game still reaches a
 * world. A round copies the save, spoils one value, writes it to the local slots, loads it and
 * opens the World scene. The generator is reseeded for each round, so FROM=17 COUNT=1 plays round
 * 17 again alone. Rounds that don't start, log a matching message or end in an alert are printed
 * and their save is kept.
 */
#include "game/world/WorldSaveService.hpp"
#include "game/world/WdEventBus.hpp"
#include "tests/game/WorldTest.hpp"
#include <nlohmann/json.hpp>
#include <random>
#include <fstream>
#include <sstream>
using Json = nlohmann::ordered_json;
struct ZzFuzz : WorldTest {
    std::mt19937 dice; std::string done;
    // The lower bound of 1 keeps the modulo from dividing by zero; an empty container rolls 0.
    int roll(size_t sides) { return int(dice() % std::max<size_t>(1, sides)); }
    // Goes down a random branch and returns a reference into the tree, so spoiling it changes the
    // save itself. At each filled container one roll in five stops the walk, so whole subtrees can
    // be replaced too.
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
        static const Json others[] = {9999, -1, 0, 2147483647, -2147483648LL, 99999999999LL, 1e30, "many", "", nullptr, true,
                                      Json::array(), Json::object(), Json::array({nullptr, 1, "x"})};
        value = others[roll(std::size(others))];
        done += " = " + value.dump();
    }
};
TEST_F(ZzFuzz, Campaign) {
    expectLog("");
    scenes = true;
    openTest();
    std::stringstream t; t << std::ifstream("/tmp/saves/rich.json").rdbuf();
    const Json whole = Json::parse(t.str());
    const int from = std::getenv("FROM") ? atoi(std::getenv("FROM")) : 0;
    const int count = std::getenv("COUNT") ? atoi(std::getenv("COUNT")) : 300;
    auto saves = BeanContainer::GetBean<WorldSaveService>();
    for (int seed = from; seed < from + count; ++seed) {
        dice.seed(unsigned(seed));
        Json save = whole;
        Json& slot = save["slots"][0];
        auto list = slot.begin();
        // Skips the slot's first entry. With 6 entries, seeds 0 to 4 take entries 1 to 5 and seed
        // 5 takes entry 1 again.
        std::advance(list, 1 + seed % (slot.size() - 1));
        done = str(seed, ": ", list.key());
        Json& record = list->is_array() && !list->empty() ? (*list)[size_t(roll(list->size()))] : *list;
        spoil(anyIn(record, done));
        // Twenty seeds in a row share a type: 0 to 19 Scenario, 20 to 39 Party.
        const WorldType type = seed / 20 % 2 ? WorldType::Party : WorldType::Scenario;
        save["last"] = int(type);
        openTest();
        saves->Clear();
        Files::write(URL::localSlots(), save.dump());
        saves->Load();
        // What loading logged is dropped; the scan below judges what comes from the scene on.
        records.clear();
        scene("World");
        const bool ok = until([] {
            const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
            return (world && world->hero && world->hero->actor) || App::mainUI->currentCommonAlert;
        }, 5);
        if (ok) seconds(0.5f);
        std::string trouble;
        if (!ok) trouble = "never starts";
        for (const LogRecord& r : records)
            if (r.type == LogType::Exception || r.text.find("doesn't start") != r.text.npos || r.text.find("back to") != r.text.npos) { trouble += " EXC " + r.text + r.stack.substr(0,300); break; }
        if (trouble.empty() && App::mainUI->currentCommonAlert) trouble = "alert";
        if (!trouble.empty()) {
            std::cout << "TROUBLE " << done << (int(type) ? " P" : " S") << " -> " << trouble.substr(0, 500) << std::endl;
            if (!Files::exists("/tmp/saves/bad")) Files::makeFolder("/tmp/saves/bad");
            Files::write(str("/tmp/saves/bad/", seed), save.dump());
        }
        // An alert left over would end the next round's wait at once.
        while (App::mainUI->currentCommonAlert) { App::mainUI->currentCommonAlert->node().destroy(); App::mainUI->currentCommonAlert = nullptr; }
        App::mainUI->currentCommonAlert = nullptr;
    }
}
