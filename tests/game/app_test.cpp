/*
 * Starts the game in tests and checks what a player meets first: the start with its services,
 * failures, damaged files and screen sizes, then alerts, popups, the waiting panel, toasts and
 * labels. The start tests change static switches or shared settings, load the Intro scene and wait
 * for the title or a question. The alert tests open the test scene and drive the main UI with
 * keys, taps and pad buttons. Time passes through seconds, frames and until, so an answer can be
 * checked after the frames that bring it.
 */
#include <gmock/gmock.h>

#include "engine/app/Device.hpp"
#include "engine/core/Files.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/PointingLabel.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/world/AccountService.hpp"
#include "tests/game/AppTest.hpp"

using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {
/// Started after all other services.
struct LastService : Object {
    // Static, so that a test can set them without having the service in hand. They outlive a test,
    // which is why TearDown puts them back.
    static inline bool works = true, throws = false;
    // Counts failed starts too and isn't reset between tests, so a test has to compare it with an
    // earlier value.
    static inline int starts = 0;
    bool Initialize() {
        ++starts;
        if (throws) throw std::runtime_error("no such file");
        return works;
    }
};
BEAN(Service, LastService);

/// Started before the texts are loaded.
struct FirstModule : Object {
    // A failure here comes before StringBundleService has started, so the question to the player
    // can't rely on that service.
    static inline bool works = true;
    bool Initialize() { return works; }
};
BEAN(Module, FirstModule);
}  // namespace

class StartTest : public AppTest {
  protected:
    // These statics outlive the test. One that stayed set would make the next start fail or stop
    // at another question.
    void TearDown() override {
        LastService::works = FirstModule::works = true;
        LastService::throws = false;
        IntroUIPresenter::isOpenElsewhere = false;
        PersistenceUtil::lockedFolder.clear();
        AppTest::TearDown();
    }
};

TEST_F(StartTest, StartsEveryServiceInOrderThenShowsTheTitle) {
    openTitle();
    // The list is exact and in order, so a new service or a changed order of starts has to be
    // entered here.
    EXPECT_THAT(logged("Starting "),
                ElementsAre("WdSpritePooler", "FirstModule", "GoPooler", "ImageLoaderService",
                            "SettingService", "SoundService", "StringBundleService", "RuleService",
                            "AccountService", "EnvironmentService", "WdAreaService", "WdRewardService",
                            "WdSkillService", "WorldSaveService", "WorldService", "WdInputService",
                            "PzTubeService", "LastService", "App"));
    // Equal lists mean equal order as well: a service started in the middle of another's start
    // would report its success first.
    EXPECT_EQ(logged("Success starting "), logged("Starting "));
    EXPECT_THAT(sounds, testing::Contains("Sound/points"));
    EXPECT_TRUE(App::ready);
    EXPECT_EQ(App::version.ToString(), Device::version);
    // The list holds files but no folders: Production lies in the same place and is checked by
    // itself.
    EXPECT_THAT(Files::list(Files::data), ElementsAre("setting"));
    EXPECT_TRUE(Files::isFolder(Files::data + "/Production"));
}

TEST_F(StartTest, ASecondPassKeepsServicesAndSkipsTheLogo) {
    openTitle();
    auto settings = BeanContainer::GetBean<SettingService>();
    settings->value->bgmVolume = 0.3f;
    settings->value->graphicQuality = SettingGraphicQuality::Low;
    EXPECT_EQ(Renderer::fineness, Renderer::Fineness::Art);
    const int starts = LastService::starts;
    sounds.clear();
    // With time almost at a standstill, the way back to the title must not hang on waits in scaled
    // time.
    Time::scale = 0.001f;  // the server sends a player away in the middle of a pause
    App::mainUI->SwitchSceneWithHistoryClear();
    ASSERT_TRUE(until([] { return Scenes::active() == "Intro"; }));
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }, 3));
    // Initialize runs once more in this pass, yet the settings object is the same one and keeps
    // the values changed above.
    EXPECT_EQ(LastService::starts, starts + 1);
    EXPECT_EQ(BeanContainer::GetBean<SettingService>(), settings);
    EXPECT_EQ(settings->value->bgmVolume, 0.3f) << "the settings are read once";
    EXPECT_EQ(Renderer::fineness, Renderer::Fineness::Coarse) << "the next scene has the new quality";
    EXPECT_THAT(sounds, testing::Not(testing::Contains("Sound/points")));
}

TEST_F(StartTest, LargeScreensGetAQuarterOfTheirPixels) {
    Renderer::hasGraphicsCard = true;
    resize(1440, 2960);
    // Two passes show that a halved screen isn't halved again by the next start: 1440 by 2960
    // gives 720 by 1480 both times.
    for (int pass = 0; pass < 2; ++pass) {
        openTitle();
        EXPECT_EQ(Input::screen, (Vec2{720, 1480}));
    }
    Input::movePointer({540, 370});
    resize(1500, 2960);
    EXPECT_EQ(Input::screen, (Vec2{1500, 2960})) << "there a unit wouldn't cover whole pixels";
    // The pointer keeps its place relative to the screen: 540 / 720 * 1500 is 1125, and 370 / 1480
    // * 2960 is 740.
    EXPECT_EQ(Input::pointer(), (Vec2{1125, 740}));
    resize(1440, 2960);
    EXPECT_EQ(Input::screen, (Vec2{720, 1480}));
    EXPECT_EQ(App::mainUI->GetSceneOriginSize(), (Vec2{720, 1480}));
    // The best quality keeps the full number of pixels, from the next start on.
    BeanContainer::GetBean<SettingService>()->value->graphicQuality = SettingGraphicQuality::Best;
    openTitle();
    EXPECT_EQ(Input::screen, (Vec2{1440, 2960}));
    // TearDown of this class doesn't restore the size or the card, so the test does it for
    // whatever runs next.
    resize(720, 1280);
    Renderer::hasGraphicsCard = false;
}

TEST_F(StartTest, AFailedServiceAsksToTryAgain) {
    expectLog("no such file");
    // The question has to come in the stored language, even when FirstModule fails and the texts
    // aren't loaded yet.
    Files::write(Files::data + "/setting", R"({"language":"de"})");
    // Flipping works for all three: works goes from true to false, throws from false to true. A
    // second flip mends the fault before the button is tapped.
    bool* const faults[] = {&LastService::works, &LastService::throws, &FirstModule::works};
    for (bool* fault : faults) {
        *fault = !*fault;
        Scenes::load("Intro");
        ASSERT_TRUE(until([&] { return shown("Das Spiel startet nicht."); }));
        seconds(0.5);
        press(Key::Escape);  // nothing lies behind this question
        seconds(1);
        *fault = !*fault;
        ASSERT_TRUE(shown("Nochmal"));
        picture("retry");
        tap("RetryButton");
        ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
    }
}

TEST_F(StartTest, DamagedFilesNeverStopIt) {
    // Empty, cut short, of the wrong type, out of range, and nested 100,000 deep, which could
    // exhaust the stack of a recursive reader. The last entry isn't a content but a sign to put a
    // folder in the file's place.
    const std::string garbage[] = {"",
                                   "{",
                                   "[]",
                                   "null",
                                   R"({"language":7,"pref":null})",
                                   R"({"language":"xx","graphicQuality":-9,"bgmVolume":1e30,"slots":[null]})",
                                   "\xFF\xFE\x00 x",
                                   std::string(100'000, '['),
                                   "a folder"};
    for (const std::string& text : garbage) {
        // Without the reset the services would keep the settings they have read once, and the new
        // garbage would not be looked at.
        BeanContainer::Reset();
        App::ready = false;
        Files::makeFolder(Files::data + "/Production");
        for (const char* file : {"/setting", "/imageCache.db", "/Production/account", "/Production/slots"}) {
            // The pass before may have left a file or a folder under this name.
            Files::remove(Files::data + file);
            if (text == "a folder") {
                // The folder isn't empty, so it is harder to replace by a file than an empty one.
                Files::makeFolder(Files::data + file + "/inside");
            } else {
                Files::write(Files::data + file, text);
            }
        }
        Scenes::load("Intro");
        ASSERT_TRUE(until([] { return Scenes::active() == "Title"; })) << text;
        seconds(1);
    }
    expectLog("");  // each is told
}

TEST_F(StartTest, ErrorsThatReachTheMainLoopAreToldOnce) {
    expectLog("the bag has a hole");
    openTitle();
    restart();  // the listener isn't there twice afterwards
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }, 3));
    seconds(1.5);
    for (int i = 0; i < 3; ++i)
        run(nullptr, []() -> Routine<> {
            // The wait moves the throw into a later frame, where it comes up in the main loop and
            // not in the call that starts the routine.
            co_await nextFrame();
            throw std::runtime_error("the bag has a hole");
        }());
    seconds(0.5);
    ASSERT_TRUE(shown("the bag has a hole"));
    tap("OkButton");
    seconds(1);
    // Alerts queue up, so if each of the three errors had made its own, the next would be showing
    // by now.
    EXPECT_FALSE(shown("the bag has a hole"));
}

TEST_F(StartTest, TheWindowStaysAsItWasChosen) {
    openTitle();
    Renderer::onFullScreen(true);
    std::string kept;
    // The choice is in the file at once: no frame passes between the call and the reading, and
    // nobody asks for a save.
    ASSERT_TRUE(Files::read(URL::localSetting(), kept));
    EXPECT_THAT(kept, testing::HasSubstr("\"fullScreen\":true"));
}

TEST_F(StartTest, ASecondProgramOnlySaysThatTheGameIsOpen) {
    Files::write(Files::data + "/setting", R"({"language":"de"})");
    IntroUIPresenter::isOpenElsewhere = true;
    Scenes::load("Intro");
    ASSERT_TRUE(until([&] { return shown("Das Spiel ist schon offen."); }));
    seconds(0.5);
    picture("open");
    tap("OkButton");
    EXPECT_TRUE(until([] { return Engine::quitting(); }));
    // This is the file the test wrote itself. The second program must leave the folder to the one
    // that is already running.
    EXPECT_THAT(Files::list(Files::data), ElementsAre("setting"));
    EXPECT_FALSE(Files::exists(URL::localRoot()));
}

TEST_F(StartTest, ThePlayerHearsThatHisFolderIsLocked) {
    PersistenceUtil::lockedFolder = "/home/teasel/.local/share/mizzlewick";
    openTitle();
    ASSERT_TRUE(until([&] { return shown(PersistenceUtil::lockedFolder); }));
    seconds(0.5);
    picture("locked");
}

TEST_F(StartTest, ThePlayerHearsOnceThatNothingIsKept) {
    expectLog("Nowhere");
    openTitle();
    // Changed after the title has come, so the start itself still works with the real folder and
    // the saves alone fail.
    URL::phase = "Nowhere";  // a folder that isn't there
    // Both saves fail, but the message belongs to the first; otherwise it would come back with
    // each further save.
    for (bool isTold : {true, false}) {
        BeanContainer::GetBean<AccountService>()->Save();
        seconds(1.5);
        ASSERT_EQ(shown("Your game can't be saved. Is there room left on this device?"), isTold);
        if (isTold) tap("OkButton");
        seconds(1);
    }
}

// --- Alerts and popups

class AlertTest : public AppTest {
  protected:
    void SetUp() override {
        AppTest::SetUp();
        openTest();
    }
    Handle<AlertBoxResult> ask(const std::string& text, AlertBoxType type) {
        return App::mainUI->ShowAlert(text, type);
    }
    // Takes the result straight from the handle without waiting for it, so the alert must have
    // been answered before.
    static AlertBoxResult answerOf(Handle<AlertBoxResult> alert) { return alert.await_resume(); }
};

TEST_F(AlertTest, OneAfterTheOther) {
    // Both are asked in the same frame. The second has to wait in line until the first is
    // answered, and each handle gets its own answer.
    auto first = ask("First", AlertBoxType::OkCancel), second = ask("Second", AlertBoxType::YesNo);
    seconds(0.5);
    EXPECT_TRUE(shown("First"));
    EXPECT_FALSE(shown("Second"));
    picture("first");
    Time::scale = 0.001f;  // alerts don't mind a paused world
    tap("CancelButton");
    seconds(1);
    EXPECT_EQ(answerOf(first), AlertBoxResult::Cancel);
    EXPECT_TRUE(shown("Second"));
    press(Key::Escape);
    // A corner far from the buttons, where a tap would close a popup.
    tap(Vec2{5, 5});
    seconds(1);
    EXPECT_TRUE(shown("Second")) << "a question is answered by its buttons only";
    press(Key::Enter);  // the answer that loses nothing has the focus
    seconds(1);
    EXPECT_EQ(answerOf(second), AlertBoxResult::No);
    EXPECT_FALSE(App::mainUI->currentCommonAlert);
}

/// A popup as the game has many.
class TestPopup : public PopupBaseBP {
  public:
    // Makes OnDisplay throw after the base class has done its part, so the popup fails when it is
    // half shown.
    bool fails = false;
    void OnDisplay(const PopupParam& param) override {
        PopupBaseBP::OnDisplay(param);
        if (fails) throw std::runtime_error("no data");
    }
    Ref<PopupPanelEaser> GetPopupEaser() override { return make<PopupPanelEaserPop>(this); }
};
// Lets the mould text below find the component by its name.
REGISTER(TestPopup);

// Button A can take the focus. B is disabled from the beginning and shows whether a popup gives
// its buttons their former state back instead of enabling them all.
static Ref<TestPopup> popup(const std::string& name) {
    auto node = Molds::build(
        "UiRect: {size: [400, 400]}\nCanvas:\nCanvasGroup:\nTestPopup:\n"
        "children:\n- {name: A, UiRect: , Button: }\n- {name: B, UiRect: , Button: {enabled: false}}\n",
        "popup", name);
    node->setParent(App::mainUI->defaultUI());
    return node->get<TestPopup>();
}

TEST_F(AlertTest, APopupThatFailsLeavesNothingBehind) {
    Ref<TestPopup> broken = popup("Broken");
    broken->fails = true;
    // The error goes through to the caller, but Display has to take back what it began: the popup,
    // its node and the black panel.
    EXPECT_THROW(broken->Display({}), std::runtime_error);
    seconds(0.5);
    EXPECT_FALSE(broken->isShown() || broken->node().active() || shown("BlackPanel"));
    broken->fails = false;
    // The same popup opens normally afterwards, so the failure hasn't left it marked as shown or
    // closing.
    broken->Display({});
    EXPECT_TRUE(broken->isShown() && App::mainUI->HasPopup());
}

TEST_F(AlertTest, TheBackKeyClosesOneThingAtATime) {
    Ref<TestPopup> below = popup("Below"), above = popup("Above");
    below->Display({});
    above->Display({});
    // Hide refuses and returns false while the popup is still coming in, which is why the test
    // waits before it presses a key.
    EXPECT_FALSE(above->Hide()) << "it just came";
    seconds(0.5);
    auto alert = ask("Sure?", AlertBoxType::Ok);
    seconds(0.5);
    // The alert lies on top and takes the key. With a single OK button the back key is allowed and
    // counts as Cancel.
    press(Key::Escape);
    EXPECT_TRUE(above->isShown());
    seconds(0.5);
    EXPECT_EQ(answerOf(alert), AlertBoxResult::Cancel);
    press(Key::Escape);
    // isShown turns false at once, while the node stays active until the popup has eased out.
    EXPECT_FALSE(above->isShown());
    EXPECT_TRUE(below->isShown());
    seconds(0.5);
    EXPECT_FALSE(above->node().active());
    tap(Vec2{5, 5});  // the black panel behind it
    seconds(0.5);
    EXPECT_FALSE(App::mainUI->HasPopup());
}

TEST_F(AlertTest, APadsBClosesWhatIsOnTopButNotWhatThatUncovers) {
    Ref<TestPopup> below = popup("Below"), above = popup("Above");
    below->Display({});
    above->Display({});
    seconds(0.5);
    above->Hide();  // as the button that opened it does, at the same press
    // The popup above is still leaving and this press belongs to it. If the one below took it, one
    // press would close two popups.
    press(PadButton::B);
    EXPECT_TRUE(below->isShown());
    press(PadButton::B);
    EXPECT_FALSE(below->isShown());
}

TEST_F(AlertTest, ACoveredPopupGetsItsButtonsBack) {
    Ref<TestPopup> p = popup("P");
    p->Display({});
    frames(2);
    Button *a = p->node().child("A")->get<Button>(), *b = p->node().child("B")->get<Button>();
    EXPECT_TRUE(a->selected());
    p->OnBack();
    // The second call finds A disabled already and must not remember that as its proper state, or
    // OnTop would leave it disabled.
    p->OnBack();
    EXPECT_FALSE(a->enabled());
    EXPECT_FALSE(UiFocus::get());
    p->OnTop();
    EXPECT_TRUE(a->enabled());
    EXPECT_FALSE(b->enabled());
    EXPECT_TRUE(a->selected());
}

TEST_F(AlertTest, NobodyAnswersAQuestionBeforeItCanBeRead) {
    auto alert = ask("All of it?", AlertBoxType::YesNo);
    seconds(0.2);
    // 0.2 seconds are too soon, so a press meant for the game doesn't answer. At about 0.7 seconds
    // the same button picks No, which has the focus.
    press(PadButton::A);
    seconds(0.5);
    EXPECT_TRUE(shown("All of it?"));
    press(PadButton::A);
    seconds(0.5);
    EXPECT_EQ(answerOf(alert), AlertBoxResult::No);
}

TEST_F(AlertTest, TheWaitingPanelCounts) {
    UIPresenter& ui = *App::mainUI;
    ui.ShowWaitingPanel();
    ui.ShowWaitingPanel();
    ui.HideWaitingPanel();
    EXPECT_TRUE(shown("Waiting/Spinner") || shown("Spinner"));
    ui.HideWaitingPanel();
    // Two shows and three hides: the spinner outlasts the first hide, goes with the second, and
    // the third has nothing left to hide.
    ui.HideWaitingPanel();
    EXPECT_FALSE(shown("Spinner"));
}

TEST_F(AlertTest, TheWaitingPanelHoldsKeysAndPadUntilItGoes) {
    const Ref<TestPopup> beneath = popup("P");
    beneath->Display({});
    seconds(0.5);
    App::mainUI->ShowWaitingPanel();
    frames(2);
    press(Key::Escape);
    press(PadButton::A);
    // Neither Escape nor A has reached the popup under the panel.
    EXPECT_TRUE(beneath->isShown());
    // An alert has to stay usable while the panel waits, or a question asked during that time
    // could not be answered.
    auto alert = ask("Sure?", AlertBoxType::YesNo);  // lies above it
    seconds(0.5);
    press(PadButton::A);
    seconds(0.5);
    EXPECT_EQ(answerOf(alert), AlertBoxResult::No);
    App::mainUI->HideWaitingPanel();
    frames(2);
    press(Key::Escape);
    EXPECT_FALSE(beneath->isShown());
}

TEST_F(AlertTest, ToastsComeAndGo) {
    auto pooler = BeanContainer::GetBean<GoPooler>();
    auto toast = pooler->Get<CommonToastMessage>("Molds/UI/Common/Toast", App::mainUI->defaultUI());
    toast->Show("Saved", {0.1f, 0.1f, 0.2f, 1}, {1, 1, 1, 1});
    // The call changes nothing: the first text is still there half a second later.
    toast->Show("Twice", {}, {});  // it shows already
    seconds(0.5);
    EXPECT_TRUE(shown("Saved"));
    picture("toast");
    seconds(1.5);
    // Two seconds after Show the toast has gone back to the pool by itself.
    EXPECT_TRUE(toast->isInPool);
}

TEST_F(AlertTest, LabelsPointAndStayInsideTheScreen) {
    struct {
        float x;
        PointingDirection dir;
    } const cases[] = {{250, PointingDirection::UpSide},
                       {-250, PointingDirection::DownSide},
                       {0, PointingDirection::UpSide}};
    for (const auto& c : cases) {
        SceneNode* thing = App::mainUI->defaultUI()->addChild("Thing");
        auto* rect = thing->add<UiRect>();
        rect->setSizeDelta({80, 80});
        rect->setAnchoredPosition({c.x, 0});
        thing->add<Image>();
        auto label = PointingLabel::Show("Here lies a long lost umbrella", 0.5f, rect, {}, c.dir);
        frames(4);
        const Rect bubble = label->textFitter->get<UiRect>()->worldBounds(), at = rect->worldBounds();
        EXPECT_GE(bubble.x, 0);
        EXPECT_LE(bubble.max().x, Input::screen.x);
        // UpSide means that the label points up, so its bubble has the smaller y and lies beneath
        // the thing.
        EXPECT_EQ(c.dir == PointingDirection::UpSide, bubble.center().y < at.center().y);
        EXPECT_FALSE(bubble.overlaps(at));
        picture(str("label", c.x));
        // The label was given 0.5 seconds. The thing it points at is destroyed after it has gone.
        seconds(0.6);
        EXPECT_TRUE(label->isInPool);
        thing->destroy();
    }
}
