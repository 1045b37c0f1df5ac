#pragma once
// How a world is played and entered: also the settings hand it from scene to scene.
#include "engine/core/Record.hpp"

ENUM(WorldType, Scenario, Party)
/// By their codes, heroes belong to the story or to the party.
constexpr bool IsPartyHero(int code) { return code > 9; }
ENUM(WdGameMode, Normal, Hard, Easy)
/// Boot: the world starts in the area or falls back to it. HeroBack: after death or retreat.
ENUM(WdAreaEntranceMethod, None, Boot, Gate, Waypoint, HeroBack, Portal)
