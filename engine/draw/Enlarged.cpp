#include "engine/draw/Enlarged.hpp"

#include "engine/draw/Batch.hpp"
#include "engine/draw/Gl.hpp"

namespace {
struct Key {
    uint32_t texture;
    std::array<float, 8> look;  // its part of the texture, how far into a pixel it begins, its size
    auto operator<=>(const Key&) const = default;
};
struct Picture {
    Enlarged::Place place;
    int frames = 0;      // in a row in which it was asked for
    uint32_t shown = 0;  // when it was asked for last
};
struct Page {
    gl::Target target;
    Shelves shelves;
};
std::map<Key, Picture> pictures;
std::vector<Page> pages;
uint32_t frame = 0;
bool hasGaps = false;  // left by pictures that have changed
}  // namespace

const Enlarged::Place* Enlarged::find(uint32_t texture, const Uv& uv, Vec2 from, Vec2 to) {
    constexpr float least = 90 * 90, most = 4096;
    const Vec2 size = to - from;
    if (size.x * size.y < least || std::max(size.x, size.y) > most) return nullptr;
    const Vec2 into{from.x - std::floor(from.x), from.y - std::floor(from.y)};
    Picture& p = pictures[{texture, {uv.left, uv.bottom, uv.right, uv.top, into.x, into.y, size.x, size.y}}];
    if (p.shown != frame) p.frames = p.shown + 1 == frame ? p.frames + 1 : 1;
    p.shown = frame;
    return p.place.texture ? &p.place : nullptr;
}

static Page& pageFor(int width, int height, int& x, int& y) {
    for (Page& page : pages)
        if (page.shelves.place(width, height, x, y)) return page;
    constexpr int side = 512;
    const int w = std::max(side, width), h = std::max(side, height);
    Page& page = pages.emplace_back(Page{{}, Shelves(w, h)});
    page.target.begin(w, h);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    page.shelves.place(width, height, x, y);
    return page;
}

static Enlarged::Place make(const Key& key) {
    const auto& [left, bottom, right, top, intoX, intoY, w, h] = key.look;
    const int width = int(std::ceil(intoX + w)), height = int(std::ceil(intoY + h));
    int x = 0, y = 0;
    Page& page = pageFor(width, height, x, y);
    glBindFramebuffer(GL_FRAMEBUFFER, page.target.buffer);
    glViewport(x, y, width, height);
    static Batch batch;
    batch.begin({0, 0, float(width), float(height)}, true);
    batch.quad(key.texture, {{intoX, intoY}, {intoX + w, intoY}, {intoX + w, intoY + h}, {intoX, intoY + h}},
               {left, bottom, right, top}, {});
    batch.end();
    const float shareX = 1 / float(page.target.width), shareY = 1 / float(page.target.height);
    const float fromX = float(x) + intoX, fromY = float(y) + intoY;
    return {page.target.texture,
            {fromX * shareX, fromY * shareY, (fromX + w) * shareX, (fromY + h) * shareY}};
}

void Enlarged::prepare() {
    // What no longer shows must not keep its room: then all begins anew.
    constexpr uint32_t aWhile = 600;
    ++frame;
    auto isLost = [](const auto& one) {
        return one.second.place.texture && one.second.shown + aWhile < frame;
    };
    if (frame % aWhile == 0 && (hasGaps || std::ranges::any_of(pictures, isLost))) {
        for (Page& page : pages) page.target.free();
        forget();
    }
    std::erase_if(pictures,
                  [](const auto& one) { return !one.second.place.texture && one.second.shown + 1 < frame; });
    for (auto& [key, picture] : pictures)
        if (!picture.place.texture && picture.frames > 1) picture.place = make(key);
}

void Enlarged::changed(uint32_t texture) {
    if (std::erase_if(pictures, [&](const auto& one) { return one.first.texture == texture; }) > 0)
        hasGaps = true;
}

void Enlarged::forget() {
    pages.clear();
    pictures.clear();
    hasGaps = false;
}
