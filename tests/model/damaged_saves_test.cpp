// Whatever a save has suffered, it starts, with all in it that is sound.
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <random>

#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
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
// Builds one rich save, damages a copy of it in a way that depends on a seed alone, and finds out
// which records are lost after loading.
struct DamagedSaves : WholeWorld {
    // Apart from the game's own Random, so that nothing the game draws can change which damage
    // belongs to a seed.
    std::mt19937 dice;
    std::string done;  // to the save

    /// The same save each time: the same letters are damaged.
    void SetUp() override {
        Random::seed(1);
        Time::fixedDate = 1'700'000'000;
        WholeWorld::SetUp();
    }
    void TearDown() override {
        WholeWorld::TearDown();
        Time::fixedDate = -1;
    }
    // Zero sides count as one, since a remainder by zero is undefined; the result is then 0.
    size_t roll(size_t sides) { return dice() % std::max<size_t>(1, sides); }
    void enter(WdAreaKey key) {
        service->world->ChangeArea({key, WdAreaEntranceMethod::Gate, {}});
        // Half a second of play lets the new area settle before more is added to the save.
        play(0.5f);
    }
    /// Of somebody who has seen much of both worlds and is on a run in each of them.
    std::string richSave() {
        AutoWired<WdItemService> items;
        AutoWired<WdHeroService> heroes;
        World& story = boot();
        for (int code : {13, 21, 31, 41, 51, 205}) materials->AddToChest(code, 7, false);
        for (int code : {8, 9, 12})
            AutoWired<WdBuildingService>()->NewBuilding(WdAreaKey::village, code, {20.f + float(code), 20});
        story.player()->AddWaypoint({1, 1});
        story.player()->AddUnlockedInScenario(4);
        story.player()->artifacts = {AutoWired<WdArtifactService>()->NewArtifact(1)->code};
        AutoWired<WdQuestService>()->AddNewQuest(*story.area->npcs.begin()->second, 1001);
        history->AddActionHistory(WdActionHistoryType::GuideBook2Page1);
        for (int script : {111, 112}) {
            auto told = make<WdScriptLogEntity>();
            told->no = script, told->count = 1;
            AutoWired<WdScriptLogRepository>()->Create(told);
        }
        story.area->FillArea(WdApTilemap::Deck, 1, {{1, 1}});
        story.area->FillArea(WdApTilemap::Floor, 1, {{2, 1}});
        story.hero->entity->pets = {AutoWired<WdPetService>()->NewPet(1, 1, 2, story.hero->pos())->no};
        enter({1, 1});
        enter({1, 2});
        materials->AddToBag(13, 33, false);
        materials->AddToBag(21, 5, false);
        heroes->EquipItem(1, WdEquipSlotType::Weapon, *items->AddItem(WdItemCategory::Rare, 101, 3, 70));
        story.hero->entity->skills.push_back({2, 1});
        story.hero->entity->nextSkills = {{3, 1}, {4, 1}};
        story.player()->NeedBattleBook().AddPotion(*AutoWired<RuleService>()->potions.at(451));
        story.area->ReceiveReward(*story.hero,
                                  {{WdResourceType::RandomItem, 0, 1}, {WdResourceType::Material, 13, 2}});
        // The story is saved before the party world is booted; the text returned at the end holds
        // both runs.
        saves->Save();
        World& party = boot(WorldType::Party);
        party.player()->SetPartyUpgrade(101, 1);
        party.player()->AddPartyCard(11);
        party.player()->SetPartyHeroStartingLv(12, 2);
        enter({101, 1, WdPartyAreaType::Battle});
        party.AddHelper(12, party.hero->pos());
        materials->AddToBag(429, 1, false);
        return saves->Save();
    }

    /// Any value in a record, the record itself included.
    Json& anyIn(Json& record) {
        Json* at = &record;
        // At each level there is one chance in five to stop, so whole records and lists are hit as
        // well as single values deep inside.
        while (at->is_structured() && !at->empty() && roll(5) != 0) {
            auto child = at->begin();
            std::advance(child, roll(at->size()));
            // The path has to be noted before the step down, while the child still belongs to
            // `at`.
            done += at->is_object() ? "." + child.key() : "[]";
            at = &*child;
        }
        return *at;
    }
    void spoilValue(Json& list) {
        // Wrong types, empty values and numbers at or past the limits of an int, each of them
        // valid JSON, so the text can still be parsed.
        static const Json others[] = {
            9999,   -1, 0,       2147483647, -2147483648LL, 99999999999LL,  1e30,
            "many", "", nullptr, true,       Json::array(), Json::object(), Json::array({nullptr, 1, "x"})};
        // Goes into one row of a list; a value that is no list, or an empty one, is taken as a
        // whole.
        Json& value = anyIn(list.is_array() && !list.empty() ? list[roll(list.size())] : list);
        value = others[roll(std::size(others))];
        done += " = " + value.dump();
    }
    /// A value in one list after the other; or else a letter anywhere.
    std::string damage(Json save, int seed) {
        dice.seed(unsigned(seed));
        done = str(seed, ": ");
        // Seeds 0, 3, 6 and so on change one letter, which may break the JSON itself; the others
        // put a wrong value into sound JSON.
        if (seed % 3 == 0) {
            std::string text = save.dump();
            const size_t at = roll(text.size());
            // Draws a printable character from ' ' to '~'; it can happen to be the one that was
            // there.
            text[at] = char(' ' + roll(95));
            done += "letter at " + text.substr(at < 30 ? 0 : at - 30, 60);
            return text;
        }
        Json& slot = save["slots"][0];
        auto list = slot.begin();
        // Seeds 1, 2, 4, 5, 7, 8 give 1, 2, 3, 4, 5, 6, so the lists of the slot take turns
        // without gaps. The first entry is left out by the 1 in front.
        std::advance(list, 1 + size_t(seed - seed / 3) % (slot.size() - 1));
        done += list.key();
        spoilValue(*list);
        return save.dump();
    }
    /// Records that aren't in the tables as they were.
    std::string lost(const Json& before) {
        // The slot as the tables hold it now. It is const, so each name in `before` must exist
        // here too.
        const Json now = Json::parse(rec::toJson(*saves->all))["slots"][0];
        std::string missing;
        for (const auto& [name, rows] : before["slots"][0].items())
            for (const Json& row : rows.is_array() ? rows : Json::array())
                if (std::ranges::find(now[name], row) == now[name].end()) missing += name + ' ';
        return missing;
    }
};
}  // namespace

TEST_F(DamagedSaves, StartWithAllThatIsSound) {
    const Json whole = Json::parse(richSave());
    std::string trouble;
    // The listener refers to a local string, so it must be taken off before the test ends.
    log::listener = [&](const LogRecord& r) {
        if (r.type == LogType::Exception) trouble += r.text + '\n';
    };
    for (int seed = 0; seed < 300; ++seed) {
        Files::write(URL::localSlots(), damage(whole, seed));
        // Without the previous save, loading can't fall back on a whole copy and has to cope with
        // the damaged one.
        Files::remove(URL::localSlotsPrev());
        trouble.clear();
        alerts.clear();
        try {
            saves->Load();
            // Compared before any world is booted, because playing changes the tables.
            const std::string missing = lost(whole);
            // One damage may cost one record, the one it hit; a second missing row means that
            // sound data was thrown away.
            if (std::ranges::count(missing, ' ') > 1) trouble += "lost: " + missing.substr(0, 80) + '\n';
            // Both runs are in the save, and each must start with an area and a living hero,
            // whichever of them was damaged.
            for (WorldType type : {WorldType::Scenario, WorldType::Party}) {
                World& world = boot(type);
                play(0.25f);
                if (!world.area || !world.hero || world.hero->IsDead()) trouble += "nothing to play\n";
            }
            // What was loaded must also be fit to be saved again without an exception.
            saves->Save();
        } catch (const std::exception& e) {
            trouble += e.what();
        }
        EXPECT_EQ(trouble, "") << done;
        EXPECT_THAT(alerts, testing::IsEmpty()) << done;
    }
    log::listener = nullptr;
}
