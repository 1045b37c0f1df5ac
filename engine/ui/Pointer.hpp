#pragma once
#include "engine/core/EventBusTopic.hpp"
#include "engine/scene/SceneNode.hpp"

/// In screen pixels, the origin at the lower left.
struct PointerEvent {
    Vec2 position;
    Vec2 delta;    // since the last event
    Vec2 pressed;  // where the finger came down
};

// What a component can take from the pointer. An event goes to the topmost thing hit; if nothing on its node
// takes it, to the nearest node above it where something does. There every component that takes it gets it.

class ClickHandler {
  public:
    virtual ~ClickHandler() = default;
    /// Pressed and released here, without a drag in between.
    virtual void onClick(const PointerEvent&) = 0;
    virtual void onPress(const PointerEvent&) {}
    /// Also when the press turns into somebody else's drag.
    virtual void onRelease(const PointerEvent&) {}
};

class DragHandler {
  public:
    virtual ~DragHandler() = default;
    virtual void onPotentialDrag(const PointerEvent&) {}  // the finger came down
    virtual void onBeginDrag(const PointerEvent&) {}      // it moved far enough
    virtual void onDrag(const PointerEvent&) {}
    virtual void onEndDrag(const PointerEvent&) {}

    /// Hands an event on to all handlers on all nodes above, nearest first.
    static void passUp(SceneNode& from, void (DragHandler::*event)(const PointerEvent&),
                       const PointerEvent& e);
};

/// Reports what the pointer does on its node.
class EventTrigger : public Component, public ClickHandler, public DragHandler {
  public:
    EventBusTopic<const PointerEvent&> click, beginDrag, drag, endDrag;

    void onClick(const PointerEvent& e) override { click.Fire(e); }
    void onBeginDrag(const PointerEvent& e) override { beginDrag.Fire(e); }
    void onDrag(const PointerEvent& e) override { drag.Fire(e); }
    void onEndDrag(const PointerEvent& e) override { endDrag.Fire(e); }
};
