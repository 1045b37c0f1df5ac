// Popups that slide up from the lower edge, and the lists and pages on them.
#include "game/worldui/WduSheets.hpp"
#include "tests/game/AppTest.hpp"

// Builds a sheet with three pages from a template and moves it with real drags and keys. The tests
// read positions from it: the body rests at -720 times the page, and the anchor at zero while the
// sheet is open.
class SheetTest : public AppTest {
  protected:
    Ref<WduBottomUpPopupBase> sheet;

    void SetUp() override {
        AppTest::SetUp();
        openTest();
        std::string yaml = R"(
UiRect: {anchors: stretch, size: [0, 0]}
Canvas:
CanvasGroup:
WduBottomUpPopupBase: {tabs: [Page0, Page1, Page2], tabButtons: [First, Second]}
children:
- name: Board
  UiRect: {anchors: {min: [0, 0.5], max: [1, 0.5]}}
  WduBottomUpPopupScrollBoard:
  children:
  - {name: First, UiRect: {position: [-100, 500]}, CanvasGroup: , WduBottomUpTabButton: {icon: .}}
  - {name: Second, UiRect: {position: [100, 500]}, CanvasGroup: , WduBottomUpTabButton: {icon: .}}
  - name: Body
    UiRect: {size: [720, 800]}
    ScrollView: {content: Pages, horizontal: true, vertical: false}
    WduManualScrollH:
    WduBodyScroll:
    children:
    - name: Pages
      UiRect: {anchors: left, pivot: [0, 0.5], size: [2160, 800]}
      children:)";
        // The pages are 720 wide and lie side by side at 0, 720 and 1440, which fills the 2160 of
        // their parent. Each has a list of 1400 in a view of 800.
        for (int i = 0; i < 3; ++i)
            yaml += str("\n      - name: Page", i,
                        "\n        UiRect: {anchors: left, pivot: [0, 0.5], position: [", i * 720,
                        ", 0], size: [720, 800]}\n        WduBottomUpTab: {index: ", i, "}", R"(
        Canvas:
        children:
        - name: List
          UiRect: {anchors: stretch, size: [0, 0]}
          Image: {color: "#00000000"}
          WduBottomUpPopupScroll: {content: Rows, bubble: true}
          WduManualScroll:
          children:
          - {name: Rows, UiRect: {anchors: stretchTop, pivot: [0.5, 1], size: [0, 1400]}})");
        const Ref<SceneNode> node = Molds::build(yaml, "sheet");
        node->setParent(App::mainUI->defaultUI());
        sheet = node->get<WduBottomUpPopupBase>();
        ASSERT_TRUE(sheet);
        frames();
    }
    void TearDown() override {
        // Lets go of the sheet before the base class takes the app down.
        sheet = nullptr;
        AppTest::TearDown();
    }
    void open(int page) {
        sheet->Display(page);
        seconds(0.5);
    }
    // Tells which pages are drawn, by their canvas. At rest it should be exactly one.
    std::vector<int> pages() const {
        std::vector<int> seen;
        for (const Ref<WduBottomUpTab>& tab : sheet->tabs)
            if (tab->canvas->enabled()) seen.push_back(tab->index);
        return seen;
    }
    float x() const { return sheet->bodyScroll->scrollH->GetScroll(); }
};

TEST_F(SheetTest, ItSlidesUpWithThePageThatWasWanted) {
    EXPECT_FALSE(sheet->isShown());
    sheet->Display(1);
    // Read before any frame has run: the page is already chosen while the sheet still stands below
    // the screen.
    EXPECT_EQ(pages(), std::vector{1});
    EXPECT_EQ(sheet->tabButtons[1]->canvas->alpha, 1);
    EXPECT_EQ(sheet->tabButtons[0]->canvas->alpha, 0.5f);
    EXPECT_NEAR(sheet->anchor->anchoredPosition().y, -1280, 10);
    EXPECT_NEAR(sheet->rt()->anchoredPosition().y, -330, 10);
    EXPECT_EQ(x(), -720);
    seconds(0.5);
    EXPECT_EQ(sheet->anchor->anchoredPosition(), Vec2{});
    EXPECT_EQ(sheet->rt()->anchoredPosition(), Vec2{});

    press(Key::Escape);
    // It counts as closed at once, but its node stays active until it has slid down.
    EXPECT_FALSE(sheet->isShown());
    seconds(0.5);
    EXPECT_FALSE(sheet->node().active());
    EXPECT_FALSE(App::mainUI->HasPopup());
}

TEST_F(SheetTest, ASwipeTurnsOnePageAtMost) {
    // `way` is the distance of the finger, negative to the left, and `time` how long it takes in
    // seconds.
    struct Case {
        int from;
        float way, time;
        int to;
    };
    // A quick swipe or a long slow one turns the page, a short slow one doesn't, and at both ends
    // it stays.
    for (const Case& c : {Case{0, -500, 0.1f, 1}, Case{0, -100, 1, 0}, Case{1, -450, 1, 2},
                          Case{1, 500, 0.1f, 0}, Case{2, -500, 0.1f, 2}, Case{0, 500, 0.1f, 0}}) {
        open(c.from);
        // The way is centred on the screen: -500 goes from 610 to 110.
        drag({360 - c.way / 2, 640}, {360 + c.way / 2, 640}, c.time);
        seconds(1);
        EXPECT_EQ(pages(), std::vector{c.to}) << c.from << " by " << c.way;
        EXPECT_EQ(x(), -720 * float(c.to));
        EXPECT_EQ(sheet->lastTabIndex, c.to);
    }
}

TEST_F(SheetTest, PulledFarEnoughItCloses) {
    open(0);
    const Ref<WduManualScroll> list = sheet->tabs[0]->scroll->scrollV;
    drag({360, 500}, {360, 800}, 0.5f);
    seconds(0.5);
    EXPECT_GT(list->GetScroll(), 100) << "the list itself moves first";
    // Back at the top and without any speed left, so that the next drag pulls the sheet and not
    // the list.
    list->SetScroll(0);
    sheet->tabs[0]->scroll->stopMovement();

    drag({360, 800}, {360, 700}, 1);
    EXPECT_LT(sheet->anchor->anchoredPosition().y, -50);
    EXPECT_NEAR(list->GetScroll(), 0, 5);
    seconds(0.3);
    EXPECT_TRUE(sheet->isShown());
    EXPECT_EQ(sheet->anchor->anchoredPosition(), Vec2{});
    // 500 is far enough to close it, while the 100 before only let it spring back.
    drag({360, 900}, {360, 400}, 1);
    EXPECT_FALSE(sheet->isShown());
}

TEST_F(SheetTest, AListScrollsByItself) {
    open(0);
    const Ref<WduManualScroll> list = sheet->tabs[0]->scroll->scrollV;
    // The 1400 of the rows less the 800 that are visible.
    EXPECT_EQ(list->GetScrollHeight(), 600);
    list->StartAutoMoveDown(300);
    seconds(1);
    // One second at 300 is half of the 600.
    EXPECT_NEAR(list->GetScrollRate(), 0.5f, 0.02f);
    seconds(1.5);
    // After 2.5 seconds it would be at 750, but it stops at the end.
    EXPECT_EQ(list->GetScroll(), 600);
    list->StartAutoMoveUp(600);
    seconds(1.2);
    EXPECT_EQ(list->GetScroll(), 0);
    list->StopAutoMove();
    list->AutoScrollTo(900, 0.3f);
    seconds(0.5);
    // 900 less half of the visible 800, which brings that point to the middle.
    EXPECT_EQ(list->GetScroll(), 500);
}
