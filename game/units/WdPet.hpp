/*
 * A pet as a unit around its saved record, with a view that shows it and a part that picks targets
 * and times attacks. Orders such as walks and attacks go on to the view and come to nothing while
 * none is bound. The attack part reaches the pet's state, stats and rule through a reference back
 * to it. When a shot leaves, the notification passes to that part, which then books the time that
 * the next wait counts from.
 */
#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdIActionActor.hpp"
#include "game/units/WdPetEntity.hpp"
#include "game/units/WdRecordUnit.hpp"

class RuleService;
class StringBundleService;
struct RulePet;

class WdIPetActor : public WdIActionActor {
  public:
    virtual void StopAction() = 0;
    virtual void SetFaceSide(WdUnitFaceSide side) = 0;
    virtual void LookAt(WdVec to) = 0;
    virtual void OnHit(WdDamageSet& damages) = 0;
    virtual void AttackTo(WdEnemy& enemy) = 0;
    virtual void WalkTo(WdVec to) = 0;
    virtual void OnCcAttached(WdCc& cc) = 0;
    // Gets the effects that ended in one list, while those that came are told one by one.
    virtual void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) = 0;
    virtual void OnUpdateSpeed() = 0;
    virtual void TurnCollider(bool on) = 0;
};

/// Finds a pet's target through the main hero's radar and times its attacks: a part of its pet.
class WdPetAttackCore {
  public:
    // Refers to the pet that holds this part, so the part must not be copied into another pet.
    WdPet& me;
    // The target held on to, and the enemy that the last full look found.
    Ref<WdEnemy> lastTarget, nearest;
    double lastAttack = 0;
    double nextCheck = 0;
    // Written by UpdateCool and read by OnAttackFired, so a readiness check has to come before the
    // shot that it times.
    float lastCool = 0;

    explicit WdPetAttackCore(WdPet& pet) : me(pet) {}
    /// Looks around at most ten times a second.
    void FindNearestTarget(const WdTime& time);
    void Clear();
    float UpdateCool();
    bool IsReadyToAttack(const WdTime& time);
    bool MakeAttack();
    void OnAttackFired();
};

/// Follows its owner and attacks what the main hero sees. Hits don't hurt it.
class WdPet : public WdFightingUnit<WdPetEntity, WdIPetActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

    WdVec direction_;
    bool deathTold = false;

  public:
    Ref<RulePet> rule;
    WdPetAttackCore attackCore{*this};
    // The factory can answer none, so check before use.
    Ref<WdIPetAI> ai;

    explicit WdPet(Ref<WdPetEntity> entity);
    ~WdPet() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIPetActor> actor);
    void RemoveActor();
    /// A helper, or else the main hero.
    Ref<WdHero> GetOwner() const;
    Ref<WdEnemy> target() const;
    float attackRange() const;
    int level() const { return entity->level; }

    WdUnitType type() const override { return WdUnitType::Pet; }
    WdVec direction() const override { return direction_; }
    float radius() const override;
    std::string GetName() const override;

    void WalkTo(WdVec to) override;
    void SetState(WdUnitState state) override;
    void SetPosition(WdVec pos) override;

    void OnTick(const WdTime& time) override;
    void Attack(WdUnit& target, WdDamageSet& damages) override;
    void NotifyAttackFired(const WdUnitAction& action) { attackCore.OnAttackFired(); }
    void OnActionStart(WdUnitAction& action) {}
    void OnActionDone(WdUnitAction& action) {}
    void Kill() override;

  private:
    void countDown(const WdTime& time);
    void tellDeath();
};
