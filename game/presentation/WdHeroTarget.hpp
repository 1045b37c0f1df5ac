#pragma once
// The mark on what the main hero aims at.
#include "engine/draw/SpriteRenderer.hpp"
#include "game/base/Ease.hpp"
#include "game/units/WdHero.hpp"

class RuleScript;

/// The looks of a mark, which follows its target. It hangs three levels below the root of the hero's view.
class WdHeroTarget : public Component {
  public:
    Ref<WdUnit> target;

    void SetTarget(Ref<WdUnit> unit);
    void Show(float duration) { fade(EaseType::easeOutQuad, duration, 1); }
    void Hide(float duration) { fade(EaseType::easeInQuad, duration, 0); }
    void onEnable() override;

  protected:
    virtual std::vector<Ref<SpriteRenderer>> sprites() const = 0;
    /// The way to a new target has begun, and is at `v` of 1.
    virtual void beginMove() {}
    virtual void onMove(float v) {}

  private:
    Vec2 GetTargetPosition() const;
    Routine<> TraceTarget();
    Routine<> moveOver(Vec2 from);
    void fade(EaseType ease, float duration, float to);
    Routine<> fadeTo(EaseType ease, float duration, float to);
    Handle<> traceRoutine, opacityRoutine;
};

class WdHeroTargetArrow : public WdHeroTarget {
  public:
    Ref<SpriteRenderer> arrow;
    void fields(rec::Fields& v) override;

  protected:
    std::vector<Ref<SpriteRenderer>> sprites() const override { return {arrow}; }
};

/// Four corners that breathe around the target.
class WdHeroTargetRect : public WdHeroTarget {
  public:
    Ref<SpriteRenderer> tl, tr, bl, br;
    Vec2 targetSize{1, 1};

    void onEnable() override;
    void fields(rec::Fields& v) override;

  protected:
    std::vector<Ref<SpriteRenderer>> sprites() const override { return {tl, tr, bl, br}; }
    void beginMove() override;
    void onMove(float v) override;

  private:
    Routine<> PlayIdle();
    void spread(Vec2 distance);
    Vec2 fromSize, toSize{1, 1};
};

class WdHeroTargetMarker : public Component {
  public:
    Ref<SceneNode> anchor;
    Ref<WdHeroTarget> rectTarget;
    Ref<WdHero> hero;

    void Boot(WdHero& hero);
    /// Nothing happens for helpers.
    void SetTarget(Ref<WdUnit> unit);
    void fields(rec::Fields& v) override;

  private:
    void OnScriptPlayStart(Ref<RuleScript> script) { anchor->setLocalPosition({0, 100}); }
    void OnScriptPlayDone(Ref<RuleScript> script) { anchor->setLocalPosition({}); }
};
