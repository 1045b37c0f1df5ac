// Weapons that fire several projectiles side by side or in a fan.
#include "game/area/WdArea.hpp"
#include "game/combat/WdWpAttack.hpp"
#include "game/world/RuleService.hpp"

namespace {
constexpr float radians = 0.017453292f;

/// One projectile of a pattern, which is laid out for a shot that goes up.
struct WdWpAttackArrowData {
    WdVec offset;        // of its start
    float rotation = 0;  // degrees against the clock
};
using Pattern = std::vector<WdWpAttackArrowData>;

/// `step`: degrees between two projectiles.
Pattern spread(int count, float step) {
    Pattern pattern;
    for (int i = 0; i < count; ++i) {
        // Centred on the shot's direction: 3 with a step of 10 get -10, 0 and 10 degrees, 2 with a
        // step of 12 get -6 and 6. A count of 0 gives an empty pattern, which fires nothing.
        const float turn = float(i) * step - float(count - 1) * step / 2;
        // The start is turned along with the projectile, so that the starts lie on an arc and not
        // on one point.
        pattern.push_back({WdVec(0, 0.5f).Rotate(turn * radians), turn});
    }
    return pattern;
}

class WdWpFanSkill : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;

  protected:
    WdVec turned(const WdWpAttackArrowData& arrow, WdVec direction) const {
        return direction.Rotate(arrow.rotation * radians);
    }
    /// The offset, which the pattern has turned already, turns once more with the projectile.
    WdVec start(const WdWpAttackArrowData& arrow, WdVec direction) const {
        const WdVec own = turned(arrow, direction);
        // For an arrow at 10 degrees and a shot that goes up, the offset ends up at 20 degrees
        // while the arrow itself flies at 10.
        return hero->pos() + own * 0.5f + arrow.offset.Rotate(WdVec::SignedAngle(WdVec::up, own) * radians);
    }
    // The caller says whether each projectile restarts the cool-down; with false it has to call
    // notifyFired itself.
    void fireFan(const Pattern& pattern, WdVec direction, Ref<WdAttack> attack, bool notify) {
        for (const WdWpAttackArrowData& arrow : pattern) {
            const WdVec from = start(arrow, direction);
            // The goal is just one direction vector ahead of the start and only shows the way; it
            // isn't where the enemy stands.
            FireProjectile(attack, from, from + turned(arrow, direction));
            if (notify) notifyFired();
        }
    }
    /// The whole fan, once more for each point of the hero's repeater.
    Routine<> fireVolleys(Pattern pattern, WdVec direction, Ref<WdAttack> attack) {
        // A repeater of 2 makes 3 volleys, at 0, 0.15 and 0.3 seconds. Direction and attack are
        // those of the first one, but each volley starts from where the hero is by then. The last
        // pause is awaited too, so the action lasts that much longer.
        for (int volleys = hero->entity->stats.repeater + 1; volleys > 0; --volleys) {
            fireFan(pattern, direction, attack, true);
            co_await seconds(0.15);
        }
    }

    /// What the hero's further skills add to arrows and jellies.
    Ref<WdAttack> makeArrows() {
        Ref<WdAttack> attack = MakeDefaultAttack(WdSkillType::Duplicator);
        Ref<RuleSkill> main = hero->mainSkill();
        // Unlike evolution(), this asks for the main skill's last level, which needn't be this
        // skill, and only in a party area.
        attack->opt1 = hero->ws().area->key().IsParty() && main && main->IsMaxLevel() ? 2 : 1;
        if (Ref<RuleSkill> piercing = support(WdSkillType::Piercing)) {
            attack->piercing = true;
            // The row's boost is in percent, the reduction a fraction.
            attack->piercingReduce = piercing->attackBoost / 100;
        }
        if (Ref<RuleSkill> ricochet = support(WdSkillType::Ricochet)) {
            // One more than the row's count, so a row with 0 still gives 1.
            attack->ricochet = ricochet->count + 1;
            attack->ricochetReduce = ricochet->attackBoost / 100;
        }
        return attack;
    }

  private:
    Ref<RuleSkill> support(WdSkillType type) const {
        for (WdSkillKey key : hero->entity->skills)
            if (Ref<RuleSkill> row = rules().GetSkill(key); row && row->type == type) return row;
        return nullptr;
    }
};

class WdWpSkillBow : public WdWpFanSkill {
  public:
    using WdWpFanSkill::WdWpFanSkill;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<WdAttack> attack = makeArrows();
        co_await fireVolleys(GetPattern(attack->count), directionTo(*enemy), attack);
    }

  private:
    static Pattern GetPattern(int count) {
        // One flies straight ahead from the middle, two fly parallel and half a unit apart. From
        // three on they fan out by 10 degrees each.
        if (count == 1) return {{}};
        if (count == 2) return {{{-0.25f, 0}}, {{0.25f, 0}}};
        return spread(count, 10);
    }
};
WP_SKILL(WdWpSkillBow, Bow);

class WdWpSkillMiniDisk : public WdWpFanSkill {
  public:
    using WdWpFanSkill::WdWpFanSkill;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<WdAttack> attack = makeEvolving(WdSkillType::Duplicator);
        attack->piercing = true;
        attack->piercingReduce = skill->v1;
        co_await fireVolleys(spread(attack->count, 12), directionTo(*enemy), attack);
    }
};
WP_SKILL(WdWpSkillMiniDisk, MiniDisk);

class WdWpSkillFireBreath : public WdWpFanSkill {
  public:
    using WdWpFanSkill::WdWpFanSkill;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        // Here a greater hit range means more flames, not longer ones: the stat is added to the
        // count.
        Ref<WdAttack> attack = makeEvolving(WdSkillType::HitRangeUp);
        notifyFired();
        // No notice for each flame, since the whole breath has restarted the cool-down once above.
        fireFan(spread(attack->count, 14), directionTo(*enemy), attack, false);
        co_return;
    }
};
WP_SKILL(WdWpSkillFireBreath, FireBreath);

/// Lobbed to where a running enemy will be.
class WdWpSkillJelly : public WdWpFanSkill {
  public:
    using WdWpFanSkill::WdWpFanSkill;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        // The target may have died while the clip was playing; a jelly needs a place to land.
        if (enemy->IsDead()) co_return;
        Ref<WdAttack> attack = makeArrows();
        const WdVec direction = directionTo(*enemy);
        // At a walking speed of 2 the factor is 0.9, so an enemy 5 units away is met at 4.5. One
        // that stands is aimed at directly.
        const float lead = walks(*enemy) ? 1 - 0.05f * walkSpeed(*enemy) : 1;
        const float length = lead * (enemy->pos() - hero->pos()).Len();
        for (const WdWpAttackArrowData& jelly : spread(attack->count, 15)) {
            // All goals lie equally far from the hero, so the outer jellies land on an arc through
            // the middle one's goal.
            FireProjectile(attack, start(jelly, direction), hero->pos() + turned(jelly, direction) * length);
            notifyFired();
        }
    }
};
WP_SKILL(WdWpSkillJelly, Jelly);
}  // namespace
