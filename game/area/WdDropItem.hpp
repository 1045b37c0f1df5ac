/*
 * An item on the ground as three parts: a saved record, a repository for such records, and the
 * live unit that wraps one record and may have an actor as its view. Boot has to run before the
 * rule is used, while the name needs only the record's code.
 */
#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"
#include "game/units/WdItemEntity.hpp"
#include "game/units/WdRecordUnit.hpp"
#include "game/world/WdAreaKey.hpp"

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
    // The second key of the repository, by which all drops of one area can be read together.
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdDropItemRepository : public Repository2<WdDropItemEntity> {};

class WdIDropItemActor : public WdIUnitActor {
  public:
    virtual void OnHit(const WdDamage& damage) = 0;
};

class WdDropItem : public WdDroppedUnit<WdDropItemEntity, WdIDropItemActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;

  public:
    // Set by Boot from the record's code.
    Ref<RuleItem> rule;

    explicit WdDropItem(Ref<WdDropItemEntity> entity) : WdDroppedUnit(entity) {}
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdIDropItemActor> actor) { this->actor = actor; }
    void RemoveActor() { actor = nullptr; }

    WdUnitType type() const override { return WdUnitType::DropItem; }
    std::string GetName() const override;
};
