#pragma once
#include <optional>
#include <set>
#include <string>

#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"
#include "game/world/WdAreaEntrance.hpp"
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdVec.hpp"

class AnalyticsService;
class RuleService;
class SettingService;
class WdAreaService;
class WdArtifactService;
class WdEnemy;
class WdHeroService;
class WdHistoryService;
class WdMaterialService;
class WdPet;
class WdPetService;
class WdPlayerService;
class WdUnit;
struct WdAreaBuildOption;
enum class WdVariableKey : int;

/// The saved record of one world. Worlds of the story are numbered, the party world is 9999.
struct WorldEntity : Object {
    int no = 0;
    WorldType type{};
    WdGameMode mode{};
    int64_t lastPlay = 0;     // server time when the world was made
    double playTime = 0;      // seconds of game time
    double realPlayTime = 0;  // seconds of real time
    int version = 0;          // 1: still to be migrated, 2: current
    WdAreaKey activeArea;
    int activeHero = 0;
    std::vector<int> helpers;
    int pk() const { return no; }
    void fields(rec::Fields& v);
};
class WorldRepository : public Repository1<WorldEntity> {};

/// Services that keep data of areas.
class WdDataService {
  public:
    virtual ~WdDataService() = default;
    /// The hero of a world moves to an area of another act. What the other world keeps stays.
    virtual void OnReadyDungeon(WorldType world) = 0;
    /// A dungeon floor is about to be built: nothing may stand there yet.
    virtual void OnBuildFloor(WdAreaKey) {}
    /// The world enters an area.
    virtual void OnStartArea(WdAreaKey key) = 0;
};

/// One play-through.
class World : public WdISharedRes {
  public:
    static constexpr int firstHour = 22;  // a new world begins in the evening
    static constexpr int firstHero(WorldType type) { return type == WorldType::Party ? 11 : 1; }
    Ref<WorldEntity> entity;
    std::vector<Ref<WdPet>> pets;
    Ref<WdUnit> lastGate;  // through which the hero came into the area
    std::optional<WdAreaEntrance> nextArea;
    float remainToNextArea = 0;
    std::set<std::string> pausedList;  // who holds the world
    /// Tells the player about trouble in an alert box. The game's presenters put theirs here.
    static inline std::function<void(std::string message)> showAlert;

    explicit World(Ref<WorldEntity> entity);
    Ref<WdPlayerEntity> player() const override;
    WdGameMode mode() const override { return entity->mode; }
    WorldType type() const override { return entity->type; }
    double playTime() const override { return entity->playTime; }
    WdAreaKey activeArea() const { return entity->activeArea; }
    float partyHeroDamageDown() override;
    float partyHeroDamageDownBoss() override;
    float storyHeroDamageDownBoss() override;

    void Boot(Ref<WdWorldTickHelper> tickHelper);
    /// One frame: its scaled and its real length.
    void OnTick(float dt, float unscaledDeltaTime);
    /// Pauses and resumes under a name. Time stands until everyone who paused has resumed.
    void SetState(WorldState state, const std::string& key);
    void SetScriptPlaying(bool playing) { isScriptPlaying = playing; }

    void ChangeHero(int code);
    /// Adds a hero to the party. One who is there already learns more instead.
    void AddHelper(int code, WdVec pos);
    void EquipSkill(int code);
    /// The main hero or a helper, or none.
    Ref<WdHero> GetHero(int code);
    std::vector<Ref<WdHero>> GetAllHeroes();
    void AddPet(Ref<WdPet> pet);
    /// Those that follow the hero go beside the place where it will stand, and cover nobody.
    void GatherPets(WdVec hero);
    /// Somebody stands there, or so near that they cover each other. The host doesn't mind.
    bool IsTaken(WdVec place, const Ref<WdUnit>& host = nullptr) const;

    /// Goes to another area a quarter of a second later.
    void ChangeArea(const WdAreaEntrance& entrance);
    bool IsMovingArea() const { return nextArea.has_value(); }
    /// What a party floor is built with.
    void FillOption(WdAreaKey to, WdAreaBuildOption& option);
    /// To the village, after death or retreat.
    void BringHeroBack();
    void ForceSetArea(Ref<WdArea> area) { this->area = area; }
    bool CanLose(int matCode);
    /// Shares the bag out into what the hero keeps and loses.
    void EvaluateBattle();
    /// Brings home what the hero kept.
    void WrapUpBattle();

  private:
    AutoWired<WdHeroService> heroService;
    AutoWired<WdPetService> petService;
    AutoWired<WdPlayerService> playerService;
    AutoWired<WdAreaService> areaService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdArtifactService> artifactService;
    AutoWiredAll<WdDataService> dataServices;
    AutoWired<WdHistoryService> historyService;
    AutoWired<RuleService> ruleService;
    AutoWired<AnalyticsService> analyticsService;
    AutoWired<SettingService> settingService;

    // Boot
    void DropUnknownHeroes();
    void ClearRedundantPets();
    void ReadyHero();
    void ReadyHelpers();
    void ReadyPets();
    void ReadyPetsOf(WdHero& hero);

    /// Clock, the way to the next area, the run.
    void PassTime(float dt, float unscaledDeltaTime);

    // Events
    void OnHeroDead();
    void OnEnemyDead(Ref<WdEnemy> enemy);
    void OnPetDead(Ref<WdPet> pet);
    float damageDown(float& known, WdVariableKey variable);
    float partyHeroDamageDown_ = 0, partyHeroDamageDownBoss_ = 0, storyHeroDamageDownBoss_ = 0;

    // Entering an area (WorldAreas.cpp)
    void SafeSetArea(const WdAreaEntrance& entrance);
    void KeepBag();
    void SetArea(WdAreaKey to, const WdAreaEntrance& entrance);
    void LeaveArea(WdAreaKey to, WdAreaEntranceMethod method);
    void ReadyArea(WdAreaKey from, WdAreaKey to, const WdAreaEntrance& entrance);
    void PlaceHeroes(WdAreaKey from, WdAreaKey to, WdAreaEntranceMethod method);
    WdVec WrapHeroPosition();
    void ClearHelpers();
    WdAreaKey village() const { return IsPartyWorld() ? WdAreaKey::partyVillage : WdAreaKey::village; }
    bool IsPartyWorld() const { return type() == WorldType::Party; }
    bool arrived = false;    // the entry into the current area was completed
    bool wrappedUp = false;  // the run that is being left was paid out
};
