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
class WdDropMaterial : public WdDroppedUnit<WdDropMaterialEntity, WdIDropMaterialActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

  public:
    Ref<RuleMaterial> rule;

    explicit WdDropMaterial(Ref<WdDropMaterialEntity> entity);
    ~WdDropMaterial() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIDropMaterialActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    WdUnitType type() const override { return WdUnitType::DropMaterial; }
    std::string GetName() const override;
};
