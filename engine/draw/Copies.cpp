#include "engine/draw/Copies.hpp"

#include <unordered_set>

namespace {
struct Page {
    gl::Target target;
    Shelves shelves;
};
std::vector<Page> pages;
std::unordered_map<uint64_t, Copies::Copy> copies;
std::unordered_set<uint64_t> asked, askedBefore;
}  // namespace

const Copies::Copy* Copies::find(uint64_t key) {
    auto found = copies.find(key);
    return found == copies.end() ? nullptr : &found->second;
}

bool Copies::isSteady(uint64_t key) {
    asked.insert(key);
    return askedBefore.contains(key);
}

const Copies::Copy& Copies::make(uint64_t key, int width, int height, bool solid) {
    constexpr int side = 1024;
    int x = 0, y = 0;
    if (pages.empty() || !pages.back().shelves.place(width, height, x, y)) {
        const int w = std::max(side, width), h = width > side || height > side / 2 ? height : side;
        Page& page = pages.emplace_back(Page{{}, Shelves(w, h)});
        page.shelves.place(width, height, x, y);
        page.target.begin(w, h);
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    const gl::Target& target = pages.back().target;
    return copies[key] = {
               target.texture, target.buffer, x, y, {1 / float(target.width), 1 / float(target.height)}, solid};
}

void Copies::nextFrame() {
    askedBefore.swap(asked);
    asked.clear();
    constexpr size_t most = 6;  // pages; most of that is out of date by then
    if (pages.size() <= most) return;
    for (Page& page : pages) page.target.free();
    forget();
}

void Copies::forget() {
    pages.clear();
    copies.clear();
}
