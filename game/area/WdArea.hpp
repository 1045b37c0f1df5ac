#pragma once
#include "game/area/WdAreaEntity.hpp"
#include "game/area/WdAreaPulsar.hpp"
#include "game/areagen/WdApTypes.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/base/OrderedMap.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/world/WdUnit.hpp"

class WdAreaProfile;
class WdArtifactService;
class WdBuilding;
class WdBuildingService;
class WdDropItem;
class WdDropItemService;
class WdDropMaterial;
class WdDropMaterialService;
class WdHeroService;
class WdItemService;
class WdMaterialService;
class WdNpcService;
class WdObject;
class WdObjectService;
class WdRpGateDownStair;
struct RuleAct;
struct WdDropItemEntity;
struct WdDropMaterialEntity;

ENUM(WdEnterAreaError, None, Locked, ClearEnemyFirst, NeedKey)

/// The area the hero is in: its units, what they leave when they die, and the ways out.
class WdArea : public WdWorldObject, public WdUnitAgency {
    AutoWired<WdEnemyService> enemyService;
    AutoWired<WdDropMaterialService> dropMaterialService;
    AutoWired<WdDropItemService> dropItemService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdItemService> itemService;
    AutoWired<WdObjectService> objectService;
    AutoWired<WdResourceService> resourceService;
    AutoWired<WdNpcService> npcService;
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdHeroService> heroService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<RuleService> ruleService;

  public:
    template <class T>
    using Units = std::map<int, Ref<T>>;  // by number

    Ref<RuleAct> rule;         // none for an act without a row
    Ref<WdAreaEntity> entity;  // shared with the save: what changes here is saved
    Units<WdEnemy> enemies;
    Units<WdObject> objects;
    Units<WdResource> resources;
    Units<WdDropMaterial> dropMaterials;
    Units<WdDropItem> dropItems;
    Units<WdNpc> npcs;
    Units<WdBuilding> buildings;
    std::vector<Ref<WdEnemy>> deadBodies;  // those that stay where they fell
    std::vector<Ref<WdIAreaPulsar>> pulsars;
    std::map<WdVecInt, Ref<WdUnit>> occupied;  // cells taken by objects, buildings and resources
    std::set<WdVecInt> solid;  // cells where the rooms themselves stand in the way: trees, houses, rocks
    Ref<WdAreaProfile> profile;
    int bossCount = 0;  // alive

    WdArea(Ref<WdAreaEntity> entity, Ref<WdAreaProfile> profile);
    /// Brings the recorded units to life.
    void Boot(WdISharedRes& ws);
    void OnTick(const WdTime& time);
    void OnTearDown(WdAreaKey key);

    WdBluePrint& bp() override { return *entity->bp; }
    WdISharedRes& ws() override { return *ws_; }
    WdAreaKey key() const { return entity->key; }

    // Units come in here; the flag says whether the world hears of their birth.
    void AddEnemy(Ref<WdEnemy> enemy, bool needEventFire) override;
    void AddNpc(Ref<WdNpc> npc, bool needEventFire) override;
    void AddResource(Ref<WdResource> resource, bool needEventFire) override;
    void AddObject(Ref<WdObject> obj, bool needEventFire);
    void AddBuilding(Ref<WdBuilding> bd, bool needEventFire);
    /// `from` is where the view lets it pop out.
    void AddDropMaterial(Ref<WdDropMaterial> mat, bool needEventFire, WdVec from);
    void AddDropItem(Ref<WdDropItem> item, bool needEventFire, WdVec from);
    void SetOccupied(WdVec center, int width, int height, Ref<WdUnit> unit);
    /// Something may come to stand there, as far as the ground allows it.
    bool IsFree(WdVecInt cell) const { return !occupied.contains(cell) && !solid.contains(cell); }

    Ref<WdEnemy> GetEnemy(int no) const;
    Ref<WdObject> GetObject(int no) const;
    Ref<WdResource> GetResource(int no) const;
    Ref<WdDropMaterial> GetDropMaterial(int no) const;
    Ref<WdDropItem> GetDropItem(int no) const;
    Ref<WdNpc> GetNpc(int no) const;
    Ref<WdBuilding> GetBuilding(int no) const;
    Ref<WdBuilding> GetBuildingByCode(int code) const;
    Ref<WdUnit> GetUnit(WdUnitKey key) const;
    int AliveEnemyCount() const override { return int(enemies.size()); }

    bool IsCleared() const;
    WdEnterAreaError CanEnterArea(WdAreaKey to) const;
    void StopPulsar();
    /// Demolishes a building of the village; its materials come back.
    void RemoveBuilding(int code);
    void RemoveNpc(int code);

    // Rewards, gates and free places (WdAreaRewards.cpp)
    /// Drops all that a chest or the like gives around it.
    void ReceiveReward(WdUnit& from, const std::vector<WdUnitRewardValue>& rewards);
    /// For a hero who leaves: he gets what chests gave him and he hasn't picked up yet.
    void HandOverRewards();
    int GetRandomArtifactCode();
    /// Gates and portals by the code of the area they lead to.
    OrderedMap<int, std::vector<Ref<WdObject>>> GetGates() const;
    Ref<WdUnit> GetWaypoint() const;
    /// Where somebody coming from `from` arrives; none: at the starting position.
    Ref<WdUnit> GetGate(WdAreaKey from, Ref<WdAreaProfile> fromProfile, WdAreaKey to,
                        WdAreaEntranceMethod method) const;
    bool GetMarkerPos(const std::string& key, WdVec& pos) const;
    WdVec GetStartingPos() const;
    WdVec GetFirstRoomCenter() const;
    /// The middle of a free cell near the hero, to which he can walk.
    WdVec GetEmptyPlace() const;
    void OpenPortal(int code, const WdPortalValue& value);
    void FillArea(WdApTilemap tilemap, int code, const std::vector<WdVecInt>& cells);
    /// The player has seen the new items.
    void ReadItems();

    // Deaths and what they leave (WdAreaDrops.cpp)
    /// Puts a material on the ground, where it pops out of `from`.
    void DropMaterial(int code, int amount, WdVec pos, WdVec from);
    void DropItem(WdEnemy& enemy, bool forceMagic);
    void DropCoin(WdEnemy& enemy, bool force, WdVec offset);
    void DropHeart(WdEnemy& enemy, bool force);
    void AddDropReward(const WdUnitRewardValue& line, WdVec from, WdVec pos);
    WdVec GetRandomDropPos(WdUnit& unit) const;

  private:
    Ref<WdISharedRes> ws_;
    std::vector<Ref<WdUnit>> passBuffer;
    // What came out of chests or still will; some of it was picked up.
    std::vector<Ref<WdDropMaterialEntity>> givenMaterials;
    std::vector<Ref<WdDropItemEntity>> givenItems;

    void BootEnemies();
    void BringBackBodies();
    void BringBackStory();
    void BringBackNpc(int code, WdVec pos);
    void BringBackGate(const WdRpGateDownStair& plan, WdVec pos);
    void ReadyVillageMap();
    void FindSolidCells();
    bool CanAddObject(int code, int count) const;
    std::map<int, WdVec> PlannedPlaces() const;
    void BootPulsar();
    template <class T>
    void TickUnits(const Units<T>& units, const WdTime& time, void (WdArea::*onDead)(T&));
    void RemoveEnemy(WdEnemy& enemy);

    void OnBuildingDead(WdBuilding& bd);
    void OnNpcDead(WdNpc& npc);
    void OnEnemyDead(WdEnemy& enemy);
    void OnObjectDead(WdObject& obj);
    void OnResourceDead(WdResource& resource);
    void OnDropMaterialDead(WdDropMaterial& mat);
    void OnDropItemDead(WdDropItem& item);
    void OnKillElite(WdEnemy& enemy);
    void UseMaterial(WdDropMaterial& mat);
    void DropMaterial(Ref<WdDropMaterialEntity> record, WdVec from);
    void DropItem(Ref<WdDropItemEntity> record, WdVec from);
    Ref<WdDropItemEntity> DropRewardItem(const WdUnitRewardValue& line, WdVec pos, WdVec from);
    int GetRandomMaterialCode() const;
};
