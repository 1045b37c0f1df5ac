/*
 * Turns the tables of records into one JSON text and back, and decides which save is tried when a
 * world can't start. Load brings a text to Import, which parses and mends it, shares out the run
 * and fills the tables; Save goes the other way. What reaches the disk depends on writes_, which
 * stays at Nothing from a failure until a load or a start allows writing again. OnWorldFailed
 * picks remedy_, the next Load carries it out, and OnWorldStarted settles the files and clears it.
 * Both worlds share the tables, so ChangeRun has to swap bag, items and ledger whenever the other
 * world is played.
 */
#include "game/world/WorldSaveService.hpp"

#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuildingEntity.hpp"
#include "game/area/WdDropItemService.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/units/WdDropMaterialEntity.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpcEntity.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdPetEntity.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdQuestService.hpp"
#include "game/units/WdResourceEntity.hpp"
#include "game/units/WdRun.hpp"
#include "game/world/WdHistory.hpp"
#include "game/world/WorldService.hpp"

BEAN(Service, WorldSaveService);

/// Every list of a slot with its name in the file and its table, in the order of the file.
template <class Visit>
static void eachTable(Slot& s, Visit visit) {
    // Reading, writing, importing and clearing all go through this list: a table left out here
    // would not be saved. The names are the keys in the file, so a renamed one no longer finds its
    // old rows.
    visit("worlds", s.worlds, AutoWired<WorldRepository>());
    visit("areas", s.areas, AutoWired<WdAreaRepository>());
    visit("players", s.players, AutoWired<WdPlayerRepository>());
    visit("heroes", s.heroes, AutoWired<WdHeroRepository>());
    visit("pets", s.pets, AutoWired<WdPetRepository>());
    visit("enemies", s.enemies, AutoWired<WdEnemyRepository>());
    visit("dropMaterials", s.dropMaterials, AutoWired<WdDropMaterialRepository>());
    visit("dropItems", s.dropItems, AutoWired<WdDropItemRepository>());
    visit("buildings", s.buildings, AutoWired<WdBuildingRepository>());
    visit("npcs", s.npcs, AutoWired<WdNpcRepository>());
    visit("objects", s.objects, AutoWired<WdObjectRepository>());
    visit("resources", s.resources, AutoWired<WdResourceRepository>());
    visit("quests", s.quests, AutoWired<WdQuestRepository>());
    visit("materials", s.materials, AutoWired<WdChestMaterialRepository>());
    visit("materialsBag", s.materialsBag, AutoWired<WdBagMaterialRepository>());
    visit("items", s.items, AutoWired<WdItemRepository>());
    visit("scriptLogs", s.scriptLogs, AutoWired<WdScriptLogRepository>());
    visit("actionHistories", s.actionHistories, AutoWired<WdActionHistoryRepository>());
    visit("playHistories", s.playHistories, AutoWired<WdPlayHistoryRepository>());
}

void Slot::fields(rec::Fields& v) {
    v("no", no);
    eachTable(*this, [&](const char* name, auto& rows, auto) { v(name, rows); });
    v("runAside", runAside);
}
bool Slot::Has(WorldType type) const {
    return std::ranges::any_of(worlds, [type](const auto& world) { return world->type == type; });
}
void Slots::fields(rec::Fields& v) { v("last", last)("slots", slots); }

static Ref<Slots> emptySlots() {
    auto all = make<Slots>();
    // There has to be one slot even in an empty save, since slots.back() is read without asking.
    all->slots.push_back(make<Slot>());
    return all;
}

/// What tells of no game counts as torn.
static Ref<Slots> parseSlots(const std::string& text, rec::Damage& damage) {
    auto all = make<Slots>();
    damage = {{}, true};
    if (text.empty()) return emptySlots();
    damage = rec::salvage(text, *all);
    for (const std::string& fault : damage.faults) log::error("the save is damaged: " + fault);
    const Ref<Slot> slot = all->slots.empty() ? nullptr : all->slots.back();
    // Only the last slot is judged. With a fault it still needs a world or a player to count as a
    // game; without faults it may be empty.
    if (slot && (damage.faults.empty() || !slot->worlds.empty() || !slot->players.empty())) return all;
    damage = {{"no game"}, true};
    return emptySlots();
}

/// The numbers by which records are found tell what they are, whatever a damaged save says.
static void mendKinds(Slot& slot) {
    for (const auto& world : slot.worlds) {
        // The number goes first: a record with the party number becomes Party whatever its type
        // says, and then any Party record gets that number.
        if (world->no == WorldService::partyWorldNo) world->type = WorldType::Party;
        if (world->type == WorldType::Party) world->no = WorldService::partyWorldNo;
    }
    for (const auto& hero : slot.heroes) hero->code = hero->no;
    for (const auto& npc : slot.npcs) npc->code = npc->no;
    // The player is looked up by number 1. With several records it isn't clear which one is meant,
    // so they stay as they are.
    if (slot.players.size() == 1) slot.players.front()->no = 1;
}

// --- Each world has a run of its own

static WorldType otherThan(WorldType type) {
    return type == WorldType::Party ? WorldType::Scenario : WorldType::Party;
}

/// Older saves have one run for both worlds. It goes to the one that is in a dungeon. When both are, the
/// other gets all but the coins again, so that nobody misses anything.
static void shareOutRun(Slots& all) {
    Slot& slot = *all.slots.back();
    if (slot.runAside) return;
    auto isOnRun = [&](WorldType type) {
        return std::any_of(slot.worlds.begin(), slot.worlds.end(), [&](const auto& world) {
            return world->type == type && world->activeArea.IsDungeon();
        });
    };
    WorldType other = otherThan(all.last);
    // The run aside is labelled with the world that doesn't own the bag in the tables. If the
    // story was played last but only the party is in a dungeon, the story gets an empty run aside
    // and the bag counts as the party's.
    if (isOnRun(other) && !isOnRun(all.last)) other = all.last;
    slot.runAside = make<WdRun>(other);
    if (!isOnRun(other)) return;
    // Copies, so that the two runs don't change each other's amounts.
    for (const auto& material : slot.materialsBag)
        slot.runAside->materialsBag.push_back(make<WdMaterialEntity>(*material));
    for (const auto& item : slot.items) slot.runAside->items.push_back(make<WdItemEntity>(*item));
    if (slot.players.empty() || !slot.players.front()->battleBook) return;
    slot.runAside->battleBook = make<WdBattleBook>(*slot.players.front()->battleBook);
    slot.runAside->battleBook->coin = 0;
}

// The label of the run aside tells whose things are in the tables. If it names the other world,
// those of this one are in place already, so a second call with the same type changes nothing.
void WorldSaveService::ChangeRun(WorldType type) {
    AutoWired<WdBagMaterialRepository> bag;
    AutoWired<WdItemRepository> items;
    Ref<WdRun>& aside = GetCurrentSlot().runAside;
    if (!aside) aside = make<WdRun>(otherThan(type));
    if (aside->world != type) return;
    auto left = make<WdRun>(otherThan(type));
    // Both tables have to be exported before the imports below fill them with the other run.
    left->materialsBag = bag->Export();
    left->items = items->Export();
    bag->Import(aside->materialsBag);
    items->Import(aside->items);
    if (auto player = AutoWired<WdPlayerRepository>()->Read(1))
        left->battleBook = std::exchange(player->battleBook, aside->battleBook);
    aside = left;
}

// --- The file

bool WorldSaveService::Initialize() {
    Load();
    return true;
}

void WorldSaveService::Load() {
    writes_ = Writes::Nothing;
    if (remedy_ == Remedy::Before) {
        // The text that findBefore has checked is used, without a second read. writes_ stays at
        // Nothing, so the files remain until this world has started.
        Import(before_);
        return;
    }
    PersistenceUtil::LoadGeneration(URL::localSlots(), URL::localSlotsPrev(),
                                    [this](const std::string& text) { return Import(text); });
    if (remedy_ == Remedy::Anew) {
        // The newest save is loaded as usual and loses the failed world alone, so that the other
        // one goes on.
        all->last = failed_;
        return forget(failed_);
    }
    // Where there is no game, none can fail.
    writes_ = GetCurrentSlot().worlds.empty() ? Writes::Generation : Writes::Newest;
}

void WorldSaveService::OnWorldStarted() {
    // What couldn't be used has to be put aside before Save writes over it. After a remedy Save
    // runs with Newest, or the file that failed would become the generation before.
    if (remedy_ != Remedy::None) PersistenceUtil::PutAside(URL::localSlots(), URL::localSlots());
    if (remedy_ == Remedy::Before) PersistenceUtil::TellOfDamage(URL::localSlots());
    if (remedy_ == Remedy::Anew) PersistenceUtil::PutAside(URL::localSlots(), URL::localSlotsPrev());
    writes_ = remedy_ == Remedy::None ? Writes::Generation : Writes::Newest;
    Save();
    forgetFailures();
    writes_ = Writes::Generation;
}

WorldFailure WorldSaveService::OnWorldFailed() {
    Withhold();
    const Remedy tried = remedy_;
    remedy_ = Remedy::None;
    const bool isSaved = tried != Remedy::Anew && GetCurrentSlot().Has(all->last);
    AutoWired<WorldRepository>()->Clear();  // or the account would count it among those that were played
    if (!isSaved || all->last != failed_) failures_ = 0;
    failed_ = all->last;
    if (!isSaved) return WorldFailure::Ask;  // not even a new game starts: no save is at fault
    if (tried == Remedy::None) {
        ++failures_;
        if (failures_ == 1) return WorldFailure::Ask;
        if (findBefore()) {
            remedy_ = Remedy::Before;
            return WorldFailure::TryOn;
        }
    }
    // When a usable generation before exists, the first failure asks and the second tries that
    // one. If it fails too, failures_ is still 2 and the player is told. His next choice tries the
    // newest and the one before again, and with failures_ at 3 a new game follows.
    if (failures_ == 2) return WorldFailure::BeginsAnew;
    remedy_ = Remedy::Anew;  // he has been told
    return WorldFailure::TryOn;
}

void WorldSaveService::forgetFailures() {
    remedy_ = Remedy::None;
    failures_ = 0;
}

/// Saved while the other world was played, it has the same of this one and less of that.
bool WorldSaveService::findBefore() {
    rec::Damage damage;
    before_ = PersistenceUtil::LoadTextFile(URL::localSlotsPrev());
    const Ref<Slots> before = parseSlots(before_, damage);
    // The save before helps only if it was made while the failed world was played and still
    // contains it.
    return !damage.isTorn && before->last == failed_ && before->slots.back()->Has(failed_);
}

bool WorldSaveService::CanImport(const std::string& text) {
    rec::Damage damage;
    parseSlots(text, damage);
    return !damage.isTorn;
}

rec::Damage WorldSaveService::Import(const std::string& text) {
    rec::Damage damage;
    all = parseSlots(text, damage);
    // Types and numbers are mended first, because shareOutRun compares the types and the tables
    // take the rows as they are then.
    mendKinds(GetCurrentSlot());
    shareOutRun(*all);
    eachTable(GetCurrentSlot(), [](const char*, auto& rows, auto table) { table->Import(rows); });
    return damage;
}

void WorldSaveService::Replace(const std::string& text) {
    Import(text);
    // With no remedy left, OnWorldStarted saves with Generation, which keeps the replaced game as
    // the one before.
    forgetFailures();
    Withhold();
}

std::string WorldSaveService::Save() {
    // Fired before the export, so that what listeners put in order gets into the text. With
    // Nothing the text is still built and answered, and isSaved_ keeps its value.
    onSave.Fire();
    eachTable(GetCurrentSlot(), [](const char*, auto& rows, auto table) { rows = table->Export(); });
    std::string text = rec::toJson(*all);
    if (writes_ == Writes::Nothing) return text;
    const std::string previous = writes_ == Writes::Generation ? URL::localSlotsPrev() : "";
    isSaved_ = PersistenceUtil::SaveGeneration(URL::localSlots(), previous, text);
    if (isSaved_) log::info("World Saved");
    return text;
}

// --- Which world is played

void WorldSaveService::ChangeType(WorldType type) {
    all->last = type;
    Save();
}

void WorldSaveService::Clear() {
    all = emptySlots();
    eachTable(GetCurrentSlot(), [](const char*, auto&, auto table) { table->Clear(); });
    writes_ = Writes::Generation;
    forgetFailures();
    PersistenceUtil::DeleteGenerations(URL::localSlots(), URL::localSlotsPrev());
}

/// Forgets what belongs to one of the worlds alone.
void WorldSaveService::forget(WorldType type) {
    const bool party = type == WorldType::Party;
    auto inIt = [party](const auto& row) { return row.area.IsParty() == party; };
    auto ofItsArea = [party](const auto& row) { return row.key.IsParty() == party; };
    AutoWired<WorldRepository>()->DeleteIf([type](const auto& row) { return row.type == type; });
    AutoWired<WdAreaRepository>()->DeleteIf(ofItsArea);
    AutoWired<WdHeroRepository>()->DeleteIf(
        [party](const auto& row) { return IsPartyHero(row.code) == party; });
    AutoWired<WdPetRepository>()->DeleteIf([party](const auto& row) { return row.IsOfParty() == party; });
    AutoWired<WdEnemyRepository>()->DeleteIf(inIt);
    AutoWired<WdDropMaterialRepository>()->DeleteIf(inIt);
    AutoWired<WdDropItemRepository>()->DeleteIf(inIt);
    AutoWired<WdBuildingRepository>()->DeleteIf(
        [party](const auto& row) { return WdAreaKey::From(row.area).IsParty() == party; });
    AutoWired<WdNpcRepository>()->DeleteIf(inIt);
    AutoWired<WdObjectRepository>()->DeleteIf(inIt);
    AutoWired<WdResourceRepository>()->DeleteIf(inIt);
    AutoWired<WdPlayHistoryRepository>()->DeleteIf(ofItsArea);

    const Ref<WdPlayerEntity> player = AutoWired<WdPlayerRepository>()->Read(1);
    Ref<WdRun>& aside = GetCurrentSlot().runAside;
    // The run of this world is either aside or in the tables. If it is aside, an empty one
    // replaces it and the bag of the other world stays; if not, the tables and the ledger are
    // emptied.
    if (aside && aside->world == type) {
        aside = make<WdRun>(type);
    } else {
        AutoWired<WdBagMaterialRepository>()->Clear();
        AutoWired<WdItemRepository>()->Clear();
        if (player) player->battleBook = nullptr;
    }
    // What follows belongs to the story alone. The player record serves both worlds, so it is
    // reset in part and not deleted.
    if (party) return;
    AutoWired<WdQuestRepository>()->Clear();
    AutoWired<WdChestMaterialRepository>()->Clear();
    AutoWired<WdScriptLogRepository>()->Clear();
    AutoWired<WdActionHistoryRepository>()->Clear();
    if (player) player->ResetScenarioStuff();
}

void WorldSaveService::NewScenario() { forget(WorldType::Scenario); }
