#pragma once
#include "game/app/GoPooler.hpp"

class Animator;

/// A ripple where the player tapped.
class WdTouchEffect : public GoItem {
  public:
    Ref<Animator> animator;
    void Play(Vec2 pos);
    void fields(rec::Fields& v) override;
};

class WdTouchEffectBox : public Component {
    AutoWired<GoPooler> goPooler;

  public:
    Ref<WdTouchEffect> mold;
    /// In the box's own units.
    void AddEffect(Vec2 pos);
    void onCreate() override;
    void fields(rec::Fields& v) override;
};
