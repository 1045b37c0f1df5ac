#pragma once
// Enemies, pets, objects and people. The tables store the numbers: they stay as they are.
// Grades of speed and range become numbers in WdUtil::ValueFor.
#include "engine/core/Record.hpp"

ENUM(WdWalkSpeed, None, Slower, Slow, Normal, Fast, Faster, Fastest)
ENUM(WdAttackRange, None, Shorter, Short, Normal, Long, Longer, Longest)
ENUM(WdAttackSpeed, None, Slowest, Slower, Slow, Normal, Fast, Faster, Fastest)
ENUM(WdEnemyAIPattern, Default, Dash, Spawn, Boss, Hold, Cannon, BossHold, MovingSpawn, Mole)
ENUM(WdEnemyBodyType, Default, Incorruptible, Fly)
ENUM(WdEnemyCategory, Normal, Elite, Boss, Dummy, Sub)
ENUM(WdPetAIPattern, Default, Cannon)
ENUM(WdPetType, Permanent, TimeLimit)
ENUM(WdObjectType, None, Decoration, Chest, Frame, Gate, Waypoint, Portal, Trap, LandSwitch, Selection, Grave,
     RewardPlate, Crack)
ENUM(WdObjectAIPattern, None, Interval, Disk)
ENUM(WdNpcAIPattern, None, Follow, RandomWalk)
