// The whole story, from the first floor to the new beginning: every script plays where it belongs, and the
// player has nothing but fingers or a pad.
#include <filesystem>

#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/story/WduTalkBox.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

namespace {
// One way to play the story. `pad` decides whether touch() and choose() press buttons or tap;
// `leavesEarly` makes beat() go home without hearing what is said after the fight.
struct Screen {
    int width, height;
    bool pad, leavesEarly;
};

// Plays the story as a player would. listenOn() reacts to whatever is on the screen, listen()
// repeats that until it is quiet, and meet(), talkTo() and beat() build on both. What was heard
// collects in `played`, which the test compares with the script files at the end.
class ScreenplayTest : public WorldTest, public testing::WithParamInterface<Screen> {
  public:
    ScreenplayTest() { scenes = true; }
    AutoWired<WdScriptLogRepository> scriptLog;
    AutoWired<WdMaterialService> materials;
    AutoWired<WdQuestService> quests;
    static constexpr float step = 0.05f;
    // Filled from two sides: listenOn() notes the name of the running script, listen() adds what
    // the log holds. talkTo() also goes by its size to see whether anything new was heard.
    std::set<std::string> played;  // scripts

    WdScriptPresenter& story() const { return *cast<WdScriptPresenter>(presenters().scripts()); }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    Ref<WduInteractiveMenu> menu() const {
        return popups().GetPopup<WduInteractiveMenu>(WduPopupType::InteractiveMenu);
    }

    void SetUp() override {
        WorldTest::SetUp();
        resize(GetParam().width, GetParam().height);
    }
    // The size goes back to upright before the base class tears down, since the wide run has
    // changed it.
    void TearDown() override {
        resize(720, 1280);
        WorldTest::TearDown();
    }

    // --- Time, in larger steps than a screen needs
    void seconds(float time) {
        for (float t = 0; t < time; t += step) Engine::frame(step);
    }
    // Counts game time, not real time. The condition is checked before each frame, so one that
    // already holds costs no time.
    bool until(const std::function<bool()>& happened, float atMost = 10) {
        for (float t = 0; t < atMost; t += step) {
            if (happened()) return true;
            Engine::frame(step);
        }
        return false;
    }

    // --- Reading
    void touch(Vec2 screen = Input::screen * 0.5f) {
        // With a pad the point is ignored: the button acts on whatever the game has targeted or
        // focused.
        if (GetParam().pad) {
            press(PadButton::A);
        } else {
            tap(screen);
        }
    }
    /// Every answer once, then the last one.
    void choose() {
        seconds(1.3f);
        const auto& entries = menu()->menuSet.menus;
        // With answers A, B and C the first visit takes A, the second B, and each later one C. The
        // last entry is never looked up, so the index stays inside the list and a menu that
        // returns after each answer can still be left.
        size_t index = 0;
        while (index + 1 < entries.size() && asked_.contains(entries[index].text)) ++index;
        asked_.insert(entries[index].text);
        look();
        SceneNode& entry = menu()->items[index]->node();
        if (GetParam().pad) {
            for (int i = 0; i < 9 && UiFocus::get() != &entry; ++i) {
                // Pushes towards the entry by comparing heights, and downwards while nothing has
                // the focus yet. The stick is let go after each push, so that the next turn is a
                // new push and not one long one.
                Input::steer({0, UiFocus::get() && place(*UiFocus::get()).y < place(entry).y ? 1.f : -1.f});
                frames();
                Input::steer({});
                frames();
            }
            EXPECT_EQ(UiFocus::get(), &entry) << entries[index].text;
            press(PadButton::A);
        } else {
            tap(place(entry));
        }
        EXPECT_FALSE(menu()->isOpen) << entries[index].text;
        seconds(0.6f);
    }
    /// PICTURES=1 ./test_game --gtest_filter=*Screenplay* saves every line of every scene, wide and upright
    const bool wantsPictures = std::getenv("PICTURES");
    void look() {
        // Counting from 1000 keeps the names at the same length, so the pictures sort in the order
        // in which they were taken.
        if (wantsPictures) picture(str(1000 + pictures_++, '.', story().script->profile->name));
    }
    /// The words are there, and on the screen.
    void read(const Text& text, const UiRect& box) {
        look();
        // Text that begins with \"s1\" counts as missing, just like empty text.
        EXPECT_FALSE(text.plain().empty() || text.plain().starts_with("s1")) << text.plain();
        const Rect at = box.worldBounds();
        // One unit of tolerance at each edge, so that rounding doesn't fail a box that exactly
        // fills the screen.
        EXPECT_TRUE(at.x >= -1 && at.y >= -1 && at.max().x <= Input::screen.x + 1 &&
                    at.max().y <= Input::screen.y + 1)
            << text.plain() << " lies at " << at.x << ' ' << at.y << ", " << at.w << " x " << at.h;
        touch();
    }
    /// Between the bars, and Scud isn't in front of him.
    void seesWhoSpeaks(const WdUnit& speaker) {
        const Vec2 at = presenters().mainCam()->cam->worldToScreen(Vec2(speaker.pos()) + Vec2{0, 0.5f});
        // The height of one bar: what the free part leaves, shared by top and bottom. With a free
        // part of 0.8 on a screen 1280 high that is 128, and the speaker has to be between 128 and
        // 1152.
        const float bar = Input::screen.y * (1 - story()._cropBox->freePart) / 2;
        EXPECT_TRUE(at.x > 0 && at.x < Input::screen.x && at.y > bar && at.y < Input::screen.y - bar)
            << speaker.key().ToString() << " at " << at.x << ' ' << at.y << ", "
            << story().script->profile->name;
        if (!story()._cropBox->isShown) return;  // everyday talk begins while Scud still finds his place
        // Pets without an actor can't be in front of anybody, and a pet that speaks itself would
        // be at distance 0 from itself.
        for (const Ref<WdPet>& pet : world().pets)
            if (pet->actor && pet->key() != speaker.key())
                EXPECT_GT((pet->pos() - speaker.pos()).Len(), 0.5f) << story().script->profile->name;
    }
    void close(Ref<IPopupPanel> top) {
        seconds(1.2f);
        look();
        press(Key::Escape);
        seconds(0.6f);
        // Some panels may stay after Escape. If the same one is still on top it gets the A button,
        // in the touch run as well.
        if (popups().GetTop() == top) press(PadButton::A), seconds(0.6f);
    }
    /// One step of the player; false when nobody wants anything from him.
    bool listenOn() {
        // An open popup counts as something to do even when no script is playing.
        if (!story().isPlaying() && popups().opened.empty()) return false;
        if (story().isPlaying() && story().script->profile) played.insert(story().script->profile->name);
        const auto& talks = story()._talkBoxPooler->talkBoxes;
        const WduMonologue& monologue = *story()._monologueBox;
        // The order matters: an open menu has to be answered before anything is treated as a popup
        // to close, and popups go before the lines of the talk.
        if (menu()->isOpen) {
            choose();
        } else if (const Ref<IPopupPanel> top = popups().GetTop()) {
            // Only the first talk box is looked at, and only when its text is complete and hasn't
            // been read yet; until then the last branch lets time pass.
            close(top);
        } else if (!talks.empty() && talks[0]->isDone() && !talks[0]->read) {
            seesWhoSpeaks(*talks[0]->unit);
            read(*talks[0]->_message, *talks[0]->_background->get<UiRect>());
        } else if (monologue.isPlaying && monologue.isDone && !monologue.read) {
            read(*monologue._message, *monologue._message->get<UiRect>());
        } else {
            Engine::frame(step);
        }
        return true;
    }
    /// Until it has been quiet for a while. Then the world goes on, and nothing is left of the scene.
    void listen(float atMost = 200) {
        const double end = Time::now + atMost;
        // Each thing that was done starts the quiet second again, so a script that follows closely
        // on another is still heard. `end` limits the whole in game time.
        for (double quiet = Time::now; Time::now < end && Time::now < quiet + 1;) {
            if (listenOn()) {
                quiet = Time::now;
            } else {
                Engine::frame(step);
            }
        }
        ASSERT_FALSE(story().isPlaying()) << story().script->profile->name;
        // Catches scripts that listenOn() didn't see running. Entry 21002 becomes \"Script21002\",
        // the same form as the names of the files.
        for (const auto& log : scriptLog->ReadAll()) played.insert(str("Script", log->no));
        EXPECT_FALSE(world().isScriptPlaying || story()._cropBox->isShown || menu()->isOpen ||
                     story()._talkBoxPooler->isPlaying() || story().hasMonologue());
        EXPECT_EQ(presenters().ui()->dashboard->get<CanvasGroup>()->alpha, 1);
        EXPECT_TRUE(presenters().heroPresenter()->CanMove()) << story().script->profile->name;
    }

    // --- What is done in between
    bool leadsAway(WdVec spot) const {
        return std::ranges::any_of(world().area->objects, [&](const auto& entry) {
            const WdObjectType type = entry.second->rule->type;
            return (type == WdObjectType::Gate || type == WdObjectType::Waypoint) &&
                   (entry.second->gatePos() - spot).Len() < 1.5f;
        });
    }
    void greet(Ref<WdUnit> unit) {
        const auto talks = [&] { return story().isPlaying(); };
        for (int i = 0; i < 60 && !talks(); ++i) {   // some walk about, and between others
            if (!popups().opened.empty()) listen();  // a thing was nearer
            // Tries places around the unit: the distance to the side shrinks from 0.9 to 0.2 over
            // eight tries and then starts again, while the angle changes with every try. So some
            // place is found where nothing else is nearer.
            const WdVec spot = unit->pos() + WdVec{0.9f - 0.1f * float(i % 8), -0.3f}.Rotate(float(i));
            if (unit->type() == WdUnitType::Npc && leadsAway(spot)) {
                // The place is skipped, but time goes on, so that somebody who walks about can
                // move away from the gate.
                seconds(0.3f);
                continue;
            }
            hero().SetPosition(spot);
            for (const Ref<WdPet>& pet : world().pets) pet->SetPosition(spot);
            // Only when the hero has chosen this unit is it touched; otherwise the touch would
            // reach somebody else. After a second without success the next place is tried.
            if (!until([&] { return hero().target == unit; }, 1)) continue;
            touch(Camera::main()->worldToScreen(Vec2(unit->pos()) + Vec2{0, 0.5f}));
            until(talks, 2);
        }
        EXPECT_TRUE(talks()) << unit->key().ToString();
    }
    /// Whoever walks in between may answer first.
    void meet(Ref<WdUnit> unit) {
        const WdUnitKey asked{unit->type(), unit->code()};
        for (int i = 0; i < 5; ++i) {
            greet(unit);
            // Has to be decided before listen(), which plays the script to its end. Only an Npc
            // can be mistaken for another here; for objects the first script counts.
            const bool isOther = story().isPlaying() && asked.type == WdUnitType::Npc &&
                                 story().script->rule->unitKey() != asked;
            listen();
            if (!isOther) return;
            seconds(3);  // until he has strolled on
        }
    }
    /// Goes to somebody until there is nothing new to hear, and brings whatever he asks for.
    void talkTo(int code) {
        // Goes on as long as the last round added a script to `played`. An earlier fatal failure
        // ends it too, because an ASSERT in listen() only leaves listen() itself.
        for (size_t before = 0; before < played.size() && !HasFatalFailure();) {
            // Looked up again in each round, since what was said may have changed who is in the
            // area.
            const Ref<WdNpc> npc = world().area->GetNpc(code);
            if (!npc || !npc->actor) return;
            before = played.size();
            meet(npc);
            const Ref<WdQuestEntity> quest = quests->GetInProgressNpcQuest(code);
            // What he asks for is brought only after the script for the unfinished quest was
            // heard; otherwise the quest would be complete and that script would be passed over.
            // For quest 12 that is \"Script12_InProgress\".
            if (!quest || !played.contains(str("Script", quest->code, "_InProgress"))) continue;
            const Ref<RuleQuest> asked = AutoWired<RuleService>()->quests.at(quest->code);
            if (asked->type != WdQuestReqType::Material) continue;
            // For a quest of this type the first value is the material and the second the amount.
            own(asked->v1Int(), asked->v2Int());
            meet(npc);
            EXPECT_EQ(quest->state, WdQuestState::Complete) << quest->code;
        }
    }
    void talkToAll() {
        // The codes are copied first, so that the loop doesn't walk through the area's own list
        // while talks may change it.
        std::vector<int> codes;
        for (const auto& [no, npc] : world().area->npcs) codes.push_back(npc->code());
        for (const int code : codes)
            if (!HasFatalFailure()) talkTo(code);
    }
    void own(int material, int amount = 1) { materials->AddToChest(material, amount, false); }
    int amount(int material) const {
        const Ref<WdMaterialEntity> owned = materials->GetAtChest(material);
        // Something that was never owned has no entry in the chest and counts as 0.
        return owned ? owned->amount : 0;
    }
    static constexpr int bell = 823, organ = 861;
    void touch(int thing) { meet(story().FindTargetUnit({WdUnitType::Object, thing})); }
    void build(int code) { AutoWired<WdBuildingService>()->NewBuilding(WdAreaKey::village, code, {}); }
    void go(int act, int level) {
        enter(act, level);
        seconds(0.5f);
        listen();
    }
    void clear() {
        // Walks over a copy of the map, because a kill may take the enemy out of the original
        // while the loop is running.
        for (const auto& [no, enemy] : std::map(world().area->enemies)) enemy->Kill();
    }
    /// A king falls; the lever behind him opens new land. Who is missed tells nothing.
    void beat(int act, int level, int land) {
        go(act, level);
        clear();
        // Leaving early needs new land to go home to: beat(4, 7, 0) listens in both runs. With
        // pictures wanted nothing is left out.
        if (!GetParam().leavesEarly || !land || wantsPictures) {
            seconds(2.5f);
            listen();
        }
        if (land) AutoWired<WdAreaService>()->ExpandArea(WdAreaKey::village, land);
        go(0, 1);
        talkToAll();
    }

    // Looks the world up anew instead of using the fixture's, since a new game replaces it. Each
    // part is checked before the next, because they may still be missing while the scene loads.
    static bool isPlaying() {
        const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
        return Scenes::active() == "World" && world && world->hero && world->hero->actor;
    }
    /// Reads on until the next game can be chosen, and comes to the title.
    void chooseNewGame(const std::string& button) {
        ASSERT_TRUE(until(
            [&] {
                // The condition does the reading itself. It looks for the selection right after
                // each step, because the next listenOn() would take it for a popup to close.
                listenOn();
                return popups().IsOpened(WduPopupType::NewGameModeSelect);
            },
            300));
        seconds(1);
        look();
        tap(button);
        seconds(1);
        // The question whether one is sure doesn't come in every case.
        if (shown("YesButton")) tap("YesButton");
        ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }, 20));
        seconds(1.5f);
    }

  private:
    // Kept through all games of one test, so an answer given in the first isn't new in the next.
    std::set<std::string> asked_;
    int pictures_ = 0;
};
}  // namespace

// Three games in a row: the story up to its end, then \"Party\", then \"Story\". The order of
// visits matters, because buildings, land, materials and history decide which scripts can play
// next.
TEST_P(ScreenplayTest, EveryScriptIsPlayed) {
    AutoWired<WdHistoryService> history;
    AutoWired<WdAreaService> areas;
    openWorld();
    listen();
    go(0, 1);
    touch(bell);
    talkToAll();
    for (const int building : {1, 3, 4, 6}) {
        build(building);
        talkToAll();
    }
    go(1, 2);
    clear();
    talkTo(9);
    beat(1, 5, 2);
    // An additional, default entry in the village's deck, made directly instead of by building,
    // before Npc 2 is visited.
    areas->GetArea(WdAreaKey::village)->bp->deck.emplace_back();
    own(52);
    talkTo(2);
    go(0, 2);
    touch(organ);  // Petrichor tells what it is
    touch(organ);
    talkToAll();

    history->AddActionHistory(WdActionHistoryType::GuideBook2Page1);
    materials->ReduceMaterialAtChest(811, 1);
    beat(2, 6, 3);
    beat(3, 6, 4);
    own(837);
    go(0, 2);
    talkToAll();
    own(838);
    touch(organ);
    talkToAll();
    go(0, 1);
    talkToAll();
    beat(4, 7, 0);
    go(99, 1);
    // Exactly one of each: 0 means that it was never handed out, 2 that it was given twice.
    for (const int thing : {831, 832, 833, 834, 835, 836, 427, 71, 72, 73})
        EXPECT_EQ(amount(thing), 1) << thing;

    // The cloud comes down, and somebody first goes home.
    go(4, 8);
    history->AddClearHistory(world().area->key());
    go(0, 1);
    talkTo(1);
    go(4, 8);
    // No listen() after this: it would close the selection that chooseNewGame() waits for.
    clear();
    chooseNewGame("Party");

    tap("Party");
    ASSERT_TRUE(until(isPlaying, 20));
    talkToAll();
    // meet() and not talkTo(), which would stop as soon as a visit brings no new script.
    for (int i = 0; i < 5; ++i) meet(world().area->GetNpc(23));
    const WdAreaKey lastScene = WdAreaKey::From(610121);
    history->AddPlayHistory(lastScene);
    history->AddClearHistory(lastScene);
    // talkTo() returns when a visit brings nothing new, so it is called again until this script
    // has come, 20 times at most.
    for (int i = 0; i < 20 && !played.contains("Script21002"); ++i) talkTo(21);
    restart();
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }, 20));
    seconds(1.5f);

    tap("Story");
    ASSERT_TRUE(until(isPlaying, 20));
    listen();
    go(0, 1);
    // Only starts the talk; chooseNewGame() reads it on, up to the selection.
    greet(world().area->GetNpc(1));
    chooseNewGame("Normal");
    EXPECT_TRUE(scriptLog->ReadAll().empty());

    for (const auto& file : std::filesystem::directory_iterator(Files::resources() + "/Script")) {
        // The name without its extension is what `played` holds. Names with one of the three
        // endings needn't have been heard, since they depend on how the player goes on.
        const std::string name = file.path().stem();
        const bool isPart = name.ends_with("_Missed") || name.ends_with("_Freed") || name.ends_with("_First");
        EXPECT_TRUE(isPart || played.contains(name)) << name;
    }
}

// The second run leaves early and so takes the paths of somebody who missed what was said; the
// first hears everything.
INSTANTIATE_TEST_SUITE_P(Screens, ScreenplayTest,
                         testing::Values(Screen{720, 1280, false, false}, Screen{1280, 720, true, true}),
                         [](const auto& info) { return info.param.pad ? "WideWithPad" : "UprightByTouch"; });
