#pragma once
#include "engine/draw/Drawable.hpp"

/// The darkness that lights brighten. Without an active one everything is bright and lights do nothing.
class Lighting : public Component {
  public:
    Color darknessColor{1, 1, 1, 1};
    bool shadows = true;

    static Lighting* main();

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};

/// A round light on the ground around its node.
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
