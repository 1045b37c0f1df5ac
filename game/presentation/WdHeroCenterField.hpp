#pragma once
#include "game/presentation/WdHeroField.hpp"

class WdPtDcSizing;

/// The field itself: hurts all enemies in it, again and again.
class WdHeroCenterFieldCore : public Component {
    AutoWired<SoundService> soundService;
    AutoWired<RuleService> ruleService;

  public:
    Ref<WdPtDcSizing> sizing;
    Ref<WdUnitRadar> radar;
    Ref<WdHero> hero;
    Ref<RuleSkill> rule;

    void Boot(WdHero& hero, Ref<RuleSkill> rule);
    void fields(rec::Fields& v) override;

  private:
    float range() const;
    Routine<> tick();
    Ref<WdAttack> GetAttack() const;
    Ref<WdAttackCalculator> calculator;
    Handle<> tickRoutine;
};

/// A field that goes with its hero.
class WdHeroCenterField : public WdHeroField {
  public:
    Ref<WdHeroCenterFieldCore> core;

    void Boot(WdHero& hero);
    void Clear();
    void Refresh() override { RefreshField(); }
    void fields(rec::Fields& v) override;

  private:
    void listen(bool on);
    void RefreshField();
    void hide();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { RefreshField(); }
    void OnAreaEnd(WdAreaKey from, WdAreaKey to) { hide(); }
    void OnSkillUpdated(WdSkillKey key) { RefreshField(); }
};
