#pragma once
#include "engine/core/EventBusTopic.hpp"
#include "game/world/World.hpp"

class AccountService;
class IWorldPresenter;
class TimeService;
class WorldSaveService;

/// Services whose data older versions kept in another form.
class WorldMigrationService {
  public:
    virtual ~WorldMigrationService() = default;
    virtual void Migrate() = 0;
};

/// Drives the world, frame after frame.
class WdMachine : public Object, public WdWorldTickHelper {
  public:
    Ref<World> world;
    Ref<Host> container;  // runs everything of this world; ends with the world scene

    void Boot(Ref<World> world);
    void RunAfter(float delay, std::function<void()> action) override;
    void RunNextFrame(std::function<void()> action) override;
    Handle<> Run(Routine<> routine) override;

    /// The world scene makes an object of its own, named "WorldMachine".
    static inline std::function<Ref<Host>()> createContainer = [] { return make<Host>(); };

  private:
    static Routine<> tick(Ref<World> world);
};

/// Owns the running world.
class WorldService : public Object {
  public:
    struct EventBus : Object {
        EventBusTopic<> onBoot, onPostBoot;
    };
    static constexpr int partyWorldNo = 9999;

    AutoWired<WorldRepository> repository;
    AutoWired<TimeService> timeService;
    AutoWired<AccountService> accountService;
    AutoWired<WorldSaveService> worldSaveService;
    AutoWired<WdPlayerService> playerService;
    AutoWired<SettingService> settingService;
    AutoWiredAll<WorldMigrationService> migrationServices;
    Ref<World> world;
    Ref<WdMachine> machine;
    Ref<IWorldPresenter> presenters;  // put here by the world scene
    Ref<EventBus> eventBus = make<EventBus>();

    /// Every start of the game begins without a world.
    bool Initialize();
    /// Takes the world of a type that was made last, or a new one.
    void ReadyWorld(WorldType type);
    void Boot();
    void PostBoot();
    Ref<World> NewWorld(WorldType type, WdAreaKey area);
    void Delete(int no) { repository->Delete(no); }

  private:
    void drop();
};
