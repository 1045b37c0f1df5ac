#pragma once
#include "engine/draw/Drawable.hpp"

/// The darkness that lights brighten. Without an active one everything is bright and lights do nothing.
/// The shadows that it draws lie on the ground: its order is above that of the ground and below that of all
/// that stands on it.
class Lighting : public Drawable {
  public:
    Color darknessColor{1, 1, 1, 1};
    bool shadows = true;

    static Lighting* main();

    void onEnable() override;
    void onDisable() override;
    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    void fields(rec::Fields& v) override;
};

/// A round light on the ground around its node. Without a size it is that of the sky: it colours the darkness
/// itself instead of brightening it, and white changes nothing.
class Light2D : public Component {
  public:
    float size = 4;              // its radius in world units
    Color color{1, 0.8f, 0.4f};  // alpha: its strength

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};

/// A box on the ground that throws shadows, while it is enabled.
class LightBlocker : public Component {
  public:
    Vec2 size{1, 0.5f};
    Vec2 offset;

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};
