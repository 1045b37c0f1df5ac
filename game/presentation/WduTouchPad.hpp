#pragma once
#include "game/presentation/WdInputListener.hpp"

class Canvas;
class CanvasGroup;
class UiRect;

/// A stick that appears under the finger, anywhere in the lower part of the screen.
class WduTouchPad : public Component {
  public:
    using Direction = std::function<void(Vec3)>;
    using Touch = std::function<void(Vec2 local, Vec2 world)>;

    // Authored
    Ref<WdInputListener> inputListener;
    Ref<UiRect> anchor, core;  // the stick's base and its knob
    float length = 64;         // how far the knob follows the finger

    Vec2 anchorPos;
    Vec3 direction;  // length 1, or zero
    bool isMoving = false;

    void Boot(Direction onMove, std::function<void()> onDone, Touch onTouch);
    /// Calls of both come in pairs.
    void Hide();
    void Show();
    void SetShownAlpha(float alpha) { shownAlpha = alpha; }
    void SetHiddenAlpha(float alpha);
    float ClearAlpha() const { return hiddenAlpha; }
    void FireDone() const { onDone(); }
    void FireMoving(float x, float y) const { onMove({x, y}); }
    bool UseKeyboard() const { return false; }
    /// From screen pixels to units around the middle of the screen.
    static Vec2 ToLocalPos(Vec2 screenPos);

    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void Clear();
    void OnTouch(Vec3 world, Vec3 screen);
    void OnBeginDrag(Ref<DragInfo> info);
    void OnDrag(Ref<DragInfo> info);
    void OnEndDrag(Ref<DragInfo> info);

    Ref<Canvas> canvas;
    Ref<CanvasGroup> cg;
    Direction onMove;
    std::function<void()> onDone;
    Touch onTouch;
    int hiddenCount = 0;
    float shownAlpha = 1, hiddenAlpha = 0.05f;
};
