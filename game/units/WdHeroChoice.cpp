#include "game/units/WdHeroChoice.hpp"

#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"

static Ref<WdIUnitRadar> eyesOf(const WdHero& hero) { return hero.actor ? hero.actor->radar() : nullptr; }

/// From half a unit ahead of the hero: of two things on either side, he means the one he walks to.
static float distance(const WdHero& hero, const WdUnit& unit) {
    return (unit.gatePos() - hero.pos() - hero.direction() * 0.5f).Len();
}

/// By how much nearer something counts than it is.
static float weight(WdUnitUse use) {
    switch (use) {
        case WdUnitUse::Story:
            return 1.5f;
        case WdUnitUse::Remark:
            return -1.5f;
        case WdUnitUse::Leave:
            return -0.5f;
        case WdUnitUse::Closed:
            return -3;
        default:
            return 0;
    }
}

Ref<WdUnit> WdHeroChoice::ToUse(const WdHero& hero, int types) {
    constexpr float reach = 3;            // of the marker, and so of a press, from body to body
    constexpr float farthestExit = 1.2f;  // one has to stand before it, and before what is closed
    constexpr float hold = 0.3f;          // the marker doesn't waver between two who stroll
    const Ref<WdIUnitRadar> eyes = eyesOf(hero);
    if (!eyes) return nullptr;
    Ref<WdUnit> best;
    float least = INFINITY;
    for (const Ref<WdUnit>& unit : eyes->GetUnits(types)) {
        const WdUnitUse use = unit && !unit->IsDead() ? unit->use() : WdUnitUse::None;
        if (!hero.MayMark(use)) continue;
        const float far = distance(hero, *unit);
        const float counted = far - weight(use) - (unit == hero.target ? hold : 0);
        if (counted >= least || WdUnitUtil::GetDistance(hero, *unit) > reach) continue;
        if (use <= WdUnitUse::Closed && far > farthestExit) continue;
        best = unit;
        least = counted;
    }
    return best;
}

Ref<WdEnemy> WdHeroChoice::ToHit(const WdHero& hero) {
    const Ref<WdIUnitRadar> eyes = eyesOf(hero);
    if (!eyes) return nullptr;
    Ref<WdUnit> best;
    std::pair least{INT_MAX, INFINITY};  // how hard to hit, how far away
    for (const Ref<WdUnit>& unit : eyes->enemies()) {
        if (!unit || unit->IsDead()) continue;
        std::pair rank{hero.IsInAttackRange(*unit) ? 0 : 2, distance(hero, *unit)};
        if (rank >= least) continue;
        if (rank.first == 0 && !eyes->Sees(unit->pos())) rank.first = 1;
        if (rank < least) best = unit, least = rank;
    }
    return WdUnitUtil::ToEnemy(best);
}
