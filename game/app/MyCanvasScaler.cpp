/*
 * Turns the window's size in pixels into units, and sets the canvas scale and the middle column
 * from it. Refresh does this once for each new size; onFrame and the getters all go through it, so
 * a size asked for early in a frame is already the new one.
 */
#include "game/app/MyCanvasScaler.hpp"

#include "engine/app/Device.hpp"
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
    // Fired after Refresh, so that listeners find the new sizes.
    onChangeOrientation.Fire();
}

void MyCanvasScaler::Refresh() {
    const Vec2 screen = Input::screen;
    // ScaleOf would divide by an empty window's size. An unchanged size ends here too, so a new
    // limit or overMax shows only once the window's size changes.
    if (!canvas || !defaultUI || screen.x <= 0 || screen.y <= 0 || screen == last) return;
    last = screen;
    const float scaler = ScaleOf(screen, {minWidth, minHeight});
    originSize = screen * scaler;
    float height = maxHeight;
    // At 1080 by 2400 the screen is 1600 units high: the column gets 1400, or with overMax 1600 -
    // 80 = 1520.
    if (overMax) height = std::max(height, originSize.y - 2 * safeOverMax);
    cropSize = {std::min(maxWidth, originSize.x), std::min(height, originSize.y)};
    canvas->scaleFactor = 1 / scaler;
    defaultUI->setAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    const float room = cutoutRoom(scaler);
    // The height shrinks by room and the middle sinks by half of it, so the lower edge stays where
    // it was.
    defaultUI->setSizeDelta(cropSize - Vec2{0, room});
    defaultUI->setAnchoredPosition({0, -room / 2});
}

/// What upright screens take off the top of the column, so that it clears their cutouts.
float MyCanvasScaler::cutoutRoom(float scaler) const {
    if (last.y < last.x || Device::cutouts.empty()) return 0;
    float highest = 0;
    for (const Vec2 cutout : Device::cutouts) highest = std::max(highest, cutout.y);
    const float whole = std::max(minWidth * last.y / last.x, minHeight);
    // Only what column and cutout together have too much: 1520 + 100 on a screen of 1600 gives 20,
    // while 1400 + 100 gives 0.
    return std::max(0.f, cropSize.y - (whole - highest * scaler));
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
