#pragma once
#include "engine/scene/SceneNode.hpp"

ENUM(WheelAxis, Z, Y, X)

/// Turns its node for ever.
class Wheel : public Component {
  public:
    float speed = 180;  // degrees a second
    WheelAxis axis{};
    void onFrame() override;
    void fields(rec::Fields& v) override;
};
