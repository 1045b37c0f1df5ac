#pragma once
#include <functional>

#include "engine/ui/Canvas.hpp"
#include "engine/ui/Graphic.hpp"

/// A backdrop that drifts slowly and fades in and out.
class WduUnlockBg : public Component {
  public:
    using Action = std::function<void()>;
    Ref<Image> background;
    Vec2 velocity;  // in parts of the picture a second

    void Show();
    void Display(Action onDone);
    void Hide(Action onDone);
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> appear(Action onDone);
    Routine<> disappear(Action onDone);
    Vec2 offset;
    Ref<CanvasGroup> canvasGroup;
    Handle<> alphaRoutine;
};
