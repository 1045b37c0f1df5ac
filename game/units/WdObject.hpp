#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdIActionActor.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdRecordUnit.hpp"

class RuleService;
class StringBundleService;
struct RuleObject;
struct RuleObjectAttack;

class WdIObjectActor : public WdIActionActor {
  public:
    virtual void OnHit(WdDamageSet& damages) = 0;
    virtual void OnTouch(WdHero& hero) = 0;
};

/// Times the attacks of a trap: a part of its object.
class WdObjectAttackCore {
  public:
    WdObject& me;
    double lastAttack = 0;

    explicit WdObjectAttackCore(WdObject& object) : me(object) {}
    float cool() const;
    bool IsReadyToAttack(const WdTime& time) const;
    bool FireAttack();
};

/// Something in an area that can be touched, opened or walked through. Its view knows what a touch does.
class WdObject : public WdActingUnit<WdObjectEntity, WdIObjectActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

  public:
    Ref<RuleObject> rule;
    Ref<RuleObjectAttack> ruleAttack;  // of traps
    std::optional<WdObjectAttackCore> attackCore;
    Ref<WdIObjectAI> ai;

    explicit WdObject(Ref<WdObjectEntity> entity);
    ~WdObject() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIObjectActor> actor);
    void RemoveActor();

    WdUnitType type() const override { return WdUnitType::Object; }
    WdVec gatePos() const override;
    std::string GetName() const override;

    bool FireAttack(WdUnitActionType type);
    /// Hurts heroes and enemies, nothing else.
    void Attack(WdHero& hero, WdDamageSet& damages);
    void Attack(WdEnemy& enemy, WdDamageSet& damages);
    void Attack(WdUnit& unit, WdDamageSet& damages) override {}
    void OnTick(const WdTime& time) override;
    WdUnitUse use() const override { return core() ? core()->use() : WdUnitUse::None; }
    void OnTarget(WdHero& hero) override;
    bool IsDead() const override { return entity->hp <= 0; }
    void Kill() override;
};
