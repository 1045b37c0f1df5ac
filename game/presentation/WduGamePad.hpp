#pragma once
#include "engine/input/Input.hpp"
#include "engine/scene/Component.hpp"

/// Whom a game pad calls.
struct WduGamePadEvent : Object {
    std::function<void(Vec3)> onMove;
    std::function<void()> onDone, onTouch, onButtonX, onButtonY, onButtonB, onButtonMenu;
};

/// Keyboard and game pads.
class WduGamePad : public Component {
  public:
    Ref<WduGamePadEvent> eventPack;
    bool isMoving = false;
    Vec2 direction;

    void Boot(Ref<WduGamePadEvent> eventPack) { this->eventPack = eventPack; }

    void onEnable() override;
    void onDisable() override;
    void onFrame() override;

  private:
    void OnMove(Vec2 value);
    void OnButton(PadButton button);
};
