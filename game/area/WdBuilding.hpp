#pragma once
#include "game/area/WdBuildingEntity.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdUnit.hpp"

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
class WdBuilding : public WdUnit {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;
    AutoWired<WdMaterialService> materialService;

    Ref<WdISharedRes> ws_;
    WdVec size_, gatePos_;

  public:
    Ref<WdIBuildingActor> actor;  // the bound view, or none
    Ref<RuleBuilding> rule;
    Ref<WdBuildingEntity> entity;

    explicit WdBuilding(Ref<WdBuildingEntity> entity) : entity(entity) {}
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIBuildingActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    /// Pays for a work and queues it; false when it can't be paid.
    bool AddWork(Ref<WdBuildingWork> work);
    bool ReadyWork(WdBuildingWork& work);
    void CompleteWork(WdBuildingWork& work);

    int no() const override { return entity->no; }
    int code() const override { return entity->code; }
    WdUnitType type() const override { return WdUnitType::Building; }
    WdVec pos() const override { return entity->pos; }
    WdVec gatePos() const override { return gatePos_; }
    WdVec size() const override { return size_; }
    Ref<WdIUnitActorCore> core() const override { return actor ? actor->core() : nullptr; }
    WdISharedRes& ws() const override { return *ws_; }
    WdUnitState state() const override { return WdUnitState::Idle; }
    void SetPosition(WdVec pos) override;
    void OnTick(const WdTime& time) override;
    void OnTarget(WdHero& hero) override;
    /// Demolishes it.
    void Kill() override;
    std::string GetName() const override;
};
