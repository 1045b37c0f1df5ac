#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdIWpAttack.hpp"
#include "game/units/WdObject.hpp"
#include "game/world/WdAttack.hpp"

class RuleService;
class WdAreaService;
class WorldService;

/// How a trap hurts heroes and enemies alike, as strong as the enemies of its area.
class WdObjectAttack : public WdIWpAttack {
    AutoWired<RuleService> ruleService;
    AutoWired<WdAreaService> areaService;

  public:
    explicit WdObjectAttack(WdObject& obj) : obj(&obj), calculator(obj) {}

  protected:
    /// Strikes all heroes, then all enemies in the trap's radar.
    void MakeAttack();
    virtual void strike(WdUnit& unit) = 0;
    void hit(WdUnit& unit, float attackRate, float power);

    Ref<WdObject> obj;

  private:
    const WdStat& statLine();
    WdAttackCalculator calculator;
    std::optional<WdStat> stats;
};

/// A blow that the clip times.
class WdObAttack701 : public WdObjectAttack {
  public:
    explicit WdObAttack701(WdObject& obj) : WdObjectAttack(obj) {}
    Routine<> Run(Ref<WdUnitAction> action) override;
    void OnAnimEvent(const std::string& key) override;

  protected:
    void strike(WdUnit& unit) override;
};

/// A disk that always cuts, but nobody more than twice a second.
class WdObAttackDisk : public WdObjectAttack {
    AutoWired<WorldService> worldService;

  public:
    explicit WdObAttackDisk(WdObject& obj) : WdObjectAttack(obj) {}
    Routine<> Run(Ref<WdUnitAction> action) override;

  protected:
    void strike(WdUnit& unit) override;

  private:
    std::map<WdUnitKey, double> invincible;  // until then, in world time
};

struct WdObAttackFactory {
    /// None for a thing that doesn't hurt.
    static Ref<WdIWpAttack> NewAttack(WdObject& obj);
};
