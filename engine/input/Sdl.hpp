#pragma once
#include "engine/core/Vec.hpp"

/// Inside of Input: what comes from SDL. All of it is silent where no window is open.
namespace sdl {
void readEvents();
void startText(Rect screenArea);
void stopText();
bool shiftHeld();
bool controlHeld();
}  // namespace sdl
