// Books, credits and the ending: what the player reads on popups of the story.
#include <gmock/gmock.h>

#include "engine/net/Desktop.hpp"
#include "engine/ui/ScrollView.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/WdInputService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/story/PaperBook.hpp"
#include "game/story/WduAboutPopups.hpp"
#include "game/story/WduBookPopups.hpp"
#include "game/story/WduEndingPopup.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

using testing::ElementsAre;

// Each test starts in the village on a portrait screen. The tests reach popups through open() and
// click(), which also let game time pass, and what would go to the desktop's browser or mail lands
// in opened, in the order of the clicks.
class BooksTest : public WorldTest {
  public:
    AutoWired<SoundService> sound;
    std::vector<std::string> opened;  // addresses

    void SetUp() override {
        WorldTest::SetUp();
        // The hook captures this fixture, so TearDown has to take it out again; otherwise an
        // address opened in a later test would be pushed into a vector that is gone.
        Desktop::openedAddress = [this](const std::string& address) { opened.push_back(address); };
        openTest();
        // Comes before openArea, so that the village is entered with no script left in the rules.
        for (const auto& [owner, own] : AutoWired<RuleService>()->scripts) own->scripts.clear();
        openArea(WdAreaKey::village);
        seconds(1);
    }
    void TearDown() override {
        Desktop::openedAddress = nullptr;
        // Some tests widen the screen, while the taps and drags here are given in pixels of 720 x
        // 1280.
        resize(720, 1280);
        WorldTest::TearDown();
    }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    // The wait comes before the check of the top key, so that the popup is up by then. Tests that
    // must tap or photograph a popup once it has settled pass a longer wait.
    template <class T>
    T& open(WduPopupType type, float wait = 0.5f) {
        popups().OpenPopup(type);
        seconds(wait);
        EXPECT_EQ(popups().GetTopKey(), int(type));
        return *popups().GetPopup<T>(type);
    }
    // Waits after the tap, so that the next line already sees its effect; a shorter wait catches a
    // page in the middle of its turn.
    void click(const std::string& nameOrText, float wait = 0.6f) {
        Bec::instance.Clear();
        tap(nameOrText);
        seconds(wait);
    }
};

TEST_F(BooksTest, ABookIsReadPageByPage) {
    auto& book = open<WduBook1Popup>(WduPopupType::Book1);
    picture("title");
    EXPECT_TRUE(shown("Walking Downwards"));
    tap(Vec2{5, 640});  // too early: it would be closed by the tap that opened it
    EXPECT_TRUE(book.isShown());
    EXPECT_EQ(book.anchor->size(), (Vec2{480, 720}));
    // A page is 480 wide. On a portrait screen the anchor holds one page and the book is moved by
    // half a page, 240; on a wide one it holds 2 x 480 = 960 and the book is not moved.
    EXPECT_EQ(book.book->anchoredPosition(), (Vec2{-240, 0}));

    Bec::instance.Clear();
    press(PadButton::A);  // begins at Next
    // A quarter of a second catches the page half turned; the half second after it lets the turn
    // finish.
    seconds(0.25);
    picture("turning");
    seconds(0.5);
    EXPECT_TRUE(shown("Walk with the stick"));
    // Texts depend on the input last used: after a press on the pad the page speaks of the stick,
    // not of dragging.
    EXPECT_FALSE(shown("Drag on the lower part"));
    EXPECT_FALSE(shown("Walking Downwards"));
    picture("page");
    // A drag to the left goes one paper on, from 1 to 2, and the same drag to the right comes back
    // to 1.
    drag({500, 640}, {200, 640});
    seconds(0.6);
    EXPECT_EQ(book.papers->currentPaper(), 2);
    drag({200, 640}, {500, 640});
    seconds(0.6);
    EXPECT_EQ(book.papers->currentPaper(), 1);
    for (const auto& [way, paper] : {std::pair{1.f, 2}, {-1.f, 1}}) {
        Input::steer({way, 0});
        frames();
        // The stick is let go after a frame, so that one push turns one paper.
        Input::steer({});
        seconds(0.6);
        EXPECT_EQ(book.papers->currentPaper(), paper);
    }
    // Presses come faster than the 0.6 s given to a turn elsewhere, and there are more of them
    // than papers to turn. The surplus must neither close the book nor be saved up to do so later.
    for (int i = 0; i < 20; ++i) {
        press(PadButton::A);
        seconds(0.3f);
    }
    EXPECT_TRUE(book.isShown()) << "who turns pages fast can still read the last";
    EXPECT_TRUE(shown("Some floors have a drain"));
    seconds(0.5);
    press(PadButton::A);  // there is no next page
    EXPECT_EQ(UiFocus::get()->name, "Close") << "what is left to do";
    // The focus stands on Close now. Turning back has to take it away from there, or the next A
    // would shut the book instead of turning the page.
    Input::steer({-1, 0});
    frames();
    Input::steer({});
    seconds(0.6);
    press(PadButton::A);
    seconds(0.6);
    EXPECT_TRUE(book.isShown()) << "who has turned back reads on";
    // The same tap beside the book that was ignored right after opening closes it now.
    tap(Vec2{5, 640});
    seconds(0.5);
    EXPECT_FALSE(book.isShown());
    // A book opened again starts from its title, not from where it was left.
    open<WduBook1Popup>(WduPopupType::Book1, 1.1f);
    EXPECT_TRUE(shown("Walking Downwards"));
    EXPECT_TRUE(AutoWired<WdHistoryService>()->HasActionHistory(WdActionHistoryType::GuideBook1));
}

TEST_F(BooksTest, AWideScreenShowsTwoPages) {
    resize(1280, 720);
    auto& book = open<WduBook2Popup>(WduPopupType::Book2);
    EXPECT_EQ(book.anchor->size(), (Vec2{960, 720}));
    EXPECT_EQ(book.book->anchoredPosition(), (Vec2{}));
    picture("title");
    click("Next", 0.25f);
    picture("turning");
    for (int i = 0; i < 5; ++i) click("Next");
    picture("last");
}

TEST_F(BooksTest, EveryPageFitsInEveryLanguage) {
    AutoWired<StringBundleService> texts;
    for (const std::string& language : texts->supportLangs) {
        // Set before the popup opens, so that its pages are filled in this language.
        texts->settingService->value->language = language;
        for (WduPopupType type : {WduPopupType::Book1, WduPopupType::Book2, WduPopupType::Book3}) {
            auto& book = open<WduBookPopup>(type, 1.1f);
            // The wording changes with the input in use, so each kind has to fit, not just the
            // current one.
            for (WdInputType hand : {WdInputType::Keyboard, WdInputType::Gamepad, WdInputType::None}) {
                AutoWired<WdInputService>()->ChangeType(hand);
                for (Text* text : book.papers->node().allInChildren<Text>(true)) {
                    SCOPED_TRACE(str(language, ": ", text->plain()));
                    EXPECT_LE(text->preferredHeight(), text->get<UiRect>()->size().y);
                    // A text that fits because it was set in another size than asked for fails
                    // here.
                    EXPECT_EQ(text->usedDot(), text->dot);
                }
            }
            book.Hide();
            seconds(0.5);
        }
    }
}

TEST_F(BooksTest, AboutTellsHowToReachUs) {
    // Kept from before the popup opens, to see at the end that closing it brings the same music
    // back.
    const std::string music = sound->currentBgmPath;
    auto& about = open<WduAboutPopup>(WduPopupType::About, 1.5f);
    picture("nowhere");
    for (const char* button : {"Write to us", "Our page", "Terms"}) EXPECT_FALSE(shown(button));
    EXPECT_EQ(UiFocus::get()->name, "Credits");
    about.Hide();
    seconds(1);
    // Until now there were no addresses, so the three buttons were hidden and the focus fell to
    // Credits. The popup has to be opened again to show them.
    setAddresses();
    open<WduAboutPopup>(WduPopupType::About, 1.5f);
    picture("about");
    EXPECT_EQ(world().state, WorldState::Pause);
    EXPECT_EQ(sound->currentBgmPath, "Bgm/about");
    click("Write to us");
    AutoWired<AccountService>()->account->oauthId = "a&b c";
    click("Write to us");
    click("Terms");
    click("Our page");
    // Subject and body are percent-encoded. Without an account id the body reads "id:n/a"; the id
    // "a&b c" becomes a%26b%20c, since a bare & would start a new field of the mailto address.
    const std::string mail = "mailto:hello@mizzlewick.invalid?subject=%5BGAME%5D&body=id%3A";
    EXPECT_THAT(opened, ElementsAre(mail + "n%2Fa", mail + "a%26b%20c",
                                    "https://mizzlewick.invalid/?op=terms", "https://mizzlewick.invalid/"));

    click("Credits");
    auto& credits = *popups().GetPopup<WduCreditPopup>(WduPopupType::Credit);
    EXPECT_TRUE(credits.isShown());
    picture("credits");
    // Credits lie on top of the about popup and must go first, or Leave could not be reached.
    EXPECT_TRUE(credits.Hide());
    seconds(0.5);
    click("Leave", 2);
    EXPECT_FALSE(about.isShown());
    EXPECT_EQ(world().state, WorldState::Play);
    EXPECT_EQ(sound->currentBgmPath, music);
}

TEST_F(BooksTest, CreditsComeInTwoParts) {
    auto& rows = AutoWired<RuleService>()->credits;
    rows.clear();
    for (const char* url : {"", "http://a.invalid", "b.invalid", "", ""}) {
        rows.push_back(make<RuleCredit>());
        // The row is already in the list when its size is asked, so N1, N3 and N5 are Thanks and
        // N2 and N4 are Dev.
        rows.back()->type = rows.size() % 2 ? WdCreditType::Thanks : WdCreditType::Dev;
        rows.back()->key = str("N", rows.size());
        rows.back()->url = url;
    }
    auto& credits = open<WduCreditPopup>(WduPopupType::Credit);
    std::vector<float> heights;
    for (const auto& row : credits.itemBox->items)
        heights.push_back(row->get<UiRect>()->anchoredPosition().y);
    // Dev comes first: its heading at 0, then two rows at -60 and -160. The Thanks heading follows
    // at -260 with three rows from -320 on. A heading takes 60 and a row 100.
    EXPECT_THAT(heights, ElementsAre(0, -60, -160, -260, -320, -420, -520));
    // The last row starts at 520 and is 90 high; the gap of 10 that parts rows is not added after
    // it.
    EXPECT_EQ(credits.itemBox->content->size().y, 610);
    click("N2");
    click("N3");
    EXPECT_THAT(opened, ElementsAre("http://a.invalid"));
}

TEST_F(BooksTest, TheEndingPlaysToItsEnd) {
    auto& ending = open<WduEndingPopup>(WduPopupType::Ending, 1.5f);
    for (int i = 1; i <= 5; ++i) {
        const std::string line = AutoWired<StringBundleService>()->Get(str("ui.ending.", i));
        EXPECT_TRUE(until([&] {
            SceneNode* text = find(line);
            // The text's node can be found before its scene is on, so the canvas two levels above
            // it has to be enabled too.
            return text && text->parent()->parent()->get<Canvas>()->enabled();
        })) << line;
        seconds(i == 1 ? 4 : 2);
        picture(str("scene", i));
        if (i == 1) seconds(1);
        if (i == 1) picture("colours");
    }
    seconds(6);
    picture("thanks");
    EXPECT_TRUE(until(
        [&] {
            Bec::instance.Clear();
            // Before the button is there, a tap low on the screen moves the ending along; the loop
            // goes on until the popup has closed.
            tap(shown("OkButton") ? place(*find("OkButton")) : Vec2{360, 1200});
            seconds(0.5);
            return !ending.isShown();
        },
        20));
    EXPECT_EQ(sound->currentBgmPath, "Bgm/chillout");
}
