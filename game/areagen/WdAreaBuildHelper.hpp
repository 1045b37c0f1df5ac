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
    using Result = WdAreaBuildResult;
    using Cells = std::vector<WdVecInt>;

    WdAreaKey key;
    WdRandom& random;  // the result's

    WdAreaBuildHelper(WdAreaKey key, WdRandom& random) : key(key), random(random) {}

    // Single things at a given place
    void AddObject(Result& res, int code, WdVec pos, const std::string& value = "");
    void AddChest(Result& res, int code, WdVec pos, const std::vector<WdUnitRewardValue>& rewards,
                  int locked);
    void AddSwitch(Result& res, int code, WdVec pos, const WdSwitchValue& value);
    void AddPortal(Result& res, int code, WdVec pos, const WdPortalValue& value);
    void AddGate(Result& res, int code, WdVec pos, WdAreaKey linkTo, int keyRequired, bool ignoreEnterCheck);
    void AddBossGateInside(Result& res, int code, WdVec pos, WdAreaKey linkTo);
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
    void AddGate(Result& res, const BpRoom& room, int code, WdGateDirection direction, bool wing,
                 WdAreaKey linkTo, bool ignoreEnterCheck);
    void AddBossGateOutside(Result& res, const BpRoom& room, int code, WdAreaKey linkTo, int keyRequired);
    /// The doors to the next party floor, side by side above the room.
    void AddSurvivalGate(Result& res, const BpRoom& room, const std::vector<WdAreaGate>& gates,
                         WdAreaKey linkTo, bool hasWall);
    void AddUpStair(Result& res, const BpRoom& room, int code, WdAreaKey linkTo, bool isLocked);
    static WdVecInt GetAnchorPoint(const BpRoom& room, WdGateDirection direction);
    /// At the upper right edge of the room, or else beside its middle.
    WdVecInt GetUpStairPos(const BpRoom& room, const WdBluePrint& bp);

    // Things that look for a place
    /// On the wall above the floor, or else on the ground. Code 0: none of that kind.
    void AddTorch(Result& res, int torchWall, int torchGround, const BpRoom& room);
    void AddResources(Result& res, const BpRoom& room, int code);
    void ReadyRegenResources(Result& res, const BpRoom& room, const std::vector<WdBpResource>& resources);

    static void MarkOccupied(Result& res, WdVec center, int width, int height);
    static bool CanPlaceWallTorch(WdVecInt pos, const WdBluePrint& bp);
    static bool IsEdge(WdVecInt pos, const WdBluePrint& bp);
    static bool CanPlaceResource(const Result& res, WdVecInt pos);
    /// Free floor along the room's border, the most enclosed cells first.
    static Cells GetEmptyEdges(const Result& res, const BpRoom& room);
    static Cells GetCandidates(const Result& res, const BpRoom& room, const WdBpResource& meta);

  private:
    Ref<WdObjectEntity> NewObject(Result& res, int code, WdVec pos, const std::string& value);
    void NewResource(Result& res, int code, WdVec pos, const std::string& value);
    bool AddWallTorch(Result& res, int code, const BpRoom& room);
    bool AddGroundTorch(Result& res, int code, const BpRoom& room);
};
