/*
 * Creates, finds, enlarges and deletes the records of areas, and loads the profiles they are built
 * from. NewArea builds the blueprint first, copies the result and the options into a record and
 * stores it. ExpandArea merges a further piece of land into a stored area and returns the player's
 * tiles that it covers. Profiles are loaded on first request and kept in maps, including failed
 * lookups, until Initialize drops those.
 */
#include "game/area/WdAreaService.hpp"

#include "game/area/WdBuildingService.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

BEAN(Service, WdAreaService);

// --- Records

Ref<WdAreaEntity> WdAreaService::GetArea(WdAreaKey key) { return repository->Read(key.code()); }
void WdAreaService::Delete(WdAreaKey key) { repository->Delete(key.code()); }

Ref<WdAreaEntity> WdAreaService::NewArea(WdAreaKey from, WdAreaKey key, const WdAreaBuildOption& option) {
    // Build may also start a new battle book, so this call can change the player as well as the
    // area.
    auto result = Build(from, key, option);
    auto area = make<WdAreaEntity>();
    area->key = key;
    area->bp = result->bp;
    area->painterIndex = result->painterIndex;
    area->weather = result->weather;
    area->theme = option.theme;
    area->duration = option.duration;
    area->dropMatInfo = WdAreaBuilder::GetDropMaterials();
    area->rewards = option.rewards;
    repository->Create(area);
    return area;
}

void WdAreaService::OnReadyDungeon(WorldType world) {
    repository->DeleteIf(
        [&](const WdAreaEntity& area) { return area.key.IsDungeon() && area.key.GetWorldType() == world; });
}

// --- Building

Ref<WdAreaBuildResult> WdAreaService::Build(WdAreaKey from, WdAreaKey to, const WdAreaBuildOption& option) {
    if (to.IsDungeon() && playerService->GetPlayer()) {
        const int playLevel = historyService->GetTotalPlayLevel(to.GetWorldType());
        const bool isNewRun = from.IsShelter() && !to.IsGym();
        // Leaving a shelter for a dungeon other than a gym opens a new book, numbered one above
        // the play level: 4 gives 5. Going from floor to floor keeps the current book, unless the
        // play level is still 0.
        if (playLevel == 0 || isNewRun) StartBattleBook(playLevel + 1);
    }
    return make<WdAreaBuilder>()->Build(to, 0, option);
}

/// The ledger of a run begins with the potions that the hero's stats grant.
void WdAreaService::StartBattleBook(int battleId) {
    auto book = make<WdBattleBook>(battleId);
    // The book is in place before the potions are added, so without a loaded hero the player still
    // has one, only empty.
    playerService->GetPlayer()->battleBook = book;
    const Ref<World>& world = worldService->world;
    if (!world || !world->hero) return;
    for (const WdStat& line : world->hero->stats()->GetAll(WdStatType::Potion))
        book->AddPotion(*ruleService->potions.at(WdUtil::Round(line.minV)));
}

Ref<WdAreaBuildResult> WdAreaService::BuildSubArea(WdAreaKey key, int id) {
    return make<WdAreaBuilder>()->Build(key, id);
}

void WdAreaService::TakeUpFloor(WdAreaEntity& area, const BpMap& land) {
    const auto giveBack = [&](int ground) {
        for (const auto& [code, rule] : ruleService->materials)
            if (WdUtil::Round(rule->v1) == ground &&
                (rule->category == WdResourceCategory::Tile || rule->category == WdResourceCategory::Nature))
                return materialService->AddToChest(code, 1, false);
    };
    for (auto* laid : {&area.bp->deck, &area.laidTiles})
        std::erase_if(*laid, [&](const BpOverlayTile& tile) {
            // Cells with code 0 in the new land are gaps and leave the player's tile where it is.
            const bool isCovered = land.Contains(tile.pos) && land.At(tile.pos).code > 0;
            if (isCovered && tile.code > 0) giveBack(tile.code);
            // A covered tile goes even when its own code is 0, but then nothing is paid back.
            return isCovered;
        });
}

void WdAreaService::ExpandArea(WdAreaKey key, int id) {
    auto area = GetArea(key);
    auto& unlocked = need(area.get(), "only an area that was entered can grow").unlocked;
    // A second call for the same land changes nothing and fires no event.
    if (std::find(unlocked.begin(), unlocked.end(), id) != unlocked.end()) return;
    // Village maps aren't saved, so the map can be empty after loading. The basic land is then
    // built first, or the merge would have nothing to join.
    if (area->bp->map->IsEmpty()) {
        auto sketch = GetAreaProfile(key)->GetBlock<WdApBpSketchStatic>();
        area->bp->map = WdAreaBuilder::BuildStaticRoomMap(*sketch, 0);
    }
    const Ref<WdBluePrint> land = BuildSubArea(key, id)->bp;
    // Comes before Merge, while the deck still holds only what was there before.
    TakeUpFloor(*area, *land->map);
    area->bp->Merge(*land);
    // Noted only after the merge, so an id in the list stands for land that is already joined.
    unlocked.push_back(id);
    worldService->world->eventBus->onAreaExpand.Fire(key);
}

// --- Profiles

bool WdAreaService::Initialize() {
    const auto isMissing = [](const auto& entry) { return !entry.second; };
    // Forgets failed lookups, so the next request tries them again; loaded profiles stay.
    std::erase_if(areaProfiles, isMissing);
    std::erase_if(survivalProfiles, isMissing);
    std::erase_if(roomProfiles, isMissing);
    return true;
}

/// What `find` answers is kept, also when that is none.
template <class Key, class Profile, class Find>
static Ref<Profile> FindOnce(std::map<Key, Ref<Profile>>& known, const Key& key, Find find) {
    auto entry = known.find(key);
    // The assignment also stores a null, which spares a second load of something that isn't there.
    return entry != known.end() ? entry->second : known[key] = find();
}

Ref<WdAreaProfile> WdAreaService::GetAreaProfile(WdAreaKey key) {
    if (!key.IsParty()) {
        return FindOnce(areaProfiles, key.code(), [&] {
            std::string path = str("World/Act/Area/Act", key.act, '_', key.level);
            log::debug("loading " + path + " area profile");
            return LoadProfile<WdAreaProfile>(path);
        });
    }
    const auto& floor = ruleService->partyAreas.find(key.level);
    if (!floor) return nullptr;
    const WdPartyTheme theme = floor->theme;
    // Party floors share a profile by theme and type, so levels that agree in both load it once.
    const auto profileKey = WdPartyAreaProfileKey::Build(theme, key.type);
    if (survivalProfiles.contains(profileKey)) log::debug(str("reuse profile: ", profileKey.code()));
    return FindOnce(survivalProfiles, profileKey, [&] {
        std::string path =
            "World/Act/Party/" + (key.IsPartyVillage() ? "Village" : GetProfileKey(key.type, theme));
        log::debug("loading " + path + " survival area profile");
        return LoadProfile<WdAreaProfile>(path);
    });
}

std::string WdAreaService::GetProfileKey(WdPartyAreaType type, WdPartyTheme theme) {
    std::string name(rec::enumName(type));
    // Types above 10 go by their name alone; the others have one profile for each theme.
    return int(type) > 10 ? name : str(name, '_', rec::enumName(theme));
}

Ref<WdRoomProfile> WdAreaService::GetRoomProfile(const std::string& name) {
    return FindOnce(roomProfiles, name, [&]() -> Ref<WdRoomProfile> {
        // Names also come out of saves: they stay within their folder.
        if (name.find_first_of("/\\") != name.npos) return nullptr;
        return LoadProfile<WdRoomProfile>("World/Act/Room/" + name);
    });
}

std::vector<WdStat> WdAreaService::GetAreaStats(WdAreaKey key) {
    std::vector<WdStat> stats;
    auto area = GetArea(key);
    // No stats come from an area that wasn't entered, from normal weather or in acts above 99.
    if (!area || area->weather == WdWeatherType::Normal || key.act > 99) return stats;
    if (const auto& set = ruleService->weatherStats.find(area->weather))
        for (const auto& line : set->stats) stats.push_back(line->ToStat());
    return stats;
}
