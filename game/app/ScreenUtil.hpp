#pragma once
#include "engine/app/Device.hpp"
#include "engine/core/Log.hpp"

/// The screen that the game is played on.
struct ScreenUtil {
    static float DeviceDiagonalSizeInInches() {
        const float inches = (Device::display / Device::dpi).length();
        log::info(str("Getting device inches: ", inches));
        return inches;
    }
    /// So far the game is made for no tablet.
    static bool IsTablet() { return tablet; }
    static inline bool tablet = false;
};
