/*
 * Turns a kill or a reward into an item record for the ground, and hands out the records of an
 * area. The two entry points, for dead enemies and for rewards, store their result; the makers of
 * normal, magic and rare items only return a record, so whoever calls them directly has to keep
 * it.
 */
#pragma once
#include "game/area/WdDropItem.hpp"
#include "game/units/WdAreaRecordService.hpp"
#include "game/units/WdObjectValues.hpp"

class WdEnemy;
class WdHeroService;
class WorldService;
enum class WdItemType : int;

/// Decides what equipment falls to the ground, and keeps the records of what lies there.
class WdDropItemService : public WdAreaRecordService<WdDropItemRepository> {
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdHeroService> heroService;

  public:
    using Filter = std::set<WdItemType>;  // empty: any type

    std::vector<Ref<WdDropItemEntity>> GetDropItems(WdAreaKey key) const { return ofArea(key); }

    /// Often none.
    Ref<WdDropItemEntity> NewItemFromDeadEnemy(WdAreaKey key, WdEnemy& enemy, WdVec pos, float rewardRate,
                                               bool forceMagic);
    // Null when no item fits the level and the kind of reward.
    Ref<WdDropItemEntity> NewRewardItem(WdAreaKey key, int level, const WdUnitRewardValue& reward, WdVec pos);

    // These make a record without keeping it. Code 0 chooses one for the level; none when there is none.
    Ref<WdDropItemEntity> NewNormalItem(WdAreaKey key, int level, int code, WdVec pos, const Filter& filter);
    Ref<WdDropItemEntity> NewMagicItem(WdAreaKey key, int level, int code, WdVec pos, const Filter& filter);
    Ref<WdDropItemEntity> NewRareItem(WdAreaKey key, int level, int code, WdVec pos, const Filter& filter);
    // The count is an upper limit, since each stat is used once.
    std::vector<WdItemMagic> NewMagics(const RuleItem& itemRule, int count);

    bool CanDrop(const RuleItem& rule) const;
    int GetItemLevel(WdAreaKey key, const WdEnemy& enemy) const;
    // Brings the level into the range used for choosing: 0 becomes 1 and 9 becomes 7.
    static int GetSafeLevel(int level) { return std::clamp(level, 1, 7); }
    // The upper end is left out, so 101 is needed for 100 to come up.
    static int GetRandomDna() { return WdRandom::instance().Range(0, 101); }

  private:
    // An empty filter allows every type, but jewels still need withJewels.
    int ChooseCode(int level, const Filter& filter, bool withJewels) const;
    Ref<WdDropItemEntity> NewItem(WdAreaKey key, int level, int code, WdVec pos, const Filter& filter,
                                  bool magic);
    Ref<WdDropItemEntity> NewRecord(WdAreaKey key, int level, int code, WdVec pos, WdItemCategory category);
    // Passes null through, so callers needn't test what NewItem gave them.
    Ref<WdDropItemEntity> Store(Ref<WdDropItemEntity> item, int level);
};
