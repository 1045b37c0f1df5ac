#include "game/presentation/WduGamePad.hpp"

REGISTER(WduGamePad);

void WduGamePad::onEnable() {
    Input::onMove.Add(this, &WduGamePad::OnMove);
    Input::onButton.Add(this, &WduGamePad::OnButton);
    Input::onControlsChanged.Add(this, &WduGamePad::OnControlsChanged);
    Input::onDeviceLost.Add(this, &WduGamePad::OnControlsChanged);
    Input::onDeviceRegained.Add(this, &WduGamePad::OnControlsChanged);
}

void WduGamePad::onDisable() {
    Input::onMove.Remove(this, &WduGamePad::OnMove);
    Input::onButton.Remove(this, &WduGamePad::OnButton);
    Input::onControlsChanged.Remove(this, &WduGamePad::OnControlsChanged);
    Input::onDeviceLost.Remove(this, &WduGamePad::OnControlsChanged);
    Input::onDeviceRegained.Remove(this, &WduGamePad::OnControlsChanged);
}

void WduGamePad::Boot(Ref<WduGamePadEvent> eventPack) {
    this->eventPack = eventPack;
    inputType = WdInputType::None;
    RefreshTarget(false);
}

void WduGamePad::RefreshTarget(bool fireEvent) {
    if (!eventPack) return;
    WdInputType type = WdInputType::None;
    for (const InputDevice& device : Input::devices()) {
        if (!device.enabled) continue;
        if (device.kind != DeviceKind::Keyboard) {
            type = WdInputType::Gamepad;
            break;
        }
        type = WdInputType::Keyboard;
    }
    if (std::exchange(inputType, type) != type && fireEvent) eventPack->onChangeDevice(type);
}

void WduGamePad::OnMove(Vec2 value) {
    direction = value.normalized();
    const bool wasMoving = std::exchange(isMoving, value.length2() > 0);
    if (wasMoving && !isMoving && eventPack) eventPack->onDone();
}

void WduGamePad::OnButton(PadButton button) {
    if (!eventPack) return;
    switch (button) {
        case PadButton::A:
            return eventPack->onTouch();
        case PadButton::B:
            return eventPack->onButtonB();
        case PadButton::X:
            return eventPack->onButtonX();
        case PadButton::Y:
            return eventPack->onButtonY();
        case PadButton::Menu:
            return eventPack->onButtonMenu();
    }
}

void WduGamePad::onFrame() {
    if (eventPack && isMoving) eventPack->onMove(direction);
}
