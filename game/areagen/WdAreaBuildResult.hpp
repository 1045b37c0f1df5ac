#pragma once
#include <set>

#include "game/areagen/WdBluePrint.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WdUnitAction.hpp"

struct WdEnemyEntity;
struct WdObjectEntity;
struct WdResourceEntity;
struct WdNpcEntity;
struct WdBuildingEntity;
struct WdDropMaterialEntity;
enum class WdPartyThemeType : int;
enum class WdWeatherType : int;

/// What a build depends on besides the profiles; party floors fill it.
struct WdAreaBuildOption {
    int roomCount = 0;      // 0: as the profile says
    int roomUnitCount = 0;  // units in a room of a battle floor
    std::vector<WdReward> rewards;
    int enemyKey = 0;  // enemy set of a battle floor
    WdPartyThemeType theme{};
    float duration = 0;  // seconds of a survival floor
};

/// The map of a new area and the records of all that stands in it.
class WdAreaBuildResult : public Object {
  public:
    Ref<WdBluePrint> bp;
    std::vector<Ref<WdEnemyEntity>> enemies;
    std::vector<Ref<WdObjectEntity>> objects;
    std::vector<Ref<WdResourceEntity>> resources;
    std::vector<Ref<WdNpcEntity>> npcs;
    std::vector<Ref<WdBuildingEntity>> buildings;
    std::vector<Ref<WdDropMaterialEntity>> dropMaterials;
    std::vector<WdUnitKey> created;  // all of them in the order in which they were placed
    std::set<WdVecInt> occupied;
    WdRandom random{0};
    int painterIndex = 0;
    WdWeatherType weather{};

    void MarkOccupied(WdVecInt pos) { occupied.insert(pos); }
    /// The cell and its eight neighbours.
    void MarkOccupied9(WdVecInt pos);
    void Merge(const WdAreaBuildResult& sub);
    /// Puts a new record into its list.
    template <class Record>
    void Add(std::vector<Ref<Record>>& list, Ref<Record> record, WdUnitType type) {
        list.push_back(record);
        created.push_back({type, record->no});
    }
};
