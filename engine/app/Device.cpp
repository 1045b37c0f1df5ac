#include "engine/app/Device.hpp"

#include <SDL.h>

void Device::look() {
    SDL_DisplayMode mode;
    if (SDL_GetDesktopDisplayMode(0, &mode) == 0) display = {float(mode.w), float(mode.h)};
    float measured = 0;
    if (SDL_GetDisplayDPI(0, &measured, nullptr, nullptr) == 0 && measured > 0) dpi = measured;
}
