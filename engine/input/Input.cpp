/*
 * Queues what the player and the window do, and turns it into a state that stays put for one
 * frame. The methods that report input mostly just append a Happening; beginFrame() clears what
 * lasts one frame, applies the queue in order until something must wait, and only then tells the
 * listeners. What is too quick for one frame is thus spread over several instead of being lost.
 * All state lives in one static object, so reset() can replace it as a whole.
 */
#include "engine/input/Input.hpp"

#include <deque>

#include "engine/input/Sdl.hpp"

namespace {

// Both counts rely on X and Menu being the last of their enums.
constexpr size_t keyCount = size_t(Key::X) + 1, buttonCount = size_t(PadButton::Menu) + 1;

/// One thing that happened. Some have to wait for the next frame: see mustWait().
struct Happening {
    enum Kind { Move, Press, Release, Rest, Other } kind;  // Rest: nobody steers any more
    Vec2 at;
    std::function<void()> apply;
    bool movesPointer() const { return kind == Move || kind == Press; }
};

/// Presses without a pause between them, about the same places: two thumbs may take turns.
struct Run {
    // Infinitely long ago, so the first press begins a run.
    double began = -INFINITY, last = -INFINITY;
    Vec2 here, there;
};

struct State {
    std::deque<Happening> waiting;
    Run run;
    Vec2 pointer, wheel;
    bool held = false, down = false, up = false, mouse = false;
    std::array<bool, keyCount> keys{};  // pressed in this frame
    std::array<bool, buttonCount> buttons{};
    bool enteringText = false;
    std::string typed;
    Vec2 steering, move;
    InputKind lastUsed{};
    std::vector<InputDevice> devices;
    std::vector<std::string> lost;  // names of unplugged devices
    bool closed = false, minimised = false;
    std::vector<std::function<void()>> notices;  // told once the whole frame is known
};
State now;

void happen(std::function<void()> apply) { now.waiting.push_back({Happening::Other, {}, std::move(apply)}); }

void use(InputKind kind) {
    // Listeners aren't told here but after the queue was worked off, when they can ask for the
    // finished state.
    if (std::exchange(now.lastUsed, kind) != kind) now.notices.push_back([] { Input::onOtherUsed.Fire(); });
}

void count(Vec2 place) {
    constexpr double pause = 0.5;
    // A sixth of the shorter side: 120 pixels on a screen of 720 by 1280.
    const float near = std::min(Input::screen.x, Input::screen.y) / 6;
    Run& run = now.run;
    const auto isAt = [&](Vec2 before) { return (place - before).length() < near; };
    // A run goes on only if the press comes within half a second and near one of the last two
    // places.
    if (Time::real - run.last > pause || !(isAt(run.here) || isAt(run.there))) run.began = Time::real;
    // With thumbs taking turns at A and B, the two places just swap, so both stay known and the
    // run goes on.
    if (!isAt(run.here)) run.there = std::exchange(run.here, place);
    run.last = Time::real;
}
/// Each key has a place of its own, far from the screen.
void count(int key) { count({-1e4f * float(1 + key), 0}); }

/// A frame has one place for the pointer: that of its press or release. What moves on from there waits.
/// Likewise a frame sees where somebody steers, however shortly he pressed.
bool mustWait(const Happening& h) {
    if (h.kind == Happening::Other) return false;
    // Steering that began and ended between two frames still shows in move() for one frame. While
    // keysHeld is set, move() stays zero, so waiting for it would block the queue for as long.
    if (h.kind == Happening::Rest) return !Input::keysHeld && now.move == Vec2{} && now.steering != Vec2{};
    // A release may follow its press in the same frame, so a tap shows as both down and up; the
    // next press or move then waits.
    return now.up || (now.down && h.kind == Happening::Move && h.at != now.pointer);
}

}  // namespace

void Input::beginFrame() {
    now.down = now.up = false;
    now.wheel = {};
    now.typed.clear();
    now.keys.fill(false);
    now.buttons.fill(false);
    sdl::readEvents();
    // Stops at the first one that must wait. Those behind it wait as well, which keeps the order.
    while (!now.waiting.empty() && !mustWait(now.waiting.front())) {
        // Taken out of the queue before it is applied, since applying a resize walks through those
        // still waiting.
        Happening h = std::move(now.waiting.front());
        now.waiting.pop_front();
        if (h.movesPointer()) now.pointer = h.at;
        h.apply();
    }

    // Wiped only after the queue was applied, so lastUsed() and the run still take note of these
    // presses.
    if (keysHeld) {
        now.keys.fill(false);
        now.buttons.fill(false);
        now.typed.clear();
    }

    // The list is taken out first: a notice added by a listener is left for the next frame and
    // doesn't disturb this loop.
    auto notices = std::exchange(now.notices, {});
    for (const auto& tell : notices) tell();
    const Vec2 steering = keysHeld ? Vec2{} : now.steering;
    // The new value is stored before the call, so a listener that asks move() gets the same one.
    if (std::exchange(now.move, steering) != steering) onMove.Fire(steering);
    for (size_t i = 0; i < buttonCount; ++i)
        if (now.buttons[i]) onButton.Fire(PadButton(i));
}

void Input::reset() {
    now = {};
    screen = {720, 1280};
    escapeIsMenu = keysHeld = false;
    onMove.Clear();
    onButton.Clear();
    onOtherUsed.Clear();
    onControlsChanged.Clear();
    onDeviceLost.Clear();
    onDeviceRegained.Clear();
    onResize.Clear();
    onPause.Clear();
}

// --- Pointer

Vec2 Input::pointer() { return now.pointer; }
bool Input::pointerHeld() { return now.held; }
bool Input::pointerWentDown() { return now.down; }
bool Input::pointerWentUp() { return now.up; }
bool Input::pointerIsMouse() { return now.mouse; }
Vec2 Input::wheel() { return now.wheel; }

void Input::movePointer(Vec2 at) {
    now.waiting.push_back({Happening::Move, at, [] {}});
}
void Input::press(Vec2 at, bool mouse) {
    now.waiting.push_back({Happening::Press, at, [=] {
                               use(InputKind::Pointer);
                               count(at);
                               now.mouse = mouse;
                               now.held = now.down = true;
                           }});
}
void Input::release() {
    now.waiting.push_back({Happening::Release, {}, [] {
                               // A release without a press before it isn't reported.
                               now.up = now.held;
                               now.held = false;
                           }});
}
void Input::tap(Vec2 at) {
    press(at);
    release();
}
void Input::roll(Vec2 steps) {
    happen([=] {
        use(InputKind::Pointer);
        now.wheel += steps;
    });
}

// --- Keys and text

bool Input::wentDown(Key key) { return now.keys[size_t(key)]; }
bool Input::shiftHeld() { return sdl::shiftHeld(); }
bool Input::controlHeld() { return sdl::controlHeld(); }
bool Input::enteringText() { return now.enteringText; }
const std::string& Input::typed() { return now.typed; }

void Input::startText(Rect area) {
    now.enteringText = true;
    sdl::startText(area);
}
void Input::stopText() {
    now.enteringText = false;
    sdl::stopText();
}

void Input::press(Key key, InputKind with) {
    happen([=] {
        if (!now.enteringText) use(with);  // a phone's own keyboard is typed on with fingers
        count(int(key));
        // A press that opens the menu isn't seen by what it opens.
        if (key == Key::Escape && escapeIsMenu) {
            // Escape itself stays unset, so wentBack() doesn't answer to the same press.
            now.buttons[size_t(PadButton::Menu)] = true;
        } else {
            now.keys[size_t(key)] = true;
        }
    });
}
void Input::type(const std::string& text) {
    happen([=] {
        // Asked when the text is applied, not when it arrives; without text entry it is dropped.
        if (now.enteringText) now.typed += text;
    });
}

// --- Actions

Vec2 Input::move() { return now.move; }
bool Input::wentDown(PadButton button) { return now.buttons[size_t(button)]; }
bool Input::wentBack() {
    return wentDown(Key::Escape) || (wentDown(PadButton::B) && lastUsed() == InputKind::Pad);
}
void Input::steer(Vec2 direction, InputKind with) {
    if (!direction.finite()) direction = {};
    // Longer directions are cut to length 1: (3, 4) becomes (0.6, 0.8). Shorter ones stay, so a
    // stick can be pushed halfway.
    if (direction.length2() > 1) direction = direction.normalized();
    if (direction == Vec2{}) {
        // Of its own kind rather than through happen(), so that mustWait() can hold it back.
        now.waiting.push_back({Happening::Rest, {}, [] { now.steering = {}; }});
        return;
    }
    happen([=] {
        use(with);
        now.steering = direction;
    });
}
void Input::press(PadButton button, InputKind with) {
    happen([=] {
        use(with);
        // Button numbers begin after those of the keys, so a key and a button never count as the
        // same place.
        count(int(keyCount) + int(button));
        now.buttons[size_t(button)] = true;
    });
}

InputKind Input::lastUsed() { return now.lastUsed; }
double Input::runBegan() { return now.run.began; }

// --- Devices

const std::vector<InputDevice>& Input::devices() { return now.devices; }
void Input::plugIn(int id, DeviceKind kind, const std::string& name) {
    happen([=] {
        now.devices.push_back({id, kind, name});
        // Devices are recognised by name, as the id isn't kept after unplugging. One entry is used
        // up for each return.
        auto known = std::find(now.lost.begin(), now.lost.end(), name);
        bool regained = known != now.lost.end();
        if (regained) now.lost.erase(known);
        now.notices.push_back([=] { (regained ? onDeviceRegained : onControlsChanged).Fire(); });
    });
}
void Input::unplug(int id) {
    happen([=] {
        auto gone = std::find_if(now.devices.begin(), now.devices.end(), [&](auto& d) { return d.id == id; });
        if (gone == now.devices.end()) return;
        now.lost.push_back(gone->name);
        now.devices.erase(gone);
        // The device can't report its own rest any more, so steering would otherwise go on for
        // good.
        now.steering = {};
        if (now.lastUsed == InputKind::Pad) use(InputKind::None);
        now.notices.push_back([] { onDeviceLost.Fire(); });
    });
}

// --- Window

bool Input::closed() { return now.closed; }
bool Input::minimised() { return now.minimised; }
void Input::close() {
    happen([] { now.closed = true; });
}
void Input::minimise(bool minimised) {
    happen([=] {
        // Repeated reports of the same state tell nobody.
        if (now.minimised == minimised) return;
        now.minimised = minimised;
        now.notices.push_back([=] { onPause.Fire(minimised); });
    });
}
void Input::resize(Vec2 pixels) {
    happen([=] {
        if (screen == pixels || pixels.x < 1 || pixels.y < 1) return;
        // Somebody points at the same place as before.
        const Vec2 growth{pixels.x / screen.x, pixels.y / screen.y};
        // The growth has to be worked out before this, from the old size. Waiting places were
        // measured on the old screen and grow too: from 720 to 1440 pixels of width, x = 100
        // becomes 200.
        screen = pixels;
        now.pointer = now.pointer * growth;
        for (Happening& h : now.waiting) h.at = h.at * growth;
        now.notices.push_back([] { onResize.Fire(); });
    });
}
