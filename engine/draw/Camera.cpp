#include "engine/draw/Camera.hpp"

#include "engine/draw/Stage.hpp"
#include "engine/input/Input.hpp"

REGISTER(Camera);

void Camera::onEnable() { Stage::cameras.add(this); }
void Camera::onDisable() { Stage::cameras.remove(this); }
void Camera::fields(rec::Fields& v) {
    v("orthographicSize", orthographicSize)("clearColor", clearColor)("colorFilter", colorFilter)(
        "saturation", saturation)("viewport", viewport)("depth", depth);
}

Camera* Camera::main() {
    Camera* found = nullptr;
    for (Camera* c : Stage::cameras.all())
        if (c->enabled() && (!found || c->depth >= found->depth)) found = c;
    return found;
}

Vec2 Camera::halfSize() const {
    float w = Input::screen.x * viewport.w, h = Input::screen.y * viewport.h;
    return {orthographicSize * (h > 0 ? w / h : 1), orthographicSize};
}

Vec2 Camera::worldToScreen(Vec2 world) const {
    Vec2 half = halfSize(), from = world - node().position();
    return Input::screen * Vec2{viewport.x + viewport.w * (from.x / half.x + 1) / 2,
                                viewport.y + viewport.h * (from.y / half.y + 1) / 2};
}

Vec2 Camera::screenToWorld(Vec2 screen) const {
    Vec2 half = halfSize();
    float x = (screen.x / Input::screen.x - viewport.x) / viewport.w;
    float y = (screen.y / Input::screen.y - viewport.y) / viewport.h;
    return node().position() + Vec2{(x * 2 - 1) * half.x, (y * 2 - 1) * half.y};
}
