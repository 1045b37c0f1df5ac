#include "engine/draw/Batch.hpp"

#include "engine/draw/Enlarged.hpp"
#include "engine/draw/Gl.hpp"
#include "engine/draw/Renderer.hpp"

// --- Colours

uint32_t Batch::Paint::pack(const Color& c) {
    if (c == Color{1, 1, 1, 1}) return 0xFFFFFFFF;
    auto part = [](float v) { return uint32_t(std::clamp(v, 0.f, 1.f) * 255 + 0.5f); };
    return part(c.r) | part(c.g) << 8 | part(c.b) << 16 | part(c.a) << 24;
}

Color Batch::Paint::unpack(uint32_t p) {
    auto part = [&](int shift) { return float(p >> shift & 255) / 255; };
    return {part(0), part(8), part(16), part(24)};
}

uint32_t Batch::Paint::premultiply(uint32_t p) {
    uint32_t a = p >> 24;
    if (a == 255) return p;
    auto part = [&](int shift) { return ((p >> shift & 255) * a + 127) / 255 << shift; };
    return part(0) | part(8) | part(16) | a << 24;
}

Batch::Paint::Paint(const Color& color, const Material& material)
    : color(pack(color * material.color)), glow(material.glow), lit(material.lit) {
    if (!(material.tint == Color{0, 0, 0, 1}) || material.grey != 0)
        tint = pack(material.tint.withAlpha(material.grey));
    if (material.outlineColor.a * color.a > 0)
        outline = pack(material.outlineColor.withAlpha(material.outlineColor.a * color.a));
}

// --- Quads

/// A piece of its own costs about as much as to multiply some thousand pixels for nothing.
bool Batch::Piece::takes(const Piece& next) const {
    constexpr float few = 4096;
    const bool tinted = mix == Mix::Tinted || next.mix == Mix::Tinted;
    return texture == next.texture && outline == next.outline && glow == next.glow && lit == next.lit &&
           smooth == next.smooth && solid == next.solid &&
           (mix == next.mix || (!tinted && simple + next.simple < few));
}

Batch::Vertex* Batch::room(uint32_t texture, const Paint& paint, size_t vertices, size_t indices,
                           float pixels) {
    const Mix mix = paint.tint || paint.outline  ? Mix::Tinted
                    : plain_                     ? Mix::Color
                    : paint.color == 0xFFFFFFFFu ? Mix::Picture
                                                 : Mix::Both;
    const Piece next{texture,   paint.outline,
                     mix,       paint.glow,
                     paint.lit, smooth_,
                     solid_,    uint32_t(indices_.size()),
                     0,         mix == Mix::Both ? 0 : pixels};
    if (pieces_.empty() || !pieces_.back().takes(next)) {
        pieces_.push_back(next);
    } else {
        pieces_.back().simple += next.simple;
        if (pieces_.back().mix != mix) pieces_.back().mix = Mix::Both;
    }
    pieces_.back().count += uint32_t(indices);
    size_t first = vertices_.size();
    vertices_.resize(first + vertices);
    return &vertices_[first];
}

void Batch::polygon(uint32_t texture, const Paint& paint, const Vertex* corners, size_t count) {
    auto first = uint32_t(vertices_.size());
    const float w = corners[2].x - corners[0].x, h = corners[2].y - corners[0].y;
    std::copy(corners, corners + count, room(texture, paint, count, (count - 2) * 3, std::abs(w * h)));
    size_t at = indices_.size();
    indices_.resize(at + (count - 2) * 3);
    for (uint32_t i = 2; i < count; ++i) {
        indices_[at++] = first;
        indices_[at++] = first + i - 1;
        indices_[at++] = first + i;
    }
}

static bool isUpright(const Vec2 (&c)[4]) {
    return c[0].y == c[1].y && c[0].x == c[3].x && c[0].x < c[2].x && c[0].y < c[2].y;
}

/// What reaches far out of the view takes a slow way through some drivers.
static void cutTo(const Rect& view, Vec2 (&c)[4], Uv& uv) {
    const Vec2 from = c[0], size = c[2] - from;
    if ((size.x < view.w && size.y < view.h) || !isUpright(c)) return;
    const Vec2 low{std::max(from.x, view.x), std::max(from.y, view.y)},
        high{std::min(c[2].x, view.x + view.w), std::min(c[2].y, view.y + view.h)};
    if (low.x >= high.x || low.y >= high.y) return;
    uv = uv.part({(low.x - from.x) / size.x, (low.y - from.y) / size.y, (high.x - low.x) / size.x,
                  (high.y - low.y) / size.y});
    c[0] = low, c[1] = {high.x, low.y}, c[2] = high, c[3] = {low.x, high.y};
}

void Batch::quad(uint32_t texture, const Vec2 (&places)[4], const Uv& picture, const Paint& paint) {
    Vec2 c[] = {places[0], places[1], places[2], places[3]};
    Uv uv = picture;
    cutTo(view_, c, uv);
    const bool smooth = smooth_;
    if (smooth && !paint.tint && !paint.outline && isUpright(c))
        if (const Enlarged::Place* enlarged = Enlarged::find(texture, uv, c[0], c[2])) {
            texture = enlarged->texture;
            uv = enlarged->uv;
            smooth_ = false;
        }
    const Vertex corners[] = {{c[0].x, c[0].y, uv.left, uv.bottom, paint.color, paint.tint},
                              {c[1].x, c[1].y, uv.right, uv.bottom, paint.color, paint.tint},
                              {c[2].x, c[2].y, uv.right, uv.top, paint.color, paint.tint},
                              {c[3].x, c[3].y, uv.left, uv.top, paint.color, paint.tint}};
    ++quads;
    if (clips_.empty()) {
        polygon(texture, paint, corners, 4);
    } else {
        clipped(texture, paint, corners, 4);
    }
    smooth_ = smooth;
}

static uint32_t mixed(uint32_t a, uint32_t b, float t) {
    if (a == b) return a;
    return Batch::Paint::pack(lerp(Batch::Paint::unpack(a), Batch::Paint::unpack(b), t));
}

void Batch::triangles(uint32_t texture, const std::vector<Vec2>& vertices, const std::vector<Vec2>& uvs,
                      const std::vector<uint32_t>& colors, const std::vector<int>& triangles,
                      const Paint& paint) {
    Color base = Paint::unpack(paint.color);
    Paint common = paint;  // white, and so the bare picture, only where all corners are
    for (uint32_t color : colors) common.color &= color;
    auto vertex = [&](int i) {
        size_t n = size_t(i);
        Vec2 uv = n < uvs.size() ? uvs[n] : Vec2{};
        uint32_t color = n < colors.size() ? Paint::pack(Paint::unpack(colors[n]) * base) : paint.color;
        return Vertex{vertices[n].x, vertices[n].y, uv.x, uv.y, color, paint.tint};
    };
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        int a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        if (std::min({a, b, c}) < 0 || size_t(std::max({a, b, c})) >= vertices.size()) continue;
        const Vertex corners[] = {vertex(a), vertex(b), vertex(c)};
        if (clips_.empty()) {
            polygon(texture, common, corners, 3);
        } else {
            clipped(texture, common, corners, 3);
        }
    }
    ++quads;
}

// --- Clipping, on the processor: masks may be turned and lie in each other

template <class V, class Between>
static void cut(std::vector<V>& shape, Vec2 from, Vec2 to, Between&& between) {
    static std::vector<V> kept;
    kept.clear();
    Vec2 edge = to - from;
    auto inside = [&](const V& v) { return edge.x * (v.y - from.y) - edge.y * (v.x - from.x); };
    for (size_t i = 0; i < shape.size(); ++i) {
        const V &a = shape[i], &b = shape[(i + 1) % shape.size()];
        float da = inside(a), db = inside(b);
        if (da >= 0) kept.push_back(a);
        if ((da >= 0) != (db >= 0)) kept.push_back(between(a, b, da / (da - db)));
    }
    shape.swap(kept);
}

void Batch::clipped(uint32_t texture, const Paint& paint, const Vertex* corners, size_t count) {
    const Clip& clip = clips_.back();
    float left = corners[0].x, right = left, low = corners[0].y, high = low;
    for (size_t i = 1; i < count; ++i) {
        left = std::min(left, corners[i].x);
        right = std::max(right, corners[i].x);
        low = std::min(low, corners[i].y);
        high = std::max(high, corners[i].y);
    }
    Vec2 least = clip.box.min(), most = clip.box.max();
    if (clip.shape.size() < 3 || right <= least.x || left >= most.x || high <= least.y || low >= most.y)
        return;
    if (clip.upright && left >= least.x && right <= most.x && low >= least.y && high <= most.y)
        return polygon(texture, paint, corners, count);
    static std::vector<Vertex> shape;
    shape.assign(corners, corners + count);
    for (size_t i = 0; i < clip.shape.size() && !shape.empty(); ++i)
        cut(shape, clip.shape[i], clip.shape[(i + 1) % clip.shape.size()],
            [](const Vertex& a, const Vertex& b, float t) {
                return Vertex{lerp(a.x, b.x, t), lerp(a.y, b.y, t),          lerp(a.u, b.u, t),
                              lerp(a.v, b.v, t), mixed(a.color, b.color, t), a.tint};
            });
    if (shape.size() >= 3) polygon(texture, paint, shape.data(), shape.size());
}

void Batch::pushClip(const Transform2D& to, const Rect& r) {
    pushClip({to.apply(r.min()), to.apply({r.x + r.w, r.y}), to.apply(r.max()), to.apply({r.x, r.y + r.h})});
}

void Batch::pushClip(const std::vector<Vec2>& shape) {
    Clip clip;
    clip.shape = shape;
    float area = 0;  // against the clock it is positive
    for (size_t i = 0; i < shape.size(); ++i) {
        Vec2 a = shape[i], b = shape[(i + 1) % shape.size()];
        area += a.x * b.y - b.x * a.y;
    }
    if (area < 0) std::reverse(clip.shape.begin(), clip.shape.end());
    if (!clips_.empty()) {
        const Polygon& outer = clips_.back().shape;
        for (size_t i = 0; i < outer.size() && !clip.shape.empty(); ++i)
            cut(clip.shape, outer[i], outer[(i + 1) % outer.size()],
                [](Vec2 a, Vec2 b, float t) { return lerp(a, b, t); });
        if (outer.size() < 3) clip.shape.clear();
    }
    Vec2 least{1e9f, 1e9f}, most{-1e9f, -1e9f};
    clip.upright = clip.shape.size() == 4;
    for (size_t i = 0; i < clip.shape.size(); ++i) {
        Vec2 p = clip.shape[i], next = clip.shape[(i + 1) % clip.shape.size()];
        least = {std::min(least.x, p.x), std::min(least.y, p.y)};
        most = {std::max(most.x, p.x), std::max(most.y, p.y)};
        if (std::abs(p.x - next.x) > 0.01f && std::abs(p.y - next.y) > 0.01f) clip.upright = false;
    }
    clip.box = {least.x, least.y, most.x - least.x, most.y - least.y};
    clips_.push_back(std::move(clip));
}

void Batch::popClip() {
    if (!clips_.empty()) clips_.pop_back();
}

// --- Pictures

static bool isWhole(float v) { return std::abs(v - std::round(v)) < 0.01f; }

/// Whether each art pixel covers whole pixels of the target: then nothing is to be smoothed, which is faster.
static bool fits(Vec2 size, const Rect& part, Vec2 from, Vec2 to) {
    if (size == Vec2{1, 1}) return true;
    float w = size.x * part.w, h = size.y * part.h;
    return isWhole(from.x) && isWhole(from.y) && isWhole((to.x - from.x) / w) &&
           isWhole((to.y - from.y) / h) && isWhole(part.x * size.x) && isWhole(part.y * size.y);
}

void Batch::sprite(Sprite& sprite, const Transform2D& to, const Rect& r, const Paint& paint,
                   const Rect& part) {
    const Sprite::Spot& spot = sprite.spot();
    bool whole = part == Rect{0, 0, 1, 1};
    const Vec2 corners[] = {to.apply(r.min()), to.apply({r.x + r.w, r.y}), to.apply(r.max()),
                            to.apply({r.x, r.y + r.h})};
    bool smooth = smooth_;
    if (smooth && fits(sprite.size, part, corners[0], corners[2])) smooth_ = false;
    solid_ = spot.solid && paint.lit && !paint.glow && paint.color >> 24 == 255;
    plain_ = &sprite == Sprites::white().get();
    quad(spot.texture, corners, whole ? spot.uv : spot.uv.part(part), paint);
    smooth_ = smooth;
    solid_ = plain_ = false;
}

/// Repeats a part of a picture, in pixels from its lower left, over an area.
static void repeat(Batch& batch, Sprite& sprite, const Transform2D& to, const Rect& area, const Rect& part,
                   float pixel, const Batch::Paint& paint, bool stretched) {
    if (area.w <= 0 || area.h <= 0 || part.w <= 0 || part.h <= 0) return;
    float w = stretched ? area.w : part.w * pixel, h = stretched ? area.h : part.h * pixel;
    // A fault in a size must not fill the memory.
    if (area.w / w * (area.h / h) > 10000) w = area.w, h = area.h;
    for (float y = 0; y < area.h - 0.001f; y += h)
        for (float x = 0; x < area.w - 0.001f; x += w) {
            float shownW = std::min(w, area.w - x), shownH = std::min(h, area.h - y);
            batch.sprite(sprite, to, {area.x + x, area.y + y, shownW, shownH}, paint,
                         {part.x / sprite.size.x, part.y / sprite.size.y, part.w * shownW / w / sprite.size.x,
                          part.h * shownH / h / sprite.size.y});
        }
}

void Batch::sliced(Sprite& sprite, const Transform2D& to, const Rect& area, float pixel, const Paint& paint) {
    if (sprite.border <= 0) return this->sprite(sprite, to, area, paint);
    // A flat picture has less of a border above and below.
    const float across = std::min(float(sprite.border), std::floor((sprite.size.x - 1) / 2)),
                along = std::min(float(sprite.border), std::floor((sprite.size.y - 1) / 2));
    // Where there is no room for the border it gets smaller.
    const float room = std::min(area.w, area.h) / 2;
    const float bx = std::min(across * pixel, room), by = std::min(along * pixel, room);
    const float x[] = {0, bx, area.w - bx, area.w}, y[] = {0, by, area.h - by, area.h};
    const float u[] = {0, across, sprite.size.x - across, sprite.size.x},
                v[] = {0, along, sprite.size.y - along, sprite.size.y};
    bool stretches = sprite.stretches();
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            if (i == 1 && j == 1 && sprite.hollow()) continue;
            // What is stretched is alike all along: one of its pixels does, and needs no smoothing.
            float w = stretches && i == 1 ? 1 : u[i + 1] - u[i],
                  h = stretches && j == 1 ? 1 : v[j + 1] - v[j];
            repeat(*this, sprite, to, {area.x + x[i], area.y + y[j], x[i + 1] - x[i], y[j + 1] - y[j]},
                   {u[i], v[j], w, h}, pixel, paint, stretches || (i != 1 && j != 1));
        }
}

void Batch::tiled(Sprite& sprite, const Transform2D& to, const Rect& area, float pixel, const Paint& paint) {
    if (sprite.repeats)
        return this->sprite(sprite, to, area, paint,
                            {0, 0, area.w / (sprite.size.x * pixel), area.h / (sprite.size.y * pixel)});
    repeat(*this, sprite, to, area, {0, 0, sprite.size.x, sprite.size.y}, pixel, paint, false);
}

// --- Sending

// Most pictures need only the first of these programs; each further look costs time for every pixel.
static const char* const vertexShader = R"(
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 tint;
uniform vec4 view;
#ifdef PICTURE
out vec2 at;
#endif
#ifdef COLOR
out vec4 multiply;
#endif
#ifdef TINT
out vec4 add;
#endif
void main() {
#ifdef PICTURE
    at = uv;
#endif
#ifdef COLOR
    multiply = vec4(color.rgb * color.a, color.a);
#endif
#ifdef TINT
    add = vec4(tint.rgb * color.a, tint.a);
#endif
    gl_Position = vec4(place * view.xy + view.zw, 0.0, 1.0);
})";

// Textures hold colours that are multiplied by their alpha already, and so does what comes out.
static const char* const fragmentShader = R"(
out vec4 result;
#ifdef COLOR
in vec4 multiply;
#endif
#ifdef PICTURE
in vec2 at;
uniform sampler2D picture;
vec4 pixel(vec2 p) {
#ifdef SMOOTH
    // Inside an art pixel its own colour, between two of them a step one pixel of the screen wide.
    vec2 size = vec2(textureSize(picture, 0));
    p *= size;
    vec2 edge = floor(p + 0.5);
    p = (edge + clamp((p - edge) / max(fwidth(p), vec2(0.0001)), -0.5, 0.5)) / size;
#endif
#ifdef COLOR
    return textureLod(picture, p, 0.0);
#else
    return texture(picture, p);
#endif
}
#endif
#ifdef TINT
in vec4 add;
uniform vec4 outline;
void main() {
    vec4 c = pixel(at);
    vec3 grey = vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11)));
    result = vec4(mix(c.rgb, grey, add.a) * multiply.rgb + add.rgb * c.a, c.a * multiply.a);
    if (outline.a > 0.0) {
        vec2 step = 1.0 / vec2(textureSize(picture, 0));
        float near = max(max(pixel(at + vec2(step.x, 0)).a, pixel(at - vec2(step.x, 0)).a),
                         max(pixel(at + vec2(0, step.y)).a, pixel(at - vec2(0, step.y)).a));
        result += vec4(outline.rgb * outline.a, outline.a) * near * (1.0 - c.a);
    }
}
#elif !defined(COLOR)
void main() { result = pixel(at); }
#elif !defined(PICTURE)
void main() { result = multiply; }
#else
void main() { result = pixel(at) * multiply; }
#endif
)";

namespace {
struct Program {
    uint32_t name = 0;
    int view = 0, outline = 0;
};
struct Card {
    Program programs[2][4];  // by smoothing and mix
    uint32_t array = 0, vertices = 0, indices = 0;
    uint32_t age = 0;
} card;

void prepareCard(size_t vertexSize) {
    card = {.age = Sprite::age};
    glGenVertexArrays(1, &card.array);
    glBindVertexArray(card.array);
    glGenBuffers(1, &card.vertices);
    glGenBuffers(1, &card.indices);
    glBindBuffer(GL_ARRAY_BUFFER, card.vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.indices);
    auto attribute = [&](uint32_t at, int parts, uint32_t kind, size_t from) {
        glEnableVertexAttribArray(at);
        glVertexAttribPointer(at, parts, kind, kind != GL_FLOAT, int(vertexSize),
                              reinterpret_cast<const void*>(from));
    };
    attribute(0, 2, GL_FLOAT, 0);
    attribute(1, 2, GL_FLOAT, 8);
    attribute(2, 4, GL_UNSIGNED_BYTE, 16);
    attribute(3, 4, GL_UNSIGNED_BYTE, 20);
}

const Program& programFor(bool smooth, int mix) {
    static const char* const defines[] = {"#define PICTURE\n", "#define COLOR\n",
                                          "#define PICTURE\n#define COLOR\n",
                                          "#define PICTURE\n#define COLOR\n#define TINT\n"};
    Program& p = card.programs[smooth][mix];
    if (!p.name) {
        p.name =
            gl::program(vertexShader, fragmentShader, str(smooth ? "#define SMOOTH\n" : "", defines[mix]));
        p.view = glGetUniformLocation(p.name, "view");
        p.outline = glGetUniformLocation(p.name, "outline");
    }
    return p;
}
}  // namespace

void Batch::begin(const Rect& view, bool smoothEdges) {
    view_ = view;
    smooth_ = smoothEdges;
    vertices_.clear();
    indices_.clear();
    pieces_.clear();
    clips_.clear();
}

void Batch::end() {
    if (pieces_.empty() || !Renderer::started()) return;
    if (card.age != Sprite::age) prepareCard(sizeof(Vertex));
    Atlas::send();
    glBindVertexArray(card.array);
    glBindBuffer(GL_ARRAY_BUFFER, card.vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(Vertex)), vertices_.data(),
                 GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices_.size() * sizeof(uint32_t)), indices_.data(),
                 GL_STREAM_DRAW);
    for (const Piece& piece : pieces_) drawPiece(piece);
    pieces += int(pieces_.size());
    pieces_.clear();
}

void Batch::drawPiece(const Piece& piece) {
    const Program& program = programFor(piece.smooth, int(piece.mix));
    glUseProgram(program.name);
    float x = 2 / view_.w, y = 2 / view_.h;
    glUniform4f(program.view, x, y, -1 - view_.x * x, -1 - view_.y * y);
    if (piece.mix == Mix::Tinted) {
        Color c = Paint::unpack(piece.outline);
        glUniform4f(program.outline, c.r, c.g, c.b, c.a);
    }
    piece.solid ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
    // The alpha of the world's picture says how much light and darkness count there.
    uint32_t behind = piece.glow ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA;
    if (piece.lit) {
        glBlendFuncSeparate(GL_ONE, behind, piece.glow ? GL_ZERO : GL_ONE, behind);
    } else {
        glBlendFuncSeparate(GL_ONE, behind, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    }
    glBindTexture(GL_TEXTURE_2D, piece.texture);
    int filter = piece.smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    // Without a graphics card, upright quads are several times as fast as other triangles: the driver finds
    // them only when few are sent at once.
    constexpr uint32_t atOnce = 20 * 6;
    for (uint32_t sent = 0; sent < piece.count; sent += atOnce)
        glDrawElements(GL_TRIANGLES, int(std::min(atOnce, piece.count - sent)), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(size_t(piece.first + sent) * sizeof(uint32_t)));
}
