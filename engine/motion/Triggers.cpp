/*
 * Finds which colliders came into or left each trigger and tells the handlers. update() works in
 * three steps: sort() takes down the shapes and files the targets by place, look() compares what a
 * trigger holds with what it touches now and notes the differences in contacts, and tellFrom()
 * calls the handlers. There they run only after all the looking, since they may change colliders
 * or call lookNow(). A trigger's held_ and the other's holders_ mirror each other and are changed
 * together. leave() settles what is still open when a collider goes.
 */
#include "engine/motion/Triggers.hpp"

#include <span>

namespace {

std::vector<Collider*> all;        // in the order in which they were switched on
std::vector<TileCollider*> tiles;  // apart from those: they are everywhere
std::vector<Collider*> seekers;    // triggers

// By the number of a collider. They lie together, since each trigger asks many of them.
std::vector<Collider*> byNumber;
std::vector<uint32_t> freeNumbers;
std::vector<uint32_t> marks;  // by the trigger that looked at it last: it holds it, or it sees it, too
uint32_t mark = 0;

/// Targets by place, row by row. What lies beyond the squares counts as lying in the outermost ones.
class Squares {
  public:
    struct Item {
        Vec2 center;
        float radius;
        uint32_t number : 31, box : 1;
    };

    void place(const Item& item) { (item.radius > widest ? large_ : placed_).push_back(item); }
    void close() {
        Vec2 sum;
        // Clamped for the mean alone, so one stray can't drag the squares off: 99 items at 0 and
        // one at 1000000 give 10 and not 10000.
        for (const Item& i : placed_)
            sum += {std::clamp(i.center.x, -1e3f, 1e3f), std::clamp(i.center.y, -1e3f, 1e3f)};
        corner_ = sum / std::max(1.0f, float(placed_.size())) - Vec2{side * count / 2, side * count / 2};
        start_.fill(0);
        auto squareOf = [&](const Item& i) {
            return size_t(square(i.center.y - corner_.y) * count + square(i.center.x - corner_.x));
        };
        // Counting sort: the counts go in one place further up, so after the sums start_[k] to
        // start_[k + 1] is the range of square k. Counts of 2, 0, 3 become 0, 2, 2, 5.
        for (const Item& i : placed_) ++start_[squareOf(i) + 1];
        for (size_t i = 1; i < start_.size(); ++i) start_[i] += start_[i - 1];
        items_.resize(placed_.size());
        next_ = start_;
        for (const Item& i : placed_) items_[next_[squareOf(i)]++] = i;
        placed_.clear();
        // The large ones follow from start_.back() on, outside the squares, and touching() looks
        // at each of them.
        items_.insert(items_.end(), large_.begin(), large_.end());
        large_.clear();
        found_.resize(items_.size());
    }
    /// All whose circle touches that one, until the next call.
    std::span<const Item> touching(Vec2 center, float radius) {
        // No item is looked at twice in a call, so even the write of one that isn't kept stays
        // within found_.
        Item* next = found_.data();
        auto look = [&](size_t from, size_t to) {
            // In a crowd nobody foresees who is near enough: so there is no branch.
            for (const Item& i : std::span(items_).subspan(from, to - from)) {
                float reach = radius + i.radius;
                *next = i;
                next += (i.center - center).length2() < reach * reach;
            }
        };
        Vec2 at = center - corner_;
        // Items in the squares have a radius of at most widest, so no center farther off than this
        // can touch.
        float reach = radius + widest;
        int left = square(at.x - reach), right = square(at.x + reach), top = square(at.y + reach);
        for (int y = square(at.y - reach); y <= top; ++y)
            look(start_[size_t(y * count + left)], start_[size_t(y * count + right + 1)]);
        look(start_.back(), items_.size());
        return {found_.data(), next};
    }

  private:
    static constexpr int count = 64;
    static constexpr float side = 2, widest = 1;
    // Clamping keeps the order of places, so what lies outside is still found in the outermost
    // squares. 5 gives square 2, and -3 gives 0.
    static int square(float v) { return int(std::clamp(v / side, 0.0f, float(count - 1))); }
    Vec2 corner_;
    std::array<uint32_t, count * count + 1> start_{}, next_{};
    std::vector<Item> placed_, large_, items_, found_;
};
Squares squares;

struct Contact {
    Ref<Collider> trigger, other;
    uint32_t triggerActivation, otherActivation;
    bool entered, done = false;
};
std::vector<Contact> contacts;

}  // namespace

uint32_t Triggers::takeNumber(Collider& c) {
    // A new number goes through the free list, too. marks grows along with byNumber, since both
    // are read by number.
    if (freeNumbers.empty()) {
        freeNumbers.push_back(uint32_t(byNumber.size()));
        byNumber.push_back(nullptr);
        marks.push_back(0);
    }
    uint32_t number = freeNumbers.back();
    freeNumbers.pop_back();
    byNumber[number] = &c;
    return number;
}
void Triggers::giveNumber(uint32_t number) { freeNumbers.push_back(number); }

void Triggers::add(Collider& c) {
    static uint64_t last = 0;
    c.order_ = ++last;
    if (auto* layer = dynamic_cast<TileCollider*>(&c)) {
        tiles.push_back(layer);
    } else {
        all.push_back(&c);
    }
}
void Triggers::remove(Collider& c) {
    std::erase(tiles, &c);
    std::erase(all, &c);
}

const std::vector<TileCollider*>& Triggers::layers() { return tiles; }

/// Takes down where everything is now.
void Triggers::sort() {
    seekers.clear();
    for (Collider* c : all) {
        c->now_ = c->shape();
        if (!c->now_.center.finite() || !std::isfinite(c->now_.radius)) {
            if (!std::exchange(c->reported_, true))
                log::error(str("Place or size of the collider on \"", c->node().name, "\" isn't a number"));
        } else if (c->trigger) {
            seekers.push_back(c);
        } else if (!c->isBody_) {
            squares.place({c->now_.center, c->now_.radius, c->number_, c->now_.box});
        }
    }
    squares.close();
}

void Triggers::look(Collider& t) {
    static std::vector<Collider*> entered;
    entered.clear();
    // Two fresh values for each look spare clearing marks. After mark 10, held is 11 and seen 12:
    // what is found again turns from 11 to 12, and what still has 11 at the end wasn't found.
    const uint32_t held = ++mark, seen = ++mark;
    for (const Collider::Held& h : t.held_) marks[h.number] = held;
    size_t stayed = 0;
    auto found = [&](uint32_t number) {
        uint32_t before = std::exchange(marks[number], seen);
        if (before == held) ++stayed;
        if (before == held || before == seen) return;
        Collider* c = byNumber[number];
        if (!c->unit_ || c->unit_ != t.unit_) entered.push_back(c);
    };
    for (const Squares::Item& item : squares.touching(t.now_.center, t.now_.radius)) {
        bool boxes = item.box || t.now_.box;
        // touching() has compared the circles already; only boxes need the exact test.
        if (!boxes || Collider::touch(byNumber[item.number]->now_, t.now_)) found(item.number);
    }
    // Walls stand on the ground: what flies meets them with the point that it flies over.
    Collider::Shape foot = t.now_;
    if (!foot.box) {
        foot.center = t.node().position();
        foot.radius = std::min(foot.radius, 0.02f);
    }
    for (TileCollider* layer : tiles)
        if (layer->touches(foot)) found(layer->number_);

    auto note = [&](Collider* other, bool in) {
        contacts.push_back({&t, other, t.activation_, other->activation_, in});
    };
    if (stayed < t.held_.size())
        std::erase_if(t.held_, [&](const Collider::Held& h) {
            // What was only switched off stays while it is there.
            if (marks[h.number] == seen || (!h.other->live() && h.other->touches(t.now_))) return false;
            std::erase(h.other->holders_, &t);
            note(h.other, false);
            return true;
        });
    // They were found by place, but are told in the order in which they were switched on.
    std::sort(entered.begin(), entered.end(), [](Collider* a, Collider* b) { return a->order_ < b->order_; });
    for (Collider* c : entered) {
        t.held_.push_back({c, c->number_});
        c->holders_.push_back(&t);
        note(c, true);
    }
}

void Triggers::update() {
    sort();
    // Nothing in here may call a handler: its lookNow() would sort() and so refill seekers under
    // this loop.
    for (Collider* t : seekers) look(*t);
    tellFrom(0);
}

void Triggers::lookNow(Collider& trigger) {
    if (!trigger.trigger || !trigger.live()) return;
    sort();
    const size_t first = contacts.size();  // in the middle of telling there are others
    look(trigger);
    tellFrom(first);
}

void Triggers::tellFrom(size_t first) {
    for (size_t i = first; i < contacts.size(); ++i) {
        // A copy, since a handler may call lookNow(), which adds to contacts and may move them.
        // done is set before telling, so that leave() doesn't tell it again.
        Contact c = contacts[i];
        contacts[i].done = true;
        if (!c.done && c.trigger && c.other && c.other->activation_ == c.otherActivation &&
            c.trigger->activation_ == c.triggerActivation && c.trigger->activeInScene())
            tell(*c.trigger, *c.other, c.entered);
    }
    contacts.erase(contacts.begin() + long(first), contacts.end());
}

/// The other one's node leaves the scene. What isn't told yet has its say now, or never.
void Triggers::leave(Collider& other) {
    for (size_t i = 0; i < contacts.size(); ++i) {
        if (contacts[i].done || contacts[i].other.get() != &other) continue;
        contacts[i].done = true;
        Ref<Collider> trigger = contacts[i].trigger;
        if (!trigger) continue;
        // An entry that nobody heard of is undone on both sides, so that no exit follows it.
        if (contacts[i].entered) {
            std::erase(other.holders_, trigger.get());
            std::erase_if(trigger->held_, [&](const Collider::Held& h) { return h.other == &other; });
        } else {
            tell(*trigger, other, false);
        }
    }
    // The list is taken out first, so a handler can't change it during the loop.
    for (Collider* holder : std::exchange(other.holders_, {})) {
        std::erase_if(holder->held_, [&](const Collider::Held& h) { return h.other == &other; });
        tell(*holder, other, false);
    }
}

void Triggers::tell(Collider& trigger, Collider& other, bool entered) {
    auto call = [&](Component* c) {
        auto* handler = dynamic_cast<TriggerHandler*>(c);
        if (!handler) return;
        try {
            entered ? handler->onTriggerEnter(other) : handler->onTriggerExit(other);
        } catch (...) {
            log::exception(std::current_exception(), str("contact of \"", trigger.node().name, '"'));
        }
    };
    if (trigger.receiver) return call(trigger.receiver);
    // A handler may take away components or the node itself, so the node is checked and the size
    // read in each round.
    Ref<SceneNode> node = &trigger.node();
    for (size_t i = 0; node && i < node->components().size(); ++i)
        call(Ref<Component>(node->components()[i]));
}

std::vector<Collider*> Triggers::overlap(Vec2 center, float radius) {
    std::vector<Collider*> found;
    // Asks the colliders themselves and not squares, which hold only what the last sort() took
    // down.
    for (Collider* c : all)
        if (!c->trigger && !c->isBody_ && c->overlaps(center, radius)) found.push_back(c);
    return found;
}
