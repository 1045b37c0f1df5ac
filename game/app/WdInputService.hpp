#pragma once
#include "engine/core/EventBusTopic.hpp"
#include "game/base/BeanContainer.hpp"

/// None: the player only touches.
ENUM(WdInputType, None, Keyboard, Gamepad)

/// With what the player steers.
class WdInputService : public Object {
  public:
    WdInputType type{};
    EventBusTopic<WdInputType> onDeviceChange;  // emptied at every start

    bool Initialize();
    /// A pad where one is connected.
    WdInputType GetCurrentDevice() const;
    void ChangeType(WdInputType type);
};
