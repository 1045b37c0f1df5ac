/*
 * Turns SDL's events into calls on Input. readEvents() sets things up once and empties the queue
 * into Input::feed(), which offers an event to the pads first, then sorts out keys, text and
 * window, and hands the rest to the pointer. Keys, stick and cross share one steer: a handler
 * changes its own part and tell() passes on the sum of all. Pads are kept by SDL's instance id,
 * from the event that adds them to the one that removes them. Positions are turned over on the
 * way, since SDL counts y downwards and Input upwards.
 */
#include "engine/input/Sdl.hpp"

#include <SDL.h>

#include <csignal>
#include <optional>

#include "engine/draw/Renderer.hpp"
#include "engine/input/Input.hpp"

namespace {

constexpr int keyboardId = -1;
constexpr float deadZone = 0.25f;

// Goes by what the layout prints on a key, unlike the steering below, which goes by its place.
// Keys without a name here become Key::None, which key() doesn't press.
Key keyOf(SDL_Keycode code) {
    switch (code) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Escape;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_SPACE:
            return Key::Space;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_PAGEUP:
            return Key::PageUp;
        case SDLK_PAGEDOWN:
            return Key::PageDown;
        case SDLK_a:
            return Key::A;
        case SDLK_c:
            return Key::C;
        case SDLK_v:
            return Key::V;
        case SDLK_x:
            return Key::X;
        default:
            return Key::None;
    }
}

/// Keys that steer, by their place on the keyboard: the same fingers on every layout.
struct Steering {
    SDL_Scancode key;
    Vec2 direction;
};
// y points up. The index of an entry is also its index in Steer::keys, and opposite keys held
// together cancel out to 0.
constexpr Steering steering[] = {
    {SDL_SCANCODE_A, {-1, 0}}, {SDL_SCANCODE_D, {1, 0}},     {SDL_SCANCODE_W, {0, 1}},
    {SDL_SCANCODE_S, {0, -1}}, {SDL_SCANCODE_LEFT, {-1, 0}}, {SDL_SCANCODE_RIGHT, {1, 0}},
    {SDL_SCANCODE_UP, {0, 1}}, {SDL_SCANCODE_DOWN, {0, -1}},
};
struct ButtonKey {
    SDL_Scancode key;
    PadButton button;
};
constexpr ButtonKey buttonKeys[] = {
    {SDL_SCANCODE_SPACE, PadButton::A}, {SDL_SCANCODE_RETURN, PadButton::A},
    {SDL_SCANCODE_Q, PadButton::B},     {SDL_SCANCODE_E, PadButton::X},
    {SDL_SCANCODE_R, PadButton::Y},     {SDL_SCANCODE_TAB, PadButton::Menu},
};

/// What steers at the moment: keys, stick and cross of all pads together.
struct Steer {
    std::array<bool, std::size(steering)> keys{};
    Vec2 stick, cross;
    Vec2 pushed;  // the stick as the pad tells it
    // Adds up everything anew at each change, so that letting go of one source leaves the others
    // steering. D held with the stick at {0.5, 0} gives {1.5, 0}, told as Pad; the sum isn't
    // limited here.
    void tell() const {
        Vec2 ofKeys, ofPads = stick + cross;
        for (size_t i = 0; i < keys.size(); ++i)
            if (keys[i]) ofKeys += steering[i].direction;
        // A stick never rests quite still: that is no use of it.
        Input::steer(ofKeys + ofPads, ofPads == Vec2{} ? InputKind::Keys : InputKind::Pad);
    }
};
Steer steer;

struct Pad {
    SDL_JoystickID id;
    SDL_GameController* controller;
    SDL_Joystick* joystick;
};
std::vector<Pad> pads;

/// F11, or Alt and Enter: as the player knows it from other programs.
bool isFullScreenKey(const SDL_Keysym& key) {
    return key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && key.mod & KMOD_ALT);
}

void key(const SDL_KeyboardEvent& e) {
    bool down = e.type == SDL_KEYDOWN;
    // Comes before the names, so that Alt and Enter doesn't press Enter as well.
    if (down && isFullScreenKey(e.keysym)) {
        SDL_Window* window = SDL_GetWindowFromID(e.windowID);
        // A held key repeats and would switch back and forth.
        if (!window || e.repeat) return;
        // SDL's flag for a desktop-sized full screen contains this bit too, so both kinds count as
        // full.
        const bool fullScreen = !(SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN);
        Renderer::setFullScreen(fullScreen);
        if (Renderer::onFullScreen) Renderer::onFullScreen(fullScreen);
        return;
    }
    Key named = keyOf(e.keysym.sym);
    const bool ofAPhone = e.keysym.sym == SDLK_AC_BACK;
    // Repeats count only while text is entered: a held Backspace goes on deleting there, while a
    // held Enter elsewhere presses once.
    if (down && named != Key::None && (!e.repeat || Input::enteringText()))
        Input::press(named, ofAPhone ? InputKind::Pointer : InputKind::Keys);
    bool ofTheDesktop = e.keysym.mod & (KMOD_ALT | KMOD_GUI);  // such as Alt+Tab
    // Releases get through even during text or with Alt held. Otherwise a key that was down before
    // would steer on after it was let go.
    if (e.repeat || (down && (Input::enteringText() || ofTheDesktop))) return;
    for (size_t i = 0; i < std::size(steering); ++i) {
        if (steering[i].key != e.keysym.scancode) continue;
        steer.keys[i] = down;
        steer.tell();
    }
    // Comes on top of the named key: outside of text, Space gives both Key::Space and
    // PadButton::A.
    for (const ButtonKey& b : buttonKeys)
        if (down && b.key == e.keysym.scancode) Input::press(b.button, InputKind::Keys);
}

// --- Pads

void pressButton(int sdlButton) {
    switch (sdlButton) {
        case SDL_CONTROLLER_BUTTON_A:
            return Input::press(PadButton::A);
        case SDL_CONTROLLER_BUTTON_B:
            return Input::press(PadButton::B);
        case SDL_CONTROLLER_BUTTON_X:
            return Input::press(PadButton::X);
        case SDL_CONTROLLER_BUTTON_Y:
            return Input::press(PadButton::Y);
        case SDL_CONTROLLER_BUTTON_START:
        case SDL_CONTROLLER_BUTTON_BACK:
            return Input::press(PadButton::Menu);
        default:
            return;
    }
}

void setCross(int sdlButton, bool down) {
    float on = down ? 1 : 0;
    if (sdlButton == SDL_CONTROLLER_BUTTON_DPAD_LEFT) steer.cross.x = -on;
    if (sdlButton == SDL_CONTROLLER_BUTTON_DPAD_RIGHT) steer.cross.x = on;
    if (sdlButton == SDL_CONTROLLER_BUTTON_DPAD_DOWN) steer.cross.y = -on;
    if (sdlButton == SDL_CONTROLLER_BUTTON_DPAD_UP) steer.cross.y = on;
    steer.tell();
}

void setStick(int axis, int16_t value) {
    // SDL sends one axis at a time, so the raw tilt is kept to measure the length of both
    // together.
    Vec2& pushed = steer.pushed;
    (axis == 0 ? pushed.x : pushed.y) = float(value) / (axis == 0 ? 32767 : -32767);
    float length = pushed.length();
    // Starts from 0 at the edge of the dead zone instead of jumping: a tilt of 0.625 gives (0.625
    // - 0.25) / 0.75 = 0.5. Corners longer than 1 are cut to 1.
    float strength = std::clamp((length - deadZone) / (1 - deadZone), 0.0f, 1.0f);
    steer.stick = length > 0 ? pushed / length * strength : Vec2{};
    steer.tell();
}

// Takes the place in SDL's device list, as the adding event has it; close() takes the instance id,
// as the removing one has it. A pad that is announced again isn't listed twice.
void open(int index) {
    bool isPad = SDL_IsGameController(index);
    SDL_GameController* controller = isPad ? SDL_GameControllerOpen(index) : nullptr;
    SDL_Joystick* joystick = isPad ? SDL_GameControllerGetJoystick(controller) : SDL_JoystickOpen(index);
    if (!joystick) return;
    SDL_JoystickID id = SDL_JoystickInstanceID(joystick);
    for (const Pad& p : pads)
        if (p.id == id) return;
    pads.push_back({id, controller, joystick});
    const char* name = SDL_JoystickName(joystick);
    Input::plugIn(id, isPad ? DeviceKind::Gamepad : DeviceKind::Joystick, name ? name : "");
}

void close(SDL_JoystickID id) {
    for (size_t i = 0; i < pads.size(); ++i) {
        if (pads[i].id != id) continue;
        pads[i].controller ? SDL_GameControllerClose(pads[i].controller)
                           : SDL_JoystickClose(pads[i].joystick);
        pads.erase(pads.begin() + long(i));
        // Shared by all pads: whatever another one was steering with is gone too, until its next
        // event.
        steer.stick = steer.cross = steer.pushed = {};
        Input::unplug(id);
        return;
    }
}

bool isController(SDL_JoystickID id) {
    return std::any_of(pads.begin(), pads.end(), [&](const Pad& p) { return p.id == id && p.controller; });
}

/// True when the event was one of a pad. A pad that SDL knows by its buttons' names also sends the numbers of
/// a plain joystick, which are left out then.
bool pad(const SDL_Event& e) {
    switch (e.type) {
        case SDL_JOYDEVICEADDED:
            open(e.jdevice.which);
            return true;
        case SDL_JOYDEVICEREMOVED:
            close(e.jdevice.which);
            return true;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            if (e.cbutton.state == SDL_PRESSED) pressButton(e.cbutton.button);
            setCross(e.cbutton.button, e.cbutton.state == SDL_PRESSED);
            return true;
        case SDL_CONTROLLERAXISMOTION:
            // The left stick alone steers; the right one and the triggers end here.
            if (e.caxis.axis <= SDL_CONTROLLER_AXIS_LEFTY) setStick(e.caxis.axis, e.caxis.value);
            return true;
        // SDL's numbers for A, B, X and Y are 0 to 3 as well, so these pass unchanged; button 7
        // becomes Start and opens the menu.
        case SDL_JOYBUTTONDOWN:
            // The first four are A, B, X and Y nearly everywhere, the others open the menu.
            if (!isController(e.jbutton.which))
                pressButton(e.jbutton.button < 4 ? e.jbutton.button : SDL_CONTROLLER_BUTTON_START);
            return true;
        case SDL_JOYHATMOTION:
            if (!isController(e.jhat.which)) {
                auto on = [&](int side) { return e.jhat.value & side ? 1.f : 0.f; };
                steer.cross = {on(SDL_HAT_RIGHT) - on(SDL_HAT_LEFT), on(SDL_HAT_UP) - on(SDL_HAT_DOWN)};
                steer.tell();
            }
            return true;
        case SDL_JOYAXISMOTION:
            if (!isController(e.jaxis.which) && e.jaxis.axis < 2) setStick(e.jaxis.axis, e.jaxis.value);
            return true;
        default:
            return false;
    }
}

// --- Pointer and window

Vec2 toScreen(uint32_t window, float x, float y) {
    // In a window of 800 by 600 with a screen of 1600 by 1200, the point (200, 150) becomes {400,
    // 900}. Without a window or size there is nothing to divide by, so y is just turned over.
    int w = 0, h = 0;
    if (SDL_Window* found = SDL_GetWindowFromID(window)) SDL_GetWindowSize(found, &w, &h);
    if (w <= 0 || h <= 0) return {x, Input::screen.y - y};
    return {x * Input::screen.x / float(w), Input::screen.y - y * Input::screen.y / float(h)};
}

void pointerEvent(const SDL_Event& e) {
    static std::optional<SDL_FingerID> finger;  // the first; others that join it count for nothing
    // Fingers come as shares of the window from 0 to 1, counted from the top: a y of 0.25 lies at
    // 0.75 of the height. Only the finger cases use it.
    Vec2 touched{e.tfinger.x * Input::screen.x, (1 - e.tfinger.y) * Input::screen.y};
    switch (e.type) {
        case SDL_MOUSEMOTION:
            Input::movePointer(toScreen(e.motion.windowID, float(e.motion.x), float(e.motion.y)));
            break;
        case SDL_MOUSEBUTTONDOWN:
            if (e.button.button != SDL_BUTTON_LEFT) break;
            Input::press(toScreen(e.button.windowID, float(e.button.x), float(e.button.y)), true);
            break;
        case SDL_MOUSEBUTTONUP:
            if (e.button.button == SDL_BUTTON_LEFT) Input::release();
            break;
        case SDL_MOUSEWHEEL:
            Input::roll({e.wheel.preciseX, e.wheel.preciseY});
            break;
        case SDL_FINGERDOWN:
            ++Input::fingers;
            if (finger && finger != e.tfinger.fingerId) break;
            finger = e.tfinger.fingerId;
            Input::press(touched);
            break;
        case SDL_FINGERMOTION:
            // With no finger held the comparison is false, so others stay mute after the first is
            // lifted, until a new one comes down.
            if (e.tfinger.fingerId == finger) Input::movePointer(touched);
            break;
        case SDL_FINGERUP:
            --Input::fingers;
            if (e.tfinger.fingerId != finger) break;
            finger.reset();
            Input::release();
            break;
        default:
            break;
    }
}

void window(const SDL_WindowEvent& e) {
    switch (e.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            Input::resize(Renderer::resolution());
            break;
        case SDL_WINDOWEVENT_MINIMIZED:
            Input::minimise(true);
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_SHOWN:
            Input::minimise(false);
            break;
        case SDL_WINDOWEVENT_CLOSE:
            Input::close();
            break;
        default:
            break;
    }
}

bool windowOpen() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

/// Once the first window stands: a keyboard is at hand on every desktop, pads announce themselves.
void begin() {
    static bool begun = false;
    if (std::exchange(begun, true)) return;
    // The terminal that the game was started in is closed: it ends as it does with the desktop, and saves.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    // Nobody reads the log any more, or a server hangs up: what is written there is lost, and not the game.
    std::signal(SIGPIPE, [](int) {});
    // Else SDL would make a mouse event of a touch and the other way round, and one tap would
    // press twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_StopTextInput();  // else input methods swallow the letters that steer
    std::string_view driver = SDL_GetCurrentVideoDriver() ? SDL_GetCurrentVideoDriver() : "";
    if (driver == "offscreen" || driver == "dummy") return;
    Input::plugIn(keyboardId, DeviceKind::Keyboard, "Keyboard");
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        log::info(str("Pads can't be used: ", SDL_GetError()));
}

}  // namespace

void Input::feed(const SDL_Event& e) {
    if (pad(e)) return;
    switch (e.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            key(e.key);
            break;
        case SDL_TEXTINPUT:
            type(e.text.text);
            break;
        case SDL_WINDOWEVENT:
            window(e.window);
            break;
        case SDL_APP_WILLENTERBACKGROUND:
            minimise(true);
            break;
        case SDL_APP_DIDENTERFOREGROUND:
            minimise(false);
            break;
        case SDL_QUIT:
            close();
            break;
        default:
            pointerEvent(e);
    }
}

void sdl::readEvents() {
    if (!windowOpen()) return;
    begin();
    SDL_Event e;
    while (SDL_PollEvent(&e)) Input::feed(e);
}

void sdl::startText(Rect area) {
    if (!windowOpen()) return;
    int width = 0;
    if (SDL_Window* window = SDL_GetKeyboardFocus()) SDL_GetWindowSize(window, &width, nullptr);
    // With a window 800 wide and a screen of 1600 by 1200 this is 0.5, and an area at {100, 100}
    // of 200 by 40 lands at (50, 530), measured from the top. Without a focused window it stays 1.
    const float scale = width > 0 ? float(width) / Input::screen.x : 1;
    SDL_Rect place{int(area.x * scale), int((Input::screen.y - area.y - area.h) * scale), int(area.w * scale),
                   int(area.h * scale)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}
void sdl::stopText() {
    if (windowOpen()) SDL_StopTextInput();
}
bool sdl::shiftHeld() { return SDL_GetModState() & KMOD_SHIFT; }
// The command key of a Mac counts as Control.
bool sdl::controlHeld() { return SDL_GetModState() & (KMOD_CTRL | KMOD_GUI); }
