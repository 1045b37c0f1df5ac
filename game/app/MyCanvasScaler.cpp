#include "game/app/MyCanvasScaler.hpp"

#include "engine/input/Input.hpp"

REGISTER(MyCanvasScaler);

void MyCanvasScaler::fields(rec::Fields& v) {
    v("canvas", canvas)("defaultUI", defaultUI)("minWidth", minWidth)("maxWidth", maxWidth);
    v("minHeight", minHeight)("maxHeight", maxHeight)("overMax", overMax)("safeOverMax", safeOverMax);
}

void MyCanvasScaler::onCreate() {
    main = this;
    portrait = Input::screen.x < Input::screen.y;
    Refresh();
}

void MyCanvasScaler::onFrame() {
    Refresh();
    const bool now = Input::screen.x < Input::screen.y;
    if (now == portrait) return;
    portrait = now;
    onChangeOrientation.Fire();
}

void MyCanvasScaler::Refresh() {
    const Vec2 screen = Input::screen;
    if (!canvas || !defaultUI || screen.x <= 0 || screen.y <= 0 || screen == last) return;
    last = screen;
    const float scaler = std::max(minWidth / screen.x, minHeight / screen.y);
    originSize = screen * scaler;
    float height = maxHeight;
    if (overMax) height = std::max(height, originSize.y - 2 * safeOverMax);
    cropSize = {std::min(maxWidth, originSize.x), std::min(height, originSize.y)};
    canvas->scaleFactor = 1 / scaler;
    defaultUI->setAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    defaultUI->setSizeDelta(cropSize);
    defaultUI->setAnchoredPosition({});
}

Vec2 MyCanvasScaler::GetCropSize() {
    Refresh();  // the window may have changed in this frame
    return cropSize;
}

Vec2 MyCanvasScaler::GetOriginSize() {
    Refresh();
    return originSize;
}

float MyCanvasScaler::GetScale() { return GetOriginSize().x / Input::screen.x; }
