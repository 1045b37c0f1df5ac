// Weapons that go for several of the enemies around the hero at once, whoever is the target.
#include "game/base/Shuffle.hpp"
#include "game/combat/WdWpAttack.hpp"
#include "game/world/WdRandom.hpp"

namespace {
// Fire draws the enemies and calls shoot for each; the derived weapons decide where the projectile
// starts and lands. One attack is shared by all shots of a round.
class WdWpRadarSkill : public WdWpAttack {
  public:
    using WdWpAttack::WdWpAttack;

    Routine<> Fire() override {
        // A copy of its own, so that removing and shuffling leave the radar's list as it is.
        std::vector<Ref<WdUnit>> enemies = hero->core()->radar()->enemies();
        std::erase_if(enemies, [](const Ref<WdUnit>& unit) { return !unit || unit->IsDead(); });
        // With nobody around the cool-down isn't restarted.
        if (enemies.empty()) co_return;
        Ref<WdAttack> attack = makeAttack();
        // Makes the choice random and without repeats: a count of 3 among 5 enemies takes 3
        // different ones, among 2 it takes both once.
        Shuffle(enemies);
        notifyFired();
        const WdVec from = hero->pos();
        for (int i = 0; i < std::min(attack->count, int(enemies.size())); ++i)
            shoot(attack, from, *WdUnitUtil::ToEnemy(enemies[size_t(i)]));
    }
    virtual std::vector<WdStat> GetAttacks() { return physicalLines(); }

  protected:
    virtual Ref<WdAttack> makeAttack() {
        Ref<WdAttack> attack = newAttack(GetAttacks(), WdSkillType::Duplicator);
        attack->cool = mainCool();
        attack->piercing = true;
        attack->range = hitRange();
        attack->opt1 = evolution();
        return attack;
    }
    virtual void shoot(Ref<WdAttack> attack, WdVec from, WdEnemy& enemy) = 0;

    void launch(Ref<WdAttack> attack, WdVec from, WdVec to) {
        // Though the shots go to others, they need the hero to have a target; once that is lost,
        // the rest of the round is dropped.
        if (hero->target) FireProjectile(attack, from, to);
    }
    /// Short of an enemy that comes nearer, by a share of the way.
    static WdVec shortOf(const WdEnemy& enemy, WdVec from, float share) {
        // At a share of 0.2 an enemy 5 units away is aimed at 4 units from the start.
        return enemy.pos() - (enemy.pos() - from) * share;
    }
};

class WdWpSkillPoisonJar : public WdWpRadarSkill {
  public:
    using WdWpRadarSkill::WdWpRadarSkill;
    void shoot(Ref<WdAttack> attack, WdVec from, WdEnemy& enemy) override {
        // The share grows with the speed even when the enemy stands, unlike with the candy.
        launch(attack, from, shortOf(enemy, from, 0.1f * walkSpeed(enemy)));
    }
};
WP_SKILL(WdWpSkillPoisonJar, PoisonJar);

class WdWpSkillLightningStrike : public WdWpRadarSkill {
  public:
    using WdWpRadarSkill::WdWpRadarSkill;
    Ref<WdAttack> makeAttack() override {
        Ref<WdAttack> attack = WdWpRadarSkill::makeAttack();
        // Back to the row's own cool-down, which the base had replaced with the main skill's.
        attack->cool = skill->cool;
        attack->piercing = false;
        // A sum of 0.2 raises the rate to 1.2 times.
        attack->attackRate *= 1 + hero->entity->stats.GetAvgSum(WdStatType::LightningStrikeAB);
        return attack;
    }
    void shoot(Ref<WdAttack> attack, WdVec, WdEnemy& enemy) override {
        // It starts on the enemy itself, so the hero's place doesn't matter.
        launch(attack, enemy.pos(), enemy.pos());
    }
};
WP_SKILL(WdWpSkillLightningStrike, LightningStrike);

/// Each one of five kinds.
class WdWpSkillCandy : public WdWpRadarSkill {
  public:
    using WdWpRadarSkill::WdWpRadarSkill;
    void shoot(Ref<WdAttack> attack, WdVec from, WdEnemy& enemy) override {
        // Each candy gets its own power and look, which must not reach the others that share the
        // attack.
        Ref<WdAttack> candy = attack->Clone();
        const int drawn = WdEngineRandom::NextInt(5);
        // variants(4) has 5 entries, the skill's own row first, so each draw from 0 to 4 has its
        // row.
        Ref<RuleSkill> kind = variants(4)[size_t(drawn)];
        // Looks 0 to 4, at the last level 5 to 9: a draw of 3 becomes 8 there.
        candy->opt1 = drawn + (skill->IsMaxLevel() ? 5 : 0);
        candy->power = kind->power;
        // The lines already inflict what the skill does, so the kind's effect only counts where
        // the skill has none.
        for (WdStat& line : candy->attacks)
            if (!line.cc) line.cc = kind->cc;
        launch(candy, from, shortOf(enemy, from, walks(enemy) ? 0.05f * walkSpeed(enemy) : 0));
    }
};
WP_SKILL(WdWpSkillCandy, Candy);
}  // namespace
