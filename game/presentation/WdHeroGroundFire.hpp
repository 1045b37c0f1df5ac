/*
 * Declares patches of fire on the ground and the hero field that lays them and keeps track of
 * them. The field holds its live patches in a queue, next to the hero's last place and a countdown
 * in seconds, so laying depends on both his steps and time. Each patch has its own rule, which can
 * be replaced while it burns, and its own routine.
 */
#pragma once
#include <deque>

#include "game/presentation/WdHeroField.hpp"

class Animator;
class CircleCollider;

/// A burning patch on the ground.
class WdHeroGroundFireCore : public GoItem {
    AutoWired<SoundService> soundService;

  public:
    Ref<WdUnitRadar> radar;
    Ref<WdHero> hero;
    Ref<RuleSkill> rule;

    void Boot(WdHero& hero, Ref<RuleSkill> rule, WdVec pos);
    void UpdateRule(Ref<RuleSkill> rule);
    /// `force`: at once.
    void Kill(bool force);
    void OnGoingIntoPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void play(const char* state);
    void lookFor(Ref<RuleSkill> rule);
    Routine<> tick();
    Ref<WdAttack> GetAttack(float cool) const;

    Ref<Animator> anim;
    Ref<CircleCollider> collider2D;
    Ref<WdAttackCalculator> calculator;
    Handle<> lighting;
    int animIndex = 1;  // 2: that of the last level
};

/// Leaves fire behind a walking hero.
class WdHeroGroundFire : public WdHeroField {
  public:
    Ref<WdHeroGroundFireCore> mold;

    void Boot(WdHero& hero);
    void Clear();
    void Refresh() override;

    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void listen(bool on);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
    void OnAreaEnd(WdAreaKey from, WdAreaKey to) { ClearFires(); }
    void OnSkillChange(WdSkillKey key);
    void ClearFires(bool force = true);
    void lay(WdVec pos);

    // New patches go in at one end and the oldest leave at the other, without moving those
    // between.
    std::deque<Ref<WdHeroGroundFireCore>> fires;  // the oldest first
    WdVec lastHeroPos;
    Ref<RuleSkill> rule;     // none: the hero lacks the skill
    float remainToFire = 0;  // seconds
};
