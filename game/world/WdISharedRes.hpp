#pragma once
// The world as its units see it.
#include <functional>
#include <vector>

#include "engine/core/Routine.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WdTime.hpp"
#include "game/world/WdWorldObject.hpp"

class WdArea;
class WdHero;
struct WdEventBus;
struct WdPlayerEntity;

ENUM(WorldState, Play, Pause)

/// Delays and routines of the world. They end with the world scene.
class WdWorldTickHelper {
  public:
    virtual ~WdWorldTickHelper() = default;
    /// Game time. A delay of 0 or less calls at once.
    virtual void RunAfter(float delay, std::function<void()> action) = 0;
    virtual void RunNextFrame(std::function<void()> action) = 0;
    virtual Handle<> Run(Routine<> routine) = 0;
};

class WdISharedRes : public WdWorldObject {
  public:
    WorldState state{};
    Ref<WdEventBus> eventBus;
    WdRandom random{0};
    WdTime time{720};
    Ref<WdHero> hero;  // none until boot
    std::vector<Ref<WdHero>> helpers;
    Ref<WdArea> area;  // none until the first area is entered
    Ref<WdWorldTickHelper> tickHelper;
    bool isScriptPlaying = false;
    std::vector<WdReward> currentAreaReward;  // handed over by the last change of area

    WdISharedRes();
    ~WdISharedRes() override;
    virtual Ref<WdPlayerEntity> player() const = 0;
    virtual WdGameMode mode() const = 0;
    virtual WorldType type() const = 0;
    virtual double playTime() const = 0;
    // How much less enemies hurt heroes, as a fraction
    virtual float partyHeroDamageDown() = 0;
    virtual float partyHeroDamageDownBoss() = 0;
    virtual float storyHeroDamageDownBoss() = 0;
};
