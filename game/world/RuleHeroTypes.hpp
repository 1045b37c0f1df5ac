/*
 * Gives names to the numbers by which the tables describe heroes and skills. A member without a
 * number follows the one before it, so Boomerang is 12 and BonusLife 116, and a name put in
 * between would shift the later ones.
 */
#pragma once
// Heroes and skills. The tables store the numbers: they stay as they are.
#include "engine/core/Record.hpp"

ENUM(WdSkillCategory, Hero, Support, HeroSub, HeroData)
ENUM(WdHeroAI, None, Default)
ENUM(WdHeroState, Ready, CanNotPick, Hidden, NotImplemented)
ENUM(WdSkillType, None = 0, Piercing = 2, Ricochet = 3, Bow = 11, Boomerang, Bomb, IceBolt, Canine, Bone,
     PoisonJar, LightningStrike, Bullet, Carrot, Punch, MagicCard, Gacha, Beam, FireBreath, SwordAura,
     RollingStone, Tornado, CenterField, Jelly, ThornWall, GingerBread, TennisBall, Beads, MiniDisk, Candy,
     Cannon, AttackUp = 101, CoolTimeReduction, Duplicator, Repeater, HitRangeUp, DurationUp, DamageReduction,
     MaxHp, LifeRecoverEF, LifeStolen, MoveSpeedUp, GoldBoost, Ghost = 115, BonusLife)
