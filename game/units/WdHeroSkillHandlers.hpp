#pragma once
// What drives the skills that a hero has equipped: the attacks, and the two passive skills that need a clock.
#include "game/world/RuleHeroRows.hpp"
#include "game/world/WdActors.hpp"
#include "game/world/WdTime.hpp"

class WdEnemy;
class WdHero;
class WdUnit;
struct WdUnitAction;

class WdIHsHandler : public Object {
  public:
    /// The enemy that the handler aims at, or none.
    virtual Ref<WdEnemy> target() const { return {}; }
    virtual void OnReadyActor() {}
    /// The view goes, or the handler is replaced.
    virtual void OnRemoveActor() {}
    virtual void ClearTarget() {}
    /// Attacks when ready; answers whether the view got an order.
    virtual bool Fire(const WdTime& time) { return false; }
    /// Chooses a target now.
    virtual Ref<WdEnemy> UpdateTarget() { return {}; }
    virtual void OnBoot(WdHero& hero) {}
    virtual void OnTick(const WdTime& time) {}
    virtual void OnDead() {}
    virtual void OnActionStart(WdUnitAction& action) {}
    /// `duration`: what remains of the attack's time.
    virtual void OnAttackFired(WdUnitAction& action, float duration) {}
    virtual void OnActionDone(WdUnitAction& action) {}
};

/// Attacks the nearest enemy that it can hit whenever the skill has cooled down.
class WdHeroMainSkillHandler : public WdIHsHandler {
  public:
    Ref<WdHero> hero;
    Ref<RuleSkill> skill;
    Ref<WdEnemy> nearest;     // of the last scan
    Ref<WdEnemy> lastTarget;  // aimed at last
    double nextCheck = 0;     // time of the next scan
    float remain = 0;         // seconds of cool-down

    WdHeroMainSkillHandler(Ref<WdHero> hero, Ref<RuleSkill> skill);
    ~WdHeroMainSkillHandler() override;
    Ref<WdEnemy> target() const override;
    void OnReadyActor() override;
    void OnRemoveActor() override;
    void ClearTarget() override;
    bool Fire(const WdTime& time) override;
    Ref<WdEnemy> UpdateTarget() override;
    void OnBoot(WdHero& hero) override;
    void OnTick(const WdTime& time) override;
    void OnAttackFired(WdUnitAction& action, float duration) override;
    virtual bool CanReduceRemainTime() const;

  private:
    Ref<WdIUnitRadar> radar;  // that the handler listens to

    bool isMain() const;
    bool IsReadyToAttack() const;
    float GetCoolTime() const;
    void FindNearestTarget(const WdTime& time);
    void OnUnitEnter(Ref<WdUnit>) { nextCheck = 0; }
    void OnUnitExit(Ref<WdUnit>) { nextCheck = 0; }
};

/// Makes the hero untouchable for a while, again and again.
class WdHeroGhostSkillHandler : public WdIHsHandler {
  public:
    Ref<WdHero> hero;
    Ref<RuleSkill> skill;
    double nextFire;  // time of the next ghost effect

    WdHeroGhostSkillHandler(Ref<WdHero> hero, Ref<RuleSkill> skill);
    void OnTick(const WdTime& time) override;
};

/// The bonus life itself is a stat.
class WdHeroBonusLifeSkillHandler : public WdIHsHandler {
  public:
    Ref<WdHero> hero;
    Ref<RuleSkill> skill;
    WdHeroBonusLifeSkillHandler(Ref<WdHero> hero, Ref<RuleSkill> skill);
};

struct WdHeroSkillFactory {
    /// None for skills that only change stats.
    static Ref<WdIHsHandler> NewSkill(WdHero& hero, RuleSkill& rule);
};
