#pragma once
// Area profiles: how the map of an area is made, who furnishes its rooms, how it looks and sounds.
#include "game/areagen/BpSketchOption.hpp"
#include "game/areagen/WdPaintProfile.hpp"
#include "game/areagen/WdRoomProfile.hpp"

enum class WdWeatherType : int;

ENUM(WdActBuildType, Static, Dynamic)
ENUM(WdAreaType, Dungeon = 0, Boss = 1, MultiBoss = 2, Village = 10, Shelter = 11)

class WdApBlock : public Block {};

/// Objects that light a room; 0 for none.
struct WdApTorch {
    int wall = 211;
    int ground = 213;
    void fields(rec::Fields& v);
};

class WdAreaProfile : public BlockProfile<WdApBlock> {
  public:
    WdAreaType areaType = WdAreaType::Dungeon;
    WdActBuildType type = WdActBuildType::Static;
    std::string bgm;
    std::string levelDisplay;
    int enemyLevel = 0;  // 0: the area's level
    bool showMinimap = true;
    bool autoRug = false;
    bool isStaring = false;  // a starting area
    bool multiDecorate = false;
    float zoom = 1;
    int floor = 0;
    WdApTorch torch;
    WdRpResourceSet baseResource;
    WdRpObstacleSet baseObstacle;
    WdRpBarrelSet baseBarrel;
    WdAreaKey fromKey;  // where the way back leads, when not one floor up
    float partyCoinDropRate = 0;
    std::string lockedTalk;  // what a hero without the key says before its gate
    void fields(rec::Fields& v);
};

// --- The map

class WdApBpSketchCave : public WdApBlock {
  public:
    Ref<BpSketchOption> option = make<BpSketchOption>();

    BpSketchOption& GetOption() const { return *option; }
    void fields(rec::Fields& v);
};

/// A fixed layout: the first room profile is the base, the others are lands that open by their id.
struct BpStaticOption : Object {
    int width = 48, height = 48;
    int seed = 0;  // 0: the clock
    std::vector<Ref<WdRoomProfile>> profiles;
    std::vector<BpCliff> cliffs;
    void fields(rec::Fields& v);
};
class WdApBpSketchStatic : public WdApBlock {
  public:
    Ref<BpStaticOption> option = make<BpStaticOption>();
    void fields(rec::Fields& v);
};

// --- Looks

class WdApLight : public WdApBlock {
  public:
    Color cam{0, 0, 0, 1};
    Color lightDawn, lightDay, lightSunset, lightNight;
    void fields(rec::Fields& v);
};
struct WdPaintProfileInfo {
    Ref<WdPaintProfile> profile;
    int score = 100;
    int rate() const { return score; }
    void fields(rec::Fields& v);
};
class WdApPainters : public WdApBlock {
  public:
    std::vector<WdPaintProfileInfo> profiles;
    void fields(rec::Fields& v);
};
struct WdApWeatherData {
    WdWeatherType type{};
    int cost = 100;
    int rate() const { return cost; }
    void fields(rec::Fields& v);
};
class WdApWeather : public WdApBlock {
  public:
    std::vector<WdApWeatherData> weathers;
    void fields(rec::Fields& v);
};

// --- The rooms of a sketched area

ENUM(WdApRoomOrder, None, Start, End, Left, Right, Random)

struct WdApRoomFundamental {
    Ref<WdRoomProfile> profile;
    WdApRoomOrder order{};
    int index = 0;
    void fields(rec::Fields& v);
};
struct WdApRoomNormal {
    Ref<WdRoomProfile> profile;
    int rarity = 100;
    int rarityStandalone = 100;
    int rate() const { return rarity; }
    void fields(rec::Fields& v);
};
struct WdApRoomOptional {
    Ref<WdRoomProfile> profile;
    int rarity = 100;
    int rate() const { return rarity; }
    void fields(rec::Fields& v);
};

/// Rooms at fixed places, such as entrance and exit.
class WdApRoomFundamentals : public WdApBlock {
  public:
    std::vector<WdApRoomFundamental> rooms;
    void fields(rec::Fields& v);
};
/// Rooms that are there when all conditions hold.
class WdApRoomOptionals : public WdApBlock {
  public:
    std::vector<WdApRoomCondition> conditions;
    std::vector<WdApRoomOptional> rooms;
    int minCount = 1, maxCount = 1;
    void fields(rec::Fields& v);
};
/// All other rooms.
class WdApRoomNormals : public WdApBlock {
  public:
    std::vector<WdApRoomNormal> rooms;
    void fields(rec::Fields& v);
};
