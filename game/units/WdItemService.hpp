#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdItemEntity.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/World.hpp"

class RuleService;
class WorldService;
struct RuleItem;
struct RuleItemMagic;
struct WdDropItemEntity;
enum class WdItemType : int;

/// Owns the equipment found during a run.
class WdItemService : public Object, public WdDataService {
    AutoWired<WdItemRepository> repository;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;

  public:
    void OnReadyDungeon(WorldType) override { Clear(); }
    void OnStartArea(WdAreaKey) override {}
    void Clear() { repository->Clear(); }

    /// A new item; better categories get random magics.
    Ref<WdItemEntity> AddItem(WdItemCategory category, int code, int level, int dna);
    /// One picked up from the floor.
    Ref<WdItemEntity> AddItem(const WdDropItemEntity& dropItem);
    Ref<WdItemEntity> GetItem(int no) const { return repository->Read(no); }
    Ref<WdItemEntity> Get(int no) const { return repository->Read(no); }
    std::vector<Ref<WdItemEntity>> GetAll() const { return repository->ReadAll(); }
    std::vector<Ref<WdItemEntity>> GetItems(WdItemType type) const;
    void DeleteItem(int no);
    /// Deletes the oldest items that nobody wears until `size` of them remain.
    void RemoveOverflow(int size, const std::vector<int>& equipped);

    std::vector<WdStat> CalculateStats(const WdItemEntity& item) const;
    /// None for items without a stat of their own.
    std::optional<WdStat> GetBaseStat(const WdItemEntity& item) const;
    WdStat GetMagicStat(const WdItemMagic& magic) const;

    /// Empty when the item can't be worn by hand.
    static std::vector<WdEquipSlotType> GetTargetSlots(WdItemType type);
    static bool IsWeapons(WdItemType type);
    static bool IsArmors(WdItemType type);
    static bool IsMagicAttack(WdStatType type);
    static bool CanBeAttached(const RuleItemMagic& magic, const RuleItem& item);

  private:
    void AddRandomMagics(WdItemEntity& item, int count);
    Ref<WdItemEntity> store(Ref<WdItemEntity> item);
};
