#include "engine/draw/Sprite.hpp"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "art/src/pack.hpp"
#include "engine/draw/Batch.hpp"
#include "engine/draw/Gl.hpp"
#include "engine/draw/Pictures.hpp"
#include "engine/draw/Renderer.hpp"

// --- The pack of the art kit

/// The file, seen in memory: only what is really used is ever read from the disk.
static const char* mapFile(const std::string& file, size_t& size) {
    int handle = open(file.c_str(), O_RDONLY);
    struct stat state{};
    if (handle < 0) return nullptr;
    void* memory = fstat(handle, &state) == 0 && state.st_size > 0
                       ? mmap(nullptr, size_t(state.st_size), PROT_READ, MAP_PRIVATE, handle, 0)
                       : MAP_FAILED;
    close(handle);
    size = size_t(state.st_size);
    return memory == MAP_FAILED ? nullptr : static_cast<const char*>(memory);
}

template <class T>
static bool section(const char* file, size_t size, const pack::Part& part, std::span<const T>& all) {
    if (part.at > size || part.count > (size - part.at) / sizeof(T)) return false;
    all = {reinterpret_cast<const T*>(file + part.at), part.count};
    return true;
}

Pictures::Pictures() {
    std::string file = Files::generated() + "/Art/pictures.pack";
    size_t size = 0;
    const char* start = mapFile(file, size);
    if (!start) {
        log::error(str("there are no pictures: ", file, " can't be read"));
        return;
    }
    const auto& head = *reinterpret_cast<const pack::Head*>(start);
    bool good = size >= sizeof head && head.version == pack::version &&
                section(start, size, head.colours, colours) && section(start, size, head.pixels, pixels) &&
                section(start, size, head.texts, texts) && section(start, size, head.frames, frames) &&
                section(start, size, head.anchors, anchors) && section(start, size, head.shots, shots) &&
                section(start, size, head.grounds, grounds) && section(start, size, head.rules, rules) &&
                section(start, size, head.near, near) && section(start, size, head.pictures, pictures);
    if (!good) {
        frames = {};
        log::error(str("there are no pictures: ", file, " is damaged or of another version"));
        return;
    }
    sprites.resize(frames.size());
}

Pictures& Pictures::all() {
    static Pictures& all = *new Pictures;  // sprites outlive every other static object
    return all;
}

int Pictures::number(std::string_view name) const {
    auto found = std::lower_bound(frames.begin(), frames.end(), name,
                                  [&](const pack::Frame& f, std::string_view n) { return text(f.name) < n; });
    return found != frames.end() && text(found->name) == name ? int(found - frames.begin()) : -1;
}

Ref<Sprite> Pictures::sprite(int number) {
    Ref<Sprite>& known = sprites[size_t(number)];
    if (known) return known;
    const pack::Frame& f = frames[size_t(number)];
    known = make<Sprite>();
    known->name = text(f.name);
    known->size = {float(f.width), float(f.height)};
    known->pivot = {float(f.pivot.x), float(f.height - f.pivot.y)};
    known->border = f.slice;
    known->ms = f.ms;
    known->event = text(f.event);
    known->repeats = f.alone;
    known->frame_ = number;
    return known;
}

// --- Finding sprites

Ref<Sprite> Sprites::find(std::string_view name) {
    if (name == "white") return white();
    Pictures& p = Pictures::all();
    int number = p.number(name);
    return number < 0 ? Ref<Sprite>() : p.sprite(number);
}

/// A picture that says that there is none.
static Ref<Sprite> standIn(std::string_view name) {
    std::vector<uint32_t> pixels(16 * 16);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = (i / 4 + i / 64) % 2 ? 0xFFFF00FFu : 0xFF202020u;
    Ref<Sprite> made = Sprite::fromPixels(16, 16, pixels.data());
    made->name = name;
    return made;
}

Ref<Sprite> Sprites::get(std::string_view name) {
    if (Ref<Sprite> found = find(name)) return found;
    static auto& missing = *new std::map<std::string, Ref<Sprite>, std::less<>>;
    auto known = missing.find(name);
    if (known != missing.end() && known->second) return known->second;
    if (!Pictures::all().frames.empty()) log::error(str("there is no picture \"", name, "\""));
    return missing[std::string(name)] = standIn(name);
}

Ref<Sprite> Sprite::byName(std::string_view name) {
    return name.empty() ? Ref<Sprite>() : Sprites::get(name);
}

/// Numbers count as numbers: "Idle/2" before "Idle/10".
static bool naturally(std::string_view a, std::string_view b) {
    auto digit = [](char c) { return c >= '0' && c <= '9'; };
    size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        if (digit(a[i]) && digit(b[j])) {
            size_t x = 0, y = 0;
            while (i < a.size() && digit(a[i])) x = x * 10 + size_t(a[i++] - '0');
            while (j < b.size() && digit(b[j])) y = y * 10 + size_t(b[j++] - '0');
            if (x != y) return x < y;
        } else if (a[i] != b[j]) {
            return a[i] < b[j];
        } else {
            ++i, ++j;
        }
    }
    return a.size() - i < b.size() - j;
}

std::vector<Ref<Sprite>> Sprites::under(std::string_view path) {
    Pictures& p = Pictures::all();
    std::vector<Ref<Sprite>> found;
    std::string start = std::string(path) + '/';
    auto first =
        std::lower_bound(p.frames.begin(), p.frames.end(), start,
                         [&](const pack::Frame& f, const std::string& n) { return p.text(f.name) < n; });
    for (; first != p.frames.end() && p.text(first->name).starts_with(start); ++first)
        found.push_back(p.sprite(int(first - p.frames.begin())));
    if (found.empty())
        for (size_t i = 0; i < p.frames.size(); ++i)
            if (p.text(p.frames[i].sheet) == path) found.push_back(p.sprite(int(i)));
    std::sort(found.begin(), found.end(),
              [](const Ref<Sprite>& a, const Ref<Sprite>& b) { return naturally(a->name, b->name); });
    return found;
}

Ref<Sprite> Sprites::cell(std::string_view sheet, int number) {
    return find(str(sheet, sheet == "PartyCard" && number < 10 ? "_0" : "_", number));
}

const Ref<Sprite>& Sprites::white() {
    static const Ref<Sprite>& white = *new Ref<Sprite>([] {
        const uint32_t pixel = 0xFFFFFFFFu;
        Ref<Sprite> made = Sprite::fromPixels(1, 1, &pixel);
        made->name = "white";
        return made;
    }());
    return white;
}

const SpriteAnchors* Sprites::anchors(std::string_view name) {
    Pictures& p = Pictures::all();
    static std::map<std::string, SpriteAnchors, std::less<>> known;
    if (auto old = known.find(name); old != known.end()) return &old->second;
    for (const pack::Anchors& a : p.anchors) {
        if (p.text(a.name) != name) continue;
        auto point = [](pack::Point q) { return Vec2{float(q.x), float(-q.y)} / Sprite::pixelsPerUnit; };
        SpriteAnchors found{point(a.body), point(a.balloon), point(a.spawn), point(a.melee), {}};
        for (pack::Point q : p.shots.subspan(a.shots, a.shotCount)) found.shots.push_back(point(q));
        return &(known[std::string(name)] = found);
    }
    return nullptr;
}

// --- One sprite

/// On a whole pixel, so that the picture doesn't lie between two of them.
static Vec2 middle(Vec2 size) { return {std::floor(size.x / 2), std::floor(size.y / 2)}; }

Ref<Sprite> Sprite::of(const Ref<Texture>& texture, Rect part) {
    Ref<Sprite> made = make<Sprite>();
    made->texture_ = texture;
    made->repeats = texture->repeats();
    made->part_ = part.w > 0 ? part : Rect{0, 0, float(texture->width()), float(texture->height())};
    made->size = made->part_.size();
    made->pivot = middle(made->size);
    return made;
}

Ref<Sprite> Sprite::fromPixels(int width, int height, const uint32_t* rgba) {
    Ref<Sprite> made = make<Sprite>();
    made->size = {float(width), float(height)};
    made->pivot = middle(made->size);
    made->pixels_.assign(rgba, rgba + size_t(width) * size_t(height));
    return made;
}

/// What the graphics card gets: the colours multiplied by their alpha, and around them a margin that is
/// clear, or goes on with the edge where pictures join each other.
static std::vector<uint32_t> withMargin(int w, int h, bool goesOn,
                                        const std::function<uint32_t(int)>& pixel) {
    std::vector<uint32_t> out(size_t(w + 2) * size_t(h + 2));
    size_t to = 0;
    for (int y = -1; y <= h; ++y)
        for (int x = -1; x <= w; ++x, ++to) {
            bool inside = x >= 0 && y >= 0 && x < w && y < h;
            if (inside || goesOn) out[to] = pixel(std::clamp(y, 0, h - 1) * w + std::clamp(x, 0, w - 1));
        }
    return out;
}

void Sprite::place() {
    if (!Renderer::started()) return;
    if (texture_) {
        float w = float(texture_->width()), h = float(texture_->height());
        spot_ = {texture_->handle(),
                 {part_.x / w, part_.y / h, (part_.x + part_.w) / w, (part_.y + part_.h) / h}};
        return;
    }
    placed_ = age;
    int w = int(size.x), h = int(size.y);
    std::function<uint32_t(int)> pixel = [this](int i) {
        return Batch::Paint::premultiply(pixels_[size_t(i)]);
    };
    bool goesOn = name == "white";
    if (frame_ >= 0) {
        Pictures& p = Pictures::all();
        const pack::Frame& f = p.frames[size_t(frame_)];
        pixel = [&p, &f](int i) { return Batch::Paint::premultiply(p.pixel(f, size_t(i))); };
        goesOn = f.tile;
        if (f.alone) {
            std::vector<uint32_t> pixels(size_t(w) * size_t(h));
            for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = pixel(int(i));
            bool solid = std::all_of(pixels.begin(), pixels.end(), [](uint32_t p) { return p >> 24 == 255; });
            spot_ = {gl::texture(w, h, true), {0, 1, 1, 0}, solid};
            gl::send(0, 0, w, h, std::move(pixels));
            return;
        }
    }
    const Atlas::Place at = Atlas::add(w + 2, h + 2, withMargin(w, h, goesOn, pixel));
    spot_ = {at.texture, at.uv};
}

bool Sprite::stretches() {
    if (stretches_ >= 0) return stretches_;
    stretches_ = 1;
    if (frame_ < 0) return true;
    Pictures& p = Pictures::all();
    const pack::Frame& f = p.frames[size_t(frame_)];
    int w = f.width, h = f.height, b = f.slice;
    hollow_ = p.pixel(f, size_t(h / 2 * w + (w - 1) / 2)) >> 24 == 0;
    auto same = [&](int x, int y, int alsoX, int alsoY) {
        return p.pixel(f, size_t(y * w + x)) == p.pixel(f, size_t(alsoY * w + alsoX));
    };
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            if (x > b && x < w - b && !same(x, y, b, y)) stretches_ = 0;
            if (y > b && y < h - b && !same(x, y, x, b)) stretches_ = 0;
        }
    return stretches_;
}
