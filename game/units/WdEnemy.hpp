#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdIActionActor.hpp"
#include "game/units/WdRecordUnit.hpp"

class RuleService;
class StringBundleService;
struct RuleEnemy;
struct RuleEnemySkill;
enum class WdAttackRange : int;

/// The view of an enemy.
class WdIEnemyActor : public WdIActionActor {
  public:
    virtual Ref<Object> collisionRadar() const = 0;  // what touches the body
    virtual void SetForward(WdVec pos) = 0;
    virtual void SetFaceSide(WdUnitFaceSide side) = 0;
    virtual WdUnitFaceSide GetFaceSide() const = 0;
    virtual void LookAt(WdVec to) = 0;
    virtual WdVec GetPosition() const = 0;
    virtual void OnHit(WdDamageSet& damages) = 0;
    /// Faces the hero and plays an attack.
    virtual void AttackTo(WdHero& hero, WdUnitState state) = 0;
    virtual void WalkTo(WdVec to) = 0;
    virtual void OnCcAttached(WdCc& cc) = 0;
    virtual void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) = 0;
    virtual void OnUpdateSpeed() = 0;
    virtual void SetReturnEasingDuration(float len) = 0;
    virtual void TurnCollider(bool on) = 0;
};

/// The cool-down of one attack or skill: a part of its enemy.
class WdEnemyAttackCore {
  public:
    WdEnemy& me;
    double lastAttack = 0;  // world time from which the cool-down runs
    float lastCool = 0;
    float baseCoolTime;  // seconds at ordinary attack speed
    WdUnitActionType actionType;
    bool isSkill;

    /// The basic attack is ready at once, a skill after its first cool-down.
    WdEnemyAttackCore(WdEnemy& enemy, float baseCoolTime, WdUnitActionType actionType);
    bool IsReadyToAttack(const WdTime& time);
    float UpdateCool();
    /// Orders the attack. The cool-down goes on until the attack reports its shot.
    bool FireAttack();
    void OnAttackFired();
};

class WdEnemy : public WdFightingUnit<WdEnemyEntity, WdIEnemyActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

  public:
    Ref<RuleEnemy> rule;
    bool playBirth = true;
    bool foundHero = false;    // has noticed the hero
    bool closeEnough = false;  // to the hero, to stand and fight
    bool invincible = false;
    std::map<WdUnitActionType, Ref<RuleEnemySkill>> skills;  // of the filled slots
    std::map<WdUnitActionType, WdEnemyAttackCore> attackCores;
    Ref<WdIEnemyAI> ai;

    explicit WdEnemy(Ref<WdEnemyEntity> entity);
    ~WdEnemy() override;
    /// Throws for a code without a row.
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIEnemyActor> actor);
    void RemoveActor();
    void SetPlayBirth(bool play) { playBirth = play; }
    void SetInvincible(bool on) { invincible = on; }

    int level() const { return entity->level; }
    WdUnitType type() const override { return WdUnitType::Enemy; }
    float radius() const override;
    Vec3 camFocusPos() const override;
    std::string GetName() const override;

    void WalkTo(WdVec to) override;
    WdUnitFaceSide GetFaceSide() const;
    void OnTick(const WdTime& time) override;
    /// Tells enemies near by as well when `notify` is set; they tell nobody else.
    void SetFoundHero(bool notify);
    void RefreshStat();

    // Attacks
    bool FireAttack(WdUnitActionType type);
    WdAttackRange GetAttackRange(WdUnitActionType type) const;
    void Attack(WdUnit& target, WdDamageSet& damages) override;
    /// The attack's shot has left: its cool-down starts again.
    void NotifyAttackFired(const WdUnitAction& action);
    void OnActionStart(WdUnitAction& action) {}
    void OnActionDone(WdUnitAction& action) {}

    // Life
    float Hit(WdDamageSet& damages) override;
    void Heal(float amount);
    void AddCc(Ref<WdCc> cc) override;
    void Kill() override;

  private:
    void AddSkill(WdUnitActionType type, int code);
    void OnHurt(float seconds) override;
    void SafeReleaseHurt();
    void CcHit(std::vector<WdDamage> damages);
    void die();
    void OnDead();
};
