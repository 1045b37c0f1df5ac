/*
 * Rolls for equipment from dead enemies and rewards, and stores what comes of it. Both entry
 * points settle magic and a level from 1 to 7, then NewItem picks normal, magic or rare,
 * ChooseCode finds a fitting item if no code is given, and Store varies the level and keeps the
 * record. When nothing fits, a null travels through all these steps and nothing is stored.
 */
#include "game/area/WdDropItemService.hpp"

#include "game/base/Shuffle.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

BEAN(Service, WdDropItemService);
BEAN(Repository, WdDropItemRepository);

static WdRandom& dice() { return WdRandom::instance(); }

// --- Whether and what

Ref<WdDropItemEntity> WdDropItemService::NewItemFromDeadEnemy(WdAreaKey key, WdEnemy& enemy, WdVec pos,
                                                              float rewardRate, bool forceMagic) {
    const RuleItemDrop& rates = *ruleService->itemDrops.at(1);
    // The bonus is a surplus, so 0.5 becomes a factor of 1.5. It raises the chance of magic, not
    // the chance that something drops.
    const float bonus = heroService->GetDropBonus(worldService->world->hero->code()) + 1;
    bool magic = forceMagic;
    if (!forceMagic) {
        // The chance is the product of the three: 0.1 * 2 * 1 drops in one case of five. A rate of
        // 0 never drops. A forced magic item skips this roll and the next.
        if (dice().NextFloat(1) >= rates.itemDropRate * enemy.rule->itemDropBoost * rewardRate)
            return nullptr;
        magic = dice().NextFloat(1) < bonus * (rates.magicRate * enemy.rule->magicItemDropBoost);
    }
    const int level = GetSafeLevel(GetItemLevel(key, enemy));
    return Store(NewItem(key, level, 0, pos, {}, magic), level);
}

Ref<WdDropItemEntity> WdDropItemService::NewRewardItem(WdAreaKey key, int level,
                                                       const WdUnitRewardValue& reward, WdVec pos) {
    const RuleItemDrop& rates = *ruleService->itemDrops.at(1);
    const float bonus = heroService->GetDropBonus(1) + 1;
    bool magic = dice().NextFloat(1) < bonus * rates.magicRate;
    level = GetSafeLevel(level);
    int code = 0;
    Filter filter;
    switch (reward.type) {
        case WdResourceType::Item:
            // A given code bypasses ChooseCode, and with it the level range, the jewel rule and
            // CanDrop.
            code = reward.code;
            break;
        case WdResourceType::RandomWeapons:
            filter = {WdItemType::Bow};
            break;
        case WdResourceType::RandomArmors:
            filter = {WdItemType::Armor, WdItemType::Shield, WdItemType::Boots, WdItemType::Gloves};
            break;
        case WdResourceType::RandomAccessories:
            filter = {WdItemType::Amulet, WdItemType::Ring};
            // Normal items are chosen without jewels, so this filter would find nothing unless the
            // item is magic.
            magic = true;
            break;
        // Other types leave the code 0 and the filter empty, so any item of the level may come.
        default:
            break;
    }
    return Store(NewItem(key, level, code, pos, filter, magic), level);
}

Ref<WdDropItemEntity> WdDropItemService::NewItem(WdAreaKey key, int level, int code, WdVec pos,
                                                 const Filter& filter, bool magic) {
    if (!magic) return NewNormalItem(key, level, code, pos, filter);
    // Rolled only for items that are already magic: with a magic chance of 0.2 and a rare rate of
    // 0.1, 2 in 100 items are rare.
    const bool rare = dice().NextFloat(1) < ruleService->itemDrops.at(1)->rareRate;
    return rare ? NewRareItem(key, level, code, pos, filter) : NewMagicItem(key, level, code, pos, filter);
}

/// Keeps the record; now and then its level differs by one.
Ref<WdDropItemEntity> WdDropItemService::Store(Ref<WdDropItemEntity> item, int level) {
    if (!item) return nullptr;
    // From level 2 on, 20 in 100 lose a level and a tenth of the other 80 gain one, so 8 in 100.
    // Level 1 can't fall and gains in 10 of 100. The item was chosen before this, so only its
    // level changes, and a 7 can become 8.
    if (level >= 2 && dice().Succeed100(20)) {
        item->level = level - 1;
    } else if (dice().Succeed100(10)) {
        item->level = level + 1;
    }
    repository->Create(item);
    return item;
}

int WdDropItemService::GetItemLevel(WdAreaKey key, const WdEnemy& enemy) const {
    const int hard = worldService->world->mode() == WdGameMode::Hard ? 1 : 0;
    // Only the last two digits of the act count: an enemy of level 9 in act 103 gives 9 + 1 - 3 =
    // 7, or 6 in hard mode.
    return std::max(1, enemy.level() + 1 - key.act % 100 - hard);
}

// --- Records

bool WdDropItemService::CanDrop(const RuleItem& rule) const {
    // Weapons must be of the kind the present hero uses; everything else passes.
    return !WdItemService::IsWeapons(rule.type) || rule.type == worldService->world->hero->rule->weapon;
}

/// 0 when nothing fits.
int WdDropItemService::ChooseCode(int level, const Filter& filter, bool withJewels) const {
    std::vector<int> candidates;
    for (const auto& [code, rule] : ruleService->items) {
        const bool isJewel = rule->type == WdItemType::Amulet || rule->type == WdItemType::Ring;
        // Both ends of the level range are included: an item for 2 to 4 drops at 2 and at 4.
        if (level < rule->dropLvFrom || level > rule->dropLvTo || (isJewel && !withJewels)) continue;
        if ((filter.empty() || filter.contains(rule->type)) && CanDrop(*rule)) candidates.push_back(code);
    }
    // Shuffling and taking the first makes the pick random.
    Shuffle(candidates);
    return candidates.empty() ? 0 : candidates.front();
}

Ref<WdDropItemEntity> WdDropItemService::NewRecord(WdAreaKey key, int level, int code, WdVec pos,
                                                   WdItemCategory category) {
    auto item = make<WdDropItemEntity>();
    // The number is taken now but is in use only after Store, so a record has to be stored before
    // the next one is made, or both get the same number.
    item->no = repository->GetMaxPk() + 1;
    item->area = key;
    item->pos = pos;
    item->category = category;
    item->code = code;
    item->dna = GetRandomDna();
    item->level = level;
    return item;
}

Ref<WdDropItemEntity> WdDropItemService::NewNormalItem(WdAreaKey key, int level, int code, WdVec pos,
                                                       const Filter& filter) {
    // No jewels here, as a normal item gets no magic lines. A jewel asked for by its code still
    // comes through.
    if (code == 0) code = ChooseCode(level, filter, false);
    return code == 0 ? nullptr : NewRecord(key, level, code, pos, WdItemCategory::Normal);
}

Ref<WdDropItemEntity> WdDropItemService::NewMagicItem(WdAreaKey key, int level, int code, WdVec pos,
                                                      const Filter& filter) {
    if (code == 0) code = ChooseCode(level, filter, true);
    if (code == 0) return nullptr;
    const RuleItem& rule = *ruleService->items.at(code);
    auto item = NewRecord(key, level, code, pos, WdItemCategory::Magic);
    // Range leaves out its upper end, so this asks for 1 or 2 lines.
    item->magics = NewMagics(rule, dice().Range(1, 3));
    return item;
}

Ref<WdDropItemEntity> WdDropItemService::NewRareItem(WdAreaKey key, int level, int code, WdVec pos,
                                                     const Filter& filter) {
    if (code == 0) code = ChooseCode(level, filter, true);
    if (code == 0) return nullptr;
    const RuleItem& rule = *ruleService->items.at(code);
    auto item = NewRecord(key, level, code, pos, WdItemCategory::Rare);
    // Asks for 3 or 4 lines, one step above what a magic item can have.
    item->magics = NewMagics(rule, dice().Range(3, 5));
    return item;
}

/// Never two lines with the same stat.
std::vector<WdItemMagic> WdDropItemService::NewMagics(const RuleItem& itemRule, int count) {
    std::vector<Ref<RuleItemMagic>> candidates;
    for (const auto& [code, rule] : ruleService->itemMagics)
        if (rule->targets.contains(itemRule.type)) candidates.push_back(rule);
    // The order decides which rules win below, so it has to be random before the stats are
    // compared.
    Shuffle(candidates);
    std::vector<WdItemMagic> magics;
    std::set<WdStatType> taken;
    for (const auto& rule : candidates) {
        if (int(magics.size()) >= count) break;
        // A rule whose stat is taken is skipped without counting: for stats A, A, B and a count of
        // 2, the first and third are used. When the stats run out, fewer lines than asked for come
        // back.
        if (taken.insert(rule->statType).second) magics.push_back({rule->code, GetRandomDna()});
    }
    return magics;
}
