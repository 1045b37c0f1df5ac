/*
 * Joins the stored record of a breakable object with its rule, its view and its reaction to
 * breaking. Life is kept in the entity alone, while the state lives here and is not stored with
 * it. Boot fills in the rule and the core, and the view may come and go through SetActor and
 * RemoveActor.
 */
#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdRecordUnit.hpp"
#include "game/units/WdResourceEntity.hpp"

class RuleService;
class StringBundleService;
struct RuleResource;

class WdIResourceActor : public WdIUnitActor {
  public:
    virtual void OnChangeState(WdUnitState from, WdUnitState to) = 0;
    virtual void OnHit(WdDamageSet& damages) = 0;
};

/// Something that the hero's pickaxe breaks: trees, rocks, barrels, and two bombs.
class WdResource : public WdRecordUnit<WdResourceEntity, WdIResourceActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

    // Stays None until Boot makes it Idle.
    WdUnitState state_ = WdUnitState::None;

  public:
    // Null until Boot, so totalLife and hpRate can't be asked before it.
    Ref<RuleResource> rule;
    Ref<WdIResourceCore> resourceCore;  // what follows when it breaks

    explicit WdResource(Ref<WdResourceEntity> entity);
    ~WdResource() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIResourceActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    WdUnitType type() const override { return WdUnitType::Resource; }
    WdUnitState state() const override { return state_; }
    // Both sides become float first, as whole numbers would give 0 for 3 of 4 hp instead of 0.75.
    float hpRate() const override { return float(hp()) / float(totalLife()); }
    int hp() const override { return entity->hp; }
    int GetHp() const { return entity->hp; }
    int totalLife() const override;
    std::string GetName() const override;

    void SetState(WdUnitState state) override;
    WdUnitUse use() const override { return WdUnitUse::Work; }
    /// The hero starts mining.
    void OnTarget(WdHero& hero) override;
    bool IsDead() const override { return entity->hp <= 0; }
    float Hit(WdDamageSet& damages) override;
};
