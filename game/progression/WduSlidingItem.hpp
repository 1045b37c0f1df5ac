#pragma once
#include "engine/ui/UiRect.hpp"
#include "game/app/GoPooler.hpp"

/// An entry of a list that may slide to its place, also while the world waits.
class WduSlidingItem : public GoItem {
  public:
    void SetPos(float x, float y, bool easing);

  private:
    Handle<> moveRoutine;
};
