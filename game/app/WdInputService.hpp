#pragma once
#include "engine/core/EventBusTopic.hpp"
#include "game/base/BeanContainer.hpp"

class StringBundleService;

/// None: the player only touches.
ENUM(WdInputType, None, Keyboard, Gamepad)

/// With what the player steers: what he used last. All help on the screen follows it.
class WdInputService : public Object {
    AutoWired<StringBundleService> sbService;

  public:
    WdInputType type{};
    EventBusTopic<WdInputType> onDeviceChange;  // emptied at every start

    bool Initialize();
    /// Before anything was used: a pad where one is connected.
    WdInputType GetCurrentDevice() const;
    void ChangeType(WdInputType type);
    /// Of a text that has versions ending in ".key" and ".pad", the one for what the player has in hand.
    std::string KeyForDevice(const std::string& key) const;

  private:
    void Refresh();
    void listen(bool on);
};
