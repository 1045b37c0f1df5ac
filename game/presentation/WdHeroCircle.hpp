#pragma once
#include "engine/motion/Collider.hpp"
#include "game/presentation/WdHeroField.hpp"

class Animator;

/// Circles its hero and burns whom it touches, once for each touch.
class WdHeroCircleOrb : public GoItem, public TriggerHandler {
    AutoWired<SoundService> soundService;

  public:
    float speed = 60;  // degrees per second
    Ref<WdHero> hero;
    Ref<RuleSkill> rule;

    void Boot(WdHero& hero, Ref<RuleSkill> rule, float angle, int index);
    void onTriggerEnter(Collider& other) override;
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void place();
    Ref<Animator> anim;
    Ref<WdAttackCalculator> calculator;
    float run = 0;  // angle in degrees
    float circleSpeed = 60;
};

/// A ring of orbs.
class WdHeroCircle : public WdHeroField {
  public:
    Ref<WdHeroCircleOrb> orbFire;  // the template
    Ref<SceneNode> anchor;
    std::vector<Ref<WdHeroCircleOrb>> orbs;

    void Boot(WdHero& hero);
    void Clear();
    void Refresh() override { RefreshOrbs(); }
    void fields(rec::Fields& v) override;

  private:
    void listen(bool on);
    void RefreshOrbs();
    void returnOrbs();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { RefreshOrbs(); }
    void OnAreaEnd(WdAreaKey from, WdAreaKey to) { returnOrbs(); }
    void OnSkillChange(WdSkillKey key) { RefreshOrbs(); }
};
