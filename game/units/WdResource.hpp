#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdResourceEntity.hpp"
#include "game/world/WdActors.hpp"
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdUnit.hpp"

class RuleService;
class StringBundleService;
struct RuleResource;

class WdIResourceActor : public WdIUnitActor {
  public:
    virtual void OnChangeState(WdUnitState from, WdUnitState to) = 0;
    virtual void OnHit(WdDamageSet& damages) = 0;
};

/// Something that the hero's pickaxe breaks: trees, rocks, barrels, and two bombs.
class WdResource : public WdUnit {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

    WdUnitState state_ = WdUnitState::None;
    Ref<WdISharedRes> ws_;

  public:
    Ref<WdResourceEntity> entity;
    Ref<WdIResourceActor> actor;
    Ref<RuleResource> rule;
    Ref<WdIResourceCore> resourceCore;  // what follows when it breaks

    explicit WdResource(Ref<WdResourceEntity> entity);
    ~WdResource() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIResourceActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    int no() const override { return entity->no; }
    int code() const override { return entity->code; }
    WdUnitType type() const override { return WdUnitType::Resource; }
    WdVec pos() const override { return entity->pos; }
    Ref<WdIUnitActorCore> core() const override;
    WdISharedRes& ws() const override { return *ws_; }
    WdUnitState state() const override { return state_; }
    float hpRate() const override { return float(hp()) / float(totalLife()); }
    int hp() const override { return entity->hp; }
    int GetHp() const { return entity->hp; }
    int totalLife() const override;
    std::string GetName() const override;

    void SetState(WdUnitState state) override;
    void SetPosition(WdVec pos) override;
    /// The hero starts mining.
    void OnTarget(WdHero& hero) override;
    bool IsDead() const override { return entity->hp <= 0; }
    float Hit(WdDamageSet& damages) override;
};
