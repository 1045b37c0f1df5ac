#pragma once
#include "engine/core/Record.hpp"

/// Kinds of effects. Sub: lives only as a part of another one.
ENUM(WdEffectType, None, Hit1, FireExp1, PoisonExp1, StaticLightning1, BloodSpurt1, Impact1, Impact2,
     BombExp1, Meteor1, Crack1, Crack2, Crack3, Crack4, ExplosionLight1, MeteorExp, LightningStrike1,
     LightningShield1, Evolution, ImpactDust1 = 20, PoisonSpurt1, BombExp2, DustBig1, ExplosionRadical1, Hit2,
     Hit3, Hit4, Hit5, Hit6, Hit7, GroundFire1, GroundFire2, GroundFire3, GroundFire4, IceHit1, IceHit2,
     IceHit3, IceDust1, IceDust2, IceDust3, MeteorIce1, MeteorIce1Exp, BombExp3, BombExp4, BombExp5,
     ImpactDust2, ImpactDust3, Bite1 = 50, Bite2, Fist1 = 55, Fist2, Fist3, Fist4, FistHit1 = 60, FistHit2,
     FistHit3, FistHit4, FistCombo1 = 70, FistCombo2, Heal1 = 91, Heal2, Dust1 = 101, Dust2, Dust3, Dust4,
     InkDust1, LaveDust1 = 110, Alert10 = 200, Alert12, Alert14, Alert16, Alert18, Alert20, Alert22, Alert24,
     Alert26, Alert28, Alert30, Sub = 999)
