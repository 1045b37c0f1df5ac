#include "game/story/WdSceneShot.hpp"

#include "engine/draw/Sprite.hpp"
#include "engine/input/Input.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/views/WdUnitActorCore.hpp"

// In world units at zoom 1
static constexpr float balloon = 1.7f, margin = 0.4f;

Rect WdSceneShot::bounds() const {
    Vec2 low{1e6f, 1e6f}, high{-1e6f, -1e6f};
    for (const Ref<WdUnit>& unit : people) {
        if (!unit) continue;
        const Vec2 feet = unit->pos();
        const auto core = cast<WdUnitActorCore>(unit->core());
        const float half = core ? core->targetSize.x / 2 : unit->radius();
        const float head = core ? core->balloonAnchor()->y : feet.y + 1;
        low = {std::min(low.x, feet.x - half), std::min(low.y, feet.y)};
        high = {std::max(high.x, feet.x + half), std::max(high.y, head)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

bool WdSceneShot::Frame(const WdCamera& camera, float zoom, float part) {
    constexpr float farthest = 0.6f;
    const Vec2 room = camera.GetScreenSize() * 2, size = bounds().size();
    const float fits =
        std::min((room.x - 2 * margin) / size.x, (room.y * part - balloon - 2 * margin) / size.y);
    if (fits < farthest * zoom) return false;
    this->zoom = zoom;
    if (fits >= zoom) return true;
    // As near as it may be while each pixel of the pictures covers whole pixels of the screen
    const float pixels = Input::screen.y / (room.y * Sprite::pixelsPerUnit);
    this->zoom = pixels < 2 ? fits : std::floor(fits * pixels) / pixels;
    return true;
}

Vec3 WdSceneShot::camFocusPos() const {
    const Vec2 middle = bounds().center();
    return {middle.x, middle.y + balloon / 2 / zoom, 0};
}
