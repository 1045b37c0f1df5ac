#include "engine/draw/Gl.hpp"

#include <stdexcept>

namespace gl {
static uint32_t shader(uint32_t kind, const std::string& source) {
    uint32_t s = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(s, 1, &text, nullptr);
    glCompileShader(s);
    int good = 0;
    glGetShaderiv(s, GL_COMPILE_STATUS, &good);
    if (!good) {
        char words[1000] = "";
        glGetShaderInfoLog(s, sizeof words, nullptr, words);
        throw std::runtime_error(str("shader: ", static_cast<const char*>(words)));
    }
    return s;
}

uint32_t program(const std::string& vertex, const std::string& fragment, const std::string& defines) {
    std::string head = "#version 300 es\nprecision highp float;\n" + defines;
    uint32_t parts[] = {shader(GL_VERTEX_SHADER, head + vertex), shader(GL_FRAGMENT_SHADER, head + fragment)};
    uint32_t p = glCreateProgram();
    for (uint32_t s : parts) glAttachShader(p, s);
    glLinkProgram(p);
    for (uint32_t s : parts) glDeleteShader(s);
    int good = 0;
    glGetProgramiv(p, GL_LINK_STATUS, &good);
    if (!good) throw std::runtime_error("shaders don't fit together");
    return p;
}

uint32_t texture(int width, int height, bool repeats, uint32_t format) {
    uint32_t t = 0;
    glGenTextures(1, &t);
    glBindTexture(GL_TEXTURE_2D, t);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    return t;
}

void Target::begin(int wantedWidth, int wantedHeight) {
    if (width != wantedWidth || height != wantedHeight) {
        if (texture) glDeleteTextures(1, &texture);
        if (!buffer) glGenFramebuffers(1, &buffer);
        width = wantedWidth;
        height = wantedHeight;
        texture = gl::texture(width, height, false, format);
        glBindFramebuffer(GL_FRAMEBUFFER, buffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, buffer);
    glViewport(0, 0, width, height);
}

static uint32_t quadArray = 0;

void drawAll() {
    if (!quadArray) {
        const float corners[] = {0, 0, 1, 0, 0, 1, 1, 1};
        uint32_t buffer = 0;
        glGenVertexArrays(1, &quadArray);
        glBindVertexArray(quadArray);
        glGenBuffers(1, &buffer);
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
        glEnableVertexAttribArray(0);
        glVertexAttribPointer(0, 2, GL_FLOAT, false, 0, nullptr);
    }
    glBindVertexArray(quadArray);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

void forget() { quadArray = 0; }
}  // namespace gl

namespace {
struct Shelf {
    int y, height, used;
};
struct Page {
    uint32_t texture = 0;
    std::vector<Shelf> shelves;
    int used = 0;
};
struct Waiting {
    uint32_t texture;
    int x, y, width, height;
    std::vector<uint32_t> pixels;
};
std::vector<Page> pages;
std::vector<Waiting> waiting;

/// The lowest shelf that wastes little of its height, or a new one.
bool placeOn(Page& page, int width, int height, int& x, int& y) {
    Shelf* best = nullptr;
    for (Shelf& s : page.shelves)
        if (s.height >= height && s.height <= height + height / 4 + 2 && s.used + width <= Atlas::side &&
            (!best || s.height < best->height))
            best = &s;
    if (!best) {
        int room = (height + 3) / 4 * 4;
        if (page.used + room > Atlas::side) return false;
        best = &page.shelves.emplace_back(Shelf{page.used, room, 0});
        page.used += room;
    }
    x = best->used;
    y = best->y;
    best->used += width;
    return true;
}
}  // namespace

Atlas::Place Atlas::add(int width, int height, std::vector<uint32_t> pixels) {
    int x = 0, y = 0;
    if (pages.empty() || !placeOn(pages.back(), width, height, x, y)) {
        pages.push_back({gl::texture(side, side, false)});
        placeOn(pages.back(), width, height, x, y);
    }
    waiting.push_back({pages.back().texture, x, y, width, height, std::move(pixels)});
    return {pages.back().texture, x, y};
}

void Atlas::send() {
    for (const Waiting& w : waiting) {
        glBindTexture(GL_TEXTURE_2D, w.texture);
        glTexSubImage2D(GL_TEXTURE_2D, 0, w.x, w.y, w.width, w.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        w.pixels.data());
    }
    waiting.clear();
}

void Atlas::forget() {
    pages.clear();
    waiting.clear();
}
