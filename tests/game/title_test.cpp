/*
 * Plays the title screen with pointer, keyboard and pad, and checks what has the focus, what a
 * message lets through and which scene comes next. TitleTest runs its case once for each device:
 * step() and submit() turn the same intent into key events or pad input, while the pointer taps by
 * name. TitleHelpTest holds the cases that need one certain device, and each of them opens the
 * title itself. Choices and fades take time, so most checks wait for a while or until something
 * holds.
 */
#include <SDL.h>
#include <gmock/gmock.h>

#include "engine/net/Desktop.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/TitleUIPresenter.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "tests/game/AppTest.hpp"

namespace {
// The order must match the list in nameOf(), which uses the value as an index.
enum class With { Pointer, Keyboard, Pad };
}

class TitleTest : public AppTest, public testing::WithParamInterface<With> {
  protected:
    void SetUp() override {
        AppTest::SetUp();
        // Comes after the base has set itself up, and spares each case the call.
        openTitle();
    }
    static void key(SDL_Scancode code, SDL_Keycode sym, bool down) {
        SDL_Event e{};
        e.type = down ? SDL_KEYDOWN : SDL_KEYUP;
        e.key.keysym.scancode = code;
        e.key.keysym.sym = sym;
        Input::feed(e);
    }
    void press(SDL_Scancode code, SDL_Keycode sym) {
        key(code, sym, true);
        // The key is down for at least a frame before it goes up, so that the press is seen.
        frames();
        key(code, sym, false);
        frames();
    }
    /// One step of the focus.
    void step(SDL_Scancode arrow, Vec2 direction) {
        // The arrow has no keycode here, so its scancode alone must do.
        if (GetParam() == With::Keyboard) return press(arrow, SDLK_UNKNOWN);
        Input::steer(direction);
        frames();
        // Back to the middle after a frame, so that one call is one push and the next can count
        // again.
        Input::steer({});
        frames();
    }
    void submit() {
        if (GetParam() == With::Keyboard) return press(SDL_SCANCODE_RETURN, SDLK_RETURN);
        // Named in full because the press() above hides the inherited ones.
        GameTest::press(PadButton::A);
    }
    bool keys() const { return GetParam() == With::Keyboard || GetParam() == With::Pad; }
    // Empty when nothing has the focus, so a check fails with a message instead of reading through
    // null.
    static std::string focused() { return UiFocus::get() ? UiFocus::get()->name : ""; }
};

TEST_P(TitleTest, TheLockOpensTheParty) {
    auto account = BeanContainer::GetBean<AccountService>()->account;
    ASSERT_FALSE(account->partyOpen);
    const Vec2 before = place(*find("Party"));
    // Presses for each roll, five in all. With keys the focus moves right between rolls only,
    // twice for three.
    const int turns[] = {2, 1, 2};  // rain, sun, leaf
    if (keys()) {
        EXPECT_EQ(focused(), "Story");
        step(SDL_SCANCODE_DOWN, {0, -1});
        ASSERT_EQ(focused(), "Roll1");
        EXPECT_TRUE(shown("TopLeft")) << "the focus is marked";
        picture("focus");
        for (int i = 0; i < 3; ++i) {
            for (int k = 0; k < turns[i]; ++k) submit();
            if (i < 2) step(SDL_SCANCODE_RIGHT, {1, 0});
        }
    } else {
        for (int i = 0; i < 3; ++i)
            for (int k = 0; k < turns[i]; ++k) tap(str("Roll", i + 1));
    }
    // Asked right after the last turn, before the lock has finished fading, so leaving early loses
    // nothing.
    EXPECT_TRUE(account->partyOpen) << "whoever hurries on keeps it";
    seconds(4);
    EXPECT_FALSE(shown("LockBox"));
    EXPECT_EQ(focused(), "Party");
    EXPECT_EQ(place(*find("Party")), before) << "shaken, not moved";
    // Loaded again and fetched anew, so that the answer comes from what was saved and not from the
    // account held above.
    BeanContainer::GetBean<AccountService>()->Load();
    EXPECT_TRUE(BeanContainer::GetBean<AccountService>()->account->partyOpen) << "it stays open";

    if (keys()) {
        submit();
    } else {
        tap("Party");
        // The first choice stands: the last world must be Party although Story was tapped right
        // after it.
        tap("Story");  // too late
    }
    ASSERT_TRUE(until([] { return UIPresenter::GetNextScene() == SceneType::World; }, 2));
    EXPECT_EQ(BeanContainer::GetBean<WorldSaveService>()->all->last, WorldType::Party);
    EXPECT_EQ(BeanContainer::GetBean<SettingService>()->value->shared.nextMethod, WdAreaEntranceMethod::Boot);
}

static std::string nameOf(const testing::TestParamInfo<With>& info) {
    const char* names[] = {"Pointer", "Keyboard", "Pad"};
    return names[int(info.param)];
}
// The names come out as With/TitleTest.TheLockOpensTheParty/Pad, for example.
INSTANTIATE_TEST_SUITE_P(With, TitleTest, testing::Values(With::Pointer, With::Keyboard, With::Pad), nameOf);

class TitleHelpTest : public AppTest {};

TEST_F(TitleHelpTest, TheBackKeyAsksBeforeItLeaves) {
    openTitle();
    press(Key::Escape);
    seconds(0.5);
    press(Key::Escape);  // only the buttons answer
    ASSERT_TRUE(shown("YesButton"));
    // Down, up, down, up, with no return to the middle. The focus must still be on NoButton, so
    // that Enter stays here.
    for (int i = 0; i < 4; ++i) {  // the focus can't wander off to the cards beneath
        Input::steer({0, i % 2 ? 1.f : -1.f});
        frames();
    }
    Input::steer({});
    frames(2);
    EXPECT_EQ(UiFocus::get()->name, "NoButton");
    press(Key::Enter);
    seconds(0.5);
    EXPECT_FALSE(Engine::quitting());
    EXPECT_EQ(UiFocus::get()->name, "Story");
}

TEST_F(TitleHelpTest, AfterAMessageKeysAndPadStillChoose) {
    openTitle();
    App::TellOfLoss("save.failed", "");
    ASSERT_TRUE(until([] { return App::mainUI->currentCommonAlert; }));
    seconds(0.5);
    // The first closes the message; the next must do no harm while the focus goes back to Story,
    // where a later press starts the world.
    for (int i = 0; i < 2; ++i) {  // the second press is one too many
        press(PadButton::A);
        seconds(0.3f);
    }
    EXPECT_FALSE(App::mainUI->currentCommonAlert);
    ASSERT_TRUE(UiFocus::get());
    EXPECT_EQ(UiFocus::get()->name, "Story");
    seconds(0.5);
    press(PadButton::A);
    EXPECT_TRUE(until([] { return UIPresenter::GetNextScene() == SceneType::World; }, 2));
}

TEST_F(TitleHelpTest, TheBackKeyIsTooLateOnceTheWayIsChosen) {
    openTitle();
    tap("Story");
    // No wait after the tap: the question about leaving must not come up while the scene is
    // already changing.
    press(Key::Escape);
    EXPECT_FALSE(App::mainUI->currentCommonAlert);
}

TEST_F(TitleHelpTest, WhoeverSolvedTheRiddleNeedntWait) {
    openTitle();
    const int turns[] = {2, 1, 2};
    for (int i = 0; i < 3; ++i)
        for (int k = 0; k < turns[i]; ++k) tap(str("Roll", i + 1));
    // The finger goes down on the fading lock and comes up three seconds later, when it has gone.
    // That must open the party and not tell the rhyme.
    Input::press(place(*find("LockBox")));  // it still fades, and would be gone before the finger is
    seconds(3);
    Input::release();
    frames();
    EXPECT_FALSE(App::mainUI->currentCommonAlert);
    EXPECT_TRUE(until([] { return UIPresenter::GetNextScene() == SceneType::World; }, 2));
}

TEST_F(TitleHelpTest, ALockedPartyTellsItsRhyme) {
    openTitle();
    picture("title");
    tap("LockBox");
    seconds(0.5);
    ASSERT_TRUE(App::mainUI->currentCommonAlert);
    picture("rhyme");
    // The tap closes the message and goes no further: the title stays and Story can still be
    // chosen.
    tap("Story");  // lies beneath
    seconds(0.5);
    EXPECT_FALSE(App::mainUI->currentCommonAlert);
    EXPECT_EQ(Scenes::active(), "Title");
    EXPECT_TRUE(find("Story")->get<Button>()->enabled());
}

TEST_F(TitleHelpTest, ItsPagesSlideWhereTheyDontFit) {
    openTitle();
    const Vec2 before = place(*find("Leave"));
    EXPECT_GT(before.x, Input::screen.x - 100);
    // A pull of 300 to the left brings Leave in from the right edge, where it can be tapped.
    drag({560, 470}, {260, 470}, 0.3f);
    seconds(1);
    picture("pages");
    EXPECT_LT(place(*find("Leave")).x, Input::screen.x - 100);
    tap("Leave");
    seconds(0.5);
    tap("NoButton");
    seconds(0.5);
    EXPECT_FALSE(Engine::quitting());
    // Giving Story the focus must slide the row back to exactly where it began.
    UiFocus::set(find("Story"));
    seconds(1);
    EXPECT_EQ(place(*find("Leave")), before) << "the focus stays in view";

    // Slid away once more, so that the wider screen has something to undo: at 1280 all cards fit,
    // and the middle one belongs at 640.
    drag({560, 470}, {260, 470}, 0.3f);
    seconds(1);
    resize(1280, 720);
    seconds(0.5);
    EXPECT_NEAR(place(*find("Party")).x, 640, 1) << "all three in the middle";
    resize(720, 1280);
}

TEST_F(TitleHelpTest, TheOtherGameIsLinkedOnceItHasAPage) {
    openTitle();
    EXPECT_FALSE(shown("OtherGame"));
    AutoWired<EnvironmentService>()->env->otherGame = "https://other.invalid/game";
    // The address is set first and the app started again, so that the title is built with it.
    restart();
    openTitle();
    picture("link");
    std::string opened;
    Desktop::openedAddress = [&](const std::string& address) { opened = address; };
    tap("OtherGame");
    // Taken off before the test ends, since it writes to a local string.
    Desktop::openedAddress = nullptr;
    EXPECT_EQ(opened, "https://other.invalid/game");
}
