#pragma once
// What the game knows of the device it runs on. The engine fills it in at its start; tests set what they
// like. The player's data folder is Files::data, the size of the window Input::screen.
#include <string>

#include "engine/core/Vec.hpp"

struct Device {
    static const std::string& version();        // of the game: "1.0.0"
    static inline std::string language = "en";  // of the system, with the country where it matters: "zh-TW"
    static inline Vec2 display{720, 1280};      // the whole screen in pixels
    static inline float dpi = 160;
    static inline bool touch = false;
    static inline bool mobile = false;
};
