#pragma once
#include "game/areagen/WdAreaBuildResult.hpp"
#include "game/areagen/WdRoomProfile.hpp"
#include "game/base/BeanContainer.hpp"

class RuleService;
class WdEnemyService;
class WdObjectService;
class WdResourceService;
class WdNpcService;
class WdBuildingService;
class WdDropMaterialService;
struct WdAreaGate;

/// Places things while an area is built: makes their records, and knows where there is room for them.
class WdAreaBuildHelper : public Object {
    AutoWired<WdEnemyService> enemyService;
    AutoWired<WdObjectService> objectService;
    AutoWired<WdResourceService> resourceService;
    AutoWired<WdNpcService> npcService;
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdDropMaterialService> dropMaterialService;
    AutoWired<RuleService> ruleService;

  public:
    WdAreaKey key;
    Ref<WdRandom> random;  // the same as the result's

    using Result = WdAreaBuildResult;

    WdAreaBuildHelper(WdAreaKey key, Ref<WdRandom> random) : key(key), random(random) {}

    // Single things at a given place
    WdObjectEntity& AddObject(Result& res, int code, WdVec pos, const std::string& value = "");
    void AddChest(Result& res, int code, WdVec pos, const std::vector<WdUnitRewardValue>& rewards,
                  int locked);
    void AddSwitch(Result& res, int code, WdVec pos, const WdSwitchValue& value);
    void AddPortal(Result& res, int code, WdVec pos, const WdPortalValue& value);
    void AddGate(Result& res, int code, WdVec pos, WdAreaKey linkTo, int keyRequired, bool ignoreEnterCheck);
    void AddBossGateInside(Result& res, BpRoom& room, int code, WdVec pos, WdAreaKey linkTo);
    void AddWaypoint(Result& res, int code, WdVec pos, WdAreaKey linkTo);
    void AddUpStair(Result& res, int code, WdAreaKey linkTo, WdVecInt cell, bool isLocked);
    void AddSurvivalRewardsPlate(Result& res, WdVec pos, int code, const WdReward& reward);
    void AddResource(Result& res, int code, WdVec pos, const WdResourceValue& value);
    void AddBarrel(Result& res, int code, WdVec pos, const WdResourceValue& reward);
    void AddDropMaterial(Result& res, int code, WdVec pos);
    /// Perhaps its elite form; none in shelters.
    Ref<WdEnemyEntity> AddEnemy(Result& res, int code, int level, WdVec pos, bool boss, float eliteRate);
    /// There is only one of each: who is elsewhere comes here.
    void AddNpc(Result& res, int code, WdVec pos);
    void AddBuilding(Result& res, int code, WdVec pos);

    // Gates that are cut out of a room
    void AddGate(Result& res, BpRoom& room, int code, WdGateDirection direction, bool wing, WdAreaKey linkTo,
                 bool ignoreEnterCheck);
    void AddBossGateOutside(Result& res, BpRoom& room, int code, WdAreaKey linkTo, int keyRequired);
    void AddSurvivalGate(Result& res, BpRoom& room, const std::vector<WdAreaGate>& gates, WdAreaKey linkTo,
                         bool hasWall);
    void AddUpStair(Result& res, BpRoom& room, int code, WdAreaKey linkTo, bool isLocked);
    static WdVecInt GetAnchorPoint(const BpRoom& room, WdGateDirection direction);
    WdVecInt GetUpStairPos(const BpRoom& room, const WdBluePrint& bp);

    // Things that look for a place
    void AddTorch(Result& res, int torchWall, int torchGround, BpRoom& room);
    void AddResources(Result& res, BpRoom& room, int code);
    void ReadyRegenResources(Result& res, BpRoom& room, const std::vector<WdBpResource>& resources);

    static void MarkOccupied(Result& res, WdVec center, int width, int height);
    static bool CanPlaceWallTorch(WdVecInt pos, const WdBluePrint& bp);
    static bool IsEdge(WdVecInt pos, const WdBluePrint& bp);
    static bool CanPlaceResource(const Result& res, WdVecInt pos);
    /// Free floor along the room's border, the most enclosed cells first.
    static std::vector<WdVecInt> GetEmptyEdges(const Result& res, const BpRoom& room);
    static std::vector<WdVecInt> GetCandidates(const Result& res, const BpRoom& room,
                                               const WdBpResource& meta);

  private:
    bool AddWallTorch(Result& res, int code, BpRoom& room);
    bool AddGroundTorch(Result& res, int code, BpRoom& room);
    template <class Check>
    bool AddTorchWhere(Result& res, int code, BpRoom& room, int markBelow, Check check);
    void AddGateObject(Result& res, int code, WdVec pos, const WdGateValue& value, WdVecInt occupied);
};
