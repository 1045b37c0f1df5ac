#include "game/app/WdInputService.hpp"

#include "engine/input/Input.hpp"

BEAN(Service, WdInputService);

bool WdInputService::Initialize() {
    onDeviceChange.Clear();
    type = GetCurrentDevice();
    return true;
}

WdInputType WdInputService::GetCurrentDevice() const {
    for (const InputDevice& device : Input::devices())
        if (device.enabled && device.kind != DeviceKind::Keyboard) return WdInputType::Gamepad;
    return WdInputType::None;
}

void WdInputService::ChangeType(WdInputType type) {
    this->type = type;
    onDeviceChange.Fire(type);
}
