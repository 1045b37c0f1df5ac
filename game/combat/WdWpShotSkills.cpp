// Weapons that fire one projectile after the other, and those that throw a ring.
#include "game/app/SoundService.hpp"
#include "game/combat/WdWpAttack.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdUtil.hpp"

namespace {
/// One projectile.
class WdWpSingleShot : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;
    // The three hooks below shape the shot: makeAttack builds it, raised shifts it, and afterShot
    // follows once it is out. Nothing here waits, so the enemy is read before anything else can
    // run.
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        const WdVec from = muzzle(directionTo(*enemy));
        Ref<WdAttack> attack = makeAttack();
        // The same offset goes on both ends, so raising a shot doesn't tilt its path.
        FireProjectile(attack->Clone(), from + raised(), aim(enemy->pos()) + raised());
        notifyFired();
        afterShot();
        // Without a co_return or co_await this would be no coroutine, and it would have to return
        // a Routine by hand.
        co_return;
    }

  protected:
    virtual Ref<WdAttack> makeAttack() {
        Ref<WdAttack> attack = makeEvolving(WdSkillType::None);
        // OnFire sends a single projectile whatever count says, so the number travels along in
        // opt2 instead.
        attack->opt2 = attack->count;
        return attack;
    }
    virtual WdVec raised() const { return {}; }
    virtual void afterShot() {}
};

// Takes all its behaviour from the base. Inherited constructors keep the access they have there,
// so it doesn't matter that the using line stands in the private part.
class WdWpSkillIceBolt : public WdWpSingleShot {
    using WdWpSingleShot::WdWpSingleShot;
};
WP_SKILL(WdWpSkillIceBolt, IceBolt);

class WdWpSkillBullet : public WdWpSingleShot {
    AutoWired<SoundService> soundService;

  public:
    using WdWpSingleShot::WdWpSingleShot;
    // Runs once for a shot, after the projectile was fired and the firing was reported.
    void afterShot() override { soundService->PlayFx("gun", true); }
};
WP_SKILL(WdWpSkillBullet, Bullet);

class WdWpSkillRollingStone : public WdWpSingleShot {
  public:
    using WdWpSingleShot::WdWpSingleShot;
    Ref<WdAttack> makeAttack() override {
        Ref<WdAttack> attack = MakeDefaultAttack(WdSkillType::Duplicator);
        // Here the count goes into opt1, not into opt2 as in the base.
        attack->opt1 = attack->count;
        return attack;
    }
};
WP_SKILL(WdWpSkillRollingStone, RollingStone);

class WdWpSkillBeam : public WdWpSingleShot {
  public:
    using WdWpSingleShot::WdWpSingleShot;
    Ref<WdAttack> makeAttack() override {
        Ref<WdAttack> attack = MakeDefaultAttack(WdSkillType::None);
        // The bonus adds to one before it multiplies: a sum of 0.2 makes 1.2 times the rate, and a
        // sum of zero leaves it as it is.
        attack->attackRate *= 1 + hero->entity->stats.GetAvgSum(WdStatType::BeamAB);
        // Outside a Party world the beam stays at 1, however far the skill has evolved.
        attack->opt1 = hero->ws().type() == WorldType::Party ? evolution() : 1;
        attack->range = hitRange();
        return attack;
    }
    WdVec raised() const override { return {0, 0.5f}; }
};
WP_SKILL(WdWpSkillBeam, Beam);

// --- One after the other

constexpr double serial = 0.15;  // seconds between two shots

class WdWpSkillCarrot : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;
    // The routine itself waits between the shots, so it ends after the whole volley: with a count
    // of 3 after three pauses, about 0.45 seconds. The enemy is read before the first pause and
    // not again, so the later shots don't depend on it.
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        const WdVec from = muzzle(directionTo(*enemy));
        Ref<WdAttack> attack = makeEvolving(WdSkillType::Repeater);
        WdVec to = enemy->pos();
        for (int i = 0; i < attack->count; ++i) {
            // Feeds the last target back into aim, so the target can change from shot to shot
            // while the starting point stays.
            to = aim(to);
            FireProjectile(attack, from, to);
            notifyFired();
            co_await seconds(serial);
        }
    }
};
WP_SKILL(WdWpSkillCarrot, Carrot);

/// Every so many cards, one is stronger.
class WdWpSkillMagicCard : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        const WdVec from = muzzle(directionTo(*enemy));
        Ref<WdAttack> attack = MakeDefaultAttack(WdSkillType::Repeater);
        attack->opt1 = skill->IsMaxLevel() ? 3 : 1;
        // A term of zero means that no card is stronger; the test below must check for it first,
        // as a remainder by zero is undefined.
        const int term = WdUtil::RoundToEven(skill->v1);
        WdVec to = enemy->pos();
        for (int i = 0; i < attack->count; ++i) {
            to = aim(to);
            // Comes before the test, so this card is counted in. The count belongs to the hero,
            // not to the volley: with a term of 5 the cycle runs on from one volley to the next.
            hero->AddAttackCount();
            // A copy for each card, or the changes for a strong one would stay on all that follow.
            Ref<WdAttack> card = attack->Clone();
            if (term != 0 && hero->attackCount % term == 0) {
                card->opt2 = 1;
                ++card->opt1;
                // Sets the rate instead of multiplying it: a v2 of 100 gives 2. At the highest
                // level opt1 goes from 3 to 4 for such a card, else from 1 to 2.
                card->attackRate = skill->v2 / 100 + 1;
            }
            FireProjectile(card, from, to);
            notifyFired();
            co_await seconds(serial);
        }
    }
};
WP_SKILL(WdWpSkillMagicCard, MagicCard);

class WdWpSkillBone : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<WdAttack> attack = makeEvolving(WdSkillType::Repeater);
        attack->ricochet = WdUtil::Round(skill->v1);
        attack->ricochetReduce = skill->v2;
        // The volley isn't awaited here, so OnFire is through while the bones still come.
        goOn(Fire(muzzle(directionTo(*enemy)), enemy->pos(), attack));
        co_return;
    }

  private:
    using WdWpAttackProjectile::Fire;
    // Both points are fixed at the start, so the bones follow one line even if the enemy walks
    // away. The parameters are values, since the routine outlives the call that made them. The
    // using line above keeps the inherited Fire overloads from being hidden by this one.
    Routine<> Fire(WdVec from, WdVec to, Ref<WdAttack> attack) {
        for (int i = 0; i < attack->count; ++i) {
            FireProjectile(attack, from, to);
            notifyFired();
            co_await seconds(serial);
        }
    }
};
WP_SKILL(WdWpSkillBone, Bone);

/// Nobody knows how many capsules come, and what is in them.
class WdWpSkillGacha : public WdWpAttackProjectile {
  public:
    using WdWpAttackProjectile::WdWpAttackProjectile;
    // The random part is drawn once for the volley, and the hero's repeater is added on top of it.
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        const int count = WdEngineRandom::Range(skill->count, skill->count + WdUtil::Round(skill->v1)) +
                          hero->entity->stats.repeater;
        goOn(Fire(count, directionTo(*enemy), MakeDefaultAttack(WdSkillType::None), variants(3)));
        co_return;
    }

  private:
    using WdWpAttackProjectile::Fire;
    Routine<> Fire(int count, WdVec direction, Ref<WdAttack> attack, std::vector<Ref<RuleSkill>> skills) {
        for (int i = 0; i < count; ++i) {
            // Half of the drawn degrees, turned into radians: a draw of 30 becomes 15 degrees,
            // about 0.26. So the capsules spread at most 15 degrees to either side.
            const WdVec side =
                direction.Rotate(WdRandom::instance().Range(-30.f, 30.f) * 0.5f * 0.017453292f);
            const WdVec from = hero->pos() + side * 0.25f;
            Ref<WdAttack> capsule = attack->Clone();
            // The draw picks both the look in opt1 and the entry of skills, so that list needs an
            // entry for every number that can be drawn. At the highest level opt1 is 5 whatever
            // was drawn, but the cc still follows the draw.
            const int drawn = WdEngineRandom::NextInt(4);
            capsule->opt1 = skill->IsMaxLevel() ? 5 : drawn + 1;
            // Lines without a cc stay without one; the others take that of the drawn skill.
            for (WdStat& line : capsule->attacks)
                if (line.cc) line.cc = skills[size_t(drawn)]->cc;
            log::debug(str(capsule->opt1));
            FireProjectile(capsule, from, from + side);
            notifyFired();
            hero->AddAttackCount();
            co_await seconds(0.1);
        }
    }
};
WP_SKILL(WdWpSkillGacha, Gacha);

// --- Rings

class WdWpSkillBoomerang : public WdWpRadialProjectile {
    using WdWpRadialProjectile::WdWpRadialProjectile;
};
WP_SKILL(WdWpSkillBoomerang, Boomerang);

class WdWpSkillSwordAura : public WdWpRadialProjectile {
  public:
    using WdWpRadialProjectile::WdWpRadialProjectile;
    // The one difference from the plain ring: it names no kind of arrow bonus, where Boomerang
    // keeps the answer of the base.
    WdSkillType GetArrowBonus() override { return WdSkillType::None; }
};
WP_SKILL(WdWpSkillSwordAura, SwordAura);
}  // namespace
