/*
 * Keeps the pixels of a picture in memory and hands them to OpenGL lazily. set() just packs a
 * colour and notes the change; handle() makes the texture when there is none or Sprite::age has
 * moved on, and then sends the whole picture if something changed.
 */
#include "engine/draw/Texture.hpp"

#include "engine/draw/Batch.hpp"
#include "engine/draw/Enlarged.hpp"
#include "engine/draw/Gl.hpp"
#include "engine/draw/Renderer.hpp"

Texture::Texture(int width, int height, bool repeats)
    : width_(std::max(1, width)),
      height_(std::max(1, height)),
      repeats_(repeats),
      pixels_(size_t(width_) * size_t(height_)) {}

Texture::~Texture() {
    if (!handle_ || age_ != Sprite::age || !Renderer::started()) return;
    Enlarged::changed(handle_);
    glDeleteTextures(1, &handle_);
}

void Texture::set(int x, int y, Color color) {
    if (x < 0 || y < 0 || x >= width_ || y >= height_) return;
    pixels_[size_t(y) * size_t(width_) + size_t(x)] = Batch::Paint::pack(color);
    changed_ = true;
}

uint32_t Texture::handle() {
    if (!Renderer::started()) return 0;
    if (!handle_ || age_ != Sprite::age) {
        handle_ = gl::texture(width_, height_, repeats_);
        age_ = Sprite::age;
        changed_ = true;
    }
    if (changed_) {
        // Only this copy is premultiplied; pixels_ keeps the plain colours, so a later upload
        // doesn't multiply them twice.
        std::vector<uint32_t> sent(pixels_);
        for (uint32_t& p : sent) p = Batch::Paint::premultiply(p);
        glBindTexture(GL_TEXTURE_2D, handle_);
        Enlarged::changed(handle_);
        gl::send(0, 0, width_, height_, std::move(sent));
        changed_ = false;
    }
    return handle_;
}
