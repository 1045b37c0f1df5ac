#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdDropMaterialEntity.hpp"
#include "game/units/WdRecordUnit.hpp"

class RuleService;
class StringBundleService;
struct RuleMaterial;

class WdIDropMaterialActor : public WdIUnitActor {
  public:
    virtual void OnHit(const WdDamage& damage) = 0;
};

/// A material, coins or a heart on the ground. Its view takes it to the hero and then ends it.
class WdDropMaterial : public WdRecordUnit<WdDropMaterialEntity, WdIDropMaterialActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

    int hp_ = 100;  // 0: picked up

  public:
    Ref<RuleMaterial> rule;

    explicit WdDropMaterial(Ref<WdDropMaterialEntity> entity);
    ~WdDropMaterial() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIDropMaterialActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    WdUnitType type() const override { return WdUnitType::DropMaterial; }
    WdUnitState state() const override { return WdUnitState::Idle; }
    float hpRate() const override { return float(hp_) / 100; }
    int hp() const override { return hp_; }
    std::string GetName() const override;

    bool IsDead() const override { return hp_ == 0; }
    void Kill() override;
};
