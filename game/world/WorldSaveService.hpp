#pragma once
// The save file: the records of all worlds, with the generation before it.
#include <string>
#include <vector>

#include "engine/core/EventBusTopic.hpp"
#include "engine/core/Salvage.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"

struct WorldEntity;
struct WdAreaEntity;
struct WdPlayerEntity;
struct WdHeroEntity;
struct WdPetEntity;
struct WdEnemyEntity;
struct WdDropMaterialEntity;
struct WdDropItemEntity;
struct WdBuildingEntity;
struct WdNpcEntity;
struct WdObjectEntity;
struct WdResourceEntity;
struct WdQuestEntity;
struct WdMaterialEntity;
struct WdItemEntity;
struct WdScriptLogEntity;
struct WdActionHistoryEntity;
struct WdPlayHistoryEntity;
struct WdRun;

/// All records of all worlds.
struct Slot : Object {
    int no = 0;
    std::vector<Ref<WorldEntity>> worlds;
    std::vector<Ref<WdAreaEntity>> areas;
    std::vector<Ref<WdPlayerEntity>> players;
    std::vector<Ref<WdHeroEntity>> heroes;
    std::vector<Ref<WdPetEntity>> pets;
    std::vector<Ref<WdEnemyEntity>> enemies;
    std::vector<Ref<WdDropMaterialEntity>> dropMaterials;
    std::vector<Ref<WdDropItemEntity>> dropItems;
    std::vector<Ref<WdBuildingEntity>> buildings;
    std::vector<Ref<WdNpcEntity>> npcs;
    std::vector<Ref<WdObjectEntity>> objects;
    std::vector<Ref<WdResourceEntity>> resources;
    std::vector<Ref<WdQuestEntity>> quests;
    std::vector<Ref<WdMaterialEntity>> materials;     // in the chest
    std::vector<Ref<WdMaterialEntity>> materialsBag;  // in the bag
    std::vector<Ref<WdItemEntity>> items;
    std::vector<Ref<WdScriptLogEntity>> scriptLogs;
    std::vector<Ref<WdActionHistoryEntity>> actionHistories;
    std::vector<Ref<WdPlayHistoryEntity>> playHistories;
    /// Bag, items and ledger are those of the world that was played last. The other one's lie here.
    Ref<WdRun> runAside;
    bool Has(WorldType type) const;
    void fields(rec::Fields& v);
};

struct Slots : Object {
    WorldType last{};              // played last
    std::vector<Ref<Slot>> slots;  // the last one is in use
    void fields(rec::Fields& v);
};

/// What comes after a world that couldn't start.
enum class WorldFailure {
    Ask,        // the trouble may pass: the player tries again
    TryOn,      // at once with another save
    BeginsAnew  // no save of it starts: the player is told that a new game begins if he chooses it again
};

class WorldSaveService : public Object {
  public:
    Ref<Slots> all;
    EventBusTopic<> onSave;  // the last chance to put things in order

    bool Initialize();
    /// Reads the save file, or the generation before it.
    void Load();
    /// The world of these records has started: from now on each save keeps the one before it.
    void OnWorldStarted();
    /// It can't start. Each time the player chooses it, the newest save comes first, since the trouble may
    /// have passed; only when that has just failed, and not for the first time, the generation before may
    /// follow, and then, if he knows it, a new game. The other world always has the newest save. Nothing is
    /// written until a world has started, and what can't be used is kept.
    WorldFailure OnWorldFailed();
    /// Whether the world that has failed is tried on without asking the player.
    bool TriesOn() const { return remedy_ != Remedy::None; }
    /// Fills the tables with all that is sound in a save text.
    rec::Damage Import(const std::string& text);
    /// Imports a text in place of the game that is played. That stays in its file until a world of the new
    /// one has started, and then as the generation before.
    void Replace(const std::string& text);
    /// Until the next Load or the start of a world nothing is written.
    void Withhold() { writes_ = Writes::Nothing; }
    /// Whether a text is a whole save, but for single values.
    static bool CanImport(const std::string& text);
    /// Writes everything and answers the text.
    std::string Save();
    /// Whether the last save has reached the disk.
    bool IsSaved() const { return isSaved_; }
    Slot& GetCurrentSlot() { return *all->slots.back(); }
    void ChangeType(WorldType type);
    /// Hands the hero of a world what he carried when it was left.
    void ChangeRun(WorldType type);
    /// Forgets the story world and keeps the party world. Doesn't save.
    void NewScenario();
    void Clear();

  private:
    void forget(WorldType type);
    bool findBefore();
    void forgetFailures();

    /// What the next Load does about a world that couldn't start.
    enum class Remedy { None, Before, Anew };
    Remedy remedy_{};
    WorldType failed_{};
    int failures_ = 0;    // how often it was chosen in vain
    std::string before_;  // the generation before: at a second look the disk may have a fault

    /// What a save puts on the disk. Until a world of these records has started, the generation before stays.
    enum class Writes { Nothing, Newest, Generation };
    Writes writes_ = Writes::Generation;
    bool isSaved_ = false;
};
