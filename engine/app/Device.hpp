#pragma once
// What the game knows of itself and the device it runs on. The engine fills it in at its start; tests set
// what they like. The player's data folder is Files::data, the window's size and touch screens are known to
// Input.
#include <string>
#include <vector>

#include "engine/core/Vec.hpp"

struct Device {
    static inline std::string version = GAME_VERSION;
    static inline Vec2 display{720, 1280};  // the whole screen in pixels
    static inline float dpi = 160;
    /// Sizes in pixels of what the screen lacks at its upper edge, as for a camera. Desktops have none.
    static inline std::vector<Vec2> cutouts;

    /// Asks the system.
    static void look();
};
