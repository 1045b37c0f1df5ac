#pragma once
// What the player does with the pointer, keys and pads, and what happens to the window. The state of a frame
// is fixed by beginFrame(). It comes from SDL, or from the methods under "Made by hand": those are also what
// tests play with, and they take effect at the next beginFrame(), in their order.
#include <string>
#include <vector>

#include "engine/core/EventBusTopic.hpp"
#include "engine/core/Record.hpp"
#include "engine/core/Vec.hpp"

/// The keys that are asked for one by one; all else comes as text.
ENUM(Key, None, Escape, Enter, Tab, Space, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp,
     PageDown, A, C, V, X)
/// What the player can press, whatever the device: Space, Q, E, R, Tab or the buttons of a pad.
ENUM(PadButton, A, B, X, Y, Menu)
ENUM(DeviceKind, Keyboard, Gamepad, Joystick)
/// With what the player does something. Pointer: a finger or the mouse.
ENUM(InputKind, None, Pointer, Keys, Pad)

struct InputDevice {
    int id = 0;
    DeviceKind kind{};
    std::string name;
    bool enabled = true;
};

union SDL_Event;

class Input {
  public:
    /// Takes in what happened since the last call, then tells the listeners.
    static void beginFrame();

    // --- Pointer: a finger or the first mouse button; further fingers are ignored.
    /// In screen pixels, the origin at the lower left.
    static Vec2 pointer();
    static bool pointerHeld();
    /// Both may be true in one frame.
    static bool pointerWentDown();
    static bool pointerWentUp();
    /// Its last press was the mouse's, which points more exactly than a finger.
    static bool pointerIsMouse();
    /// Steps of the mouse wheel in this frame, up and right positive.
    static Vec2 wheel();

    // --- Keys and text
    /// Also the back key of a phone, as Escape. Holding a key repeats it while text is entered.
    static bool wentDown(Key key);
    static bool shiftHeld();
    static bool controlHeld();
    /// While text is entered, letters and arrows steer nothing.
    static void startText(Rect screenArea = {});
    static void stopText();
    static bool enteringText();
    /// What was typed in this frame, in UTF-8.
    static const std::string& typed();

    // --- Actions
    /// Length 1 at most; stick, cross, arrow keys or W, A, S and D.
    static Vec2 move();
    static bool wentDown(PadButton button);
    /// The player leaves what lies on top: Escape, a phone's back key, or B of a pad. On a keyboard B is a
    /// letter.
    static bool wentBack();
    /// At every change, (0, 0) at the end.
    static inline EventBusTopic<Vec2> onMove;
    /// The press only.
    static inline EventBusTopic<PadButton> onButton;
    /// Set while nothing on the screen takes the back key: Escape is then the menu button instead.
    static inline bool escapeIsMenu = false;
    /// Set while something covers the screen for keys and pads, too: neither says anything then.
    static inline bool keysHeld = false;

    /// What was used last; moving the mouse alone is no use. None: nothing yet, or its pad is gone.
    static InputKind lastUsed();
    /// It was something else before. Comes ahead of what was done with it.
    static inline EventBusTopic<> onOtherUsed;

    // --- Rhythm
    /// Presses of any device that follow each other without a pause are one run, as of a thumb that taps a
    /// talk on. A finger that comes down elsewhere or another key begins a new one. The real time at which
    /// the last one began.
    static double runBegan();

    // --- Devices, which come and go at any time
    static const std::vector<InputDevice>& devices();
    /// A device was plugged in that wasn't there before.
    static inline EventBusTopic<> onControlsChanged;
    static inline EventBusTopic<> onDeviceLost;
    static inline EventBusTopic<> onDeviceRegained;

    // --- Window
    /// In pixels. Whoever opens the window sets it first.
    static inline Vec2 screen{720, 1280};
    static inline EventBusTopic<> onResize;
    static bool closed();
    static bool minimised();
    /// True when the window was minimised or the phone's player turned to something else.
    static inline EventBusTopic<bool> onPause;

    // --- Made by hand
    static void feed(const SDL_Event& event);
    static void movePointer(Vec2 screenPixels);
    static void press(Vec2 screenPixels, bool mouse = false);
    static void release();
    static void tap(Vec2 screenPixels);
    static void roll(Vec2 steps);
    static void press(Key key, InputKind with = InputKind::Keys);
    static void type(const std::string& text);
    static void steer(Vec2 direction, InputKind with = InputKind::Pad);
    static void press(PadButton button, InputKind with = InputKind::Pad);
    static void plugIn(int id, DeviceKind kind, const std::string& name = "");
    static void unplug(int id);
    static void resize(Vec2 pixels);
    static void minimise(bool minimised);
    static void close();
    /// Forgets everything, also the listeners.
    static void reset();
};
