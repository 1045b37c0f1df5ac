#pragma once
#include "game/views/WdUnitDcThing.hpp"

class PzTubeService;
class WdHistoryService;

/// The Rain Organ in its garden. With all seven vials the hero may sort them; what it plays then, and what is
/// said before, are scripts.
class WdUnitDcTubeDashboard : public WdUnitDcThing {
  public:
    static constexpr int clearScript = 101, incompleteScript = 102;
    AutoWired<WdHistoryService> historyService;
    AutoWired<PzTubeService> tubeService;

    void OnTouch(WdHero& hero) override;
    void OnWalkDone(Ref<WdHero> hero);
    bool IsSortDone() const;
    bool HasAllTube() const;

  private:
    void playScript(int code);
    Routine<> OpenSortPuzzle();
};
