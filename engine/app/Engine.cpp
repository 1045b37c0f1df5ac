#include "engine/app/Engine.hpp"

#include <SDL.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/animation/Animator.hpp"
#include "engine/app/Device.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/input/Input.hpp"
#include "engine/motion/Motion.hpp"
#include "engine/net/Http.hpp"
#include "engine/scene/Molds.hpp"
#include "engine/scene/Scenes.hpp"
#include "engine/sound/Sound.hpp"
#include "engine/ui/Ui.hpp"

namespace {
bool ownClock = false, quits = false, paused = false;

/// One part of a frame. An error that nobody caught costs the rest of that part only.
template <class Part>
void step(const char* name, Part part) {
    try {
        part();
    } catch (...) {
        log::exception(std::current_exception(), name);
    }
}

void sayGoodbye() {
    step("quit", [] { Engine::onQuit.Fire(); });
    Engine::onQuit.Clear();
}

/// When the desktop ends, its library calls exit(). That destroys the thread's own objects first, so while
/// this one goes all others are still there. If the player was just asked about a save, onQuit fires a second
/// time. The window of that question is a process of its own: it exits, too, and has nothing to save.
struct Goodbye {
    const pid_t program = getpid();
    ~Goodbye() {
        if (getpid() == program) sayGoodbye();
    }
};

/// Waiting for the screen is right where it shows each picture of the game about equally often.
bool screenFits() {
    SDL_DisplayMode mode;
    if (SDL_GetDesktopDisplayMode(0, &mode) != 0) return false;
    const float rate = float(mode.refresh_rate), target = float(Engine::targetFrameRate);
    return std::abs(rate / std::max(1.f, std::round(rate / target)) - target) <= 5;
}

/// A window as high as a phone doesn't fit on most desktops: there it lies on its side. It keeps its shape.
void fitOnScreen(int& width, int& height) {
    constexpr int title = 40;  // the desktop's part of a window
    SDL_Rect free;
    if (SDL_GetDisplayUsableBounds(0, &free) != 0) return;
    free.h -= title;
    if (height > free.h && height > width && free.w > free.h) std::swap(width, height);
    const float scale = std::min({1.f, float(free.w) / float(width), float(free.h) / float(height)});
    width = int(float(width) * scale);
    height = int(float(height) * scale);
}
}  // namespace

bool Engine::start(const EngineOptions& options) {
    thread_local Goodbye goodbye;
    quits = paused = false;
    ownClock = options.ownClock;
    if (options.offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    int width = options.width, height = options.height;
    if (!options.offscreen) fitOnScreen(width, height);
    Input::screen = {float(width), float(height)};
    const bool visible =
        Renderer::start({.title = options.title,
                         .width = width,
                         .height = height,
                         .offscreen = options.offscreen,
                         .waitForScreen = !options.ownClock && !options.offscreen && screenFits()});
    if (!visible) return false;
    Renderer::drawInterface = Ui::draw;
    Device::look();
    if (options.sound) Sound::open();
    return true;
}

void Engine::clear() {
    sayGoodbye();
    Scenes::clear();
    Scheduler::shutdown();
    Http::close();
    Ui::reset();
    Input::reset();
    quits = paused = false;
    renderInterval = 1;
}

void Engine::stop() {
    clear();
    Sound::close();
    Renderer::stop();
}

void Engine::frame(float seconds) {
    Time::advance(seconds);
    step("input", Input::beginFrame);
    if (Input::minimised() != paused) Sound::pauseAll(paused = !paused);
    step("requests", Http::update);
    step("user interface", Ui::handleInput);
    step("movement", Motion::step);

    Scenes::startNew();
    Scenes::frame();
    Scheduler::resumeDue();
    Animator::advanceAll(Time::dt);
    Scenes::late();

    step("layout", Ui::layout);
    Scheduler::resumeFrameEnd();
    step("sound", Sound::update);
    if (renderInterval > 0 && Time::frame % uint64_t(renderInterval) == 0 && !paused)
        step("picture", Renderer::render);
    Scenes::endFrame();
}

void Engine::run(int frames) {
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<float>;
    auto last = Clock::now();
    for (int i = 0; !quits && (frames <= 0 || i < frames); ++i) {
        const Seconds target(1.f / float(std::max(targetFrameRate, 1)));
        const auto now = Clock::now();
        // After a hitch the world goes on where it was.
        frame(ownClock || i == 0 ? target.count() : std::min(Seconds(now - last).count(), 0.2f));
        last = now;
        // A little less than a whole frame, since the screen may make the picture wait, too.
        if (!ownClock)
            std::this_thread::sleep_until(now + std::chrono::duration_cast<Clock::duration>(target * 0.97f));
        if (Input::closed()) quit();
    }
}

void Engine::quit() { quits = true; }
bool Engine::quitting() { return quits; }
bool Engine::screenshot(const std::string& file) { return Renderer::screenshot(file); }
