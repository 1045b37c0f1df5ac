#pragma once
#include "engine/scene/SceneNode.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdHistory.hpp"

class WdHistoryService;
class WdUnit;
class WduTutorialMessage;
class World;
class WorldService;

/// Teaches the first moves in the tutorial dungeon, each when the hero comes close to what it is about.
class WdTutorialPresenter : public Component {
    AutoWired<WdHistoryService> historyService;
    AutoWired<WorldService> worldService;

  public:
    Ref<WduTutorialMessage> messageBox;
    Ref<World> world;

    void Boot(World& world);
    void OnHeroTarget(Ref<WdUnit> from, Ref<WdUnit> to);
    void OnAreaEnd(WdAreaKey from, WdAreaKey to);
    void ClearTutorialRoutine();
    Routine<> RunTutorial(WdActionHistoryType type, Ref<WdUnit> target, float threshold, bool needPopup);

    void fields(rec::Fields& v) override;

  private:
    bool isActing() const;
    void hideMessage();
    Handle<> tutorialRoutine;
};
