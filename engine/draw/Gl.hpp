#pragma once
// Shared by the sources of this folder only.
#include <epoxy/gl.h>

#include <string>
#include <vector>

#include "engine/draw/Texture.hpp"

namespace gl {
/// Compiled and linked; a fault in a shader throws with the compiler's words.
uint32_t program(const std::string& vertex, const std::string& fragment, const std::string& defines = "");
/// Format 0: 8 bits for each part, ordered as in windows where that can be had. Drawing without a graphics
/// card is several times as fast between pictures of that order.
uint32_t texture(int width, int height, bool repeats, uint32_t format = 0);
/// Pixels (ABGR) for a part of the texture that is bound and has format 0.
void send(int x, int y, int width, int height, std::vector<uint32_t> pixels);

/// A picture that can be drawn into.
struct Target {
    uint32_t texture = 0, buffer = 0, format = 0;
    int width = 0, height = 0;
    /// Makes it large enough and turns all drawing to it.
    void begin(int wantedWidth, int wantedHeight);
    void free();
};

/// What the player sees: 0, or without a window the buffer of a picture that stands in for it.
inline uint32_t window = 0;

/// One quad over the whole viewport, from (0, 0) to (1, 1).
void drawAll();
void forget();
}  // namespace gl

/// Finds room for pictures side by side on a page.
class Shelves {
  public:
    Shelves(int width, int height) : width_(width), height_(height) {}
    /// False when there is none.
    bool place(int width, int height, int& x, int& y);

  private:
    struct Shelf {
        int y, height, used;
    };
    std::vector<Shelf> shelves_;
    int width_, height_, used_ = 0;
};

/// Pictures of the art kit and letters side by side in a few large textures.
class Atlas {
  public:
    struct Place {
        uint32_t texture;
        Uv uv;
    };
    /// Where the picture will be, without the margin of one pixel that it comes with.
    static Place add(int width, int height, std::vector<uint32_t> pixels);
    /// Pixels wait until here, since the graphics card must not be busy with the same texture.
    static void send();
    static void forget();
};
