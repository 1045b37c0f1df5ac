/*
 * Passes addresses, questions and the clipboard on to SDL, with an answer of its own where there
 * is no desktop. Tests can put functions in place of the browser and the message box, and these
 * are asked before SDL is. Without video the clipboard is a string of the process.
 */
#include "engine/net/Desktop.hpp"

#include <SDL.h>
#include <strings.h>

#include "engine/draw/Renderer.hpp"

/// The clipboard of a game without window
static std::string ownClipboard;
static bool windowOpen() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

bool Desktop::openAddress(const std::string& address) {
    bool known = false;
    for (std::string scheme : {"https://", "http://", "mailto:"})
        known = known || strncasecmp(address.c_str(), scheme.c_str(), scheme.size()) == 0;
    // As unsigned char the bytes of UTF-8 letters are above 127 and pass; as negative chars they
    // would count as control characters.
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

bool Desktop::ask(const std::string& question, const std::string& yes, const std::string& no) {
    if (asked) return asked(question);
    if (!Renderer::hasScreen()) return false;
    const SDL_MessageBoxButtonData buttons[] = {{SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 0, no.c_str()},
                                                {SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT, 1, yes.c_str()}};
    const SDL_MessageBoxData box{.flags = SDL_MESSAGEBOX_WARNING | SDL_MESSAGEBOX_BUTTONS_LEFT_TO_RIGHT,
                                 .title = SDL_GetWindowTitle(Renderer::window()),
                                 .message = question.c_str(),
                                 .numbuttons = 2,
                                 .buttons = buttons};
    // Starts as no, so a box that fails to show counts as no, and so does anything but the button
    // with id 1.
    int answer = 0;
    if (SDL_ShowMessageBox(&box, &answer) != 0) log::error(question + ": " + SDL_GetError());
    return answer == 1;
}

void Desktop::setClipboard(const std::string& text) {
    ownClipboard = text;
    if (windowOpen()) SDL_SetClipboardText(text.c_str());
}

std::string Desktop::clipboard() {
    if (!windowOpen()) return ownClipboard;
    // SDL allocated this text, so it is copied and then given back with SDL_free().
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}
