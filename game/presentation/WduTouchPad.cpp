#include "game/presentation/WduTouchPad.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Canvas.hpp"
#include "game/app/UIPresenterBase.hpp"

REGISTER(WduTouchPad);

void WduTouchPad::fields(rec::Fields& v) {
    v("inputListener", inputListener)("anchor", anchor)("core", core)("length", length);
}

void WduTouchPad::onCreate() {
    canvas = get<Canvas>();
    cg = get<CanvasGroup>();
}

void WduTouchPad::Boot(Direction onMove, std::function<void()> onDone, Touch onTouch) {
    this->onMove = std::move(onMove);
    this->onDone = std::move(onDone);
    this->onTouch = std::move(onTouch);
    inputListener->onBeginDrag.Add(this, &WduTouchPad::OnBeginDrag);
    inputListener->onTouch.Add(this, &WduTouchPad::OnTouch);
    isMoving = false;
    Clear();
}

void WduTouchPad::Clear() {
    constexpr float overEdge = 280;
    cg->alpha = hiddenAlpha;
    anchor->setAnchoredPosition({0, -App::mainUI->GetSceneSize().y / 2 + overEdge});
    core->setAnchoredPosition({});
}

Vec2 WduTouchPad::ToLocalPos(Vec2 screenPos) {
    return (screenPos - Input::screen * 0.5f) * (App::mainUI->GetSceneOriginSize().x / Input::screen.x);
}

void WduTouchPad::OnTouch(Vec3 world, Vec3 screen) { onTouch(ToLocalPos(screen.xy()), world.xy()); }

void WduTouchPad::OnBeginDrag(Ref<DragInfo> info) {
    if (info->anchorScreen.y > Input::screen.y * 0.6f) return;
    if (!inputListener->CaptureDragEvent([this](Ref<DragInfo> info) { OnDrag(info); },
                                         [this](Ref<DragInfo> info) { OnEndDrag(info); }))
        return;
    isMoving = true;
    cg->alpha = shownAlpha;
    anchorPos = ToLocalPos(info->anchorScreen);
    anchor->setAnchoredPosition(anchorPos);
    OnDrag(info);  // the finger may have been held there for a while
}

void WduTouchPad::OnDrag(Ref<DragInfo> info) {
    const Vec2 way = ToLocalPos(info->screenPos) - anchorPos;
    const float distance = way.length();
    core->setAnchoredPosition(distance > length ? way * (length / distance) : way);
    direction = distance > 0.00001f ? way / distance : Vec2{};
}

void WduTouchPad::OnEndDrag(Ref<DragInfo> info) {
    isMoving = false;
    onDone();
    Clear();
}

void WduTouchPad::onFrame() {
    if (isMoving && hiddenCount == 0 && !App::mainUI->HasPopup()) onMove(direction);
}

void WduTouchPad::Hide() {
    ++hiddenCount;
    canvas->setEnabled(false);
    if (isMoving) onDone();
}

void WduTouchPad::Show() {
    if (--hiddenCount == 0) canvas->setEnabled(true);
}

void WduTouchPad::SetHiddenAlpha(float alpha) {
    hiddenAlpha = alpha;
    if (!isMoving) cg->alpha = alpha;
}
