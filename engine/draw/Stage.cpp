#include "engine/draw/Stage.hpp"

#include "engine/draw/Gl.hpp"
#include "engine/draw/Renderer.hpp"

// The world is drawn in art pixels, the light beside it at half that size. Both come together in as many pixels
// as the player wants the light to have; then the picture is enlarged to the window, where it moves by single
// pixels of the screen.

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
#ifdef COPY
void main() { result = texture(world, at); }
#else
void main() {
    vec2 p = at;
#ifdef SMOOTH
    vec2 edge = floor(p + 0.5);
    p = edge + clamp((p - edge) * scale, -0.5, 0.5);
#endif
    vec4 c = texture(world, p / vec2(textureSize(world, 0)));
#ifdef LIT
    vec3 l = texture(light, at / vec2(textureSize(light, 0) * 2)).rgb * 1.25;
    c.rgb *= mix(vec3(1.0), l, c.a);
#endif
#ifdef FILTER
    c.rgb = mix(vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11))), c.rgb, filter_.a) * filter_.rgb;
#endif
    result = vec4(c.rgb, 1.0);
}
#endif
)";

/// Brightest that light makes a picture.
constexpr float most = 1.25f;

struct Screen {
    gl::Target world, light{.format = GL_RGB10_A2}, lit;
    uint32_t lightProgram = 0;
    std::array<uint32_t, 9> finalPrograms{};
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
    bool copy = false;         // nothing at all
};

uint32_t finalProgram(const Look& look) {
    const bool filter = look.filter != Color{1, 1, 1, 1};
    uint32_t& p = screen.finalPrograms[look.copy ? 8
                                                 : size_t(look.smooth) | size_t(look.lit) << 1 |
                                                       size_t(filter) << 2];
    if (!p) {
        p = gl::program(finalVertex, finalFragment,
                        str(look.copy ? "#define COPY\n" : "", look.smooth ? "#define SMOOTH\n" : "",
                            look.lit ? "#define LIT\n" : "", filter ? "#define FILTER\n" : ""));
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

void drawLights(const Lighting& lighting, const View& view) {
    screen.light.begin((screen.world.width + 1) / 2, (screen.world.height + 1) / 2);
    clearTo(skyLight(lighting) * (1 / most));
    glUseProgram(screen.lightProgram);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    int place = glGetUniformLocation(screen.lightProgram, "place");
    int color = glGetUniformLocation(screen.lightProgram, "color");
    Vec2 size{float(screen.light.width), float(screen.light.height)};
    for (const Light2D* light : Stage::lights.all()) {
        Vec2 at = view.exact(light->node().position());
        float radius = light->size * Sprite::pixelsPerUnit;
        if (!light->enabled() || light->color.a <= 0 || radius <= 0 || at.x + radius < 0 ||
            at.y + radius < 0 || at.x - radius > size.x * 2 || at.y - radius > size.y * 2)
            continue;
        Color c = light->color * (light->color.a / most);
        glUniform4f(place, at.x / size.x - 1, at.y / size.y - 1, radius / size.x, radius / size.y);
        glUniform3f(color, c.r, c.g, c.b);
        gl::drawAll();
    }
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
        setFilter(GL_LINEAR);
        glActiveTexture(GL_TEXTURE0);
    }
    glBindTexture(GL_TEXTURE_2D, picture.texture);
    setFilter(look.smooth ? GL_LINEAR : GL_NEAREST);
    const Color& f = look.filter;
    glUniform4f(glGetUniformLocation(program, "filter_"), f.r, f.g, f.b, f.a);
    const Vec2 unit = look.copy ? Vec2{float(picture.width), float(picture.height)} : Vec2{1, 1};
    glUniform4f(glGetUniformLocation(program, "part"), from.x / unit.x, from.y / unit.y,
                viewport.x / scale / unit.x, viewport.y / scale / unit.y);
    glUniform1f(glGetUniformLocation(program, "scale"), scale);
    gl::drawAll();
}
}  // namespace

static void tick(const char* what) { //DEBUG
    static timespec last; static std::map<std::string,std::vector<double>> all; if(!getenv("PIECES")) return; glFinish(); timespec b; clock_gettime(CLOCK_PROCESS_CPUTIME_ID,&b); //DEBUG
    all[what].push_back((b.tv_sec-last.tv_sec)*1e3+(b.tv_nsec-last.tv_nsec)/1e6); //DEBUG
    if(all[what].size()==98) {auto v=all[what]; std::sort(v.begin(),v.end()); fprintf(stderr,"%s %.2f median %.2f ms\n",what,v[5],v[49]);} clock_gettime(CLOCK_PROCESS_CPUTIME_ID,&last); } //DEBUG
void Stage::draw(Camera& camera, Vec2 window) {
tick("before");//DEBUG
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
    int width = int(std::ceil(size.x)) + 1, height = int(std::ceil(size.y)) + 1;
    constexpr float unit = 1 / Sprite::pixelsPerUnit;
    view.area = {view.origin.x * unit, view.origin.y * unit, float(width) * unit, float(height) * unit};
    collect(view);

    static Batch batch;
    batch.begin({0, 0, float(width), float(height)}, false);
    for (const View::Item& item : view.items) item.drawable->draw(view, batch, item.part);
tick("collect");//DEBUG
    screen.world.begin(width, height);
    clearTo(camera.clearColor);
    batch.end();

tick("world");//DEBUG
    const Lighting* lighting = Lighting::main();
    if (lighting) drawLights(*lighting, view);
tick("lights");//DEBUG
    const bool smooth = std::abs(scale - std::round(scale)) > 0.001f;
    Look look{smooth, lighting != nullptr, camera.colorFilter.withAlpha(1 + camera.saturation / 100)};
    const gl::Target* picture = &screen.world;
    Vec2 from = corner - view.origin;
    if (int fine = Renderer::fineness; fine > 0 && float(fine) < scale) {
        screen.lit.begin(width * fine, height * fine);
        enlarge(screen.world, {}, {float(width * fine), float(height * fine)}, float(fine),
                {false, look.lit, look.filter});
        picture = &screen.lit;
        from *= float(fine);
        scale /= float(fine);
        look = {.smooth = smooth, .copy = !smooth};
    }
tick("lit");//DEBUG
    glBindFramebuffer(GL_FRAMEBUFFER, gl::window);
    glViewport(int(port.x), int(port.y), int(port.w), int(port.h));
    enlarge(*picture, from, port.size(), scale, look);
tick("enlarge");//DEBUG
}
