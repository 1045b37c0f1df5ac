#include "engine/draw/Silhouette.hpp"

#include "engine/core/Time.hpp"
#include "engine/draw/Stage.hpp"

REGISTER(Silhouette);

static Stage::List<Silhouette> silhouettes;

void Silhouette::onEnable() {
    shown_ = 0;
    silhouettes.add(this);
}
void Silhouette::onDisable() { silhouettes.remove(this); }
void Silhouette::fields(rec::Fields& v) {
    v("picture", picture)("color", color)("lit", lit)("crowd", crowd)("under", under);
}

namespace {
struct Standing {
    Rect area;
    const View::Item* item;
    Silhouette* silhouette;  // or none
};
std::vector<Standing> standing;  // from back to front

void collect(const View& view, const std::vector<Silhouette*>& all) {
    static std::vector<std::pair<const Drawable*, Silhouette*>> pictures;
    pictures.clear();
    for (Silhouette* s : all)
        if (s->enabled() && s->picture) pictures.emplace_back(s->picture.get(), s);
    std::ranges::sort(pictures);
    standing.clear();
    if (pictures.empty()) return;
    for (const View::Item& item : view.items) {
        const Rect area = item.drawable->cover(item.part);
        if (area.w <= 0) continue;
        const Drawable* picture = item.drawable;
        const auto own =
            std::ranges::lower_bound(pictures, picture, {}, [](const auto& p) { return p.first; });
        standing.push_back(
            {area, &item, own != pictures.end() && own->first == picture ? own->second : nullptr});
    }
}

bool hides(const Standing& it, Vec2 point) {
    return it.area.contains(point) && it.item->drawable->hides(point, it.item->part);
}

/// What stands in front of a picture and may cover some of it.
const std::vector<const Standing*>& inFront(size_t own) {
    static std::vector<const Standing*> found;
    found.clear();
    const Standing& me = standing[own];
    const int highest = std::max(me.item->order(), me.silhouette->under);
    const float large = 2 * me.area.w * me.area.h;
    for (size_t i = own + 1; i < standing.size(); ++i) {
        const Standing& other = standing[i];
        if (other.item->order() > highest) break;
        // A key holds the part of the thing in its lowest bits.
        if (!other.area.overlaps(me.area) || other.item->key >> 12 == me.item->key >> 12) continue;
        const bool alike = me.silhouette->crowd && other.silhouette;
        const bool above = other.item->order() > me.item->order();  // a blast; no spark of a single blow
        if ((!alike && !above) || other.area.w * other.area.h >= large) found.push_back(&other);
    }
    return found;
}

/// Of a few points all over the picture.
float hiddenShare(size_t own) {
    const std::vector<const Standing*>& others = inFront(own);
    if (others.empty()) return 0;
    constexpr int across = 4, up = 5;
    const Rect& area = standing[own].area;
    int hidden = 0, all = 0;
    for (int i = 0; i < across * up; ++i) {
        const Vec2 point{area.x + area.w * (float(i % across) + 0.5f) / across,
                         area.y + area.h * (float(i / across) + 0.5f) / up};
        if (!hides(standing[own], point)) continue;
        ++all;
        hidden += std::ranges::any_of(others, [&](const Standing* other) { return hides(*other, point); });
    }
    return all > 0 ? float(hidden) / float(all) : 0;
}
}  // namespace

void Silhouette::drawAll(const View& view, Batch& batch) {
    collect(view, silhouettes.all());
    for (size_t i = 0; i < standing.size(); ++i) {
        Silhouette* s = standing[i].silhouette;
        if (!s) continue;
        const float much = s->crowd ? 0.6f : 0.5f;
        const bool shows = hiddenShare(i) > (s->shown_ > 0 ? much - 0.2f : much);
        const float step = 20 * Time::realDt;
        s->shown_ = std::clamp(s->shown_ + (shows ? step : -step), 0.f, 1.f);
        if (s->shown_ <= 0) continue;
        Material look;
        look.color = {1, 1, 1, s->crowd ? 0.f : 0.6f};  // of one of many only the line
        look.outlineColor = s->color;
        look.lit = s->lit;
        s->picture->drawAs(view, batch, Batch::Paint({1, 1, 1, s->shown_}, look));
    }
}
