/*
 * Names the kinds of script, the conditions that a script can carry, and the keys for quests,
 * world variables and credits. Only ScriptConditionType writes its numbers out, and it leaves 21
 * and 22 unused; the others count up from zero by position.
 */
#pragma once
// Scripts, quests and unlocks. The tables store the numbers: they stay as they are.
#include "engine/core/Record.hpp"

// Light is 0 and Book is 6 by place alone, so a name put in the middle would shift those behind it
// and change what stored rows mean.
ENUM(ScriptType, Light, Deep, Job, Event, Quest, Scroll, Book)
ENUM(ScriptPriority, Lowest, Lower, Low, Normal, High, Higher, Highest)
ENUM(ScriptFireType, Normal, Onetime)
ENUM(ScriptConditionType, None = 0, JobState = 1, TalkCount = 2, ScriptPlayCount = 3, QuestState = 4,
     SceneStart = 5, DayGE = 6, DayLE = 7, Before = 8, After = 9, Scroll = 10, Book = 11, NoBuilding = 12,
     NoAreaFlag = 13, DungeonClear = 14, ClearCountEq = 15, ClearCountGe = 16, HasBuilding = 17,
     NoActionHistory = 18, HasActionHistory = 19, HasLand = 20, HasNpc = 23, HasMaterial = 24,
     NoMaterial = 25, HasPet = 26, HasClearLog = 27, Manual = 28, PlayCountEq = 29, PlayCountGe = 30,
     NoDeckStuff = 31, NoDeckBuilt = 32, HasOneDeck = 33)
ENUM(WdQuestReqType, None, Material, RescuePet)
ENUM(WdVariableKey, None, HeroPrice, HeroPriceGrowth, HeroLvUpPrice, HeroLvUpPriceGrowth,
     ScenarioActiveSkillSize, ScenarioSupportSkillSize, PartySize, PartySupportSkillSize,
     PartyEnemySpeedBoost, PartyBossSpeedBoost, PartyBossEnemyGenBoost, PartyEliteHeartDropRate,
     MaximumUnitCount, HiddenHeroOpenRate, PartyHeroDamageDown, PartyHeroDamageDownBoss,
     StoryHeroDamageDownBoss)
ENUM(WdCreditType, Dev, Thanks)
