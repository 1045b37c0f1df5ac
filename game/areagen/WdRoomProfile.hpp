/*
 * Describes a room as a profile with a few switches and a list of blocks, where each kind of block
 * adds one sort of content: ground, objects, gates, chests, resources, enemies or people. Most
 * types only hold values with their defaults and name them in fields. The exceptions are the text
 * grids, which are parsed on request, and the enemy formations, which also choose codes for their
 * marks. Entries with a weight answer it through rate(), whatever the field behind it is called.
 */
#pragma once
// Room profiles: what stands in a room. Positions count from the room's lower left corner, in cells.
#include "game/areagen/WdApTypes.hpp"
#include "game/areagen/WdBluePrint.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/world/WdAreaKey.hpp"

// The common base that lets one WdRoomProfile hold all these kinds of block in a single list.
class WdRpBlock : public Block {};

class WdRoomProfile : public BlockProfile<WdRpBlock> {
  public:
    int id = 0;  // lands of a static area are opened by it
    bool hasTorch = true;
    bool hasBaseObstacle = true;
    bool hasBaseResource = true;
    bool hasBaseBarrel = true;
    void fields(rec::Fields& v);
};

/// A grid of numbers as text, drawn the way it stands in the world: the last line is the lowest row.
struct WdRpTilemapCells {
    // One row to a line, whole numbers with a single blank or tab between them. Text without
    // numbers is refused, so a block with such a grid can't leave it out.
    std::string lines;
    // A width of 1 or more in the profile is taken as it is, and the cells aren't looked at for
    // it.
    mutable RectInt rect;  // kept once it was asked for

    // Indexed by row first, [y][x]. The rows may differ in length, so each needs its own bound.
    // The text is parsed again on every call; keep the result when looping.
    std::vector<std::vector<int>> GetCells() const;
    /// The rectangle around all cells that aren't 0.
    RectInt GetRoomRect() const;
    void afterRead() { GetCells(); }  // finds faults while the file is at hand
    void fields(rec::Fields& v);
};

// --- Sets that areas and rooms draw from

struct WdRpResourceSet {
    int minCount = 1, maxCount = 2;
    void fields(rec::Fields& v);
};
struct WdRpObstacle {
    int code = 0;
    // Despite its name a higher value doesn't make it rarer: it goes out unchanged as rate().
    int rarity = 100;
    int rate() const { return rarity; }
    void fields(rec::Fields& v);
};
struct WdRpObstacleSet {
    std::vector<WdRpObstacle> obstacles;
    int minCount = 1, maxCount = 2;
    void fields(rec::Fields& v);
};
struct WdRpBarrelReward : WdUnitRewardValue {
    int rarity = 100;
    int rate() const { return rarity; }
    void fields(rec::Fields& v);
};
struct WdRpBarrel {
    // Starts with a code of its own, while an obstacle starts with 0 and has to be given one.
    int code = 201;
    std::vector<WdRpBarrelReward> rewards;
    int rarity = 100;
    int rate() const { return rarity; }
    void fields(rec::Fields& v);
};
struct WdRpBarrelSet {
    std::vector<WdRpBarrel> barrels;
    int minCount = 1, maxCount = 2;
    void fields(rec::Fields& v);
};

// --- Ground and tiles

class WdRpRoom : public WdRpBlock {
  public:
    std::vector<WdBpMarker> markers;
    WdRpTilemapCells cells;

    // Row 0 is the lowest, as in the grid itself; throws for faulty text.
    std::vector<std::vector<int>> GetCells() const { return cells.GetCells(); }
    RectInt GetRoomRect() const { return cells.GetRoomRect(); }
    void fields(rec::Fields& v);
};
class WdRpTilemap : public WdRpBlock {
  public:
    // A repeated code shows only when GetTiles is called, whereas faults in the cells show on
    // reading.
    std::vector<WdApSimpleTile> tiles;
    // The default isn't solid: by IsSolid only Wall and Billboard are.
    WdApTilemap tilemap = WdApTilemap::Deck;
    WdRpTilemapCells cells;
    bool keepsFree = false;  // nothing else may lie there, though one walks over it

    std::vector<std::vector<int>> GetCells() const { return cells.GetCells(); }
    /// What it draws stands in the way.
    bool IsSolid() const { return tilemap == WdApTilemap::Wall || tilemap == WdApTilemap::Billboard; }
    /// The cells of the map that it draws on.
    std::vector<WdVecInt> GetCellsIn(const BpRoom& room) const;
    /// Throws for a code that is listed twice.
    std::map<int, WdApSimpleTile> GetTiles() const;
    void fields(rec::Fields& v);
};
class WdRpEdgeTile : public WdRpBlock {
  public:
    WdApSimpleTile tile;
    int minCount = 3, maxCount = 5;
    void fields(rec::Fields& v);
};

// --- Objects

struct WdRpObject {
    int code = 0;
    WdVec pos;
    std::vector<WdApRoomCondition> conditions;
    // Answered as rate(); the conditions have no part in it.
    int score = 100;
    int rate() const { return score; }
    void fields(rec::Fields& v);
};
class WdRpObjects : public WdRpBlock {
  public:
    std::vector<WdRpObject> objects;
    void fields(rec::Fields& v);
};
struct WdRpPackObject {
    int code = 0;
    WdVec pos;
    WdPackValue value;
    void fields(rec::Fields& v);
};
class WdRpPackObjects : public WdRpBlock {
  public:
    std::vector<WdRpPackObject> objects;
    void fields(rec::Fields& v);
};
class WdRpDiceObject : public WdRpBlock {
  public:
    // Belongs to the block. The target brings a score of its own, which is a separate number.
    int rate = 50;
    WdRpObject target;
    void fields(rec::Fields& v);
};
class WdRpRandomObject : public WdRpBlock {
  public:
    std::vector<WdRpObject> objects;
    void fields(rec::Fields& v);
};
struct WdRpTrap {
    int code = 0;
    WdVec pos;
    WdTrapValue value;
    void fields(rec::Fields& v);
};
class WdRpTraps : public WdRpBlock {
  public:
    std::vector<WdRpTrap> traps;
    void fields(rec::Fields& v);
};
class WdRpSwitch : public WdRpBlock {
  public:
    int code = 101;
    WdVec pos;
    WdSwitchValue switchValue;
    void fields(rec::Fields& v);
};
class WdRpDropMaterial : public WdRpBlock {
  public:
    int code = 0;
    WdVec pos;
    void fields(rec::Fields& v);
};

// --- Ways to other areas

ENUM(WdGateDirection, Up, Down, Left, Right, Center)
ENUM(WdGateTarget, Area, Prev, Next)

class WdRpGate : public WdRpBlock {
  public:
    int gate = 226;
    int keyRequired = 0;
    bool ignoreEnterCheck = false;
    WdGateDirection direction = WdGateDirection::Down;
    bool hasWings = true;
    // The down stair starts with Next and the up stair with Prev instead. All three carry an area
    // key beside the target.
    WdGateTarget target = WdGateTarget::Area;
    WdAreaKey area;
    void fields(rec::Fields& v);
};
class WdRpGateDownStair : public WdRpBlock {
  public:
    int gate = 221;
    int keyRequired = 0;
    bool ignoreEnterCheck = false;
    WdAreaKey area;
    WdVec pos;
    WdGateTarget target = WdGateTarget::Next;
    void fields(rec::Fields& v);
};
class WdRpGateUpStair : public WdRpBlock {
  public:
    int gate = 222;
    bool autoPosition = true;
    bool isLocked = true;
    // Whole cells, unlike the `pos` of the down stair, which can lie between two.
    WdVecInt position;
    WdAreaKey area;
    WdGateTarget target = WdGateTarget::Prev;
    void fields(rec::Fields& v);
};
class WdRpGatePortal : public WdRpBlock {
  public:
    int gate = 231;
    WdPortalValue value;
    WdVec pos;
    std::vector<WdApRoomCondition> conditions;
    void fields(rec::Fields& v);
};
class WdRpGateWaypoint : public WdRpBlock {
  public:
    int gate = 223;
    WdAreaKey area;
    WdVec pos;
    void fields(rec::Fields& v);
};
class WdRpBossGateInside : public WdRpBlock {
  public:
    int gate = 237;
    WdVec pos;
    void fields(rec::Fields& v);
};
class WdRpBossGateOutside : public WdRpBlock {
  public:
    int gate = 238;
    // Just yes or no here. In WdRpGate and WdRpGateDownStair the same name is a number that starts
    // at 0.
    bool keyRequired = true;
    void fields(rec::Fields& v);
};

// --- Party floors and chests

struct WdRpGoldChestValue {
    // The defaults therefore mean 50 to 99, and `to` has to be greater than `from` for the range
    // to hold anything.
    int from = 50, to = 100;  // `to` not included
    void fields(rec::Fields& v);
};
class WdRpPartyGates : public WdRpBlock {
  public:
    bool hasWall = false;
    void fields(rec::Fields& v);
};
class WdRpPartyRewardsPlate : public WdRpBlock {
  public:
    int code = 111;
    void fields(rec::Fields& v);
};
class WdRpPartyFinalChest : public WdRpBlock {
  public:
    WdRpGoldChestValue gold;
    void fields(rec::Fields& v);
};
struct WdRpChestValue : WdUnitRewardValue {
    // Plays the part that rarity has in WdRpBarrelReward: it is what rate() answers.
    int dropRate = 100;
    int rate() const { return dropRate; }
    void fields(rec::Fields& v);
};
struct WdRpChest {
    int code = 0;
    WdVec pos;
    std::vector<WdRpChestValue> rewards;
    bool receiveAll = false;
    int rewardMin = 0, rewardMax = 0;
    int locked = 0;  // code of the key material
    std::vector<WdApRoomCondition> conditions;
    bool canLeaf = false;
    void fields(rec::Fields& v);
};
class WdRpChests : public WdRpBlock {
  public:
    std::vector<WdRpChest> chests;
    bool selectOne = false;
    void fields(rec::Fields& v);
};
class WdRpGoldChest : public WdRpBlock {
  public:
    int code = 55;
    WdVec pos;
    WdRpGoldChestValue reward;
    void fields(rec::Fields& v);
};

// --- Resources

class WdRpResources : public WdRpBlock {
  public:
    // Holds only counts, while the sets of obstacles and barrels also list codes. What kind of
    // resource it is has to come from elsewhere.
    WdRpResourceSet resourceSet;
    void fields(rec::Fields& v);
};
class WdRpResourceCtReward : public WdRpBlock {
  public:
    int code = 0;
    WdVec pos;
    std::vector<WdUnitRewardValue> rewards;
    void fields(rec::Fields& v);
};
class WdRpRegenResources : public WdRpBlock {
  public:
    // The centres count from the room here but from the map in WdBluePrint::resources, so they
    // have to be moved on the way. In a room at (10, 20) the centre (3, 4) becomes (13, 24). key()
    // is made from the centre and changes with it: for code 5 from 30405 to 132405.
    std::vector<WdBpResource> resources;
    void fields(rec::Fields& v);
};
class WdRpObstacles : public WdRpBlock {
  public:
    WdRpObstacleSet obstacles;
    void fields(rec::Fields& v);
};
class WdRpBarrels : public WdRpBlock {
  public:
    WdRpBarrelSet barrels;
    void fields(rec::Fields& v);
};

// --- Enemies, people, buildings

struct WdRpEnemy {
    int code = 0;
    WdVec pos;
    float lifeBoost = 0;  // of bosses
    void fields(rec::Fields& v);
};
class WdRpEnemies : public WdRpBlock {
  public:
    std::vector<WdRpEnemy> enemies;
    void fields(rec::Fields& v);
};
class WdRpBoss : public WdRpBlock {
  public:
    // Bosses use the same entries as other enemies; what sets them apart is the block they are
    // listed in.
    std::vector<WdRpEnemy> bosses;
    void fields(rec::Fields& v);
};

struct WdRpEnemyMark {
    // The mark less one, so 0 is the main enemy and 1 the others. It isn't an enemy code;
    // GetEnemies looks that up.
    int codeHolder = 0;
    WdVec pos;
};
struct WdRpFormation {
    // Not checked on reading, unlike WdRpTilemapCells: a fault shows in the log when the formation
    // is parsed.
    std::string lines;
    void fields(rec::Fields& v);
};
/// Who stands where in a pack: 7 lines of 7 marks, 0 nobody, 1 the main enemy, 2 the others. Unlike other
/// grids it begins with the lowest row.
class WdRpEnemyFormation : public WdRpBlock {
  public:
    struct Enemy {
        int code = 0;
        // Still the place within the 7 by 7 grid, 0 to 6 each way. The caller has to move it to
        // where the pack stands.
        WdVec pos;
    };
    std::string key;  // for messages
    WdRpFormation formation;

    // Parses the text anew each time. An empty answer can mean a grid of zeros as well as a wrong
    // number of lines.
    std::vector<WdRpEnemyMark> Parse() const;
    /// Number of different marks.
    int GetUnitCount() const;
    // The first code is the main enemy when the formation has both marks. Throws without codes,
    // and with only one code unless the formation has exactly one kind of mark. The limit on main
    // enemies works only where there is a second kind to fall back on.
    std::vector<Enemy> GetEnemies(const std::vector<int>& codes, int maxMainCount, WdRandom& random) const;
    void fields(rec::Fields& v);
};
class WdRpEnemyFormationSet : public WdRpBlock {
  public:
    using Formations = std::vector<Ref<WdRoomProfile>>;
    // Each entry is a whole room profile, not a WdRpEnemyFormation itself. A list may be empty,
    // and GetFormation still answers a pointer to it, so callers have to check both.
    Formations formation1, formation2, formation3, formation4, formation5, formation6, formation7, formation8,
        formation9, formation10, formation11, formation12;

    /// For 1 to 12 units; none for another count.
    const Formations* GetFormation(int count) const;
    void fields(rec::Fields& v);
};
class WdRpRandomEnemyFormation : public WdRpBlock {
  public:
    // A single list without a choice by number of units, unlike WdRpEnemyFormationSet.
    std::vector<Ref<WdRoomProfile>> formations;
    void fields(rec::Fields& v);
};

ENUM(WdNpcCondition, Always, NoPet1)

struct WdRpNpc {
    int code = 0;
    // The braces give the value 0, which is Always as long as it stands first in the enum and
    // counting starts at 0.
    WdNpcCondition condition{};
    WdVec pos;
    void fields(rec::Fields& v);
};
class WdRpNpcs : public WdRpBlock {
  public:
    std::vector<WdRpNpc> npcs;
    void fields(rec::Fields& v);
};
struct WdRpBuilding {
    int code = 0;
    WdVec pos;
    // A single condition, where objects, portals and chests take a list of them.
    WdApRoomCondition condition;
    void fields(rec::Fields& v);
};
class WdRpBuildings : public WdRpBlock {
  public:
    std::vector<WdRpBuilding> buildings;
    void fields(rec::Fields& v);
};
