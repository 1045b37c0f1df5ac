/*
 * Tracks which kind of device the player uses and tells the rest of the game. Four input topics
 * lead to Refresh, which calls ChangeType only when the kind differs. KeyForDevice picks texts by
 * the stored type.
 */
#include "game/app/WdInputService.hpp"

#include "engine/input/Input.hpp"
#include "game/app/TextLocale.hpp"
#include "game/base/StringBundleService.hpp"

BEAN(Service, WdInputService);

bool WdInputService::Initialize() {
    onDeviceChange.Clear();
    type = GetCurrentDevice();
    // Removing before adding keeps a second start from subscribing twice.
    listen(false);  // to a game before this one
    listen(true);
    return true;
}

void WdInputService::listen(bool on) {
    for (EventBusTopic<>* topic :
         {&Input::onOtherUsed, &Input::onControlsChanged, &Input::onDeviceLost, &Input::onDeviceRegained})
        topic->Switch(on, this, &WdInputService::Refresh);
}

void WdInputService::Refresh() {
    if (const WdInputType now = GetCurrentDevice(); now != type) ChangeType(now);
}

WdInputType WdInputService::GetCurrentDevice() const {
    switch (Input::lastUsed()) {
        case InputKind::Keys:
            return WdInputType::Keyboard;
        case InputKind::Pad:
            return WdInputType::Gamepad;
        case InputKind::Pointer:
            return WdInputType::None;
        default:
            break;
    }
    // Nothing used yet: a keyboard alone still counts as None.
    for (const InputDevice& device : Input::devices())
        if (device.enabled && device.kind != DeviceKind::Keyboard) return WdInputType::Gamepad;
    return WdInputType::None;
}

void WdInputService::ChangeType(WdInputType type) {
    // Stored first, because KeyForDevice reads it for whoever asks during the refresh or the
    // event.
    this->type = type;
    TextLocale::RefreshAll();
    onDeviceChange.Fire(type);
}

std::string WdInputService::KeyForDevice(const std::string& key) const {
    const char* endings[] = {"", ".key", ".pad"};
    // Relies on the enum's order. With Gamepad "quit" becomes "quit.pad", or stays "quit" if there
    // is no such text.
    const std::string own = key + endings[int(type)];
    return sbService->Has(own) ? own : key;
}
