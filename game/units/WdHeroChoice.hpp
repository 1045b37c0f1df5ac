#pragma once
#include "engine/core/Object.hpp"

class WdEnemy;
class WdHero;
class WdUnit;

/// What the player means when there are several around the hero.
struct WdHeroChoice {
    /// Whom or what the action button is for. `types`: a mask of WdUnitType. None when nothing near is of
    /// any use.
    static Ref<WdUnit> ToUse(const WdHero& hero, int types);
    /// The nearest enemy that an attack can hit; else one that is in reach behind a wall; else the nearest.
    static Ref<WdEnemy> ToHit(const WdHero& hero);
};
