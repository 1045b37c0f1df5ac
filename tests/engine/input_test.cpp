/*
 * Feeds input through direct calls and made-up SDL events and checks what a frame makes of it.
 * Whatever arrives between frames is gathered, and Input::beginFrame turns it into the state that
 * can be asked for and into calls to the listeners. Each test therefore gives input, runs a frame
 * and then looks. The state belongs to the whole program, so the fixture resets it before and
 * after every test.
 */
#include "engine/input/Input.hpp"

#include <SDL.h>
#include <gmock/gmock.h>

#include <csignal>

using testing::ElementsAre;

struct Player : Object {
    std::vector<std::string> heard;
    void moved(Vec2 v) { heard.push_back(str("move ", v.x, ' ', v.y)); }
    void pressed(PadButton b) { heard.push_back(std::string(rec::enumName(b))); }
    void changed() { heard.push_back("changed"); }
    void lost() { heard.push_back("lost"); }
    void regained() { heard.push_back("regained"); }
};

struct InputTest : testing::Test {
    Ref<Player> player = make<Player>();
    InputTest() { Input::reset(); }
    // Runs before the player member is destroyed, so the listener is still alive during the reset.
    ~InputTest() override { Input::reset(); }
    // The list is emptied first, so the result holds just what listeners were told during this one
    // beginFrame.
    std::vector<std::string> frame() {
        player->heard.clear();
        Input::beginFrame();
        return player->heard;
    }
};

TEST_F(InputTest, ATapIsSeenWholeAndAtItsPlace) {
    Input::press({10, 20});
    Input::movePointer({50, 20});
    Input::release();
    Input::tap({70, 80});
    // The input above is spread over three frames: the press at its own place, the release where
    // the pointer had moved to, and then the tap, whose down and up share a frame.
    frame();
    EXPECT_TRUE(Input::pointerWentDown());
    EXPECT_EQ(Input::pointer(), (Vec2{10, 20}));  // where the finger came down, whatever followed
    frame();
    EXPECT_TRUE(Input::pointerWentUp());
    EXPECT_FALSE(Input::pointerHeld());
    EXPECT_EQ(Input::pointer(), (Vec2{50, 20}));
    frame();
    EXPECT_TRUE(Input::pointerWentDown() && Input::pointerWentUp());
    EXPECT_EQ(Input::pointer(), (Vec2{70, 80}));
    frame();
    EXPECT_FALSE(Input::pointerWentDown() || Input::pointerWentUp());
}

TEST_F(InputTest, OneFingerAtATimeCountsHoweverQuickly) {
    // SDL gives finger positions as fractions of the screen, so with this size 0.25 becomes 25.
    Input::screen = {100, 100};
    auto finger = [](uint32_t type, SDL_FingerID id, float x) {
        SDL_Event e{};
        e.type = type;
        e.tfinger.fingerId = id;
        e.tfinger.x = x;
        Input::feed(e);
    };
    for (float x : {0.25f, 0.5f}) {  // both within a frame
        finger(SDL_FINGERDOWN, 1, x);
        // The second finger comes down while the first still rests, so it is counted but never
        // becomes the pointer: 75 turns up in no frame below.
        finger(SDL_FINGERDOWN, 2, 0.75f);
        EXPECT_EQ(Input::fingers, 2);
        finger(SDL_FINGERUP, 2, 0.75f);
        finger(SDL_FINGERUP, 1, x);
    }
    EXPECT_EQ(Input::fingers, 0);
    // Both taps arrived before the first frame, yet each gets a frame of its own instead of the
    // later one hiding the earlier.
    for (float x : {25.f, 50.f}) {
        frame();
        EXPECT_TRUE(Input::pointerWentDown() && Input::pointerWentUp());
        EXPECT_EQ(Input::pointer().x, x);
    }
}

TEST_F(InputTest, PressesWithoutAPauseAreOneRun) {
    const Vec2 here{100, 100}, beside{130, 90}, there{600, 900};
    struct Press {
        double time;
        std::optional<Vec2> at;  // none: a key
        double began;
    };
    // The pause is measured from the press before, not from the start: 10.8 still belongs to 10.
    // The key at 11.2 follows after the same 0.4 s but starts a new run, since it has no place.
    // Going quickly back and forth between two places stays one run, so 12.5 and 12.7 keep 12.3.
    const Press presses[] = {{10, here, 10},      {10.4, beside, 10}, {10.8, here, 10},
                             {11.2, {}, 11.2},    {11.3, {}, 11.2},   {12, here, 12},
                             {12.3, there, 12.3}, {12.5, here, 12.3}, {12.7, there, 12.3}};
    for (const auto& [time, at, began] : presses) {
        // The clock is set by hand, so pauses are exact and the test does not wait.
        Time::real = time;
        at ? Input::tap(*at) : Input::press(PadButton::A);
        frame();
        EXPECT_EQ(Input::runBegan(), began) << time;
        frame();
    }
}

TEST_F(InputTest, ActionsTellTheirChanges) {
    Input::onMove.Add(player.get(), &Player::moved);
    Input::onButton.Add(player.get(), &Player::pressed);
    // A direction longer than 1 is cut to length 1, so 5 arrives as 1.
    Input::steer({0, 5});
    Input::press(PadButton::X);
    EXPECT_THAT(frame(), ElementsAre("move 0 1", "X"));
    EXPECT_THAT(frame(), ElementsAre());
    // A value that is not a number counts as no steering, so it cannot spread into positions.
    Input::steer({NAN, 0});
    EXPECT_THAT(frame(), ElementsAre("move 0 0"));
    // Out and back within one frame would cancel out if only the last value counted; the push is
    // told first and the return a frame later.
    Input::steer({1, 0});  // shorter than a slow frame
    Input::steer({});
    EXPECT_THAT(frame(), ElementsAre("move 1 0"));
    EXPECT_THAT(frame(), ElementsAre("move 0 0"));

    // Escape is either the back key or the menu button.
    Input::press(Key::Escape);
    EXPECT_THAT(frame(), ElementsAre());
    EXPECT_TRUE(Input::wentDown(Key::Escape));
    // With this set, Escape arrives as the Menu button and no longer as a key, so one press is
    // never handled twice.
    Input::escapeIsMenu = true;
    Input::press(Key::Escape);
    EXPECT_THAT(frame(), ElementsAre("Menu"));
    EXPECT_FALSE(Input::wentDown(Key::Escape));
}

TEST_F(InputTest, WhatWasUsedLastIsKnown) {
    Input::onOtherUsed.Add(player.get(), &Player::changed);
    auto event = [](uint32_t type, auto fill) {
        SDL_Event e{};
        e.type = type;
        fill(e);
        Input::feed(e);
    };
    auto key = [&](bool down, SDL_Scancode place, SDL_Keycode code = SDLK_UNKNOWN) {
        event(down ? SDL_KEYDOWN : SDL_KEYUP, [=](SDL_Event& e) {
            e.key.keysym.scancode = place;
            e.key.keysym.sym = code;
        });
    };
    auto stick = [&](int16_t x) {
        event(SDL_CONTROLLERAXISMOTION, [x](SDL_Event& e) { e.caxis.value = x; });
    };
    const Vec2 there(9, 9), up(0, 1);
    // The rows build on each other: each names the kind expected after it, which is also where the
    // next one starts. Rows that leave the kind as it was stand for input that must not count as
    // use.
    const struct {
        const char* what;
        std::function<void()> act;
        InputKind last;
    } cases[] = {
        {"a key", [&] { key(true, SDL_SCANCODE_W); }, InputKind::Keys},
        {"a pad that lies on the desk", [&] { stick(900); }, InputKind::Keys},
        {"a mouse that moves", [=] { Input::movePointer(there); }, InputKind::Keys},
        {"a click", [=] { Input::tap(there); }, InputKind::Pointer},
        {"a key let go", [&] { key(false, SDL_SCANCODE_W); }, InputKind::Pointer},
        {"a phone's back key", [&] { key(true, SDL_SCANCODE_AC_BACK, SDLK_AC_BACK); }, InputKind::Pointer},
        {"the stick", [&] { stick(30000); }, InputKind::Pad},
        {"the wheel", [=] { Input::roll(up); }, InputKind::Pointer},
    };
    for (const auto& c : cases) {
        const InputKind before = Input::lastUsed();
        c.act();
        // The listener must be called exactly when the kind changes, so being told is compared
        // with the kind before the act.
        const bool told = !frame().empty();
        EXPECT_EQ(Input::lastUsed(), c.last) << c.what;
        EXPECT_EQ(told, before != c.last) << c.what;
    }
    stick(0);
    frame();
}

TEST_F(InputTest, HeldKeysSayNothingUntilTheyAreFreeAgain) {
    Input::onMove.Add(player.get(), &Player::moved);
    Input::onButton.Add(player.get(), &Player::pressed);
    Input::steer({1, 0});
    EXPECT_THAT(frame(), ElementsAre("move 1 0"));
    // Holding the keys looks to listeners like letting go of the stick. Presses made meanwhile are
    // dropped, not saved up: after the release only the move is told, and no A.
    Input::keysHeld = true;
    Input::press(PadButton::A);
    Input::press(Key::Escape);
    EXPECT_THAT(frame(), ElementsAre("move 0 0"));
    EXPECT_FALSE(Input::wentDown(Key::Escape) || Input::wentDown(PadButton::A));
    Input::keysHeld = false;
    EXPECT_THAT(frame(), ElementsAre("move 1 0")) << "the stick was never let go";
}

TEST_F(InputTest, PadsComeAndGo) {
    Input::onControlsChanged.Add(player.get(), &Player::changed);
    Input::onDeviceLost.Add(player.get(), &Player::lost);
    Input::onDeviceRegained.Add(player.get(), &Player::regained);
    Input::plugIn(3, DeviceKind::Gamepad, "Pad");
    EXPECT_THAT(frame(), ElementsAre("changed"));
    Input::steer({1, 0});
    frame();
    Input::unplug(3);
    EXPECT_THAT(frame(), ElementsAre("lost"));
    EXPECT_EQ(Input::move(), Vec2{});  // nobody walks on without a pad
    EXPECT_TRUE(Input::devices().empty());
    // The pad returns under another number and still counts as regained, whereas the very first
    // one was merely a change.
    Input::plugIn(4, DeviceKind::Gamepad, "Pad");
    EXPECT_THAT(frame(), ElementsAre("regained"));
}

TEST_F(InputTest, RealPadsWorkFromThePlugToTheUnplugging) {
    // Hints must be set before the subsystems start. No display is needed this way, and SDL passes
    // on pad events although no window has the focus.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);
    frame();
    const size_t others = Input::devices().size();  // of whoever runs this
    struct Case {
        SDL_JoystickType type;
        DeviceKind kind;
    };
    for (Case c : {Case{SDL_JOYSTICK_TYPE_GAMECONTROLLER, DeviceKind::Gamepad},
                   Case{SDL_JOYSTICK_TYPE_FLIGHT_STICK, DeviceKind::Joystick}}) {
        // The virtual device has 6 axes, 15 buttons and 1 hat; the frame after it lets Input
        // notice the arrival.
        const int index = SDL_JoystickAttachVirtual(c.type, 6, 15, 1);
        ASSERT_GE(index, 0) << SDL_GetError();
        frame();
        ASSERT_EQ(Input::devices().size(), others + 1);
        EXPECT_EQ(Input::devices().back().kind, c.kind);
        SDL_Joystick* pad = SDL_JoystickOpen(index);
        SDL_JoystickSetVirtualAxis(pad, 0, 32767);
        SDL_JoystickSetVirtualButton(pad, 2, 1);
        frame();
        // Nothing of the pad before is left in it.
        EXPECT_EQ(Input::move(), (Vec2{1, 0}));
        EXPECT_TRUE(Input::wentDown(PadButton::X));
        SDL_JoystickSetVirtualAxis(pad, 0, 0);
        // On SDL's vertical axis positive means down, while Input counts up as positive, so the
        // full 32767 becomes -1.
        SDL_JoystickSetVirtualAxis(pad, 1, 32767);
        frame();
        EXPECT_EQ(Input::move(), (Vec2{0, -1}));
        SDL_JoystickClose(pad);
        // The pad is pulled out with its axis still at full, so the zero below comes from the
        // unplugging and not from a centred stick.
        SDL_JoystickDetachVirtual(index);
        frame();
        EXPECT_EQ(Input::move(), Vec2{});
        EXPECT_EQ(Input::devices().size(), others);
    }
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);
}

TEST_F(InputTest, AClosedTerminalClosesTheGame) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    frame();
    // By default either signal would end the process. The first must pass without effect, and the
    // second must show up as a wish to close.
    std::raise(SIGPIPE);  // the log was written there
    std::raise(SIGHUP);
    frame();
    EXPECT_TRUE(Input::closed());
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

TEST_F(InputTest, KeysSteerUnlessTextIsEntered) {
    auto key = [](bool down, SDL_Keycode code, SDL_Scancode place) {
        SDL_Event e{};
        e.type = down ? SDL_KEYDOWN : SDL_KEYUP;
        e.key.keysym.sym = code;
        e.key.keysym.scancode = place;
        Input::feed(e);
    };
    key(true, SDLK_a, SDL_SCANCODE_A);
    frame();
    EXPECT_EQ(Input::move(), (Vec2{-1, 0}));
    key(false, SDLK_a, SDL_SCANCODE_A);
    frame();
    EXPECT_EQ(Input::move(), Vec2{});

    // From here the same key only belongs to the text: it neither steers nor, as the space bar,
    // presses A. The typed text comes from Input::type alone, so the two key events add no letters
    // to it.
    Input::startText();
    key(true, SDLK_a, SDL_SCANCODE_A);
    key(true, SDLK_SPACE, SDL_SCANCODE_SPACE);
    Input::type("ä");
    frame();
    EXPECT_EQ(Input::move(), Vec2{});
    EXPECT_FALSE(Input::wentDown(PadButton::A));
    EXPECT_EQ(Input::typed(), "ä");
    Input::stopText();
}
