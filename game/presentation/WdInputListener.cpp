#include "game/presentation/WdInputListener.hpp"

#include "engine/draw/Camera.hpp"

REGISTER(WdInputListener);

void WdInputListener::fields(rec::Fields& v) { v("eventTrigger", eventTrigger); }

void WdInputListener::onStart() {
    eventTrigger->click.Add(this, &WdInputListener::OnPointerClick);
    eventTrigger->beginDrag.Add(this, &WdInputListener::OnBeginDrag);
    eventTrigger->drag.Add(this, &WdInputListener::OnDrag);
    eventTrigger->endDrag.Add(this, &WdInputListener::OnEndDrag);
}

static Vec3 toWorld(Vec2 screen) {
    const Camera* camera = Camera::main();
    return camera ? camera->screenToWorld(screen) : Vec2{};
}

void WdInputListener::OnPointerClick(const PointerEvent& e) {
    FireTouchInfo(toWorld(e.position), e.position);
}

void WdInputListener::FireTouchInfo(Vec3 world, Vec3 screen) {
    if (!dragHandler) onTouch.Fire(world, screen);
}

void WdInputListener::move(const PointerEvent& e) {
    if (!dragInfo) return;
    dragInfo->screenPos = e.position;
    dragInfo->worldPos = toWorld(e.position);
}

void WdInputListener::OnBeginDrag(const PointerEvent& e) {
    dragInfo = make<DragInfo>();
    // Noticed only once the finger has moved: it began where it came down.
    dragInfo->anchorScreen = e.pressed;
    dragInfo->anchorWorld = toWorld(e.pressed);
    move(e);
    onBeginDrag.Fire(dragInfo);
}

void WdInputListener::OnDrag(const PointerEvent& e) {
    move(e);
    if (dragHandler) dragHandler->onDrag(dragInfo);
}

void WdInputListener::OnEndDrag(const PointerEvent& e) {
    move(e);
    // The claim ends whatever its handler does.
    if (auto claim = std::exchange(dragHandler, {})) claim->onEndDrag(dragInfo);
}

bool WdInputListener::CaptureDragEvent(Action onDrag, Action onEndDrag) {
    if (dragHandler) return false;
    dragHandler = DragHandler{std::move(onDrag), std::move(onEndDrag)};
    return true;
}
