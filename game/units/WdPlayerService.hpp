#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/WorldService.hpp"

class NativeService;
class RuleService;
class WdArtifactService;
class WdMaterialService;
struct RuleUnlock;
enum class WdArtifactCategory : int;
enum class WdVariableKey : int;

/// Owns the player's record and every purchase, unlock and upgrade.
class WdPlayerService : public Object, public WorldMigrationService {
    AutoWired<WdPlayerRepository> repository;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<NativeService> nativeService;

  public:
    /// None before a world has made it.
    Ref<WdPlayerEntity> GetPlayer() const { return repository->Read(1); }
    Ref<WdPlayerEntity> NewPlayer(int worldNo);
    int GetStartingLeaves() const;
    void Clear() { repository->Clear(); }
    void Delete(int no) { repository->Delete(no); }
    void Migrate() override;

    void AddWaypoint(WdAreaKey key);
    /// Costs an unlock point.
    void UnlockInScenarioPaid(const RuleUnlock& rule);
    void UnlockInScenarioFree(int no);
    void UnlockInParty(int no);
    /// Raises the level as far as the experience goes.
    void RefreshPlayerExp();
    /// Takes the recipe from the chest.
    bool ReqPickaxeLevelUp();

    int GetRemainSlot(WdArtifactCategory category) const;
    void EquipArtifact(int code);
    void DetachArtifact(int code);

    // Purchases answer false when they can't be made.
    bool ReduceCoin(int amount);
    bool PartyUpgrade(int code);
    int GetHeroPurchaseCost() const;
    int GetHeroLevelUpCost(int level) const;
    bool PurchaseHero(int code);
    bool UpgradeHeroStartingLevel(int code);

  private:
    WdEventBus& eventBus() const;
    int variable(WdVariableKey key) const;
    int countEquipped(WdArtifactCategory category) const;
};
