#pragma once
// Enumerations of the data tables. The tables store their numbers: they stay as they are.
#include "engine/core/Record.hpp"

// Heroes and skills
ENUM(WdSkillCategory, Hero, Support, HeroSub, HeroData)
ENUM(WdHeroAI, None, Default)
ENUM(WdHeroState, Ready, CanNotPick, Hidden, NotImplemented)
ENUM(WdSkillType, None = 0, Piercing = 2, Ricochet = 3, Bow = 11, Boomerang, Bomb, IceBolt, Canine, Bone,
     PoisonJar, LightningStrike, Bullet, Carrot, Punch, MagicCard, Gacha, Beam, FireBreath, SwordAura,
     RollingStone, Tornado, CenterField, Jelly, ThornWall, GingerBread, TennisBall, Beads, MiniDisk, Candy,
     Cannon, AttackUp = 101, CoolTimeReduction, Duplicator, Repeater, HitRangeUp, DurationUp, DamageReduction,
     MaxHp, LifeRecoverEF, LifeStolen, MoveSpeedUp, GoldBoost, Ghost = 115, BonusLife)

// Enemies, pets, objects and people. Grades of speed and range become numbers in WdUtil::ValueFor.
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

// Items, materials and buildings. Weapons, Armors and Accessories name groups.
ENUM(WdItemType, None = 0, Weapons = 1, Bow = 2, Sword = 3, Staff = 4, Boomerang = 5, Gun = 106, Bomb = 107,
     Bone = 108, Armors = 6, Armor = 7, Helmet = 8, Shield = 9, Gloves = 10, Boots = 11, Accessories = 12,
     Amulet = 13, Ring = 14, Pickaxe = 15)
ENUM(WdResourceCategory, None, Nature, Tile, Key, Book, Artifact, Scroll, Tube, Land, PortalScroll, Potion,
     Coin, Heart, Heal, Rebirth, PartyCard)
ENUM(WdMaterialDeco, None, Light1, Light2)
ENUM(WdArtifactCategory, None, Rune, Food, Special)
ENUM(WdWeatherType, Normal, Rain, Snow)

// Party floors
ENUM(WdPartyTheme, None = 0, Forest = 1, ForestD = 2, Desert = 11, DesertD = 12, Iced = 21, IcedD = 22,
     Creep = 31, CreepD = 32, FinalD = 99)
ENUM(WdPartyThemeType, None = 0, SlimeS = 11, Lava = 12, Cannibals = 13, Skeleton = 21, Zombie = 22, Bat = 23,
     Snake = 31, Bee = 32, LizardS = 33, Mummy = 41, Spider = 42, IceKid = 51, IceWolf = 52, Yeti = 53,
     Goblin = 61, IceTortoise = 62, Frankenstein = 71, Rat = 72, Banshee = 73, BigMouth = 81, Gluttony = 82,
     Flesh = 83)

// Scripts, quests and unlocks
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
ENUM(WdResourceType, None = 0, Material = 1, Item = 2, Artifact = 3, Pickaxe = 4, Building = 5, Skill = 6,
     ArtifactSlots = 10, RandomItem = 100, RandomWeapons = 101, RandomArmors = 102, RandomRing = 103,
     RandomAccessories = 104, RandomMaterial = 110, RandomArtifact = 120)
ENUM(WdCreditType, Dev, Thanks)
