#pragma once
#include "engine/ui/Graphic.hpp"
#include "game/app/GoPooler.hpp"

class Slider;

/// A bar that marks what it has just lost in white and what it has won in a lighter shade; the mark shrinks
/// away.
class WduGauge : public GoItem {
  public:
    Ref<Image> foreground, overlay;
    float overlayDelay = 0.1f, overlayDuration = 0.1f;
    Ref<UiRect> rt, parent;
    Ref<Slider> slider;
    float lastValue = 0;

    void SetValue(int total, int current, bool easing) {
        SetValue(total == 0 ? 0 : float(current) / float(total), easing);
    }
    void SetValue(float value, bool easing);

    void OnGettingOutPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void mark(Vec2 side, float x, float width, Color color);
    Routine<> shrink();
    Handle<> gaugeRoutine;
};
