#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"
#include "game/world/RuleItemTypes.hpp"
#include "game/world/WdMaterialEntity.hpp"
#include "game/world/World.hpp"

class RuleService;
class WorldService;

class WdChestMaterialRepository : public Repository1<WdMaterialEntity> {};
class WdBagMaterialRepository : public Repository1<WdMaterialEntity> {};

/// Owns the materials: a chest that stays and a bag for one run.
class WdMaterialService : public Object, public WdDataService {
    AutoWired<WdChestMaterialRepository> chestRepository;
    AutoWired<WdBagMaterialRepository> bagRepository;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;

  public:
    using Materials = std::vector<Ref<WdMaterialEntity>>;
    static constexpr int duckboard = 14, parcel = 830;  // of which the game itself knows the use

    void OnReadyDungeon(WorldType) override { Clear(); }
    void OnStartArea(WdAreaKey) override {}
    /// Empties the bag.
    void Clear() { bagRepository->Clear(); }

    void AddToBag(int code, int amount, bool needFire);
    void AddToChest(int code, int amount, bool needFire);
    /// None when there is nothing of it.
    Ref<WdMaterialEntity> GetAtChest(int code) const { return chestRepository->Read(code); }
    Ref<WdMaterialEntity> GetAtBag(int code) const { return bagRepository->Read(code); }
    /// What this version of the game knows of it.
    Materials GetChestAll() const;
    Materials GetBagAll() const { return bagRepository->ReadAll(); }
    /// In the chest.
    bool HasEnough(const Materials& materials) const;
    bool HasScroll() const { return hasCategory(WdResourceCategory::Scroll); }
    bool HasBook() const { return hasCategory(WdResourceCategory::Book); }

    /// Takes all or nothing.
    bool ReduceMaterialAtChest(const Materials& materials);
    bool ReduceMaterialAtChest(int code, int amount);
    bool ReduceMaterialAtBag(int code, int amount);

  private:
    using Store = Repository1<WdMaterialEntity>;
    void add(Store& store, int code, int amount, bool needFire);
    bool reduce(Store& store, int code, int amount);
    void take(Store& store, int code, int amount);
    bool hasCategory(WdResourceCategory category) const;
    void fireUpdate() const;
};
