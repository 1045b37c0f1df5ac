/*
 * Owns the window and its OpenGL context and draws whole frames into it. start must succeed before
 * anything can be drawn; render and picture both go through draw(), which picks the target and its
 * size, and draw(w, h) fills that with the cameras and the interface. gl::window names the
 * framebuffer that counts as the window, so an offscreen page or a smaller picture can take its
 * place without the drawing code knowing.
 */
#include "engine/draw/Renderer.hpp"

#include <SDL.h>
#include <png.h>

#include "engine/draw/Enlarged.hpp"
#include "engine/draw/Gl.hpp"
#include "engine/draw/Stage.hpp"
#include "engine/input/Input.hpp"

static SDL_GLContext context = nullptr;
/// In place of a window: what SDL has for that doesn't change its size.
static gl::Target page;
/// What is drawn before it is enlarged to the window.
static gl::Target coarse;
static bool offscreen = false;

static bool fail(const char* what) {
    // Copied first, since the SDL calls in stop() could replace the message.
    std::string reason = SDL_GetError();
    log::error(str("No picture: ", what, reason.empty() ? "" : " (" + reason + ')',
                   ". The game needs a screen and OpenGL ES 3.0."));
    Renderer::stop();
    return false;
}

static bool drawsWithCard() {
    const auto* driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    // A driver without a name counts as a graphics card.
    const std::string_view name = driver ? driver : "";
    auto is = [&](const char* software) { return name.find(software) != name.npos; };
    return !is("llvmpipe") && !is("softpipe") && !is("SwiftShader");
}

bool Renderer::hasScreen() {
    const char* driver = SDL_GetCurrentVideoDriver();
    // Before SDL has started video there is no driver name, which counts as no screen.
    const std::string_view name = driver ? driver : "dummy";
    return name != "offscreen" && name != "dummy";
}

static bool loadDriver() {
    if (SDL_GL_LoadLibrary(nullptr) == 0) return true;
    // Some remote desktops offer OpenGL only by another way, which SDL must know before it starts.
    while (SDL_WasInit(SDL_INIT_VIDEO)) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    // SDL counts how often video was started, so the loop gives back each start. Only then does
    // the next one really begin anew and heed the hint.
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && SDL_GL_LoadLibrary(nullptr) == 0;
}

bool Renderer::start(const Options& options) {
    // A second call keeps the open window and ignores its options.
    if (window_) return true;
    offscreen = options.offscreen;
    if (offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // These outlive stop(), which closes the window but leaves SDL's video running. What failed is
    // tried again at the next start.
    static bool screen = false, driver = false;
    if (!screen) screen = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    // A driver named by the hint was asked for on purpose, so it may be one that shows nothing.
    const bool mayDrawForNobody = offscreen || SDL_GetHint(SDL_HINT_VIDEODRIVER);
    if (!screen || !(mayDrawForNobody || hasScreen())) return fail("there is no screen");
    // SDL chooses the format of the window by these attributes, so they must be set before it is
    // created.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    // It stays loaded for the next window: that takes longer than all else.
    if (!driver) driver = loadDriver();
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (options.fullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    window_ = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               options.width, options.height, flags);
    if (!window_) return fail("the window can't be opened");
    context = SDL_GL_CreateContext(window_);
    if (!context) return fail("the graphics card can't draw into the window");
    SDL_GL_SetSwapInterval(options.waitForScreen && !offscreen);
    // Needs the context, which SDL makes current when it creates it.
    hasGraphicsCard = drawsWithCard();
    // In pixels of the drawable, which can be more than the options asked for on a dense screen.
    Input::screen = size();
    return true;
}

// Also cleans up after a start that failed halfway, so each part may be absent. The context goes
// before the window it belongs to.
void Renderer::stop() {
    if (context) SDL_GL_DeleteContext(context);
    context = nullptr;
    if (window_) SDL_DestroyWindow(window_);
    window_ = nullptr;
    page = coarse = {};
    gl::window = 0;
    ++Sprite::age;
    Atlas::forget();
    Enlarged::forget();
    gl::forget();
}

Vec2 Renderer::size() {
    int w = 0, h = 0;
    if (window_) SDL_GL_GetDrawableSize(window_, &w, &h);
    return {float(w), float(h)};
}

Vec2 Renderer::resolution() { return chooseResolution ? chooseResolution(size()) : size(); }

void Renderer::draw() {
    Enlarged::prepare();
    Batch::quads = Batch::pieces = 0;
    const int w = int(size().x), h = int(size().y);
    if (offscreen) {
        page.begin(w, h);
        gl::window = page.buffer;
    }
    const int width = int(Input::screen.x), height = int(Input::screen.y);
    // Only a picture at most half as large each way is drawn small. In a window of 1920 by 1080,
    // 640 by 360 is enlarged three times, while 1280 by 720 makes the frame be drawn at full size.
    if (w < 2 * width || h < 2 * height) return draw(w, h);
    coarse.begin(width, height);
    // While this is exchanged, all that draws to the window lands in the small picture. It must be
    // put back before the enlarged copy is made.
    const uint32_t shown = std::exchange(gl::window, coarse.buffer);
    draw(width, height);
    gl::window = shown;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, coarse.buffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, shown);
    // The nearest pixel is taken, so edges stay hard instead of blurring.
    glBlitFramebuffer(0, 0, width, height, 0, 0, w, h, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    // Bound for reading as well, as picture() reads its pixels from here.
    glBindFramebuffer(GL_FRAMEBUFFER, shown);
}

void Renderer::draw(int w, int h) {
    const Vec2 size{float(w), float(h)};
    glBindFramebuffer(GL_FRAMEBUFFER, gl::window);
    glViewport(0, 0, w, h);
    std::vector<Camera*> cameras = Stage::cameras.all();
    // Cameras with a greater depth are drawn later and so lie on top.
    std::sort(cameras.begin(), cameras.end(), [](Camera* a, Camera* b) { return a->depth < b->depth; });
    // Black goes below when there is no camera or the lowest one doesn't span the whole window, or
    // old pixels could show in the gaps.
    if (cameras.empty() || cameras[0]->viewport != Rect{0, 0, 1, 1}) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    for (Camera* c : cameras)
        if (c->enabled()) Stage::draw(*c, size);
    // Drawing a camera may leave another target or viewport set, and the interface needs the whole
    // window.
    glBindFramebuffer(GL_FRAMEBUFFER, gl::window);
    glViewport(0, 0, w, h);
    if (!drawInterface) return;
    static Batch batch;
    batch.begin({0, 0, size.x, size.y}, true);
    drawInterface(batch);
    batch.end();
}

void Renderer::render() {
    if (!window_) return;
    draw();
    // Where nobody waits for the picture the driver would leave out some of its work.
    offscreen ? glFinish() : SDL_GL_SwapWindow(window_);
}

Renderer::Picture Renderer::picture() {
    Picture p;
    if (!window_) return p;
    // Drawn anew, because a window's back buffer has no defined content after it was swapped.
    draw();
    SDL_GL_GetDrawableSize(window_, &p.width, &p.height);
    p.pixels.resize(size_t(p.width) * size_t(p.height));
    glReadPixels(0, 0, p.width, p.height, GL_RGBA, GL_UNSIGNED_BYTE, p.pixels.data());
    return p;
}

Color Renderer::Picture::at(int x, int y) const {
    // Outside the picture the answer is a clear colour, so callers needn't check the range.
    if (x < 0 || y < 0 || x >= width || y >= height) return {0, 0, 0, 0};
    return Batch::Paint::unpack(pixels[size_t(y) * size_t(width) + size_t(x)]);
}

bool Renderer::screenshot(const std::string& file) {
    Picture p = picture();
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = uint32_t(p.width);
    image.height = uint32_t(p.height);
    image.format = PNG_FORMAT_RGBA;
    // Alpha left over from blending would make parts of the PNG see-through.
    for (uint32_t& pixel : p.pixels) pixel |= 0xFF000000u;
    // The lower row comes first, so rows are written from the last to the first.
    if (!p.pixels.empty() &&
        png_image_write_to_file(&image, file.c_str(), 0, p.pixels.data(), -p.width * 4, nullptr))
        return true;
    log::error(str("no screenshot: ", p.pixels.empty() ? "there is no picture" : "can't write " + file));
    return false;
}

void Renderer::resize(int width, int height) {
    if (window_) SDL_SetWindowSize(window_, width, height);
}

void Renderer::setFullScreen(bool fullScreen) {
    if (window_ && !offscreen)
        SDL_SetWindowFullscreen(window_, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Renderer::setWaitForScreen(bool wait) {
    if (context) SDL_GL_SetSwapInterval(wait);
}
// Asks the driver instead of remembering the wish, as it may have refused.
bool Renderer::waitsForScreen() { return context && SDL_GL_GetSwapInterval() != 0; }
