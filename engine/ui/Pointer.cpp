// Takes what the pointer does to those who want it.
#include "engine/ui/Pointer.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/InputField.hpp"
#include "engine/ui/ScrollView.hpp"
#include "engine/ui/Ui.hpp"

REGISTER(EventTrigger);

namespace {
/// All components of a node that handle something. A disabled one doesn't.
template <class Handler>
std::vector<Ref<Component>> handlers(const SceneNode& node) {
    std::vector<Ref<Component>> found;
    for (const Ref<Component>& c : node.components())
        if (c && c->enabled() && dynamic_cast<Handler*>(c.get())) found.push_back(c);
    return found;
}

template <class Handler>
SceneNode* nearest(SceneNode* node) {
    for (; node; node = node->parent())
        if (!handlers<Handler>(*node).empty()) return node;
    return nullptr;
}

template <class Handler>
void send(SceneNode* node, void (Handler::*event)(const PointerEvent&), const PointerEvent& e) {
    if (!node || !node->activeInScene()) return;
    for (const Ref<Component>& c : handlers<Handler>(*node)) {
        if (!c) continue;  // an earlier one destroyed it
        try {
            (dynamic_cast<Handler&>(*c).*event)(e);
        } catch (...) {
            log::exception(std::current_exception());
        }
    }
}

/// One press of the finger, from its way down to its release.
struct Press {
    bool down = false, dragging = false;
    Ref<SceneNode> hit, click, drag;  // what lay under the finger, and who gets the press
    PointerEvent event;
} press;

/// A finger never holds quite still.
float dragThreshold() { return 16 * std::max(1.f, std::min(Input::screen.x, Input::screen.y) / 720); }

/// A tap takes a focus along that is already there, so that keys go on from the same place; it makes none.
void moveFocus(SceneNode* hit) {
    SceneNode* focused = UiFocus::get();
    if (!focused) return;
    SceneNode* target = nearest<Selectable>(hit);
    Selectable* selectable = target ? target->get<Selectable>() : nullptr;
    if (selectable && selectable->focusable) {
        UiFocus::set(target);
    } else if (focused->get<InputField>()) {
        UiFocus::clear();
    }
}

/// Finger and mouse at once: who comes later takes over, and nothing was clicked.
void letGo() {
    const Press left = std::exchange(press, {});
    left.dragging ? send(left.drag, &DragHandler::onEndDrag, left.event)
                  : send(left.click, &ClickHandler::onRelease, left.event);
}

void begin(Vec2 at) {
    letGo();
    press.down = true;
    press.event = {at, {}, at};
    SceneNode* hit = Ui::hit(at);
    press.hit = hit;
    press.click = nearest<ClickHandler>(hit);
    press.drag = nearest<DragHandler>(hit);
    send(press.click, &ClickHandler::onPress, press.event);
    send(press.drag, &DragHandler::onPotentialDrag, press.event);
}

/// What lay over the screen when the finger came down is gone: it drags what lay beneath, but clicks nothing.
void takeOver() {
    if (press.drag && press.drag->activeInScene()) return;
    SceneNode* hit = Ui::hit(press.event.pressed);
    if (hit == press.hit.get()) return;
    press.hit = hit;
    press.drag = nearest<DragHandler>(hit);
    press.dragging = false;
}

void move(Vec2 at) {
    takeOver();
    press.event.delta = at - press.event.position;
    press.event.position = at;
    if (!press.dragging && press.drag && (at - press.event.pressed).length() >= dragThreshold()) {
        press.dragging = true;
        send(press.click, &ClickHandler::onRelease, press.event);
        press.click = nullptr;
        PointerEvent whole = press.event;
        whole.delta = at - press.event.pressed;
        send(press.drag, &DragHandler::onBeginDrag, whole);
    }
    if (press.dragging && press.event.delta != Vec2{}) send(press.drag, &DragHandler::onDrag, press.event);
}

void end() {
    Press done = std::exchange(press, {});
    done.event.delta = {};
    if (done.dragging) return send(done.drag, &DragHandler::onEndDrag, done.event);
    moveFocus(Ui::hit(done.event.position));
    send(done.click, &ClickHandler::onRelease, done.event);
    if (done.click && nearest<ClickHandler>(Ui::hit(done.event.position)) == done.click.get())
        send(done.click, &ClickHandler::onClick, done.event);
}
}  // namespace

void DragHandler::passUp(SceneNode& from, void (DragHandler::*event)(const PointerEvent&),
                         const PointerEvent& e) {
    std::vector<Ref<SceneNode>> above;
    for (SceneNode* n = from.parent(); n; n = n->parent()) above.push_back(n);
    for (const Ref<SceneNode>& n : above) send(n.get(), event, e);
}

namespace ui_input {
void pointer() {
    Vec2 at = Input::pointer();
    bool wentDown = Input::pointerWentDown(), wentUp = Input::pointerWentUp();
    // Both in one frame: a whole tap, or the end of one press and the start of the next.
    if (press.down && (wentUp || !Input::pointerHeld())) {
        move(at);
        end();
        wentUp = false;
    }
    if (wentDown) begin(at);
    if (press.down) move(at);
    if (press.down && (wentUp || !Input::pointerHeld())) end();

    if (Vec2 steps = Input::wheel(); steps != Vec2{})
        for (SceneNode* n = Ui::hit(at); n; n = n->parent())
            if (auto* scroll = n->get<ScrollView>(); scroll && scroll->enabled())
                return scroll->onWheel(steps);
}
void forgetPointer() { press = {}; }
}  // namespace ui_input
