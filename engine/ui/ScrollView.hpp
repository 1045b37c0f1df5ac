#pragma once
#include "engine/ui/Pointer.hpp"
#include "engine/ui/UiRect.hpp"

/// A window onto a larger content. With the content held at its upper left, its y runs from 0 at the top to
/// content - viewport, its x from 0 to -(content - viewport).
///
/// Derived classes may replace the handling of drags.
class ScrollView : public Component, public DragHandler {
  public:
    Ref<UiRect> content;
    /// None: its own rectangle.
    Ref<UiRect> viewport;
    bool horizontal = false, vertical = true;
    /// Goes on by itself after a drag, and how much of its speed is left after a second.
    bool inertia = true;
    float decelerationRate = 0.135f;
    /// Seconds that it takes to spring back from beyond the edge; 0: it stops at the edge.
    float elasticity = 0.1f;
    /// Units a step of the mouse wheel.
    float wheelStep = 100;
    /// Units a second.
    Vec2 velocity;

    /// x from 0 at the left to 1 at the right, y from 0 at the bottom to 1 at the top.
    Vec2 normalizedPosition() const;
    void setNormalizedPosition(Vec2 position);
    void stopMovement() { velocity = {}; }
    bool dragging() const { return dragging_; }
    UiRect& view() const;

    void onPotentialDrag(const PointerEvent& e) override;
    void onBeginDrag(const PointerEvent& e) override;
    void onDrag(const PointerEvent& e) override;
    void onEndDrag(const PointerEvent& e) override;
    virtual void onWheel(Vec2 steps);
    void onLate() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    Rect contentBounds() const;
    Vec2 overshoot() const;

    bool dragging_ = false;
    Vec2 pointerStart_, contentStart_, before_;
};
