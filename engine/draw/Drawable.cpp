#include "engine/draw/Drawable.hpp"

#include "engine/draw/Stage.hpp"

REGISTER(SortingGroup);

void Drawable::onEnable() { Stage::drawables.add(this); }
void Drawable::onDisable() { Stage::drawables.remove(this); }

void SortingGroup::onEnable() { Stage::enter(*this); }
void SortingGroup::onDisable() { Stage::leave(*this); }
void SortingGroup::fields(rec::Fields& v) { v("order", order); }

// Most nodes have no group: how many groups share a place for their numbers spares the look into the map.
static std::unordered_map<const SceneNode*, SortingGroup*> groups;
static std::array<uint16_t, 1024> groupCounts;
static uint32_t groupVersion = 1;

static uint16_t& countAt(const SceneNode& node) { return groupCounts[node.id % groupCounts.size()]; }

void Stage::enter(SortingGroup& group) {
    if (groups.insert_or_assign(&group.node(), &group).second) ++countAt(group.node());
    ++groupVersion;
}

void Stage::leave(SortingGroup& group) {
    if (groups.erase(&group.node())) --countAt(group.node());
    ++groupVersion;
}

SortingGroup* Stage::groupOf(Drawable& drawable) {
    if (groups.empty()) return nullptr;
    // A node that gets another parent changes its place in the world too.
    const SceneNode& own = drawable.node();
    uint32_t version = own.worldVersion() * 31 + groupVersion;
    if (drawable.groupOf_ == version) return drawable.group_;
    drawable.groupOf_ = version;
    drawable.group_ = nullptr;
    for (const SceneNode* n = &own; n; n = n->parent()) {
        if (countAt(*n) == 0) continue;
        auto found = groups.find(n);
        if (found == groups.end()) continue;
        drawable.group_ = found->second;
        break;
    }
    return drawable.group_;
}

// A key holds, from the highest bit on: order, height on the screen, which thing, which part of it.
static uint64_t keyOf(int order, float foot, uint64_t thing, int part) {
    auto bits = [](float value, int count) {
        return uint64_t(std::clamp(value, 0.f, float((1 << count) - 1)));
    };
    return bits(float(order + 8192), 14) << 50 | bits((16384 - foot) * 512, 24) << 26 |
           (thing & 0x3FFF) << 12 | bits(float(part + 2048), 12);
}

void View::add(Drawable& drawable, float foot, uint32_t part) {
    uint64_t key = 0;
    if (SortingGroup* group = Stage::groupOf(drawable)) {
        const SceneNode& node = group->node();
        key = keyOf(group->order, node.world().ty, node.id, drawable.order);
    } else {
        key = keyOf(drawable.order, foot, drawable.node().id, 0);
    }
    items.push_back({key, &drawable, part});
}

void View::addGround(Drawable& drawable, int order, uint32_t part) {
    items.push_back({keyOf(order, 1e6f, 0, 0), &drawable, part});
}

/// By the key, equal ones in the order they came: digit for digit, skipping digits that all have in common.
static void sortItems(std::vector<View::Item>& items) {
    static std::vector<View::Item> other;
    if (items.empty()) return;
    uint64_t differ = 0;
    for (const View::Item& i : items) differ |= i.key ^ items[0].key;
    other.resize(items.size());
    for (int shift = 0; shift < 64; shift += 11) {
        if ((differ >> shift & 2047) == 0) continue;
        uint32_t starts[2049] = {};
        for (const View::Item& i : items) ++starts[(i.key >> shift & 2047) + 1];
        for (int d = 0; d < 2048; ++d) starts[d + 1] += starts[d];
        for (const View::Item& i : items) other[starts[i.key >> shift & 2047]++] = i;
        items.swap(other);
    }
}

void Stage::collect(View& view) {
    view.items.clear();
    for (Drawable* d : drawables.all())
        if (d->enabled()) d->collect(view);
    sortItems(view.items);
}
