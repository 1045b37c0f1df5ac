#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"
#include "game/units/WdItemEntity.hpp"
#include "game/world/RuleTypes.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdUnit.hpp"

class RuleService;
class StringBundleService;
struct RuleItem;
struct WdDamage;

/// An item on the ground, with all that it will have once it is owned.
struct WdDropItemEntity : Object {
    int no = 0;
    WdAreaKey area;
    WdVec pos;
    int code = 0;
    int dna = 0;  // 0 to 100
    int level = 1;
    WdItemCategory category{};
    std::vector<WdItemMagic> magics;

    int pk() const { return no; }
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdDropItemRepository : public Repository2<WdDropItemEntity> {};

class WdIDropItemActor : public WdIUnitActor {
  public:
    virtual void OnHit(const WdDamage& damage) = 0;
};

class WdDropItem : public WdUnit {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

    Ref<WdISharedRes> ws_;
    int hp_ = 100;  // 0 once collected

  public:
    Ref<WdIDropItemActor> actor;  // the bound view, or none
    Ref<RuleItem> rule;
    Ref<WdDropItemEntity> entity;

    explicit WdDropItem(Ref<WdDropItemEntity> entity) : entity(entity) {}
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIDropItemActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    int no() const override { return entity->no; }
    int code() const override { return entity->code; }
    WdUnitType type() const override { return WdUnitType::DropItem; }
    WdVec pos() const override { return entity->pos; }
    Ref<WdIUnitActorCore> core() const override { return actor ? actor->core() : nullptr; }
    WdISharedRes& ws() const override { return *ws_; }
    WdUnitState state() const override { return WdUnitState::Idle; }
    int hp() const override { return hp_; }
    float hpRate() const override { return float(hp_) / 100; }
    bool IsDead() const override { return hp_ == 0; }
    void SetPosition(WdVec pos) override;
    /// The hero has it.
    void Kill() override;
    std::string GetName() const override;
};
