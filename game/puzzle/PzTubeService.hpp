#pragma once
#include <map>
#include <string>

#include "engine/core/EventBusTopic.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/puzzle/PzTubeBoard.hpp"
#include "game/worldui/WduDevTools.hpp"

class RuleService;

struct PzTubeEventBus : Object {
    EventBusTopic<> onNewGameStart, onClearGame, onUndo, onFillUndo;
    EventBusTopic<int, int> onPour;  // from one tube to another
};

/// Owns the board of the Rain Organ and tells who shows it of every change.
class PzTubeService : public Object, public PzIBoardMaker {
  public:
    AutoWired<RuleService> ruleService;
    Ref<PzTubeBoard> board;  // none before the first game
    Ref<PzTubeEventBus> eventBus;
    std::map<int, Color> colors;

    bool Initialize();
    void AddColor(int key, const std::string& colorStr);
    /// Black for a key without one.
    Color GetColor(int key) const;

    void NewBoard(int level) override;
    /// The next level, once this one is cleared.
    void NextGame();
    void ResetGame() { NewBoard(board->level); }
    bool Pour(int from, int to);
    bool Undo();
    void FillUndo(int count);
    void PlaceTubes(const RuleTubeSet& tubeSet);
    void ArrangeTubePosition();
};
