#include "game/presentation/WduGamePad.hpp"

REGISTER(WduGamePad);

void WduGamePad::onEnable() {
    Input::onMove.Add(this, &WduGamePad::OnMove);
    Input::onButton.Add(this, &WduGamePad::OnButton);
}

void WduGamePad::onDisable() {
    Input::onMove.Remove(this, &WduGamePad::OnMove);
    Input::onButton.Remove(this, &WduGamePad::OnButton);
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
