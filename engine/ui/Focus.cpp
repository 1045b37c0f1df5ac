// The element that keyboard and pad work on.
#include "engine/input/Input.hpp"
#include "engine/ui/InputField.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/UiTree.hpp"

namespace {
Ref<SceneNode> focused;

Vec2 vectorOf(UiFocus::Direction d) {
    switch (d) {
        case UiFocus::Direction::Left:
            return {-1, 0};
        case UiFocus::Direction::Right:
            return {1, 0};
        case UiFocus::Direction::Up:
            return {0, 1};
        default:
            return {0, -1};
    }
}

/// The free distance between two rectangles along an axis; 0 where they stand side by side.
float gap(float from, float to, float otherFrom, float otherTo) {
    return std::max({0.f, otherFrom - to, from - otherTo});
}

/// How far `there` lies in the direction; below 0: it doesn't. What stands straight ahead comes before what
/// is nearer but aside.
float distance(const Rect& here, const Rect& there, Vec2 direction) {
    Vec2 way = there.center() - here.center();
    bool across = direction.x != 0;
    float near = way.dot(direction) - (across ? there.w : there.h) / 2;
    if (near < 0) return -1;
    float forward = std::max(0.f, near - (across ? here.w : here.h) / 2);
    float aside = across ? gap(here.y, here.y + here.h, there.y, there.y + there.h)
                         : gap(here.x, here.x + here.w, there.x, there.x + there.w);
    return forward + 3 * aside + 0.1f * std::abs(across ? way.y : way.x);
}

bool surrounds(const Rect& outer, const Rect& inner) {
    return outer.x <= inner.x && outer.y <= inner.y && outer.max().x >= inner.max().x &&
           outer.max().y >= inner.max().y;
}

/// A direction that is held repeats after half a second, ten times a second.
struct Repeat {
    std::optional<UiFocus::Direction> held;
    double due = 0;
    bool steering = false;  // held since before there was anything to choose: that was for the hero

    void update(Vec2 stick, bool moves) {
        using D = UiFocus::Direction;
        std::optional<D> now;
        const bool pushed = stick.length() > 0.5f;
        steering = steering && pushed;
        if (pushed && !steering)
            now = std::abs(stick.x) > std::abs(stick.y) ? (stick.x > 0 ? D::Right : D::Left)
                                                        : (stick.y > 0 ? D::Up : D::Down);
        if (now && (now != held || Time::real >= due)) {
            due = Time::real + (now == held ? 0.1 : 0.5);
            if (moves) UiFocus::move(*now);
        }
        held = now;
    }
} repeat;

InputKind lastUsed{};
bool comesFromPointer() {
    return std::exchange(lastUsed, Input::lastUsed()) == InputKind::Pointer && lastUsed != InputKind::Pointer;
}

/// All that pad and keyboard can select now.
std::vector<Selectable*> choices() {
    std::vector<Selectable*> all;
    for (Canvas* canvas : UiTree::canvases()) UiTree::selectables(canvas->node(), all);
    return all;
}
bool hasOneAnswer() { return std::ranges::count(choices(), false, &Selectable::leaves) == 1; }
}  // namespace

SceneNode* UiFocus::get() { return focused.get(); }

bool UiFocus::isIn(const SceneNode& part) {
    const SceneNode* node = focused.get();
    while (node && node != &part) node = node->parent();
    return node != nullptr;
}

void UiFocus::set(SceneNode* node) {
    if (focused.get() == node) return;
    Ref<SceneNode> before = std::exchange(focused, Ref<SceneNode>(node));
    if (Selectable* s = before ? before->get<Selectable>() : nullptr) s->onDeselect();
    if (Selectable* s = node && focused.get() == node ? node->get<Selectable>() : nullptr) s->onSelect();
    if (focused.get() == node) changed.Fire(node ? node->get<UiRect>() : nullptr);
}

void UiFocus::move(Direction direction) {
    UiRect* from = focused ? focused->get<UiRect>() : nullptr;
    if (!from) return;
    for (const SceneNode* node = focused.get(); node; node = node->parent())
        if (auto* around = node->get<MoveHandler>(); around && around->onMove(direction)) return;
    Rect here = from->worldBounds();
    SceneNode* best = nullptr;
    float least = 0;
    for (Selectable* s : choices()) {
        UiRect* rect = s->get<UiRect>();
        if (!rect || rect == from) continue;
        Rect there = rect->worldBounds();
        float d = distance(here, there, vectorOf(direction));
        if (d < 0 || surrounds(there, here) || (best && d >= least)) continue;
        best = &s->node();
        least = d;
    }
    if (best) set(best);
}

void UiFocus::submit() {
    Selectable* s = focused && focused->activeInScene() ? focused->get<Selectable>() : nullptr;
    if (s && s->enabled()) s->onSubmit();
}

namespace ui_input {
void pointer();
void forgetPointer();
}  // namespace ui_input

void Ui::handleInput() {
    ui_input::pointer();
    // Whoever comes from the pointer hasn't seen which answer has the focus: his first press only shows it.
    // Enter is the exception: on a desktop it takes what a question offers first.
    const bool onlyShows = comesFromPointer() && !hasOneAnswer();
    if (focused && !focused->activeInScene()) UiFocus::clear();
    if (!focused) {
        repeat = {.steering = Input::move().length() > 0.5f};
        return;
    }
    repeat.update(Input::move(), !onlyShows);
    const bool pressed = !onlyShows && !Input::enteringText() && Input::wentDown(PadButton::A);
    if (pressed || Input::wentDown(Key::Enter)) UiFocus::submit();
}

void Ui::reset() {
    ui_input::forgetPointer();
    focused = nullptr;
    repeat = {};
    lastUsed = {};
}
