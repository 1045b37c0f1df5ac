#pragma once
#include "game/world/WdRandom.hpp"
#include "game/world/WdVec.hpp"

class WdHero;

/// The middle of a walkable cell that lies ahead of a hero, at most `r` and at least `minLen` cells away; the
/// hero's own cell when there is none. Companions stroll there.
WdVec RandomCellAhead(WdHero& hero, int r, int minLen, WdRandom& random);
