#pragma once
#include "game/area/WdBuildingEntity.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/units/WdRecordUnit.hpp"

class RuleService;
class StringBundleService;
class WdMaterialService;
struct RuleBuilding;
struct WdDamage;

/// What a building asks of its view.
class WdIBuildingActor : public WdIUnitActor {
  public:
    virtual void OnHit(const WdDamage& damage) = 0;
    virtual void OnTouch(WdHero& hero) = 0;  // its decorators open their menus
    virtual void OnWorkStart(WdBuildingWork& work) = 0;
    virtual void OnWorkDone(WdBuildingWork& work) = 0;
    virtual void PlayBornAnim() = 0;
};

/// A building: it makes things in its time and never dies.
class WdBuilding : public WdRecordUnit<WdBuildingEntity, WdIBuildingActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;
    AutoWired<WdMaterialService> materialService;

    WdVec size_, gatePos_;

  public:
    Ref<RuleBuilding> rule;

    explicit WdBuilding(Ref<WdBuildingEntity> entity) : WdRecordUnit(entity) {}
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIBuildingActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    /// Pays for a work and queues it; false when it can't be paid.
    bool AddWork(Ref<WdBuildingWork> work);
    bool ReadyWork(WdBuildingWork& work);
    void CompleteWork(WdBuildingWork& work);

    WdUnitType type() const override { return WdUnitType::Building; }
    WdVec gatePos() const override { return gatePos_; }
    WdVec size() const override { return size_; }
    WdUnitState state() const override { return WdUnitState::Idle; }
    void OnTick(const WdTime& time) override;
    WdUnitUse use() const override { return core() ? core()->use() : WdUnitUse::None; }
    void OnTarget(WdHero& hero) override;
    /// Demolishes it.
    void Kill() override;
    std::string GetName() const override;
};
