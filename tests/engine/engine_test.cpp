// The parts of the engine together.
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/animation/Animator.hpp"
#include "engine/core/Yaml.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Motion.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/ScrollView.hpp"
#include "tests/engine/GameTest.hpp"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
// One log for handlers and the routine alike, so their entries form a single sequence. It outlives
// each test, so whoever reads it must empty it first.
std::vector<std::string> story;
}

class Witness : public Component, public TriggerHandler {
  public:
    std::vector<std::string> events;
    void onMove(Vec2) { story.push_back("input"); }
    void onTriggerEnter(Collider&) override { story.push_back("contact"); }
    void onFrame() override { story.push_back("frame"); }
    void onLate() override { story.push_back("late"); }
    void OnAnimEvent(std::string key) {
        story.push_back("animation");
        events.push_back(key);
    }
    void OnSoundFx(std::string key) { events.push_back("sound " + key); }
    Routine<> watch() {
        co_await nextFrame();
        story.push_back("routine");
        co_await endOfFrame();
        story.push_back("end");
    }
};
// Clip events name their method as text, so the spelling registered here has to match the clip
// data.
CALLABLE(Witness, OnAnimEvent);
CALLABLE(Witness, OnSoundFx);

static Ref<Clip> clip(const std::string& name, float length, std::vector<ClipEvent> events,
                      bool loop = false) {
    Ref<Clip> c = make<Clip>();
    c->name = name;
    c->length = length;
    c->loop = loop;
    c->events = std::move(events);
    return c;
}

class EngineTest : public GameTest {};

namespace {
struct Saver : Object {
    bool isCutOff = false;
    void save() {
        // The flag is cleared before the exit below, because that exit leads back into save while
        // this call is unfinished. Were it still set, the second call would fork and exit again
        // instead of writing.
        if (std::exchange(isCutOff, false)) {
            if (fork() == 0) std::exit(0);  // the window of a question
            wait(nullptr);
            std::exit(0);
        }
        std::fputs("saved", stderr);
    }
};
}  // namespace

/// As the desktop's library does when the desktop has gone.
TEST_F(EngineTest, WhatEndsTheProgramLetsItSaveOnce) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto end = [](bool byItself, bool isCutOff) {
        auto saver = make<Saver>();
        saver->isCutOff = isCutOff;
        Engine::onQuit.Add(saver.get(), &Saver::save);
        // _exit ends the process at once, without further handlers or destructors, and turns the 0
        // given to std::exit into the 7 the test waits for.
        std::atexit([] { _exit(7); });  // whatever comes later is of no interest
        if (byItself) Engine::clear();
        std::exit(0);
    };
    // Saving is reached by exit alone, by clear followed by exit, and by a clear whose save is
    // itself cut off by an exit. The exact match on "saved" fails when nothing is written and also
    // when a second call or the forked child writes it again.
    for (auto [byItself, isCutOff] : {std::pair{false, false}, {true, false}, {true, true}})
        EXPECT_EXIT(end(byItself, isCutOff), testing::ExitedWithCode(7), testing::StrEq("saved"));
}

TEST_F(EngineTest, AFrameHasItsOrder) {
    SceneNode* node = Scenes::root().addChild("Witness");
    auto* w = node->add<Witness>();
    node->add<CircleCollider>()->trigger = true;
    Ref<ClipSet> clips = make<ClipSet>();
    clips->clips = {clip("Idle", 1, {{0, "OnAnimEvent", "now"}})};
    auto* animator = node->add<Animator>();
    animator->clips = clips;
    Input::onMove.Add(w, &Witness::onMove);
    w->run(w->watch());
    // Neither node is moved, so both circles lie on the same spot and the trigger is entered in
    // the next frame.
    Scenes::root().addChild("Visitor")->add<CircleCollider>();
    animator->play("Idle");
    Input::steer({1, 0});
    story.clear();
    frames();
    // By this order onFrame can count on the frame's input and contacts, and onLate on animation
    // events already handled.
    EXPECT_THAT(story, ElementsAre("input", "contact", "frame", "routine", "animation", "late", "end"));
}

class AnimatorTest : public GameTest {
  protected:
    SceneNode* node = nullptr;
    Witness* witness = nullptr;
    Animator* animator = nullptr;
    void SetUp() override {
        GameTest::SetUp();
        node = Scenes::root().addChild("Actor");
        // The node stays inactive until a test has given the animator its clips, since activation
        // is what starts "Idle".
        node->setActive(false);
        witness = node->add<Witness>();
        animator = node->add<Animator>();
    }
    std::vector<std::string> events() { return std::exchange(witness->events, {}); }
};

TEST_F(AnimatorTest, PlaysStatesWithTheirEvents) {
    animator->clips = make<ClipSet>();
    animator->clips->clips = {
        clip("Idle", 0.5f, {{0.25f, "OnAnimEvent", "tick"}}, true),
        clip("Attack1", 0.4f, {{0.1f, "OnSoundFx", "Swing"}, {0.2f, "OnAnimEvent", "fire"}})};
    node->setActive(true);
    EXPECT_EQ(animator->state(), "Idle");
    // With a loop of 0.5 s the event falls due at 0.25, 0.75 and 1.25; the next would come at
    // 1.75.
    seconds(1.3f);
    EXPECT_THAT(events(), ElementsAre("tick", "tick", "tick"));
    EXPECT_FALSE(animator->play("Dance"));
    EXPECT_EQ(animator->state(), "Idle");
    EXPECT_TRUE(animator->play("Attack1"));
    // Attack1 does not loop, so each event comes once however long one waits, and the missing
    // "tick" shows that Idle is not resumed.
    seconds(3);
    EXPECT_THAT(events(), ElementsAre("sound Swing", "fire"));
    // The start is a fraction of the length, not a time: 0.4 of 0.4 s is 0.16 s, between the
    // events at 0.1 and 0.2.
    animator->play("Attack1", 0.4f);  // past the first event
    seconds(1);
    EXPECT_THAT(events(), ElementsAre("fire"));
    animator->speed = 0.1f;
    animator->play("Attack1");
    // At a tenth of the speed, 1.5 s move the clip by 0.15 s: past the sound, short of "fire".
    seconds(1.5f);
    EXPECT_THAT(events(), ElementsAre("sound Swing"));
    node->setActive(false);
    node->setActive(true);
    EXPECT_EQ(animator->state(), "Idle");
    EXPECT_EQ(animator->speed, 1);

    Ref<ClipSet> other = make<ClipSet>();
    other->clips = {clip("Attack1", 2, {})};
    // The replacement lies over the animator's own clips: names it has win, others fall through,
    // and the set itself stays as it was. A null takes it off again.
    animator->replace(other);
    EXPECT_EQ(animator->length("Attack1"), 2);
    EXPECT_EQ(animator->length("Idle"), 0.5f);
    EXPECT_EQ(other->length("Idle"), 0);
    EXPECT_FALSE(other->has("Idle"));
    animator->replace(nullptr);
    EXPECT_EQ(animator->length("Attack1"), 0.4f);
}

TEST_F(AnimatorTest, TakesClipsFromTheArtAndFromFiles) {
    Ref<ClipSet> art = ClipSet::byName("enemy/105");
    ASSERT_TRUE(art && art->has("Walk") && art->has("Attack1"));
    EXPECT_TRUE(art->find("Idle")->loop);
    EXPECT_FALSE(art->find("Death")->loop);
    EXPECT_GT(art->length("Attack1"), 0.1f);
    EXPECT_EQ(art->find("Attack1")->events.front().call, "OnSoundFx");
    EXPECT_EQ(art->find("Attack1")->events.back().text, "fire");
    EXPECT_EQ(ClipSet::byName("enemy/nobody"), nullptr);

    const std::string old = Files::resources(), folder = Files::data + "/resources";
    Files::makeFolder(folder + "/Clips");
    // Only Idle is written anew; other clips, such as the Hurt played below, come from the base.
    Files::write(folder + "/Clips/Hopper.yaml", R"(
base: enemy/105
Idle:
  loop: true
  sprites: enemy/105/Walk
  ms: 100
  keys:
  - {node: Core, position: {0: [0, 0], 0.2: [0, 2]}}
  - {node: Shadow, visible: {0: true, 0.1: false}}
  events: [{at: 0.15, call: OnSoundFx, text: Hop}]
)");
    Files::write(folder + "/Clips/Broken.yaml", "Idle:\n  lop: true\n");
    Files::setResources(folder);
    SceneNode *core = node->addChild("Core"), *shadow = node->addChild("Shadow");
    auto* picture = core->add<SpriteRenderer>();
    animator->clips = ClipSet::byName("Hopper");
    EXPECT_THROW(ClipSet::byName("Broken"), DataError);
    // The resource folder is shared by the whole program, so it is put back before anything is
    // played.
    Files::setResources(old);
    ClipSet::clear();

    node->setActive(true);
    EXPECT_EQ(picture->sprite->name, "enemy/105/Walk/0");
    seconds(0.1f);
    frames();
    EXPECT_EQ(picture->sprite->name, "enemy/105/Walk/1");
    // Core rises by 2 in 0.2 s, which is 10 a second. The 0.1 s and one frame of 1/60 s make 7/60
    // s, hence 7/6.
    EXPECT_NEAR(core->localPosition().y, 7 / 6.f, 0.01f);
    EXPECT_FALSE(shadow->active());
    frames(3);
    EXPECT_THAT(events(), ElementsAre("sound Hop"));
    animator->play("Hurt");
    EXPECT_EQ(core->localPosition().y, 0);
    EXPECT_TRUE(shadow->active());
}

// --- The sample scene

class SampleTest : public GameTest {
  protected:
    void SetUp() override {
        GameTest::SetUp();
        scene("Sample");
        find("Ground")->get<NavSurface>()->build();
    }
};

TEST_F(SampleTest, WalkersReachTheirGoalsRoundAllThatStandsThere) {
    const Vec2 goals[] = {{12.5f, 9.5f}, {24.5f, 11.5f}, {3.5f, 7.5f}, {20.5f, 5.5f},
                          {15, 2.5f},    {8, 12},        {27, 7}};
    auto walkers = find("Walkers")->allInChildren<Agent>();
    ASSERT_EQ(walkers.size(), std::size(goals));
    for (size_t i = 0; i < walkers.size(); ++i) walkers[i]->setDestination(goals[i]);
    seconds(4);
    picture("walking");
    until([&] { return std::none_of(walkers.begin(), walkers.end(), [](Agent* a) { return a->walking(); }); },
          30);
    // Walkers also count as finished when they gave up on the way, so the distance to each goal is
    // what decides.
    for (size_t i = 0; i < walkers.size(); ++i)
        EXPECT_LT((walkers[i]->node().position() - goals[i]).length(), 0.6f) << walkers[i]->node().name;
}

TEST_F(SampleTest, ItLooksLikeANightWithLampsAndText) {
    seconds(1);
    Renderer::Picture p = Renderer::picture();
    // Averages a square of 16 by 16 pixels around a place in the world. Each pixel adds its mean
    // channel divided by 256, so an all-white square gives 1.
    auto brightness = [&](Vec2 world) {
        Vec2 at = Camera::main()->worldToScreen(world);
        float sum = 0;
        for (int y = -8; y < 8; ++y)
            for (int x = -8; x < 8; ++x) {
                Color c = p.at(int(at.x) + x, int(at.y) + y);
                sum += (c.r + c.g + c.b) / 3 / 256;
            }
        return sum;
    };
    EXPECT_GT(brightness({12.6f, 6.6f}),
              1.5f * brightness({18.5f, 8}));  // grass under a lamp, and far from one
    // Ink on paper.
    Vec2 words = place(*find("English"));
    // Counts dark pixels along one row of 600 through the text. Too few would mean that no letters
    // were drawn, too many that the row is a solid dark area.
    int dark = 0;
    for (int x = -300; x < 300; ++x) dark += p.at(int(words.x) + x, int(words.y) + 14).r < 0.3f;
    EXPECT_GT(dark, 30);
    EXPECT_LT(dark, 400);
}

TEST_F(SampleTest, ListsScrollUnderTheFinger) {
    SceneNode* list = find("Sentences");
    EXPECT_TRUE(shown("Nothing has been that blue"));
    float before = list->localPosition().y;
    Vec2 middle = place(*find("Languages"));
    drag(middle, middle + Vec2(0, 150));
    // The second of waiting shows that the list stays where it was dragged and does not spring
    // back.
    seconds(1);
    EXPECT_GT(list->localPosition().y, before + 100);
    picture("scrolled");
}
