#pragma once
#include <typeindex>

#include "game/areagen/WdAreaBuildHelper.hpp"
#include "game/areagen/WdAreaProfile.hpp"

class TimeService;
class WdAreaService;
class WdArtifactService;
class WdHistoryService;
class WdMaterialService;
class WdPetService;
class World;
class WorldService;
struct IRuleAreaEnemies;
struct WdPlayerEntity;

/// Builds one area from its profile: the map, then room by room all that stands in it. The same seed, profile
/// and state of the player give the same area, except for the shape of rugs and the order of party gates.
class WdAreaBuilder : public Object {
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdPetService> petService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdAreaService> areaService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<WorldService> worldService;
    AutoWired<TimeService> timeService;

  public:
    WdAreaKey key;
    Ref<WdAreaProfile> profile;
    Ref<WdAreaBuildHelper> helper;
    Ref<WdAreaBuildResult> res;
    std::set<int> freeRooms;  // not furnished yet
    Ref<BluePrint> bp;
    std::vector<WdDropMatInfo> dropMatInfo;
    WdAreaBuildOption option;

    WdAreaBuilder();

    /// `id` chooses a land of a static area, 0 the area itself.
    Ref<WdAreaBuildResult> Build(WdAreaKey key, int id, const WdAreaBuildOption& option = {});
    /// The map alone, of one land. Seed 0 takes the clock.
    Ref<WdAreaBuildResult> BuildStaticRoom(const WdApBpSketchStatic& sketch, int id, int seed);
    static Ref<BpMap> BuildStaticRoomMap(const WdApBpSketchStatic& sketch, int id);
    static Ref<BpRoom> GetStaticRoom(const WdApBpSketchStatic& sketch, int id);
    bool IsSatisfy(const WdApRoomCondition& condition);

    /// What may be mined and found in new areas: more once the player has built what unlocks it.
    static std::vector<WdDropMatInfo> GetDropMaterials();

  private:
    using RpHandler = std::function<void(const BpRoom&, const WdRpBlock&)>;
    std::map<std::type_index, RpHandler> rpHandlers;
    std::set<WdVecInt> solid;                    // cells of authored things that nobody can walk through
    std::vector<Ref<WdObjectEntity>> obstacles;  // that lie where chance put them

    // The map
    void DynamicBuild();
    void StaticBuild(int id);
    Ref<WdAreaBuildResult> AttackCliff(const BpStaticOption& option);
    int SelectPainter();
    void PaintFloor();
    void PaintRug(const BpRoom& room);

    // Rooms (WdAreaBuilderRooms.cpp)
    void DecorateAllRooms();
    void DecorateRoomFundamentals();
    void DecorateRoomOptional();
    void DecorateNormalRooms();
    void DecorateWeather();
    void Decorate(BpRoom& room, const std::string& deco);
    int GetRoomIndex(WdApRoomOrder order, int index);
    int GetRoomFrom(bool left, int index) const;
    bool AreSatisfied(const std::vector<WdApRoomCondition>& conditions);
    bool IsInWorld(const WdApRoomCondition& condition);
    /// The first so many free cells along the border, shuffled.
    WdAreaBuildHelper::Cells ChooseEdges(const BpRoom& room, int count);
    void AddObstacle(const BpRoom& room, const WdRpObstacleSet& set);
    void AddResources(const BpRoom& room, const WdRpResourceSet& set);
    void AddBarrels(const BpRoom& room, const WdRpBarrelSet& set);

    // Ways (WdAreaBuilderWays.cpp)
    /// Takes away the fewest obstacles that keep somebody from what there is on a floor. Draws nothing: all
    /// other floors stay as their seeds make them.
    void OpenWays();
    void Clear(WdVecInt cell);

    // Parts of rooms (WdAreaBuilderParts.cpp)
    void ReadyHandlers();
    void OnRpTilemap(const BpRoom& room, const WdRpTilemap& part);
    void OnRpEdgeTile(const BpRoom& room, const WdRpEdgeTile& part);
    void OnRpObjects(const BpRoom& room, const WdRpObjects& part);
    void OnRpPackObjects(const BpRoom& room, const WdRpPackObjects& part);
    void OnRpDiceObject(const BpRoom& room, const WdRpDiceObject& part);
    void OnRpRandomObject(const BpRoom& room, const WdRpRandomObject& part);
    void OnRpTraps(const BpRoom& room, const WdRpTraps& part);
    void OnRpSwitch(const BpRoom& room, const WdRpSwitch& part);
    void OnRpDropMaterial(const BpRoom& room, const WdRpDropMaterial& part);
    void OnRpGate(const BpRoom& room, const WdRpGate& part);
    void OnRpBossGateInside(const BpRoom& room, const WdRpBossGateInside& part);
    void OnRpBossGateOutside(const BpRoom& room, const WdRpBossGateOutside& part);
    void OnRpDownStair(const BpRoom& room, const WdRpGateDownStair& part);
    void OnRpPortal(const BpRoom& room, const WdRpGatePortal& part);
    void OnRpUpStair(const BpRoom& room, const WdRpGateUpStair& part);
    void OnRpWaypoint(const BpRoom& room, const WdRpGateWaypoint& part);
    void OnRpSurvivalGates(const BpRoom& room, const WdRpPartyGates& part);
    void OnRpSurvivalRewardsPlate(const BpRoom& room, const WdRpPartyRewardsPlate& part);
    void OnRpPartyFinalChest(const BpRoom& room, const WdRpPartyFinalChest& part);
    void OnRpChests(const BpRoom& room, const WdRpChests& part);
    void OnRpGoldChest(const BpRoom& room, const WdRpGoldChest& part);
    void OnRpResources(const BpRoom& room, const WdRpResources& part);
    void OnRpResourceCtReward(const BpRoom& room, const WdRpResourceCtReward& part);
    void OnRpRegenResources(const BpRoom& room, const WdRpRegenResources& part);
    void OnRpEnemies(const BpRoom& room, const WdRpEnemies& part);
    void OnRpBoss(const BpRoom& room, const WdRpBoss& part);
    void OnRpEnemyFormation(const BpRoom& room, const WdRpEnemyFormation& part);
    void OnRpEnemyFormationSet(const BpRoom& room, const WdRpEnemyFormationSet& part);
    void OnRpRandomEnemyFormation(const BpRoom& room, const WdRpRandomEnemyFormation& part);
    void OnRpNpcs(const BpRoom& room, const WdRpNpcs& part);
    void OnRpBuildings(const BpRoom& room, const WdRpBuildings& part);

    void AddGoldChest(int amount, int code, WdVec pos);
    Ref<WdEnemyEntity> AddEnemy(int code, WdVec pos, bool boss);
    const WdRpEnemyFormation& ChooseFormation(const std::vector<Ref<WdRoomProfile>>& profiles);
    void ApplyFormation(const BpRoom& room, const IRuleAreaEnemies* set, const WdRpEnemyFormation& formation);
    void ApplyFormation(const BpRoom& room, const std::vector<int>& codes, int maxMainCount,
                        const WdRpEnemyFormation& formation);
    WdAreaKey GetTargetArea(WdAreaKey area, WdGateTarget target) const;
    int GetEnemyLevel(int level) const;
    float GetEliteRate() const;
};
