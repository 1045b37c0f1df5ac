// Weapons that cover the ground around an enemy, point after point. The series goes on after the hero's
// action.
#include "game/app/SoundService.hpp"
#include "game/combat/WdWpAttack.hpp"
#include "game/world/WdUtil.hpp"

namespace {
using Points = std::vector<WdVec>;

/// For a shot that goes up; nothing for more than 5 points.
Points cluster(int count, float scale) {
    // The count serves as the index, so row 0 is there only to keep 1 to 5 in step with their
    // rows.
    static const Points patterns[] = {
        {},
        {{0, 0}},
        {{0, 0}, {0, 1}},
        {{0, 0.5f}, {-0.8660254f, -1}, {0.8660254f, -1}},
        {{0, 0.5f}, {1, -0.5f}, {0, -1.5f}, {-1, -0.5f}},
        {{0, 0}, {0, 1.5f}, {1.5f, 0}, {0, -1.5f}, {-1.5f, 0}},
    };
    // Checked before the lookup, which would read outside the table otherwise.
    if (count < 1 || count > 5) return {};
    Points points = patterns[count];
    for (WdVec& p : points) p = p * scale;
    return points;
}

// Shared aiming for series that land around one spot. All points are fixed once, when the shot
// begins, so neither hero nor enemy moves them afterwards.
class WdWpClusterSkill : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;

  protected:
    /// Points around where the enemy will be, `lead` units nearer when it walks.
    Points aimAt(const WdEnemy& enemy, int count, float scale, float lead) const {
        const WdVec way = enemy.pos() - hero->pos();
        // The floor keeps the division below defined when hero and enemy stand on the same spot.
        float distance = std::max(0.01f, way.Len());
        const WdVec direction = way * (1 / distance);
        // Only beyond 1 unit, so that a lead of 0.75 still leaves more than 0.25 and the centre
        // can't fall behind the muzzle.
        if (distance > 1 && walks(enemy)) distance -= lead;
        // Measured from the muzzle and capped at the hero's attack range.
        const WdVec centre = muzzle(direction) + direction * std::min(hero->rule->attackRange, distance);
        // The patterns are laid out for a shot that goes up. SignedAngle gives degrees, Rotate
        // takes radians.
        const float turn = WdVec::SignedAngle(WdVec::up, direction) * 0.017453292f;
        Points points = cluster(count, scale);
        for (WdVec& p : points) p = centre + p.Rotate(turn);
        return points;
    }
};

class WdWpSkillBomb : public WdWpClusterSkill {
  public:
    using WdWpClusterSkill::WdWpClusterSkill;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<WdAttack> attack = makeEvolving(WdSkillType::Duplicator);
        const WdVec way = enemy->pos() - hero->pos();
        // The start is taken now as well: bombs that leave later still come from where the hero
        // stood.
        const WdVec from = muzzle(way * (1 / std::max(0.01f, way.Len())));
        goOn(Fire(attack, aimAt(*enemy, attack->count, 1.25f, 0.07f * walkSpeed(*enemy)), from));
        co_return;
    }

  private:
    using WdWpAttackProjectile::Fire;
    Routine<> Fire(Ref<WdAttack> attack, Points points, WdVec from) {
        for (WdVec to : points) {
            FireProjectile(attack, from, to);
            // After each bomb, so the cool-down counts from the last one. Three bombs leave at 0,
            // 0.1 and 0.2 seconds.
            notifyFired();
            co_await seconds(0.1);
        }
    }
};
WP_SKILL(WdWpSkillBomb, Bomb);

class WdWpSkillTornado : public WdWpClusterSkill {
    AutoWired<SoundService> soundService;

  public:
    using WdWpClusterSkill::WdWpClusterSkill;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<WdAttack> attack = makeEvolving(WdSkillType::Duplicator);
        // Has to come before aimAt, since the count chooses the pattern.
        attack->count += WdUtil::Round(hero->entity->stats.GetAvgSum(WdStatType::TornadoCount));
        attack->range = hitRange();
        // Once, before the series starts; unlike with the bombs, the later ones don't restart the
        // cool-down.
        notifyFired();
        goOn(Fire(attack, aimAt(*enemy, attack->count, 1.5f, 0.75f)));
        co_return;
    }

  private:
    using WdWpAttackProjectile::Fire;
    Routine<> Fire(Ref<WdAttack> attack, Points points) {
        soundService->PlayFx("wind", true);
        for (WdVec place : points) {
            // Start and goal are the same: it begins on its place instead of travelling there from
            // the hero.
            FireProjectile(attack, place, place);
            co_await seconds(0.1);
        }
    }
};
WP_SKILL(WdWpSkillTornado, Tornado);

/// Grows across the way to the enemy, from the middle outward.
class WdWpSkillThornWall : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<WdAttack> attack = makeEvolving(WdSkillType::HitRangeUp);
        attack->count += WdUtil::Round(hero->entity->stats.GetAvgSum(WdStatType::ThornWallCount));
        notifyFired();
        const WdVec direction = directionTo(*enemy), wall = direction.Rotate(-1.5707963f);
        // Half the wall's length back from the enemy and 0.75 towards the hero. With 4 thorns, 1
        // unit apart, they stand at -1.5, -0.5, 0.5 and 1.5 along the wall.
        const WdVec start = enemy->pos() - wall * (float(attack->count - 1) * 0.5f) - direction * 0.75f;
        goOn(FireWall(start, wall, attack));
        co_return;
    }

  private:
    Routine<> FireWall(WdVec from, WdVec wall, Ref<WdAttack> attack) {
        const int count = attack->count;
        // A count of 0 has to be stopped here: (0 - 1) / 2 is 0, so the loop would still run once.
        if (count < 1 || count > 8) co_return;
        // Each step raises a pair at equal distance from the middle. For 4 these are places 1 and
        // 2, then 0 and 3; for 5 they are 2 alone, then 1 and 3, then 0 and 4.
        for (int left = (count - 1) / 2; left >= 0; --left) {
            const int right = count - 1 - left;
            raise(from + wall * float(left), attack);
            // With an odd count both sides meet in the middle, where only one may grow.
            if (right != left) raise(from + wall * float(right), attack);
            co_await seconds(0.15);
        }
    }
    void raise(WdVec place, Ref<WdAttack> attack) { FireProjectile(attack, place, place); }
};
WP_SKILL(WdWpSkillThornWall, ThornWall);
}  // namespace
