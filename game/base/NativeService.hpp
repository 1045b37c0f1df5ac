#pragma once
#include <string>

#include "game/base/BeanContainer.hpp"

/// What the game asks of the device on which it runs.
class NativeService : public Object {
  public:
    /// Two capital letters; "UN" for a device that doesn't tell.
    std::string GetCountryCode() const;
};
