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
    using RpHandler = void (WdAreaBuilder::*)(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    using ConditionChecker = std::function<bool(const WdApRoomCondition&)>;

    WdAreaKey key;
    Ref<WdAreaProfile> profile;
    Ref<WdAreaBuildHelper> helper;
    Ref<WdAreaBuildResult> res;
    std::set<int> freeRooms;  // not furnished yet
    Ref<BluePrint> bp;
    std::map<std::type_index, RpHandler> rpHandlers;
    std::vector<WdDropMatInfo> dropMatInfo;
    std::map<WdApRoomConditionType, ConditionChecker> conditionCheckers;
    WdAreaBuildOption option;

    WdAreaBuilder();

    /// `id` chooses a land of a static area, 0 the area itself.
    Ref<WdAreaBuildResult> Build(WdAreaKey key, int id, const WdAreaBuildOption& option = {});
    Ref<WdAreaBuildResult> BuildStaticRoom(const WdApBpSketchStatic& sketch, int id, int seed);
    static Ref<BpMap> BuildStaticRoomMap(const WdApBpSketchStatic& sketch, int id);
    bool IsSatisfy(const WdApRoomCondition& condition);

  private:
    // The map
    void ReadyMaterials();
    void DynamicBuild();
    void StaticBuild(int id);
    Ref<WdAreaBuildResult> AttackCliff(const BpStaticOption& option);
    int SelectPainter();
    void PaintFloor();
    void PaintRug(const BpRoom& room);
    void AddToOpen(const std::set<WdVecInt>& closed, std::set<WdVecInt>& opened, WdVecInt pos);

    // Rooms
    void ReadyConditionChecker();
    void DecorateAllRooms();
    void DecorateRoomFundamentals(const std::vector<Ref<WdApRoomFundamentals>>& blocks);
    void DecorateRoomOptional(const std::vector<Ref<WdApRoomOptionals>>& blocks);
    void DecorateNormalRooms(const std::vector<Ref<WdApRoomNormals>>& blocks);
    void DecorateWeather(Ref<WdApWeather> block);
    void Decorate(BpRoom& room, WdApRoomMeta& meta);
    int GetRoomIndex(WdApRoomOrder order, int index);
    bool AreSatisfied(const std::vector<WdApRoomCondition>& conditions);
    void AddTorch(BpRoom& room);
    void AddObstacle(BpRoom& room, const WdRpObstacleSet& set);
    void AddResources(BpRoom& room, const WdRpResourceSet& set);
    void AddBarrels(BpRoom& room, const WdRpBarrelSet& set);
    int GetRandomMaterialCode();

    // Parts of rooms
    void OnRpTilemap(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpEdgeTile(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpObjects(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpPackObjects(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpDiceObject(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpRandomObject(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpTraps(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpGate(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpBossGateInside(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpBossGateOutside(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpSurvivalGates(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpSurvivalRewardsPlate(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpDownStair(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpPortal(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpUpStair(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpWaypoint(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpResources(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpResourceCtReward(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpRegenResources(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpEnemies(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpEnemyFormation(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpEnemyFormationSet(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpRandomEnemyFormation(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpBoss(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpNpcs(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpBuildings(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpChests(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpGoldChest(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpPartyFinalChest(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpSwitch(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);
    void OnRpDropMaterial(BpRoom& room, WdRpBlock& raw, WdApRoomMeta& meta);

    void AddGoldChest(int amount, int code, WdVec pos);
    void ApplyFormation(BpRoom& room, const IRuleAreaEnemies& set, const WdRpEnemyFormation& formation);
    void ApplyFormation(BpRoom& room, const std::vector<int>& codes, int maxMainCount,
                        const WdRpEnemyFormation& formation);
    WdAreaKey GetTargetArea(WdAreaKey area, WdGateTarget target) const;
    int GetEnemyLevel(int level) const;
    float GetEliteRate() const;
};
