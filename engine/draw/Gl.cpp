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
    std::string head = "#version 300 es\nprecision highp float;\nprecision highp sampler2D;\n" + defines;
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

/// Whether pictures can have the order of windows, blue first, also when they are drawn into.
static bool asInWindows() {
    static const bool can = [] {
        if (!epoxy_has_gl_extension("GL_EXT_texture_format_BGRA8888")) return false;
        int before = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
        uint32_t texture = 0, buffer = 0;
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, 1, 1, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
        glGenFramebuffers(1, &buffer);
        glBindFramebuffer(GL_FRAMEBUFFER, buffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        const bool complete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
        glBindFramebuffer(GL_FRAMEBUFFER, uint32_t(before));
        glDeleteFramebuffers(1, &buffer);
        glDeleteTextures(1, &texture);
        return complete;
    }();
    return can;
}

uint32_t texture(int width, int height, bool repeats, uint32_t format) {
    const bool blueFirst = format == 0 && asInWindows();
    uint32_t t = 0;
    glGenTextures(1, &t);
    glBindTexture(GL_TEXTURE_2D, t);
    if (blueFirst) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, width, height, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
    } else {
        glTexStorage2D(GL_TEXTURE_2D, 1, format ? format : GL_RGBA8, width, height);
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    return t;
}

void send(int x, int y, int width, int height, std::vector<uint32_t> pixels) {
    const bool blueFirst = asInWindows();
    if (blueFirst)
        for (uint32_t& p : pixels) p = (p & 0xFF00FF00) | (p >> 16 & 255) | (p & 255) << 16;
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, blueFirst ? GL_BGRA_EXT : GL_RGBA,
                    GL_UNSIGNED_BYTE, pixels.data());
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

void Target::free() {
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &buffer);
    *this = {.format = format};
}

static uint32_t quadArray = 0;

void drawAll() {
    if (!quadArray) {
        const float corners[] = {0, 0, 1, 0, 1, 1, 0, 1};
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
    glDrawArrays(GL_TRIANGLE_FAN, 0, 4);
}

void forget() { quadArray = 0; }
}  // namespace gl

namespace {
struct Page {
    uint32_t texture;
    int height;
    Shelves shelves;
};
struct Waiting {
    uint32_t texture;
    int x, y, width, height;
    std::vector<uint32_t> pixels;
};
std::vector<Page> pages;
std::vector<Waiting> waiting;
}  // namespace

/// On the lowest shelf that wastes little of its height, or a new one.
bool Shelves::place(int width, int height, int& x, int& y) {
    Shelf* best = nullptr;
    for (Shelf& s : shelves_)
        if (s.height >= height && s.height <= height + height / 4 + 2 && s.used + width <= width_ &&
            (!best || s.height < best->height))
            best = &s;
    if (!best) {
        const int room = std::min((height + 3) / 4 * 4, height_ - used_);
        if (room < height || width > width_) return false;
        best = &shelves_.emplace_back(Shelf{used_, room, 0});
        used_ += room;
    }
    x = best->used;
    y = best->y;
    best->used += width;
    return true;
}

Atlas::Place Atlas::add(int width, int height, std::vector<uint32_t> pixels) {
    constexpr int side = 2048;
    int x = 0, y = 0;
    if (pages.empty() || !pages.back().shelves.place(width, height, x, y)) {
        // A page takes memory at once: the title needs little, and an act half of a large one.
        const int room = pages.empty() ? side / 8 : side / 2;
        pages.push_back({gl::texture(side, room, false), room, Shelves(side, room)});
        pages.back().shelves.place(width, height, x, y);
    }
    const Page& page = pages.back();
    waiting.push_back({page.texture, x, y, width, height, std::move(pixels)});
    const float h = float(page.height);
    return {page.texture,
            {float(x + 1) / side, float(y + height - 1) / h, float(x + width - 1) / side, float(y + 1) / h}};
}

void Atlas::send() {
    for (Waiting& w : waiting) {
        glBindTexture(GL_TEXTURE_2D, w.texture);
        gl::send(w.x, w.y, w.width, w.height, std::move(w.pixels));
    }
    waiting.clear();
}

void Atlas::forget() {
    pages.clear();
    waiting.clear();
}
