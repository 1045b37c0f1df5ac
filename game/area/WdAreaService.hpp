#pragma once
#include "game/area/WdAreaEntity.hpp"
#include "game/areagen/WdAreaBuildResult.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/World.hpp"

class RuleService;
class WdHistoryService;
class WdMaterialService;
class WdPlayerService;
class WorldService;
enum class WdPartyTheme : int;

/// Which profile a party floor uses.
struct WdPartyAreaProfileKey {
    WdPartyTheme theme{};
    WdPartyAreaType type{};

    int code() const { return int(type) + int(theme) * 100; }
    static WdPartyAreaProfileKey Build(WdPartyTheme theme, WdPartyAreaType type) { return {theme, type}; }
    friend bool operator==(WdPartyAreaProfileKey a, WdPartyAreaProfileKey b) { return a.code() == b.code(); }
    friend auto operator<=>(WdPartyAreaProfileKey a, WdPartyAreaProfileKey b) {
        return a.code() <=> b.code();
    }
};

/// The records of all areas entered, and the profiles from which new ones are built.
class WdAreaService : public Object, public WdDataService {
    AutoWired<WdAreaRepository> repository;
    AutoWired<WorldService> worldService;
    AutoWired<WdPlayerService> playerService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;

  public:
    // Profiles by area, kind of party floor and name, none for those that were looked for in vain. They stay
    // for the life of the process; tests and tools put their own here.
    std::map<int, Ref<WdAreaProfile>> areaProfiles;
    std::map<WdPartyAreaProfileKey, Ref<WdAreaProfile>> survivalProfiles;
    std::map<std::string, Ref<WdRoomProfile>> roomProfiles;

    /// What was missing is looked for again when the game starts anew: a file may have come back.
    bool Initialize();
    /// None for an area that was never entered.
    Ref<WdAreaEntity> GetArea(WdAreaKey key);
    Ref<WdAreaEntity> NewArea(WdAreaKey from, WdAreaKey key, const WdAreaBuildOption& option = {});
    Ref<WdAreaBuildResult> Build(WdAreaKey from, WdAreaKey to, const WdAreaBuildOption& option = {});
    Ref<WdAreaBuildResult> BuildSubArea(WdAreaKey key, int id);
    /// Opens a land of a static area, once.
    void ExpandArea(WdAreaKey key, int id);
    /// What the player laid where new land has its own floor goes back into the trunk.
    void TakeUpFloor(WdAreaEntity& area, const BpMap& land);
    void Delete(WdAreaKey key);

    Ref<WdAreaProfile> GetAreaProfile(WdAreaKey key);
    static std::string GetProfileKey(WdPartyAreaType type, WdPartyTheme theme);
    Ref<WdRoomProfile> GetRoomProfile(const std::string& name);
    /// What the weather does to heroes.
    std::vector<WdStat> GetAreaStats(WdAreaKey key);

    void OnReadyDungeon(WorldType world) override;
    void OnStartArea(WdAreaKey) override {}

  private:
    void StartBattleBook(int battleId);
};
