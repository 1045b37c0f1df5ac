#pragma once
#include "engine/draw/Drawable.hpp"

/// Looks at the world around its node, as large as the window or a part of it.
class Camera : public Component {
  public:
    float orthographicSize = 5;  // half the visible height in world units
    Color clearColor{0, 0, 0, 1};
    Color colorFilter{1, 1, 1, 1};  // multiplied; may lie above 1
    float saturation = 0;           // -100: grey, 0: as it is, 100: twice as colourful
    Rect viewport{0, 0, 1, 1};      // in shares of the window, from the lower left
    int depth = 0;                  // cameras of greater depth draw later

    /// Screen pixels have their origin at the lower left.
    Vec2 worldToScreen(Vec2 world) const;
    Vec2 screenToWorld(Vec2 screen) const;
    /// Half the width and height of what it sees.
    Vec2 halfSize() const;

    /// An active one, the last to draw; none without a world.
    static Camera* main();

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};
