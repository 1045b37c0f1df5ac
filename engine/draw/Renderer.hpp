#pragma once
#include <functional>
#include <string>

#include "engine/core/Vec.hpp"
#include "engine/draw/Batch.hpp"

struct SDL_Window;

/// The window, and everything drawn into it: what the cameras see, then the interface on top.
class Renderer {
  public:
    struct Options {
        std::string title;
        int width = 1280, height = 720;
        bool fullScreen = false;
        bool offscreen = false;     // no window on the screen, but all else
        bool waitForScreen = true;  // one frame for each refresh of the screen
    };
    /// Opens the window and sets Input::screen. Where no window or no OpenGL ES 3.0 can be had it says so in
    /// one message of the log and answers false.
    static bool start(const Options& options);
    static void stop();
    static bool started() { return window_ != nullptr; }
    /// False where SDL draws for nobody.
    static bool hasScreen();
    static SDL_Window* window() { return window_; }
    /// Of the window, in pixels.
    static Vec2 size();
    /// How many pixels are drawn: all that the window has, or fewer that the game has chosen for it. Where
    /// those are at most half as many each way, what is drawn is enlarged.
    static Vec2 resolution();
    static inline std::function<Vec2(Vec2 window)> chooseResolution;
    /// False where the processor draws, too.
    static inline bool hasGraphicsCard = false;

    /// Draws one frame and shows it.
    static void render();
    /// For what light and colours are computed: for two by two pixels of the art at once, for each of them,
    /// or for each pixel of the screen. Art and interface are as sharp in all of them.
    enum class Fineness { Coarse, Art, Screen };
    static inline Fineness fineness = Fineness::Art;
    /// Draws the interface, in screen pixels with the origin at the lower left.
    static inline std::function<void(Batch&)> drawInterface;

    /// Draws what there is to see now once more and saves it as PNG.
    static bool screenshot(const std::string& file);
    struct Picture {
        int width = 0, height = 0;
        std::vector<uint32_t> pixels;  // ABGR, the lower row first
        Color at(int x, int y) const;  // from the lower left
    };
    static Picture picture();

    /// Input tells about it in the next frame, as when the player does it.
    static void resize(int width, int height);
    static void setFullScreen(bool fullScreen);
    /// The player has chosen it by a key.
    static inline std::function<void(bool)> onFullScreen;
    /// One picture for each refresh of the screen.
    static void setWaitForScreen(bool wait);
    static bool waitsForScreen();

  private:
    static void draw();
    static void draw(int width, int height);
    static inline SDL_Window* window_ = nullptr;
};
