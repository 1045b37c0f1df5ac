#pragma once
// Weather and party floors. The tables store the numbers: they stay as they are.
#include "engine/core/Record.hpp"

ENUM(WdWeatherType, Normal, Rain, Snow)
ENUM(WdPartyTheme, None = 0, Forest = 1, ForestD = 2, Desert = 11, DesertD = 12, Iced = 21, IcedD = 22,
     Creep = 31, CreepD = 32, FinalD = 99)
ENUM(WdPartyThemeType, None = 0, SlimeS = 11, Lava = 12, Cannibals = 13, Skeleton = 21, Zombie = 22, Bat = 23,
     Snake = 31, Bee = 32, LizardS = 33, Mummy = 41, Spider = 42, IceKid = 51, IceWolf = 52, Yeti = 53,
     Goblin = 61, IceTortoise = 62, Frankenstein = 71, Rat = 72, Banshee = 73, BigMouth = 81, Gluttony = 82,
     Flesh = 83)
