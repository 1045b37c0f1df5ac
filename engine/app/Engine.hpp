#pragma once
#include <string>

#include "engine/core/EventBusTopic.hpp"

struct EngineOptions {
    std::string title;
    int width = 720, height = 1280;
    bool offscreen = false;  // no window; pictures are drawn all the same
    bool sound = true;
    /// Waits for nothing: each frame is as long as the target frame rate says.
    bool ownClock = false;
};

/// The main loop over everything else. One frame: input, movement and contacts, frame callbacks, routines,
/// animations, late callbacks, layout of the user interface, end-of-frame waits, picture, clean-up.
class Engine {
  public:
    /// Opens the window and the sound device. What is missing is logged once, and the game does without;
    /// false: there is nothing to show pictures with.
    static bool start(const EngineOptions& options = {});
    /// One frame of the given length in seconds.
    static void frame(float seconds);
    /// Frame after frame until quit() or the window is closed; at most `frames` where that isn't 0.
    static void run(int frames = 0);
    static void quit();
    static bool quitting();
    /// Ends all scenes and routines, and forgets every press and listener: as after start().
    static void clear();
    /// The same, and closes the window.
    static void stop();

    static inline int targetFrameRate = 60;
    /// A picture every n-th frame, 0: none; everything else goes on every frame.
    static inline int renderInterval = 1;
    /// Saves what is on the screen as PNG; false when it can't.
    static bool screenshot(const std::string& file);
    /// The last chance to save something, however the program ends. Comes once, or again when that is cut
    /// off.
    static inline EventBusTopic<> onQuit;
};
