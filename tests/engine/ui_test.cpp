#include <SDL.h>
#include <gmock/gmock.h>

#include "engine/input/Input.hpp"
#include "engine/net/Desktop.hpp"
#include "engine/scene/Molds.hpp"
#include "engine/scene/Scenes.hpp"
#include "engine/ui/InputField.hpp"
#include "engine/ui/ScrollView.hpp"
#include "engine/ui/TextLayout.hpp"

using testing::ElementsAre;

static std::vector<std::string> linesOf(const std::string& text, int width) {
    TextLayout l;
    l.set(text, FontCut::Text);
    l.breakLines(width);
    std::vector<std::string> lines;
    for (const TextLayout::Line& line : l.lines()) {
        size_t from = line.first < line.end ? l.letters()[line.first].at : 0;
        size_t to = line.end < l.letters().size() ? l.letters()[line.end].at : l.plain().size();
        std::string words = line.first < line.end ? l.plain().substr(from, to - from) : "";
        words.erase(words.find_last_not_of(" \n") + 1);
        lines.push_back(words);
    }
    return lines;
}

TEST(UiText, BreaksLinesAsEachScriptWants) {
    EXPECT_THAT(linesOf("Bring the lamp.\n\nNow", 1000), ElementsAre("Bring the lamp.", "", "Now"));
    EXPECT_THAT(linesOf("Bring the lamp home", 60), ElementsAre("Bring the", "lamp home"));
    EXPECT_THAT(linesOf("abcdefghijkl", 25).size(), testing::Ge(2u));  // a word longer than the line
    // Korean words stay whole; Japanese and Chinese lines end anywhere, but don't begin with a full stop.
    EXPECT_THAT(linesOf("무지개는 어디에 있을까요", 130), ElementsAre("무지개는 어디에", "있을까요"));
    EXPECT_THAT(linesOf("雨がふっています。", 8 * 16), ElementsAre("雨がふっていま", "す。"));
    EXPECT_THAT(linesOf("雨已經下了百天", 4 * 16), ElementsAre("雨已經下", "了百天"));
    // Thai has no spaces between its words.
    EXPECT_THAT(linesOf("สายรุ้งอยู่ที่ไหน", 60), ElementsAre("สายรุ้งอยู่", "ที่ไหน"));
}

TEST(UiText, MarksJoinTheirLetters) {
    auto lettersOf = [](const std::string& text) {
        TextLayout l;
        l.set(text, FontCut::Text);
        std::vector<uint32_t> ids;
        for (const Letter& letter : l.letters()) ids.push_back(letter.id);
        return ids;
    };
    EXPECT_EQ(lettersOf("Nguye\xCC\x82\xCC\x83n"), lettersOf("Nguyễn"));  // e, circumflex, tilde
    EXPECT_EQ(lettersOf("\xE1\x84\x87\xE1\x85\xB5"), lettersOf("비"));    // two jamo
}

TEST(UiText, ColoursNestAndDontMoveLetters) {
    TextLayout l;
    auto spans = [&](const std::string& text) {
        l.set(text, FontCut::Text);
        std::vector<std::string> found;
        for (const TextLayout::Span& s : l.spans())
            found.push_back(str(s.at, s.own ? " own" : str(' ', s.color.r, ' ', s.color.g, ' ', s.color.a)));
        return found;
    };
    EXPECT_THAT(spans("a<color=red>b<color='#00FF0000'>c</color>d</color>e"),
                ElementsAre("1 1 0 1", "2 0 1 0", "3 1 0 1", "4 own"));
    EXPECT_EQ(l.plain(), "abcde");
    EXPECT_THAT(spans("<color=\"#FF0000\"></color>x"), ElementsAre("0 own"));
    EXPECT_THAT(spans("1 < 2 <color=what>"), ElementsAre());
    EXPECT_EQ(l.plain(), "1 < 2 <color=what>");
}

class UiTest : public testing::Test {
  protected:
    Ref<SceneNode> root;

    void SetUp() override {
        Input::reset();
        Input::screen = {720, 1280};
    }
    void TearDown() override {
        Ui::reset();
        Scenes::clear();
        Molds::clear();
        Input::reset();
    }
    void show(const std::string& children) {
        root = Molds::build("{name: Root, UiRect: , Canvas: , children: " + children + "}", "test");
        root->setParent(nullptr);
        Ui::layout();
    }
    UiRect& rect(std::string_view name) {
        return need(need(name == "Root" ? root.get() : root->find(name)).get<UiRect>());
    }
    static void frame() {
        Input::beginFrame();
        Time::advance(0.02f);
        Ui::handleInput();
        Scenes::startNew();
        Scenes::frame();
        Scenes::late();
        Ui::layout();
        Scenes::endFrame();
    }
    static void drag(std::initializer_list<Vec2> way) {
        Input::press(*way.begin());
        frame();
        for (Vec2 at : way) {
            Input::movePointer(at);
            frame();
        }
        Input::release();
        frame();
    }
};

TEST_F(UiTest, RectanglesHoldOnToTheirParents) {
    show(
        R"([{name: Panel, UiRect: {size: [400, 200], anchors: top, pivot: [0.5, 1], position: [0, -10]}, children: [
        {name: Corner, UiRect: {anchors: bottomRight, pivot: [1, 0], size: [40, 20], position: [-5, 5]}},
        {name: Row, UiRect: {anchors: stretchTop, pivot: [0.5, 1], size: [-20, 30]}}]}])");
    EXPECT_EQ(rect("Panel").worldBounds(), (Rect{160, 1070, 400, 200}));
    EXPECT_EQ(rect("Corner").worldBounds(), (Rect{515, 1075, 40, 20}));
    EXPECT_EQ(rect("Row").worldBounds(), (Rect{170, 1240, 380, 30}));

    rect("Panel").setSizeDelta({200, 100});
    EXPECT_EQ(rect("Corner").node().position(), (Vec2{455, 1175}));  // at once, whoever asks
    rect("Corner").setPivot({0, 0});
    EXPECT_EQ(rect("Corner").worldBounds(), (Rect{455, 1175, 40, 20}));

    // Moved as a node, and into another parent, which keeps the anchored place.
    rect("Row").node().setLocalPosition({0, 0, 0});
    EXPECT_EQ(rect("Row").anchoredPosition(), (Vec2{0, 0}));
    rect("Corner").node().setParent(root);
    EXPECT_EQ(rect("Corner").worldBounds(), (Rect{715, 5, 40, 20}));

    // Half the units, the same screen.
    root->get<Canvas>()->scaleFactor = 2;
    Ui::layout();
    EXPECT_EQ(rect("Root").size(), (Vec2{360, 640}));
    EXPECT_EQ(rect("Panel").worldBounds(), (Rect{160, 1060, 400, 200}));
    EXPECT_EQ(rect("Panel").toLocal({360, 1260}), (Vec2{0, 0}));
}

TEST_F(UiTest, ACopyKeepsItsPlaceInAnotherParent) {
    show(R"([{name: A, UiRect: {size: [100, 100]}, children: [
                 {name: Mold, active: false, UiRect: {anchors: topLeft, size: [10, 10], position: [5, -5]}}]},
             {name: B, UiRect: {size: [300, 300]}}])");
    Ref<SceneNode> copy = root->find("Mold")->clone();
    copy->setParent(root->find("B"));
    copy->setActive(true);
    EXPECT_EQ(copy->get<UiRect>()->anchoredPosition(), (Vec2{5, -5}));
    EXPECT_EQ(copy->localPosition().xy(), (Vec2{-145, 145}));
}

TEST_F(UiTest, TextsKnowTheirSizeBeforeTheyAreDrawn) {
    show(
        R"([{name: T, UiRect: {size: [300, 50]}, Text: {text: "Bring <color=red>the</color> lamp home", dot: 2}}])");
    Text& t = *root->find("T")->get<Text>();
    float width = t.preferredWidth();
    EXPECT_GT(width, 100);
    EXPECT_EQ(t.preferredHeight(), 28);
    EXPECT_EQ(t.preferredHeight(width), 28);
    EXPECT_EQ(t.preferredHeight(width - 1), 56);
    t.wrap = false;
    EXPECT_EQ(t.preferredHeight(10), 28);
    t.dot = 3;
    EXPECT_EQ(t.preferredWidth(), width * 1.5f);
}

class Taker : public Component, public ClickHandler, public DragHandler {
  public:
    static inline std::vector<std::string> heard;
    void tell(const char* what) { heard.push_back(node().name + ' ' + what); }
    void onClick(const PointerEvent&) override { tell("click"); }
    void onBeginDrag(const PointerEvent&) override { tell("begin"); }
    void onEndDrag(const PointerEvent&) override { tell("end"); }
};
REGISTER(Taker);

class Clicker : public Component, public ClickHandler {
  public:
    void onClick(const PointerEvent&) override { Taker::heard.push_back(node().name + " click"); }
    void OnClick(int number) { Taker::heard.push_back(str(node().name, ' ', number)); }
};
REGISTER(Clicker);
CALLABLE(Clicker, OnClick);

TEST_F(UiTest, TheTopmostThingIsHitUnlessMasksOrGroupsForbidIt) {
    show(R"([{name: Below, UiRect: {size: [400, 400]}, Image: },
             {name: Window, UiRect: {size: [100, 100]}, ClipMask: , CanvasGroup: , children: [
                 {name: In, UiRect: {size: [200, 200]}, Image: }]},
             {name: Label, UiRect: {size: [400, 400]}, Text: {text: x}},
             {name: Off, UiRect: {size: [400, 400]}, Canvas: {enabled: false}, Image: }])");
    auto hit = [](Vec2 fromCentre) {
        SceneNode* node = Ui::hit(Vec2{360, 640} + fromCentre);
        return node ? node->name : "";
    };
    EXPECT_EQ(hit({0, 0}), "In");
    EXPECT_EQ(hit({60, 0}), "Below");
    EXPECT_EQ(hit({201, 0}), "");
    // The mask turns, its content with it.
    root->find("Window")->setLocalAngles({0, 0, 45});
    EXPECT_EQ(hit({60, 0}), "In");
    EXPECT_EQ(hit({45, 45}), "Below");
    root->find("Window")->get<CanvasGroup>()->hits = false;
    EXPECT_EQ(hit({0, 0}), "Below");
}

TEST_F(UiTest, ATapClicksAndADragDoesNot) {
    show(R"([{name: Top, UiRect: {size: [200, 200]}, Clicker: , children: [
        {name: B, UiRect: {size: [100, 100]}, Image: , Button: {click: Clicker.OnClick(7)}}]},
        {name: Surface, UiRect: {size: [100, 100], position: [0, 200]}, Image: , Taker: , EventTrigger: }])");
    Taker::heard.clear();
    Input::tap({360, 640});
    frame();
    EXPECT_THAT(Taker::heard, ElementsAre("Top 7"));
    // A disabled button takes nothing: who stands above it gets the click. Neither does one that can't be
    // used.
    Taker::heard.clear();
    Button& button = *root->find("B")->get<Button>();
    button.setEnabled(false);
    Input::tap({360, 640});
    frame();
    button.setEnabled(true);
    button.interactable = false;
    Input::tap({360, 640});
    frame();
    EXPECT_THAT(Taker::heard, ElementsAre("Top click"));

    Taker::heard.clear();
    drag({{360, 840}, {374, 840}});  // a thumb slips a little
    drag({{360, 840}, {380, 840}, {360, 840}});
    EXPECT_THAT(Taker::heard, ElementsAre("Surface click", "Surface begin", "Surface end"));

    // The mouse is pressed while a finger drags
    Taker::heard.clear();
    Input::press({360, 840});
    frame();
    Input::movePointer({380, 840});
    frame();
    Input::tap({360, 840});
    frame();
    EXPECT_THAT(Taker::heard, ElementsAre("Surface begin", "Surface end", "Surface click"));
}

TEST_F(UiTest, AButtonLooksLikeItsState) {
    show(R"([{name: B, UiRect: {size: [100, 100]}, Image: {sprite: ui/button/red/normal}, Button: }])");
    Image& image = *root->find("B")->get<Image>();
    Button& button = *root->find("B")->get<Button>();
    auto look = [&] {
        frame();
        return image.sprite->name;
    };
    Input::press({360, 640});
    EXPECT_EQ(look(), "ui/button/red/pressed");
    Input::release();
    EXPECT_EQ(look(), "ui/button/red/normal");
    button.interactable = false;
    EXPECT_EQ(look(), "ui/button/red/disabled");
    image.sprite = Sprites::find("ui/button/blue/normal");  // another picture meanwhile
    EXPECT_EQ(look(), "ui/button/blue/disabled");
    button.interactable = true;
    EXPECT_EQ(look(), "ui/button/blue/normal");
}

/// Hands drags across its own direction to what lies around it.
class RowList : public ScrollView {
    bool up_ = false;
    void onBeginDrag(const PointerEvent& e) override {
        up_ = std::abs(e.delta.y) > std::abs(e.delta.x);
        if (!up_) return ScrollView::onBeginDrag(e);
        passUp(node(), &DragHandler::onBeginDrag, e);
    }
    void onDrag(const PointerEvent& e) override {
        if (!up_) return ScrollView::onDrag(e);
        passUp(node(), &DragHandler::onDrag, e);
    }
    void onEndDrag(const PointerEvent& e) override {
        if (!up_) return ScrollView::onEndDrag(e);
        passUp(node(), &DragHandler::onEndDrag, e);
    }
};
REGISTER(RowList);

TEST_F(UiTest, ListsScrollAndHandDragsOn) {
    show(
        R"([{name: Page, UiRect: {size: [400, 400]}, Image: , ClipMask: , ScrollView: {content: Rows}, children: [
        {name: Rows, UiRect: {anchors: stretchTop, pivot: [0, 1], size: [0, 1000]}, children: [
            {name: Row, UiRect: {anchors: topLeft, pivot: [0, 1], size: [400, 100]}, Image: ,
             RowList: {content: Cells, horizontal: true, vertical: false}, children: [
                {name: Cells, UiRect: {anchors: topLeft, pivot: [0, 1], size: [900, 100]}}]}]}]}])");
    ScrollView& page = *root->find("Page")->get<ScrollView>();
    RowList& row = *root->find("Row")->get<RowList>();
    EXPECT_EQ(page.normalizedPosition(), (Vec2{0, 1}));
    page.inertia = row.inertia = false;

    drag({{360, 800}, {360, 840}, {355, 900}});
    EXPECT_EQ(rect("Rows").anchoredPosition(), (Vec2{0, 60}));  // from where the drag was noticed
    EXPECT_EQ(rect("Cells").anchoredPosition(), (Vec2{0, 0}));
    drag({{360, 830}, {300, 830}, {200, 840}});
    EXPECT_EQ(rect("Rows").anchoredPosition(), (Vec2{0, 60}));
    EXPECT_EQ(rect("Cells").anchoredPosition(), (Vec2{-100, 0}));

    page.setNormalizedPosition({0, 0});
    EXPECT_EQ(rect("Rows").anchoredPosition(), (Vec2{0, 600}));
    // Beyond the edge it springs back.
    rect("Rows").setAnchoredPosition({0, 700});
    for (int i = 0; i < 60; ++i) frame();
    EXPECT_EQ(rect("Rows").anchoredPosition(), (Vec2{0, 600}));
    Input::movePointer({360, 640});
    Input::roll({0, 2});
    frame();
    EXPECT_EQ(rect("Rows").anchoredPosition(), (Vec2{0, 400}));

    page.inertia = true;
    page.velocity.y = NAN;
    for (int i = 0; i < 2; ++i) frame();
    EXPECT_EQ(page.normalizedPosition(), (Vec2{0, 1})) << "back at its start, and free to move";
    EXPECT_EQ(page.velocity, Vec2());
}

struct FocusListener : Object {
    std::vector<std::string> heard;
    void changed(Ref<UiRect> r) { heard.push_back(r ? r->node().name : "none"); }
};

TEST_F(UiTest, TheFocusMovesToTheNearestButton) {
    show(R"([{name: Behind, UiRect: {anchors: stretch}, Image: , Button: },
             {name: A, UiRect: {size: [80, 80], position: [-100, 100]}, Button: {click: Clicker.OnClick(1)}, Clicker: },
             {name: B, UiRect: {size: [80, 80], position: [0, 100]}, Button: {interactable: false}},
             {name: C, UiRect: {size: [80, 80], position: [100, 110]}, Button: },
             {name: D, UiRect: {size: [300, 80], position: [0, 0]}, Button: }])");
    Ref<FocusListener> listener = make<FocusListener>();
    UiFocus::changed.Add(listener.get(), &FocusListener::changed);
    UiFocus::set(root->find("A"));
    for (Vec2 way : {Vec2{1, 0}, {0, -1}, {0, -1}, {0, 1}, {-1, 0}}) {
        Input::steer(way);
        frame();
        Input::steer({});
        frame();
    }
    EXPECT_THAT(listener->heard, ElementsAre("A", "C", "D", "A"));
    Taker::heard.clear();
    Input::press(Key::Enter);
    frame();
    EXPECT_THAT(Taker::heard, ElementsAre("A 1"));

    // After a click nobody sees what has the focus: the first press only shows it.
    const size_t moves = listener->heard.size();
    for (const bool steers : {false, true}) {
        Taker::heard.clear();
        Input::roll({0, 1});
        frame();
        steers ? Input::steer({1, 0}) : Input::press(PadButton::A);
        frame();
        Input::steer({});
        frame();
        EXPECT_TRUE(Taker::heard.empty());
        EXPECT_EQ(listener->heard.size(), moves);
    }
    Input::press(PadButton::A);
    frame();
    EXPECT_THAT(Taker::heard, ElementsAre("A 1"));
    // Where there is one answer he knows it.
    root->find("Behind")->get<Button>()->leaves = true;
    for (const char* other : {"C", "D"}) root->find(other)->setActive(false);
    Input::roll({0, 1});
    frame();
    Input::press(PadButton::A);
    frame();
    EXPECT_THAT(Taker::heard, ElementsAre("A 1", "A 1"));

    root->find("A")->setActive(false);
    frame();
    EXPECT_EQ(listener->heard.back(), "none");
    UiFocus::changed.Clear();
}

TEST_F(UiTest, TheInputFieldTakesWhatIsTyped) {
    show(R"([{name: F, UiRect: {size: [200, 50]}, Image: , InputField: {maxLength: 4}},
             {name: Other, UiRect: {size: [80, 80], position: [0, 200]}, Image: , Button: }])");
    InputField& field = *root->find("F")->get<InputField>();
    Input::tap({360, 640});
    frame();
    EXPECT_TRUE(field.selected() && Input::enteringText());
    Input::type("año nuevo");
    frame();
    EXPECT_EQ(field.text, "año ");
    for (Key key : {Key::Left, Key::Left, Key::Backspace}) {
        Input::press(key);
        frame();
    }
    EXPECT_EQ(field.text, "ao ");
    Desktop::setClipboard("\nñú");
    SDL_SetModState(KMOD_CTRL);
    Input::press(Key::V);
    frame();
    SDL_SetModState(KMOD_NONE);
    EXPECT_EQ(field.text, "año ");
    Input::tap({360, 840});
    frame();
    EXPECT_FALSE(Input::enteringText());
}
