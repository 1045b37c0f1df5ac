#pragma once
// Small pieces of the interface that stay with units of the world.
#include "engine/ui/Graphic.hpp"
#include "game/app/GoPooler.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WdUnit.hpp"

class CanvasGroup;
class RuleService;
class StringBundleService;
class TextOutFitterLimit;
class WdBuildingWork;
class WdSpritePooler;
class WduGauge;
class WorldService;

class WduUnitGaugeBase : public GoItem {
  protected:
    AutoWired<WorldService> worldService;

  public:
    Ref<WdUnit> target;

    void Display(WdUnit& target);
    virtual void OnDisplay() {}
    virtual void OnTrace() {}  // every frame
    virtual Vec2 GetTargetPosition() const;
    /// Of a point of the world, in units around the middle of the screen.
    static Vec2 ToCanvas(Vec2 world);
    void OnGoingIntoPool() override;

  protected:
    UiRect& rt() const;

  private:
    Routine<> trace();
    Handle<> traceRoutine;
};

/// Shows only once its unit is hurt.
class WduUnitHpGauge : public WduUnitGaugeBase {
  public:
    Ref<WduGauge> hpGauge;
    bool fixedPosition = false;  // stays at `basePosition`
    Vec2 basePosition;
    float lastHpRate = 0;

    void OnDisplay() override;
    void OnTrace() override;
    Vec2 GetTargetPosition() const override;
    void fields(rec::Fields& v) override;
};

/// The more life, the wider.
class WduHeroHpGauge : public WduUnitHpGauge {
  public:
    void OnDisplay() override;
    void OnTrace() override;
    static float WidthFor(float totalLife);

  private:
    void resize();
    float totalLife = 0;
};

class WduBuildingWorkGauge : public WduUnitGaugeBase {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    Ref<Slider> slider;
    Ref<Image> icon;
    Ref<WdBuildingWork> work;

    void OnDisplay() override;
    void OnTrace() override;
    void fields(rec::Fields& v) override;
};

/// The name of what lies behind a gate.
class WduPartyGateRewardLabel : public GoItem {
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;

  public:
    Ref<TextOutFitterLimit> rewardName;

    void Display(SceneNode& target, const WdReward& reward, Vec2 offset);
    void Display(SceneNode& target, const std::string& words, Vec2 offset);
    void Hide(bool easing);
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    std::string nameOf(const WdReward& reward) const;
    Routine<> trace();
    Ref<SceneNode> target;
    Ref<CanvasGroup> cg;
    Vec2 offset;
    Handle<> traceRoutine, showRoutine;
};

/// The life of all bosses together.
class WduTotalBossHpGauge : public Component {
  public:
    Ref<WduGauge> hpGauge;

    void Display(std::vector<Ref<WdEnemy>> bosses);
    void Refresh(bool force);
    void Hide();
    void fields(rec::Fields& v) override;

  private:
    Routine<> watch();
    Vec2 place() const;
    std::vector<Ref<WdEnemy>> bosses;
    float lastHpRate = 0;
    Handle<> refreshRoutine;
};
