#pragma once
#include "engine/input/Input.hpp"
#include "engine/scene/Component.hpp"
#include "game/app/WdInputService.hpp"

/// Whom a game pad calls.
struct WduGamePadEvent : Object {
    std::function<void(Vec3)> onMove;
    std::function<void()> onDone, onTouch, onButtonX, onButtonY, onButtonB, onButtonMenu;
    std::function<void(WdInputType)> onChangeDevice;
};

/// Keyboard and game pads.
class WduGamePad : public Component {
  public:
    WdInputType inputType{};
    Ref<WduGamePadEvent> eventPack;
    bool isMoving = false;
    Vec2 direction;

    void Boot(Ref<WduGamePadEvent> eventPack);
    /// What the player has in hand: a pad rather than a keyboard.
    void RefreshTarget(bool fireEvent);

    void onEnable() override;
    void onDisable() override;
    void onFrame() override;

  private:
    void OnMove(Vec2 value);
    void OnButton(PadButton button);
    void OnControlsChanged() { RefreshTarget(true); }
};
