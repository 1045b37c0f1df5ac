#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/world/World.hpp"

class RuleService;
class WdAreaService;
class WdArtifactService;
class WdBuildingService;
class WdItemService;
class WdPlayerService;
class WdSkillService;
class WorldService;

/// Owns the heroes' records and whatever changes them from outside the running world.
class WdHeroService : public Object, public WdDataService {
    AutoWired<WdHeroRepository> repository;
    AutoWired<WdItemService> itemService;
    AutoWired<WdSkillService> skillService;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdPlayerService> playerService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdAreaService> areaService;

  public:
    void PostInitialize();
    void OnReadyDungeon(WorldType) override;
    void OnStartArea(WdAreaKey key) override;

    /// None when there is no record.
    Ref<WdHeroEntity> GetHero(int code) const { return repository->Read(code); }
    int activeHero() const;
    WdEventBus& eventBus() const;
    float GetDropBonus(int code) const;
    int CalculateLevel(int exp) const;

    Ref<WdHeroEntity> NewHero(int code, WdVec pos);
    void Delete(int code) { repository->Delete(code); }
    void Clear() { repository->Clear(); }

    // Stats
    void RefreshHeroStat(int code);
    /// The active hero; in the party world its helpers learn its further skills, too.
    void RefreshHeroStats();
    void WakeUp();
    std::vector<WdStat> GetBaseHeroStats(int code, int level) const;

    // Equipment
    /// Whatever the slot held is destroyed.
    void EquipItem(int heroCode, WdEquipSlotType slot, WdItemEntity& item);
    void EquipStartingItem(WdHeroEntity& hero);
    /// Takes off what is no longer there, and keeps life and level within their bounds.
    void PutInOrder(WdHeroEntity& hero) const;
    void OnNewItem(Ref<WdItemEntity> item);

    // Skills
    void AttachSkill(WdSkillKey key);
    /// Spends a skill point. Code 0: no such hero.
    WdSkillKey EquipSkill(int heroCode, int code);
    /// Costs nothing and tells nobody.
    WdSkillKey EquipSkill(WdHero& hero, int code);
    /// Draws what the next skill point may buy, unless that was done.
    void ReadyNewSkill();
    void SetSkillLevel(int code, int level);

    void AddExp(int code, int exp);

  private:
    void OnWorldBoot();
    void addItemStats(WdHeroEntity& hero, std::vector<WdStat>& stats) const;
    void addProgressStats(WdHeroEntity& hero, std::vector<WdStat>& stats) const;
    void addSkillStats(WdHeroEntity& hero, std::vector<WdStat>& stats) const;
    bool isMaxLevel(WdSkillKey key) const;
    /// A skill at its last level stays as it is.
    WdSkillKey learn(WdHeroEntity& hero, int code) const;
};
