/*
 * Checks the life of nodes and components, from templates in YAML through hooks, copies and
 * transforms to whole scenes. Teller components write their hooks into one shared list, story,
 * which the tests compare in order with what they expect; told() empties it, so a check covers
 * what happened since the last one. The helper frame() runs the parts of a frame in fixed order,
 * while routines move on separately through Scheduler::stepFrame(). Tests on data files write YAML
 * into a scratch folder that serves as the resources folder meanwhile.
 */
#include <gmock/gmock.h>

#include "engine/scene/Action.hpp"
#include "engine/scene/Molds.hpp"
#include "engine/scene/Scenes.hpp"
#include "tests/Scratch.hpp"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
std::vector<std::string> story;
void tell(const Component& c, const char* hook) { story.push_back(c.node().name + ' ' + hook); }
}  // namespace

/// Tells of every hook.
class Teller : public Component {
  public:
    bool hidesItself = false;
    void onCreate() override {
        tell(*this, "created");
        if (hidesItself) node().setActive(false);
    }
    void onEnable() override { tell(*this, "enabled"); }
    void onStart() override { tell(*this, "started"); }
    void onFrame() override { tell(*this, "frame"); }
    void onLate() override { tell(*this, "late"); }
    void onDisable() override { tell(*this, "disabled"); }
    void onDestroy() override { tell(*this, "destroyed"); }
    void fields(rec::Fields& v) override { v("hidesItself", hidesItself); }
};
// Registering gives YAML the name, so that a template can write Teller as a key. Nested and
// Thrower go without it, as code adds them.
REGISTER(Teller);

// Has fields of its own, so that a reference inside a struct inside a list is also followed when a
// tree is copied.
struct Slot {
    int no = 0;
    Ref<Teller> teller;
    void fields(rec::Fields& v) { v("no", no)("teller", teller); }
};

class Pointer : public Component {
  public:
    Ref<SceneNode> target;
    Ref<Teller> teller;
    std::vector<Ref<SceneNode>> list;
    std::vector<Slot> slots;
    Ref<Mold> mold;
    std::string text = "own";
    Action click;
    // Left out of fields(), so a copy starts with 0 whatever the original holds.
    int scratch = 0;
    std::vector<std::string> calls;

    void OnNumber(int n) { calls.push_back(str("number ", n)); }
    void OnText(const std::string& s) { calls.push_back("text " + s); }
    void OnNothing() { calls.push_back("nothing"); }
    void fields(rec::Fields& v) override {
        v("target", target)("teller", teller)("list", list)("slots", slots)("mold", mold)("text", text)(
            "click", click);
    }
};
REGISTER(Pointer);
// Lets text such as Pointer.OnNumber(3) name the method. The argument is turned into the
// parameter's type, and one that doesn't fit is an error at loading.
CALLABLE(Pointer, OnNumber);
CALLABLE(Pointer, OnText);
CALLABLE(Pointer, OnNothing);

class SceneTest : public testing::Test {
  protected:
    void SetUp() override { story.clear(); }
    void TearDown() override {
        Scenes::clear();
        Molds::clear();
        log::listener = nullptr;
    }
    static std::vector<std::string> told() { return std::exchange(story, {}); }
    // New components start before the frame hooks, and late hooks follow. endFrame() comes last,
    // so that nodes destroyed during the frame still exist for its hooks.
    static void frame() {
        Scenes::startNew();
        Scenes::frame();
        Scenes::late();
        Scenes::endFrame();
    }
    static SceneNode* add(SceneNode& parent, const std::string& name) {
        SceneNode* node = parent.addChild(name);
        node->add<Teller>();
        return node;
    }
};

TEST_F(SceneTest, HooksRunInOrderAndAllAreCreatedBeforeAnyStarts) {
    // build() gives a tree outside the scene, where no hook runs. setParent(nullptr) puts it under
    // the scene's root: the whole tree is created before any part is enabled, and starting waits
    // for the next frame.
    Ref<SceneNode> apart = Molds::build("{name: A, Teller: , children: [{name: B, Teller: }]}", "test");
    EXPECT_THAT(told(), ElementsAre());
    apart->setParent(nullptr);
    EXPECT_THAT(told(), ElementsAre("A created", "B created", "A enabled", "B enabled"));
    frame();
    EXPECT_THAT(told(), ElementsAre("A started", "B started", "A frame", "B frame", "A late", "B late"));
    apart->child("B")->setActive(false);
    apart->child("B")->setActive(true);
    EXPECT_THAT(told(), ElementsAre("B disabled", "B enabled"));
    // destroy() disables at once but destroys at the end of the frame, so the Ref still holds
    // until then and turns empty afterwards.
    apart->destroy();
    EXPECT_THAT(told(), ElementsAre("A disabled", "B disabled"));
    EXPECT_TRUE(apart);
    frame();
    EXPECT_THAT(told(), ElementsAre("A destroyed", "B destroyed"));
    EXPECT_FALSE(apart);
    EXPECT_TRUE(Scenes::root().children().empty());
}

TEST_F(SceneTest, WhatHidesItselfAtItsCreationStartsOnlyWhenShown) {
    Ref<SceneNode> popup =
        Molds::build("{name: Popup, Teller: {hidesItself: true}, children: [{name: In, Teller: }]}", "test");
    popup->setParent(nullptr);
    EXPECT_FALSE(popup->active());
    EXPECT_THAT(told(), ElementsAre("Popup created"));
    // The child was under a hidden node and so not yet created. Showing the popup creates it first
    // and then enables both, parent before child.
    popup->setActive(true);
    EXPECT_THAT(told(), ElementsAre("In created", "Popup enabled", "In enabled"));
    frame();
    EXPECT_THAT(told(), ElementsAre("Popup started", "In started", "Popup frame", "In frame", "Popup late",
                                    "In late"));
}

class Nested : public Component {
    void onCreate() override { add(Scenes::root(), "made by hook"); }
    void onFrame() override {
        if (std::exchange(done_, true)) return;
        node().setActive(false);
        tell(*this, "goes on");
    }
    bool done_ = false;

  public:
    static void add(SceneNode& parent, const std::string& name) { parent.addChild(name)->add<Teller>(); }
};

TEST_F(SceneTest, HooksMayMakeNodesAndSwitchThemselvesOff) {
    SceneNode* node = Scenes::root().addChild("nested");
    node->add<Nested>();
    EXPECT_THAT(told(), ElementsAre("made by hook created", "made by hook enabled"));
    // The node made in onCreate() is enabled before nested itself, so its frame hook comes first
    // although it is the later sibling.
    frame();
    EXPECT_THAT(told(), ElementsAre("made by hook started", "made by hook frame", "nested goes on",
                                    "made by hook late"));
}

class Thrower : public Component {
    void onFrame() override { throw std::runtime_error("broken"); }
};

TEST_F(SceneTest, AnErrorInAHookIsLoggedAndTheOthersGoOn) {
    std::vector<std::string> logged;
    log::listener = [&](const LogRecord& r) { logged.push_back(r.text); };
    Scenes::root().addChild("bad")->add<Thrower>();
    add(Scenes::root(), "good");
    told();
    frame();
    EXPECT_THAT(logged, ElementsAre("Thrower.onFrame of \"bad\": broken"));
    EXPECT_THAT(told(), testing::Contains("good frame"));
}

TEST_F(SceneTest, ADisabledComponentRestsButItsRoutinesRun) {
    auto* c = add(Scenes::root(), "A")->get<Teller>();
    int steps = 0;
    // The counter comes in as a parameter, which the coroutine keeps in its own frame; a capture
    // would die with the lambda at the end of this statement.
    c->run([](int* steps) -> Routine<> {
        for (;;) {
            ++*steps;
            co_await nextFrame();
        }
    }(&steps));
    frame();
    told();
    c->setEnabled(false);
    frame();
    Scheduler::stepFrame(0.1f);
    EXPECT_THAT(told(), ElementsAre("A disabled"));
    // One step comes as run() starts the routine and one from stepFrame(): disabling the component
    // does not stop it, but switching off the node does.
    EXPECT_EQ(steps, 2);
    c->node().setActive(false);
    Scheduler::stepFrame(0.1f);
    EXPECT_EQ(steps, 2);
    EXPECT_FALSE(c->canRun());
}

TEST_F(SceneTest, CopiesPointIntoThemselvesAndKeepWhatLiesOutside) {
    SceneNode* outside = Scenes::root().addChild("Outside");
    SceneNode* original = Scenes::root().addChild("Original");
    original->setActive(false);  // hidden things can be copied, too
    SceneNode* inner = original->addChild("Inner");
    auto* p = original->add<Pointer>();
    p->target = inner;
    p->teller = inner->add<Teller>();
    // A reference into the copied tree must move to the copy, one to a node outside must stay as
    // it is, and null stays null.
    p->list = {inner, outside, nullptr};
    p->slots = {{7, p->teller}};
    p->text = "changed";
    p->scratch = 5;

    Ref<SceneNode> copy = original->clone();
    copy->setParent(nullptr);
    EXPECT_FALSE(copy->active());
    auto* q = copy->get<Pointer>();
    SceneNode* copiedInner = copy->child("Inner");
    ASSERT_TRUE(copiedInner && copiedInner != inner);
    EXPECT_EQ(q->target, copiedInner);
    EXPECT_EQ(&q->teller->node(), copiedInner);
    EXPECT_THAT(q->list, ElementsAre(copiedInner, outside, nullptr));
    EXPECT_EQ(q->slots[0].no, 7);
    EXPECT_EQ(q->slots[0].teller, q->teller);
    EXPECT_EQ(q->text, "changed");
    EXPECT_EQ(q->scratch, 0);
    EXPECT_NE(copy->id, original->id);

    // A part of the copy: what pointed beside it now points outside.
    copiedInner->add<Pointer>()->target = copy;
    Ref<SceneNode> part = copiedInner->clone();
    EXPECT_EQ(part->get<Pointer>()->target, copy);
}

TEST_F(SceneTest, TransformsFollowTheirParents) {
    SceneNode* a = Scenes::root().addChild("A");
    SceneNode* b = a->addChild("B");
    b->setLocalPosition({1, 0});
    uint32_t before = b->worldVersion();
    a->setLocalPosition({10, 5});
    a->setLocalAngles({0, 0, 90});
    a->setLocalScale({2, 2, 1});
    // The local (1, 0) is scaled to (2, 0), turned by 90 degrees to (0, 2) and moved by (10, 5) to
    // (10, 7).
    EXPECT_NEAR(b->position().x, 10, 1e-5);
    EXPECT_NEAR(b->position().y, 7, 1e-5);
    EXPECT_GT(b->worldVersion(), before);
    // A world position is set by working back through the parent: here the local one becomes
    // (-0.5, 3.5).
    b->setPosition({3, 4});
    EXPECT_NEAR(b->position().x, 3, 1e-5);
    EXPECT_NEAR(b->position().y, 4, 1e-5);
    a->setLocalAngles({0, 180, 0});  // a card seen from behind
    EXPECT_NEAR(a->world().applyToVector({1, 0}).x, -2, 1e-5);
    std::string logged;
    log::listener = [&](const LogRecord& r) { logged = r.text; };
    a->setLocalPosition({NAN, 0});
    EXPECT_THAT(logged, HasSubstr("no number"));
    EXPECT_EQ(a->localPosition().x, 10);
}

TEST_F(SceneTest, SiblingsChangePlaces) {
    SceneNode& root = Scenes::root();
    SceneNode *a = root.addChild("a"), *b = root.addChild("b"), *c = root.addChild("c");
    auto order = [&] {
        std::string s;
        for (const auto& n : root.children()) s += n->name;
        return s;
    };
    a->placeAfter(*b);
    EXPECT_EQ(order(), "bac");
    c->placeBefore(*b);
    EXPECT_EQ(order(), "cba");
    c->setLastSibling();
    EXPECT_EQ(order(), "bac");
    c->setSiblingIndex(0);
    EXPECT_EQ(order(), "cba");
    SceneNode* other = b->addChild("d");
    // Placing a node beside another also moves it under that one's parent: d leaves b for the
    // root.
    other->placeBefore(*a);
    EXPECT_EQ(order(), "cbda");
    EXPECT_THROW(b->setParent(b->addChild("e")), std::logic_error);
}

// --- Data files

class DataTest : public SceneTest {
  protected:
    Scratch scratch{"molds"};
    const std::string &folder = scratch.folder, old = Files::resources();
    void SetUp() override {
        SceneTest::SetUp();
        Files::makeFolder(folder + "/Molds/UI");
        Files::makeFolder(folder + "/Scenes");
        Files::setResources(folder);
    }
    void TearDown() override {
        SceneTest::TearDown();
        Files::setResources(old);
    }
    // A failed ASSERT leaves just this helper; the test itself runs on.
    void file(const std::string& path, const std::string& text) {
        ASSERT_TRUE(Files::write(folder + '/' + path + ".yaml", text));
    }
};

TEST_F(DataTest, TemplatesBuildOnOthersAndChangeTheirChildren) {
    file("Molds/UI/Panel", R"(
position: [1, 2]
Pointer: {text: panel, target: Title, click: Pointer.OnNumber(3)}
children:
- name: Title
  Teller:
- name: Bottom
  children: [{name: Ok, Pointer: {text: ok, teller: Title, click: Pointer.OnText(hello there)}}]
)");
    // A base is taken over first and then changed: Box keeps the panel's position, target and
    // click but has a text of its own. A child name that is a path into the base changes that
    // node, while a new name such as Extra adds one. A dot means the node itself, and list may
    // name Extra although it is added further down.
    file("Molds/UI/Box", R"(
base: UI/Panel
scale: [2, 2]
Pointer: {text: box, mold: UI/Panel, list: [Bottom/Ok, ., Extra]}
children:
- {name: Bottom/Ok, active: false, Pointer: {text: fine}}
- {name: Extra, base: UI/Panel, active: false}
)");
    SceneNode* box = Molds::instantiate("UI/Box");
    EXPECT_EQ(box->name, "Box");
    EXPECT_EQ(box->localPosition(), Vec3(1, 2));
    EXPECT_EQ(box->localScale(), Vec3(2, 2, 1));
    auto* p = box->get<Pointer>();
    SceneNode *ok = box->childAt("Bottom/Ok"), *extra = box->child("Extra");
    EXPECT_EQ(p->text, "box");
    EXPECT_EQ(p->target, box->child("Title"));
    EXPECT_THAT(p->list, ElementsAre(ok, box, extra));
    EXPECT_EQ(p->mold->root().name, "Panel");
    EXPECT_FALSE(ok->active());
    EXPECT_EQ(ok->get<Pointer>()->text, "fine");
    EXPECT_EQ(&ok->get<Pointer>()->teller->node(), box->child("Title"));
    // The inner panel's names are looked up within itself first, so its target is its own Title
    // and not the one of the box.
    EXPECT_EQ(extra->get<Pointer>()->target, extra->child("Title"));

    p->click.call(*p);
    ok->get<Pointer>()->click.call(*ok->get<Pointer>());
    EXPECT_THAT(p->calls, ElementsAre("number 3"));
    EXPECT_THAT(ok->get<Pointer>()->calls, ElementsAre("text hello there"));
    EXPECT_TRUE(Action::send(*box, "OnNothing"));
    EXPECT_FALSE(Action::send(*box, "OnSomething"));
    EXPECT_THAT(p->calls, ElementsAre("number 3", "nothing"));
}

TEST_F(DataTest, AFaultIsOneMessageWithFileAndLine) {
    // Each pair is the YAML text and a part of the message it must raise, with lines counted from
    // 1. For YAML that can't be parsed, just the beginning is checked, and a template that
    // contains itself is reported without a line.
    const std::pair<const char*, const char*> cases[] = {
        {"name: A\nTeler:", "Bad.yaml:2: there is no component \"Teler\""},
        {"Teller:\n  color: red", "Bad.yaml:2: Teller has no \"color\""},
        {"Pointer: {target: Nobody}", "Bad.yaml:1: there is no node \"Nobody\""},
        {"Pointer:\n  teller: .", "Bad.yaml:2: \".\" is no Ref<Teller>"},
        {"Pointer:\n  mold: UI/None", "Bad.yaml:2: there is no Mold \"UI/None\""},
        {"base: UI/None", "Bad.yaml:1: there is no template \"UI/None\""},
        {"base: Bad", "Bad.yaml: the template contains itself"},
        {"children:\n- {speed: 4}", "Bad.yaml:2: a node has no \"speed\""},
        {"active: perhaps", "Bad.yaml:1: \"perhaps\" is no bool"},
        {"position: [1, b]", "Bad.yaml:1: \"b\" is no float"},
        {"Pointer: {click: Pointer.OnNumber(much)}", "Bad.yaml:1: Pointer.OnNumber doesn't take \"much\""},
        {"Pointer: {click: Pointer.OnClick}", "Bad.yaml:1: nothing here has Pointer.OnClick"},
        {"Pointer: {click: OnNumber}", "Bad.yaml:1: a call is written as"},
        {"children: [", "Bad.yaml:"},
        {"? [a]\n: 1", "Bad.yaml:1: "},
        {"just text", "Bad.yaml:1: a node is a map"},
        {"Pointer: [1, 2]", "Bad.yaml:1: a map of fields expected"},
    };
    for (const auto& [yaml, message] : cases) {
        file("Molds/Bad", yaml);
        // Bad is rewritten for each case, so what was loaded under that name before must be
        // forgotten.
        Molds::clear();
        try {
            Molds::load("Bad").root();
            ADD_FAILURE() << yaml << " was accepted";
        } catch (const DataError& e) {
            EXPECT_THAT(e.what(), HasSubstr(message));
        }
    }
    EXPECT_EQ(Molds::find("Nothing"), nullptr);
    EXPECT_THROW(Molds::load("Nothing"), DataError);
}

TEST_F(DataTest, ScenesReplaceOthersOrStandBesideThem) {
    file("Scenes/One", "{Teller: , children: [{name: Thing}]}");
    file("Scenes/Two", "{Teller: }");
    file("Scenes/Broken", "{Taller: }");
    struct Listener : Object {
        std::vector<std::string> heard;
        void on(std::string name, LoadMode mode) {
            heard.push_back(name + (mode == LoadMode::Beside ? " beside" : ""));
        }
    };
    Ref<Listener> listener = make<Listener>();
    Scenes::onLoaded.Add(listener.get(), &Listener::on);

    // Replacing waits for the end of the frame, so nothing is told yet, whereas Beside loads at
    // once and leaves the active scene's name as it is.
    Scenes::load("One");
    EXPECT_THAT(told(), ElementsAre());
    frame();
    EXPECT_THAT(told(), ElementsAre("One created", "One enabled"));
    EXPECT_EQ(Scenes::active(), "One");
    Ref<SceneNode> thing = SceneNode::findActive("Thing"), kept = Scenes::root().addChild("kept");
    kept->setParent(&Scenes::kept());
    Scenes::load("Two", LoadMode::Beside);
    EXPECT_THAT(told(), ElementsAre("Two created", "Two enabled"));
    EXPECT_EQ(Scenes::active(), "One");

    std::string logged;
    log::listener = [&](const LogRecord& r) { logged = r.text; };
    // A scene that can't be read is logged and the present one stays, so thing still lives.
    Scenes::load("Broken");
    frame();
    EXPECT_THAT(logged, HasSubstr("Broken.yaml:1: there is no component \"Taller\""));
    EXPECT_TRUE(thing);
    told();
    Scenes::load("Two");
    frame();
    // The old scenes finish their frame, then both are disabled and destroyed before the new one
    // is created.
    EXPECT_THAT(told(),
                ElementsAre("One frame", "Two frame", "One late", "Two late", "One disabled", "Two disabled",
                            "One destroyed", "Two destroyed", "Two created", "Two enabled"));
    EXPECT_FALSE(thing);
    EXPECT_TRUE(kept && kept->activeInScene());
    EXPECT_THAT(listener->heard, ElementsAre("One", "Two beside", "Two"));
}
