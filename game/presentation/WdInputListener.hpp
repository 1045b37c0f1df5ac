#pragma once
#include "engine/ui/Pointer.hpp"

/// One drag over the world, from its beginning to its end.
struct DragInfo : Object {
    Vec3 worldPos;  // under the pointer now
    Vec2 screenPos;
    Vec3 anchorWorld;  // where it began
    Vec2 anchorScreen;
};

/// The surface behind all buttons, as large as the screen. Who wants a drag for itself claims it while it is
/// told of its beginning; taps are silent meanwhile.
class WdInputListener : public Component {
  public:
    using Action = std::function<void(Ref<DragInfo> info)>;
    struct DragHandler {
        Action onDrag, onEndDrag;
    };

    Ref<EventTrigger> eventTrigger;
    EventBusTopic<Vec3, Vec3> onTouch;  // in the world; on the screen, in pixels
    EventBusTopic<Ref<DragInfo>> onBeginDrag;
    std::optional<DragHandler> dragHandler;
    Ref<DragInfo> dragInfo;

    /// Until the drag ends. False: somebody else has it.
    bool CaptureDragEvent(Action onDrag, Action onEndDrag);
    void FireTouchInfo(Vec3 world, Vec3 screen);

    void OnPointerClick(const PointerEvent& e);
    void OnBeginDrag(const PointerEvent& e);
    void OnDrag(const PointerEvent& e);
    void OnEndDrag(const PointerEvent& e);

    void onStart() override;
    void fields(rec::Fields& v) override;

  private:
    void move(const PointerEvent& e);
};
