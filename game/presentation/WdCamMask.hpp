#pragma once
#include "engine/draw/SpriteRenderer.hpp"

/// Covers the whole view in one colour. Fades run in real time and go on from the present colour.
class WdCamMask : public Component {
  public:
    Ref<SpriteRenderer> rd;

    /// 1: nothing of the world can be seen.
    float opacity() const { return node().active() ? rd->color.a : 0; }
    void FillColor(Color color);
    /// To black.
    void FadeOut(float duration);
    /// To the world.
    void FadeIn(float duration);
    void fields(rec::Fields& v) override;

  private:
    Routine<> fade(float delay, float duration, Color to);
    Handle<> fadeRoutine;
};
