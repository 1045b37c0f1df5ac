#pragma once
#include "game/combat/WdWpSkillFactory.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/views/WdEffectType.hpp"

/// One attack of a hero: plays its clip, fires when the clip says so, and returns to Idle after both. As a
/// second skill beside the main one it only fires.
class WdWpAttack : public WdIWpAttack {
  public:
    Ref<WdHero> hero;
    Ref<WdUnitAction> action;
    Ref<RuleSkill> skill;
    Ref<WdProjectileAgency> prjAgency;
    bool fired = false;  // the clip has said so

    WdWpAttack(WdHero& hero, Ref<WdUnitAction> action, Ref<RuleSkill> skill,
               Ref<WdProjectileAgency> prjAgency);
    Routine<> Run(Ref<WdUnitAction> action) override;
    void OnAnimEvent(const std::string& key) override { fired = fired || key == "fire"; }
    virtual Routine<> Fire() = 0;

  protected:
    virtual bool waitsForClip() const { return true; }
    virtual bool canBeSecond() const { return true; }

    /// For what goes on when the action is over and nobody else holds the attack any more. It ends with the
    /// area: what is aimed there hits nobody elsewhere.
    void goOn(Routine<> routine) { ::run(&WdShotScene::container(), hold(this, std::move(routine))); }
    /// Restarts the cool-down.
    void notifyFired() { hero->NotifyAttackFired(*action, 0); }
    /// 2 at the skill's last level, which changes looks, else 1.
    int evolution() const { return skill->IsMaxLevel() ? 2 : 1; }
    /// The enemy that the hero aims at, or none.
    Ref<WdEnemy> targetEnemy() const { return WdUnitUtil::ToEnemy(hero->target); }
    /// Copies of the hero's physical attack lines, which inflict what the skill does.
    std::vector<WdStat> physicalLines() const;
    /// What all attacks of heroes have in common; `bonus` raises the count.
    Ref<WdAttack> newAttack(std::vector<WdStat> lines, WdSkillType bonus) const;
    /// The row's range, or that of a higher level where the hero reaches further.
    float hitRange() const;
    /// Rows of the skill's sets `code * 100 + 1` and on, behind the row itself.
    std::vector<Ref<RuleSkill>> variants(int count) const;
    /// Launches a projectile of the skill. The attack itself goes along, not a copy.
    void FireProjectile(Ref<WdAttack> attack, WdVec from, WdVec to);

    /// Of the hero's main attack.
    float mainCool() const;
    /// Units a second, also while it stands.
    static float walkSpeed(const WdEnemy& enemy);
    static bool walks(const WdEnemy& enemy) {
        return enemy.state() == WdUnitState::Walk || enemy.state() == WdUnitState::Run;
    }
    static RuleService& rules();

  private:
    static Routine<> hold(Ref<WdWpAttack> me, Routine<> routine);
};

/// Strikes the hero's target with its hands.
class WdWpMeleeAttack : public WdWpAttack {
  public:
    Ref<WdAttackCalculator> calculator;

    WdWpMeleeAttack(WdHero& hero, Ref<WdUnitAction> action, Ref<RuleSkill> skill,
                    Ref<WdProjectileAgency> prjAgency);
    Routine<> Fire() override;
    virtual Routine<> OnFire(Ref<WdEnemy> enemy) = 0;
    virtual std::vector<WdStat> GetAttacks() { return physicalLines(); }
    Ref<WdAttack> MakeDefaultAttack();

  protected:
    bool canBeSecond() const override { return false; }
    void strike(WdEnemy& enemy, WdAttack& attack);
    /// On the enemy's body; turned so that it points away from the hero.
    void FireHitEffect(Ref<WdEnemy> enemy, WdEffectType type, bool rotate);
};

/// Shoots at the hero's target.
class WdWpAttackProjectile : public WdWpAttack {
  public:
    using WdWpAttack::WdWpAttack;
    Routine<> Fire() override;
    virtual Routine<> OnFire(Ref<WdEnemy> enemy) = 0;
    /// All attack lines of the hero; those that inflict nothing inflict what the skill does.
    virtual std::vector<WdStat> GetAttacks();
    /// `arrowCount`: the stat that adds to the number of projectiles.
    Ref<WdAttack> MakeDefaultAttack(WdSkillType arrowCount);

  protected:
    /// With another look at the skill's last level.
    Ref<WdAttack> makeEvolving(WdSkillType arrowCount);
    WdVec directionTo(const WdEnemy& enemy) const { return WdUnitUtil::GetDirection(*hero, enemy); }
    WdVec muzzle(WdVec direction) const { return hero->pos() + direction * 0.25f; }
    /// Where the hero aims now; `otherwise` without a target.
    WdVec aim(WdVec otherwise) const { return hero->target ? hero->target->pos() : otherwise; }
};

/// Throws a ring of projectiles, the first one at the target.
class WdWpRadialProjectile : public WdWpAttack {
  public:
    using WdWpAttack::WdWpAttack;
    Routine<> Fire() override;
    virtual WdSkillType GetArrowBonus() { return WdSkillType::Duplicator; }
    virtual float GetRange();
    virtual std::vector<WdStat> GetAttacks() { return physicalLines(); }
};
