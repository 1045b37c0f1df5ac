#include "engine/net/Desktop.hpp"

#include <SDL.h>
#include <strings.h>

/// The clipboard of a game without window
static std::string ownClipboard;
static bool windowOpen() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

bool Desktop::openAddress(const std::string& address) {
    bool known = false;
    for (std::string scheme : {"https://", "http://", "mailto:"})
        known = known || strncasecmp(address.c_str(), scheme.c_str(), scheme.size()) == 0;
    bool clean =
        std::none_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 127; });
    if (!known || !clean) {
        log::error("Not an address to open: " + address);
        return false;
    }
    if (openedAddress) {
        openedAddress(address);
        return true;
    }
    if (SDL_OpenURL(address.c_str()) == 0) return true;
    log::error(str("Can't open ", address, ": ", SDL_GetError()));
    return false;
}

void Desktop::setClipboard(const std::string& text) {
    ownClipboard = text;
    if (windowOpen()) SDL_SetClipboardText(text.c_str());
}

std::string Desktop::clipboard() {
    if (!windowOpen()) return ownClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}
