/*
 * Keeps the items of a run and turns them into stats. Both ways of adding end in `store`, which
 * numbers, saves and announces the item; removal goes through DeleteItem, which announces it too.
 * An item holds only codes, a level and rolls, and CalculateStats looks the values up in the rule
 * tables on each call.
 */
#include "game/units/WdItemService.hpp"

#include "game/area/WdDropItem.hpp"
#include "game/base/Shuffle.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WorldService.hpp"

BEAN(Repository, WdItemRepository);
BEAN(Service, WdItemService);

// --- The store

Ref<WdItemEntity> WdItemService::store(Ref<WdItemEntity> item) {
    // Numbers rise, and RemoveOverflow relies on that to tell older items from newer ones.
    item->no = repository->GetMaxPk() + 1;
    repository->Create(item);
    // Fired after saving, so that a listener can look the item up by number, as equipping a new
    // pickaxe requires.
    worldService->world->eventBus->onItemNew.Fire(item);
    return item;
}

Ref<WdItemEntity> WdItemService::AddItem(WdItemCategory category, int code, int level, int dna) {
    auto item = make<WdItemEntity>();
    item->code = code;
    item->dna = dna;
    item->level = level;
    item->category = category;
    // Magics are rolled before the item is stored, so listeners see it complete.
    if (category == WdItemCategory::Rare) AddRandomMagics(*item, WdEngineRandom::Range(2, 7));
    if (category == WdItemCategory::Magic) AddRandomMagics(*item, WdEngineRandom::Range(1, 3));
    return store(item);
}

Ref<WdItemEntity> WdItemService::AddItem(const WdDropItemEntity& dropItem) {
    auto item = make<WdItemEntity>();
    item->code = dropItem.code;
    item->dna = dropItem.dna;
    item->level = dropItem.level;
    item->category = dropItem.category;
    // A dropped item brings its magics along; nothing is rolled again.
    item->magics = dropItem.magics;
    return store(item);
}

std::vector<Ref<WdItemEntity>> WdItemService::GetItems(WdItemType type) const {
    auto items = GetAll();
    std::erase_if(items, [&](const auto& item) { return ruleService->items.at(item->code)->type != type; });
    return items;
}

void WdItemService::DeleteItem(int no) {
    // Fetched before the deletion, because the event still hands the item to its listeners. An
    // unknown number is ignored.
    auto item = GetItem(no);
    if (!item) return;
    repository->Delete(no);
    worldService->world->eventBus->onItemDeleted.Fire(item);
}

// Worn items are neither deleted nor counted. With a size of 2, items 1 to 5 and 3 worn, the list
// is 1, 2, 4, 5, and the oldest two, 1 and 2, go.
void WdItemService::RemoveOverflow(int size, const std::vector<int>& equipped) {
    auto items = GetAll();
    std::erase_if(items, [&](const auto& item) {
        return std::find(equipped.begin(), equipped.end(), item->no) != equipped.end();
    });
    std::sort(items.begin(), items.end(), [](const auto& a, const auto& b) { return a->no < b->no; });
    for (int i = 0; i + size < int(items.size()); ++i) DeleteItem(items[i]->no);
}

// --- Magics

bool WdItemService::CanBeAttached(const RuleItemMagic& magic, const RuleItem& item) {
    return magic.targets.count(item.type) != 0;
}

void WdItemService::AddRandomMagics(WdItemEntity& item, int count) {
    const RuleItem& rule = *ruleService->items.at(item.code);
    std::vector<Ref<RuleItemMagic>> candidates;
    for (const auto& [code, magic] : ruleService->itemMagics)
        if (CanBeAttached(*magic, rule)) candidates.push_back(magic);
    Shuffle(candidates);
    // The count is an upper limit: if 3 are wanted but the candidates cover two stat types, the
    // item gets 2.
    for (; count > 0 && !candidates.empty(); --count) {
        Ref<RuleItemMagic> chosen = candidates.front();
        item.magics.push_back({chosen->code, WdEngineRandom::NextInt(100)});
        // Removes the chosen magic and all others for the same stat, so one call never gives two
        // magics of one type.
        std::erase_if(candidates, [&](const auto& other) { return other->statType == chosen->statType; });
    }
}

// --- Stats

/// A value between two bounds by a roll from 0 to 100.
static float rolled(float from, float to, int dna) {
    // From 10 to 30 a roll of 25 gives 15. The clamp keeps the value between the bounds for rolls
    // outside 0 to 100.
    return from + (to - from) * std::clamp(float(dna) / 100, 0.f, 1.f);
}

std::optional<WdStat> WdItemService::GetBaseStat(const WdItemEntity& item) const {
    const RuleItem& rule = *ruleService->items.at(item.code);
    // Levels beyond the range use its nearest end: level 12 is boosted like level 8.
    float boost = 1 + ruleService->itemLevels.at(std::clamp(item.level, 1, 8))->boost;
    float low = boost * rolled(rule.v1, rule.v2, item.dna);
    if (IsWeapons(rule.type)) {
        float high = boost * rolled(rule.v3, rule.v4, item.dna);
        // An upper value of 0 stands for none, and the weapon then has a single fixed value
        // instead of a span.
        return WdStat(WdStatType::PhysicalAttack, low, high == 0 ? low : high);
    }
    if (IsArmors(rule.type)) return WdStat(WdStatType::Defense, low);
    return {};
}

// Unlike the base stat, a magic does not grow with the item's level.
WdStat WdItemService::GetMagicStat(const WdItemMagic& magic) const {
    const RuleItemMagic& rule = *ruleService->itemMagics.at(magic.code);
    float low = rolled(rule.v1, rule.v2, magic.dna), high = rolled(rule.v3, rule.v4, magic.dna);
    return {rule.statType, low, high == 0 ? low : high, WdStatMagicType::Magic, rule.cc};
}

std::vector<WdStat> WdItemService::CalculateStats(const WdItemEntity& item) const {
    std::vector<WdStat> stats;
    try {
        const std::optional<WdStat> base = GetBaseStat(item);
        if (base) stats.push_back(*base);
        float boost = 1;
        for (const WdItemMagic& magic : item.magics) {
            WdStat stat = GetMagicStat(magic);
            // The rule gives magic attacks as a share of the base: 0.5 on a weapon of 10 to 20
            // makes 5 to 10. Without a base there is nothing to take a share of, so that magic is
            // dropped and the rest go on.
            if (IsMagicAttack(stat.type)) {
                if (!base) {
                    log::error("can not attack magic stat to the no-base-stated item");
                    continue;
                }
                stat.minV *= base->minV;
                stat.maxV *= base->maxV;
            }
            // Boosts add up before they are applied: 0.2 and 0.3 make 1.5, not 1.56.
            if (stat.type == WdStatType::ItemAttackBoost) boost += stat.minV;
            stats.push_back(stat);
        }
        // Last, so that magic attacks are shares of the plain value.
        if (boost > 1 && base && base->type == WdStatType::PhysicalAttack) {
            // The base was pushed first, so it is at index 0. `base` is a separate copy and keeps
            // the plain value.
            stats[0].minV *= boost;
            stats[0].maxV *= boost;
            stats[0].magic = WdStatMagicType::MagicBoosted;
        }
    } catch (const std::exception& e) {
        // What was gathered before the failure is still returned.
        log::error(e.what());
    }
    return stats;
}

// --- Kinds

bool WdItemService::IsWeapons(WdItemType type) {
    // These tests compare positions in the enum, so a new kind must be declared inside the right
    // range to count as a weapon; the same goes for armour and magic attacks below.
    return (type >= WdItemType::Bow && type <= WdItemType::Boomerang) ||
           (type >= WdItemType::Gun && type <= WdItemType::Bone);
}
bool WdItemService::IsArmors(WdItemType type) {
    return type >= WdItemType::Armor && type <= WdItemType::Boots;
}
bool WdItemService::IsMagicAttack(WdStatType type) {
    return type >= WdStatType::FireAttack && type <= WdStatType::PoisonAttack;
}

std::vector<WdEquipSlotType> WdItemService::GetTargetSlots(WdItemType type) {
    using Slot = WdEquipSlotType;
    if (IsWeapons(type)) return {Slot::Weapon};
    switch (type) {
        case WdItemType::Armor:
            return {Slot::Armor};
        case WdItemType::Helmet:
            return {Slot::Helmet};
        case WdItemType::Shield:
            return {Slot::Shield};
        case WdItemType::Gloves:
            return {Slot::Gloves};
        case WdItemType::Boots:
            return {Slot::Boots};
        case WdItemType::Amulet:
            return {Slot::Amulet};
        case WdItemType::Ring:
            // The one kind with a choice of slots; the caller decides which of the two to use.
            return {Slot::Ring1, Slot::Ring2};
        default:
            return {};
    }
}
