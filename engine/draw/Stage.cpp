#include "engine/draw/Stage.hpp"

#include "engine/draw/Gl.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/draw/Silhouette.hpp"

// The world is drawn in art pixels, the light beside it at half that size. Both come together there, or where
// the player wants all that his screen can show, when the picture is enlarged to the window. It moves by
// single pixels of the screen.

namespace {
const char* const lightVertex = R"(
layout(location = 0) in vec2 corner;
uniform vec4 place;
out vec2 from;
void main() {
    from = corner * 2.0 - 1.0;
    gl_Position = vec4(place.xy + from * place.zw, 0.0, 1.0);
})";
const char* const lightFragment = R"(
in vec2 from;
uniform vec3 color;
out vec4 result;
void main() {
    // Seen from above and in front, a circle on the ground is a little flat.
    float rest = max(0.0, 1.0 - length(from * vec2(1.0, 1.15)));
    result = vec4(color * rest * rest * (3.0 - 2.0 * rest), 0.0);
})";

const char* const finalVertex = R"(
layout(location = 0) in vec2 corner;
uniform vec4 part;
out vec2 at;
void main() {
    at = part.xy + corner * part.zw;
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
})";
const char* const finalFragment = R"(
in vec2 at;
uniform sampler2D world, light;
uniform vec4 filter_;
uniform float scale;
out vec4 result;
void main() {
    vec2 p = at;
#ifdef SMOOTH
    vec2 size = vec2(textureSize(world, 0)), edge = floor(p * size + 0.5);
    p = (edge + clamp((p * size - edge) * scale, -0.5, 0.5)) / size;
#endif
    result = texture(world, p);
#ifdef LIT
    result.rgb *= mix(vec3(1.0), texture(light, at).rgb * 1.25, result.a);
#endif
#ifdef FILTER
    float grey = dot(result.rgb, vec3(0.3, 0.59, 0.11));
    result.rgb = mix(vec3(grey), result.rgb, filter_.a) * filter_.rgb;
#endif
})";

/// Brightest that light makes a picture.
constexpr float most = 1.25f;

struct Screen {
    gl::Target world, light{.format = GL_RGB10_A2}, lit, large;
    uint32_t lightProgram = 0;
    std::array<uint32_t, 8> finalPrograms{};
    uint32_t age = 0;
} screen;

void prepare() {
    screen = {.age = Sprite::age};
    screen.lightProgram = gl::program(lightVertex, lightFragment);
}

/// What happens to the world's picture on its way to the player.
struct Look {
    bool smooth = false;  // edges of its pixels fall between those of the screen
    bool lit = false;
    Color filter{1, 1, 1, 1};  // alpha: how colourful
    bool even = false;         // smooth, after each pixel was enlarged to several
    bool filters() const { return filter != Color{1, 1, 1, 1}; }
};

uint32_t finalProgram(const Look& look) {
    uint32_t& p =
        screen.finalPrograms[size_t(look.smooth) | size_t(look.lit) << 1 | size_t(look.filters()) << 2];
    if (!p) {
        p = gl::program(finalVertex, finalFragment,
                        str(look.smooth ? "#define SMOOTH\n" : "", look.lit ? "#define LIT\n" : "",
                            look.filters() ? "#define FILTER\n" : ""));
        glUseProgram(p);
        glUniform1i(glGetUniformLocation(p, "light"), 1);
    }
    return p;
}

void clearTo(const Color& c) {
    glClearColor(c.r, c.g, c.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

Color skyLight(const Lighting& lighting) {
    Color color = lighting.darknessColor;
    for (const Light2D* light : Stage::lights.all())
        if (light->enabled() && light->size <= 0)
            color = color * lerp({1, 1, 1, 1}, light->color.withAlpha(1), light->color.a);
    return color;
}

/// False: everything keeps its own colours.
bool drawLights(const Lighting& lighting, const View& view) {
    const Color sky = skyLight(lighting);
    const Vec2 size{float(screen.world.width), float(screen.world.height)};
    static std::vector<const Light2D*> shown;
    shown.clear();
    for (const Light2D* light : Stage::lights.all()) {
        const Vec2 at = view.exact(light->node().position());
        const float radius = light->size * Sprite::pixelsPerUnit;
        if (light->enabled() && light->color.a > 0 && radius > 0 && at.x + radius > 0 && at.y + radius > 0 &&
            at.x - radius < size.x && at.y - radius < size.y)
            shown.push_back(light);
    }
    if (shown.empty() && sky.withAlpha(1) == Color{1, 1, 1, 1}) return false;
    screen.light.begin(screen.world.width / 2, screen.world.height / 2);
    clearTo(sky * (1 / most));
    glUseProgram(screen.lightProgram);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    const int place = glGetUniformLocation(screen.lightProgram, "place"),
              color = glGetUniformLocation(screen.lightProgram, "color");
    const Vec2 share{2 / size.x, 2 / size.y};
    for (const Light2D* light : shown) {
        const Vec2 at = view.exact(light->node().position()) * share,
                   radius = share * (light->size * Sprite::pixelsPerUnit);
        const Color c = light->color * (light->color.a / most);
        glUniform4f(place, at.x - 1, at.y - 1, radius.x, radius.y);
        glUniform3f(color, c.r, c.g, c.b);
        gl::drawAll();
    }
    return true;
}

void setFilter(int filter) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
}

/// Draws a part of the picture over the whole viewport, `scale` pixels for each of its own. `from`: its lower
/// left corner in the picture.
void enlarge(const gl::Target& picture, Vec2 from, Vec2 viewport, float scale, const Look& look) {
    glDisable(GL_BLEND);
    uint32_t program = finalProgram(look);
    glUseProgram(program);
    if (look.lit) {
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, screen.light.texture);
        setFilter(Renderer::fineness == Renderer::Fineness::Coarse ? GL_NEAREST : GL_LINEAR);
        glActiveTexture(GL_TEXTURE0);
    }
    glBindTexture(GL_TEXTURE_2D, picture.texture);
    setFilter(look.smooth || look.even ? GL_LINEAR : GL_NEAREST);
    const Color& f = look.filter;
    glUniform4f(glGetUniformLocation(program, "filter_"), f.r, f.g, f.b, f.a);
    const Vec2 size{float(picture.width), float(picture.height)}, part = viewport / scale;
    glUniform4f(glGetUniformLocation(program, "part"), from.x / size.x, from.y / size.y, part.x / size.x,
                part.y / size.y);
    glUniform1f(glGetUniformLocation(program, "scale"), scale);
    gl::drawAll();
}

/// In its part of the window. Where its pixels don't cover whole ones there, two plain steps take less time
/// than one that looks for edges.
void show(const gl::Target& picture, const Look& look, Vec2 from, const Rect& port, float scale) {
    const bool twice = look.smooth && scale > 1 && !look.lit && !look.filters();
    const float whole = std::ceil(scale);
    if (twice) {
        const Vec2 size = Vec2{float(picture.width), float(picture.height)} * whole;
        screen.large.begin(int(size.x), int(size.y));
        enlarge(picture, {}, size, whole, {});
    }
    glBindFramebuffer(GL_FRAMEBUFFER, gl::window);
    glViewport(int(port.x), int(port.y), int(port.w), int(port.h));
    if (twice) return enlarge(screen.large, from * whole, port.size(), scale / whole, {.even = true});
    enlarge(picture, from, port.size(), scale, look);
}
}  // namespace

void Stage::draw(Camera& camera, Vec2 window) {
    Rect port{std::round(camera.viewport.x * window.x), std::round(camera.viewport.y * window.y),
              std::round(camera.viewport.w * window.x), std::round(camera.viewport.h * window.y)};
    if (port.w < 1 || port.h < 1 || !(camera.orthographicSize > 0)) return;
    if (screen.age != Sprite::age) prepare();

    // Screen pixels of an art pixel; the corner of the view falls on a whole one.
    float scale = port.h / (camera.orthographicSize * 2 * Sprite::pixelsPerUnit);
    scale = std::max(scale, std::max(port.w, port.h) / 4000);
    Vec2 size = port.size() / scale;
    Vec2 corner = camera.node().position() * Sprite::pixelsPerUnit - size / 2;
    corner = {std::round(corner.x * scale) / scale, std::round(corner.y * scale) / scale};

    static View view;
    view.origin = {std::floor(corner.x), std::floor(corner.y)};
    // Even, so that the light is exactly half as large
    auto room = [](float pixels) { return (int(std::ceil(pixels)) + 2) / 2 * 2; };
    const int width = room(size.x), height = room(size.y);
    constexpr float unit = 1 / Sprite::pixelsPerUnit;
    view.area = {view.origin.x * unit, view.origin.y * unit, float(width) * unit, float(height) * unit};
    collect(view);

    static Batch batch;
    batch.begin({0, 0, float(width), float(height)}, false);
    const auto blinds =
        std::ranges::find_if(view.items, [](const View::Item& i) { return i.order() >= View::blind; });
    for (auto i = view.items.begin(); i != blinds; ++i) i->drawable->draw(view, batch, i->part);
    Silhouette::drawAll(view, batch);
    for (auto i = blinds; i != view.items.end(); ++i) i->drawable->draw(view, batch, i->part);
    screen.world.begin(width, height);
    clearTo(camera.clearColor);
    batch.end();

    const Lighting* lighting = Lighting::main();
    const bool lit = lighting && drawLights(*lighting, view);
    const bool smooth = std::abs(scale - std::round(scale)) > 0.001f;
    Look look{smooth, lit, camera.colorFilter.withAlpha(1 + camera.saturation / 100)};
    const gl::Target* picture = &screen.world;
    if (Renderer::fineness != Renderer::Fineness::Screen && scale > 1 && (lit || look.filters())) {
        screen.lit.begin(width, height);
        enlarge(screen.world, {}, {float(width), float(height)}, 1, {false, lit, look.filter});
        picture = &screen.lit;
        look = {.smooth = smooth};
    }
    show(*picture, look, corner - view.origin, port, scale);
}
