// What is told, and how it is played.
#include <filesystem>

#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdHeroAttachments.hpp"
#include "game/presentation/WdHeroCircle.hpp"
#include "game/presentation/WdHeroTarget.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/progression/WduMaterialPopups.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/story/WduTalkBox.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

// Plays story scripts in a running test world and checks what they leave behind: world state,
// popups, history and the log of what was told. Tests usually open an area, start a script through
// the presenter, let time pass until a condition holds, and then compare. Scripts come from the
// rules of a unit, through PlayNpcScript, or are put together here by profile and played through
// PlayNoRuleScript without a rule. A started script only gets on while time passes, so a check
// that follows without a wait sees the state before its next step. Several helpers assume a world
// with a hero and presenters, so an area has to be opened first.
class StoryTest : public WorldTest {
  public:
    // Set in the constructor because gtest builds the fixture before it calls SetUp, so the flag
    // already holds when the world is prepared.
    StoryTest() { scenes = true; }
    // Looked up anew on each call, so it stays right after a scene has been loaded again. The
    // result is dereferenced at once: the presenters have to be there already.
    WdScriptPresenter& story() const { return *cast<WdScriptPresenter>(presenters().scripts()); }
    WdScriptService& scripts() const { return *BeanContainer::GetBean<WdScriptService>(); }
    // Finds the menu by its popup type whether it is open or not. Callers read isOpen on the
    // result without testing it for null.
    Ref<WduInteractiveMenu> menu() const {
        return presenters().ui()->popups->GetPopup<WduInteractiveMenu>(WduPopupType::InteractiveMenu);
    }
    /// Reads on, closes every popup and takes the last choice of every menu until nothing plays any more.
    bool readOn(float atMost = 120) {
        // One pass touches, closes or answers one thing, and then asks whether anything still
        // plays. It stops at the first moment of quiet, so a script that starts a little later
        // isn't waited for; that is why callers often let a second pass before they read on.
        return until(
            [&] {
                // The touch comes before GetTop, so a popup that this touch opens is already dealt
                // with in the same pass.
                story().OnTouch();
                const Ref<IPopupPanel> top = presenters().ui()->popups->GetTop();
                // The system alert hangs under alerts and not among the popups, so GetTop is not
                // relied on to find it. It is hidden on each pass, open or not.
                presenters().ui()->alerts->node().find("System")->get<PopupBase>()->Hide();
                // An open menu must be answered and not hidden: a menu that is hidden reports no
                // choice. The answer is the number of the last entry, not its index.
                if (menu()->isOpen) {
                    menu()->OnClickItem(menu()->menuSet.menus.back().no);
                } else if (top) {
                    top->Hide();
                }
                return !story().isPlaying();
            },
            atMost);
    }
    // The second lets a scene that greets the hero begin, and readOn ends it, so a test starts
    // with nothing playing. An ASSERT in a helper leaves only the helper; the test itself would go
    // on after a failure.
    void openVillage() {
        openArea(WdAreaKey::village);
        seconds(1);
        ASSERT_TRUE(readOn());
    }
    // Gives back the unit that stands in the area, or makes one first: a record from the service,
    // a unit around it, Boot, and only then AddNpc. A later call with the same code finds that
    // unit again. Newcomers stand 2 to the right of the hero and 1 above him, so two made in a row
    // share a place until a test moves them.
    Ref<WdNpc> npc(int code) {
        if (!world().area->GetNpc(code)) {
            auto record = BeanContainer::GetBean<WdNpcService>()->NewNpc(world().area->key(), code,
                                                                         hero().pos() + WdVec{2, 1});
            auto npc = make<WdNpc>(record);
            npc->Boot(world());
            world().area->AddNpc(npc, true);
        }
        return world().area->GetNpc(code);
    }
    // The order matters: script is only read once something is known to play.
    bool isTold(int code) const { return story().isPlaying() && story().script->rule->code == code; }
    /// Up to the first words after the fight.
    void beatAct1() {
        // Reads away the scene of arrival, kills all enemies and stops in the middle of script
        // 114, with its talk box open. Callers need it unfinished, since they test what happens
        // when it is broken off.
        openArea(WdAreaKey::Build(1, 5));
        seconds(1);
        ASSERT_TRUE(readOn());
        // Walks over a copy of the map, so an enemy that leaves the area as it dies can't
        // invalidate the iterator.
        for (const auto& [no, enemy] : std::map(world().area->enemies)) enemy->Kill();
        ASSERT_TRUE(until([&] { return isTold(114) && story()._talkBoxPooler->isPlaying(); }));
    }
    template <class... B>
    static Ref<WdScriptProfile> profile(const Ref<B>&... blocks) {
        // The fold appends the blocks in the order of the arguments: profile(crop, wait) has crop
        // at index 0 and wait at index 1. An empty argument list gives a profile without blocks.
        auto made = make<WdScriptProfile>();
        (made->blocks.push_back(blocks), ...);
        return made;
    }
};

// --- What somebody tells

TEST_F(StoryTest, TheMostImportantOfWhatMayBeToldIsTold) {
    openVillage();
    const Ref<WdNpc> bramble = npc(1);
    // Builds a rule with a single condition. The number goes in as text, as it would stand in a
    // table, and afterRead has to come last because it works on the fields set before it.
    auto row = [](int code, ScriptPriority priority, ScriptFireType fire, ScriptConditionType type,
                  int value) {
        auto rule = make<RuleScript>();
        rule->code = code, rule->priority = priority, rule->fire = fire;
        rule->condition1Type = type, rule->condition1Value = str(value);
        rule->afterRead();
        return rule;
    };
    using P = ScriptPriority;
    using C = ScriptConditionType;
    // These five rows take the place of all that Bramble could tell, and the cleared log makes
    // sure that none of them counts as told already.
    auto rows = make<RuleScriptSet>(bramble->key());
    rows->Add(row(1001, P::Low, ScriptFireType::Normal, C::None, 0));
    rows->Add(row(1002, P::High, ScriptFireType::Onetime, C::After, 1001));
    rows->Add(row(1003, P::Highest, ScriptFireType::Normal, C::HasMaterial, 5));
    rows->Add(row(1004, P::High, ScriptFireType::Normal, C::TalkCount, 2));
    rows->Add(row(1005, P::Highest, ScriptFireType::Normal, C::Manual, 0));
    BeanContainer::GetBean<RuleService>()->scripts.set(bramble->key(), rows);
    BeanContainer::GetBean<WdScriptLogRepository>()->Clear();
    const auto materials = BeanContainer::GetBean<WdMaterialService>();

    std::vector<int> told;
    // Nothing is played here, so each round logs the script and raises talkCount by hand. Round 0
    // leaves only 1001. Round 1 has 1001 in the log, which opens 1002. In round 2 that one is used
    // up and talkCount is 2, so 1004 wins. Round 3 falls back to 1001, as the count is 3 by then.
    // Material 5 lets 1003 win round 4, and without it round 5 is 1001 again. The manual row 1005
    // is never chosen, in spite of its priority.
    for (int talk = 0; talk < 6; ++talk) {
        if (talk == 4) materials->AddToChest(5, 1, false);
        if (talk == 5) materials->ReduceMaterialAtChest(5, 1);
        const int code = scripts().GetScript(*bramble)->rule->code;
        told.push_back(code);
        scripts().DoneScript(code);
        ++bramble->entity->talkCount;
    }
    EXPECT_EQ(told, (std::vector{1001, 1002, 1004, 1001, 1003, 1001}));
    // Told in rounds 0, 3 and 5.
    EXPECT_EQ(scripts().GetLog(1001)->count, 3);
    // Code 0 leaves no entry in the log.
    scripts().DoneScript(0);
    EXPECT_FALSE(scripts().GetLog(0));

    // The only row left has a word where HasPet needs a number. GetScript has to log the code and
    // the condition and come back empty; the expected log is announced before the call that writes
    // it.
    rows->scripts = {row(1001, P::Low, ScriptFireType::Normal, C::HasPet, 0)};
    rows->scripts[0]->conditions[0].value = "Spot";  // a slip of an author shuts out one row only
    expectLog("script 1001, HasPet");
    EXPECT_FALSE(scripts().GetScript(*bramble));
}

TEST_F(StoryTest, AQuestIsGivenAndPaid) {
    openVillage();
    // Puts 115 in the log without playing it, so that the choice of Samphire's script is made as
    // if it had been told.
    scripts().DoneScript(115);
    const Ref<WdNpc> samphire = npc(4);
    const auto quests = BeanContainer::GetBean<WdQuestService>();
    const auto materials = BeanContainer::GetBean<WdMaterialService>();
    auto tell = [&] { story().run(story().PlayNpcScript(samphire)); };
    const Ref<RuleScript> rule = story().GetScript(*samphire);
    ASSERT_EQ(rule->code, 4001);
    tell();
    ASSERT_TRUE(readOn());
    ASSERT_TRUE(quests->GetQuest(4001));

    // For this quest the first value is the code of the material and the second its amount, so the
    // chest now holds just what was asked for.
    const Ref<RuleQuest> asked = BeanContainer::GetBean<RuleService>()->quests.at(4001);
    materials->AddToChest(asked->v1Int(), asked->v2Int(), false);
    tell();
    // readOn would close the reward popup. This loop only touches, so it stops with the popup
    // open: the quest is complete, but the reward isn't all in the chest yet.
    ASSERT_TRUE(until(
        [&] {
            story().OnTouch();
            return presenters().ui()->popups->IsOpened(WduPopupType::Reward);
        },
        60));
    EXPECT_EQ(quests->GetQuest(4001)->state, WdQuestState::Complete);
    constexpr int duckboard = 14, plankTile = 247;
    EXPECT_FALSE(materials->GetAtChest(duckboard));
    // The player leaves now: what was paid is paid back, also what she hasn't handed over yet.
    BeanContainer::GetBean<WorldSaveService>()->Save();
    EXPECT_TRUE(materials->GetAtChest(plankTile));
    seconds(1);
    ASSERT_TRUE(readOn());
    // Exact amounts, because the save came in the middle of the payment: a material handed over
    // both by Save and by the rest of the scene would show here as too many.
    EXPECT_EQ(materials->GetAtChest(duckboard)->amount, 2);
    EXPECT_EQ(materials->GetAtChest(plankTile)->amount, 4);
    EXPECT_NE(story().GetScript(*samphire)->code, 4001);
}

TEST_F(StoryTest, SamphireBringsAParcelOnceAndThenSellsBoards) {
    openVillage();
    const Ref<WdNpc> samphire = npc(4);
    const auto materials = BeanContainer::GetBean<WdMaterialService>();
    WduPopups& popups = *presenters().ui()->popups;
    // The second talk must not bring a second parcel, so the amount is 1 after both rounds.
    for (int talk = 0; talk < 2; ++talk) {
        story().run(story().PlayNpcScript(samphire));
        ASSERT_TRUE(readOn());
        ASSERT_TRUE(materials->GetAtChest(WdMaterialService::parcel));
        EXPECT_EQ(materials->GetAtChest(WdMaterialService::parcel)->amount, 1);
    }
    popups.OpenPopup(WduPopupType::Chest);
    seconds(1);
    // A cell may be empty, so mat is tested before its code is read. The click on the parcel opens
    // the gift popup.
    for (const auto& cell : popups.GetPopup<WduChestPopupBase>(WduPopupType::Chest)->materialList->items)
        if (cell->mat && cell->mat->code == WdMaterialService::parcel) cell->OnClickItem();
    EXPECT_TRUE(popups.IsOpened(WduPopupType::EventGift));
    popups.HideAll();
    seconds(1);

    story().run(story().PlayNpcScript(samphire));
    ASSERT_TRUE(until([&] { return story().OnTouch(), menu()->isOpen; }));
    // A menu ignores a tap while it is still fresh, as AMenuAnswersWithTheNumberOfItsEntry shows,
    // so the tap has to wait.
    seconds(1);
    tap("Leaves for a Duckboard");
    EXPECT_TRUE(until([&] { return popups.IsOpened(WduPopupType::DeckAds); }));
}

TEST_F(StoryTest, WhoLeavesInTheMiddleIsPaidOnce) {
    openVillage();
    // The reward stands before the talk, so when its popup is open the scene is paid in part but
    // not over.
    auto reward = make<WdScReward>();
    reward->reward = WdReward::Build(WdRewardType::Material, 52, 1);
    auto talk = make<WdScTalk>();
    talk->talker = hero().key(), talk->messages = {"s112.2"};
    story().run(story().PlayNoRuleScript(profile(reward, talk)));
    ASSERT_TRUE(until([&] { return story().OnTouch(), presenters().ui()->popups->GetTop(); }));
    const auto materials = BeanContainer::GetBean<WdMaterialService>();
    // Saving now stands for leaving now. Material 52 must not be in the chest afterwards, or a
    // scene told once more would pay twice. The quest above is the other case: it is already
    // complete, so there Save adds what is owed.
    BeanContainer::GetBean<WorldSaveService>()->Save();
    EXPECT_FALSE(materials->GetAtChest(52)) << "it will be told again, and pays then";
    seconds(1);
    ASSERT_TRUE(readOn());
    // The same scene then runs to its end and pays, and the save before it has not added a second
    // one.
    EXPECT_EQ(materials->GetAtChest(52)->amount, 1);
}

/// Who leaves right then finds no jar any more, and without Scud the story has no end.
TEST_F(StoryTest, ScudIsRememberedAsSoonAsHeIsFree) {
    openVillage();
    story().run(story().PlayNpcScript(npc(9)));
    ASSERT_TRUE(until([&] { return story().OnTouch(), !world().pets.empty(); }, 60));
    // Asked for as soon as a pet is there, before readOn lets the scene run on, since an entry
    // written only at the end would come too late for someone who leaves now.
    EXPECT_TRUE(scripts().GetLog(9001));
    EXPECT_TRUE(readOn());
}

TEST_F(StoryTest, WhoFallsInASceneSeesItAgain) {
    beatAct1();
    // The skill gives the hero beads that circle him, which must be gone after his fall. Refresh
    // makes the actor take up skills that were written straight into the entity.
    hero().entity->skills = {{2, 6}};
    actor().Refresh();
    hero().entity->stats.bonusLife = 50;
    auto blow = make<WdDamageSet>();
    blow->damages.push_back({});
    // Far more than the hero's life, even with the bonus of 50, so a single hit is enough.
    blow->damages.back().amount = 1e6f;
    hero().Hit(*blow);
    ASSERT_TRUE(hero().IsDead());
    // No touch is given here: the fall alone has to end the scene, and its talk box and bars have
    // to go with it.
    ASSERT_TRUE(until([&] { return !story().isPlaying(); }, 3));
    EXPECT_FALSE(story()._talkBoxPooler->isPlaying());
    EXPECT_FALSE(story()._cropBox->isShown);
    // A scene that was broken off isn't logged, and this is what lets it be told again below.
    EXPECT_FALSE(scripts().GetLog(114));
    frames(2);
    const std::vector<Ref<WdHeroCircleOrb>>& beads = actor().node().getInChildren<WdHeroCircle>()->orbs;
    EXPECT_TRUE(beads.empty()) << "he has fallen";

    // Neither the rise of the hero nor the new start of 114 is asked for by the test; both have to
    // follow by themselves.
    ASSERT_TRUE(until([&] { return isTold(114); }));
    EXPECT_FALSE(hero().IsDead());
    ASSERT_TRUE(readOn());
    EXPECT_TRUE(scripts().GetLog(114));
}

/// Some skills work by themselves, as long as the talk may last.
TEST_F(StoryTest, NobodyIsHurtWhileHeTalks) {
    openArea(WdAreaKey::Build(1, 5));
    hero().entity->skills = {{2, 6}, {3, 6}, {4, 6}};
    actor().Refresh();
    const Ref<WdEnemy> boss = world().area->enemies.begin()->second;
    // The arrival scene isn't read away first, because the test needs a talk that stays open while
    // the skills are in place.
    ASSERT_TRUE(until([&] { return isTold(113) && story()._talkBoxPooler->isPlaying(); }));
    const int life = boss->hp();
    // One step from the boss, near enough for the skills to strike if they were not held back.
    hero().SetPosition(boss->pos() + WdVec(-1, 0));
    seconds(4);
    EXPECT_EQ(boss->hp(), life);
    ASSERT_TRUE(readOn());
    // The test orders no attack, so a loss of more than 100 has to come from the skills once the
    // talk is over.
    EXPECT_TRUE(until([&] { return boss->hp() < life - 100; })) << "they work again";
}

/// Whoever pulls the lever at once reads first what it did.
TEST_F(StoryTest, AFarewellWaitsForWhoIsStillReading) {
    openArea(WdAreaKey::Build(1, 5));
    seconds(1);
    ASSERT_TRUE(readOn());
    for (const auto& [no, enemy] : std::map(world().area->enemies)) enemy->Kill();
    seconds(1);
    // The monologue begins a second after the last enemy fell, so script 114 finds somebody still
    // reading.
    story().PlaySimpleMonolog("Something moved, far above.");
    seconds(3);
    presenters().ui()->popups->OpenPopup(WduPopupType::Minimap);
    // Touches without closing popups, unlike readOn: the map has to stay open for the next check.
    ASSERT_TRUE(until([&] { return story().OnTouch(), !story().isPlaying(); }));
    seconds(1);
    // The monologue is over, yet 114 must still hold back while a popup covers the world.
    EXPECT_FALSE(story().isPlaying()) << "behind the map";
    presenters().ui()->popups->GetTop()->Hide();
    ASSERT_TRUE(until([&] { return isTold(114); }));
    ASSERT_TRUE(readOn());
    // Three quiet seconds, long enough to notice 114 if it started again; the count of 1 confirms
    // it.
    seconds(3);
    EXPECT_FALSE(story().isPlaying()) << "it is told once";
    EXPECT_EQ(scripts().GetLog(114)->count, 1);
}

/// He may have said yes to a gate just before it began.
TEST_F(StoryTest, ASceneThatIsLeftEndsQuietly) {
    beatAct1();
    // The hero leaves with the talk of 114 still open. The scene of the new area has to start, and
    // the one he left must not count as told.
    enter(2, 6);
    EXPECT_TRUE(until([&] { return isTold(116); })) << "the one of that place follows";
    EXPECT_FALSE(scripts().GetLog(114));

    openVillage();
    const auto walk = make<WdScWalkTo>();
    walk->target = npc(9)->key();
    walk->marker = npc(1)->key().ToString();
    // Six units away, so the walk is still under way after 0.3 seconds, which the check of the
    // state confirms.
    npc(9)->SetPosition(npc(1)->pos() + WdVec{6, 0});
    story().run(story().PlayNoRuleScript(profile(walk)));
    seconds(0.3f);
    EXPECT_EQ(npc(9)->state(), WdUnitState::Walk);
    enter(1, 2);
    // The walker stays behind in the old area and can't arrive any more, so the script has to give
    // up waiting for him.
    EXPECT_TRUE(until([&] { return !story().isPlaying(); }, 1));
}

TEST_F(StoryTest, NobodyStrollsThroughATalkNorShowsHisBar) {
    openVillage();
    const Ref<WdNpc> bramble = npc(1), cook = npc(3), child = npc(6);
    hero().SetPosition(bramble->pos() + WdVec{1.3f, 0});
    // The cook starts 4 to the right of the hero and 1 below him and walks to 4 on the left at the
    // same height, so his way leads right past the two who talk.
    cook->SetPosition(hero().pos() + WdVec{4, -1});
    cook->WalkTo(hero().pos() - WdVec{4, 1});
    // About 0.64 from Bramble, since 0.5 and 0.4 are the two sides. The talk has to send the child
    // more than 1.5 away.
    child->SetPosition(bramble->pos() + WdVec{0.5f, -0.4f});  // before them both
    story().run(story().PlayNpcScript(bramble));
    ASSERT_TRUE(until([&] { return story()._talkBoxPooler->isPlaying(); }));
    const WdVec before = cook->pos();
    seconds(1);
    // Exactly equal on purpose: even a small step during the talk would count as strolling.
    EXPECT_EQ(cook->pos(), before);
    EXPECT_GT((child->pos() - bramble->pos()).Len(), 1.5f);
    // One canvas group fades all gauges together, so its alpha tells for every unit: 0 while the
    // talk lasts and 1 again soon after.
    const CanvasGroup& bars = *presenters().ui()->gaugePresenter->get<CanvasGroup>();
    EXPECT_EQ(bars.alpha, 0);
    ASSERT_TRUE(readOn());
    seconds(0.5f);
    EXPECT_EQ(bars.alpha, 1);
}

TEST_F(StoryTest, WhoComesOutFromBehindTheTrunkToTalkStandsBesideTheHero) {
    openVillage();
    const Ref<WdUnit> trunk = story().FindTargetUnit(WdUnitKey::From("Object-54"));
    const Ref<WdNpc> cook = npc(3);
    // Hero and cook begin 1.5 apart in x, with the trunk between them. Wherever the talk places
    // them, more than 1 has to remain, so that neither covers the other.
    cook->SetPosition(trunk->pos() + WdVec{0.5f, 1});
    hero().SetPosition(trunk->pos() + WdVec{-1, 0.2f});
    story().run(story().PlayNpcScript(cook));
    ASSERT_TRUE(until([&] { return story()._talkBoxPooler->isPlaying(); }));
    seconds(0.5f);
    EXPECT_GT(std::abs(hero().pos().x - cook->pos().x), 1);
}

TEST_F(StoryTest, NoLampHidesWhoTalks) {
    openVillage();
    const Ref<WdNpc> cook = npc(3);
    // Goes over a copy of the objects, since whole talks are played inside the loop, and repeats
    // the test at each object with code 833.
    for (const auto& [no, thing] : std::map(world().area->objects)) {
        if (thing->code() != 833) continue;
        const WdVec lamp = thing->pos();
        // Straight above the lamp, at (0, 0.6) from it. That lies inside the range forbidden
        // below, y from 0 to 2 and x within 0.4, so the check only passes if the talk moves the
        // hero.
        hero().SetPosition(lamp + WdVec{0, 0.6f});
        cook->SetPosition(hero().pos() + WdVec{-1.3f, 0});
        story().run(story().PlayNpcScript(cook));
        ASSERT_TRUE(until([&] { return story()._talkBoxPooler->isPlaying(); }));
        const WdVec place = hero().pos() - lamp;
        EXPECT_TRUE(place.y < 0 || place.y > 2 || std::abs(place.x) > 0.4f) << place.x << ' ' << place.y;
        ASSERT_TRUE(readOn());
    }
}

TEST_F(StoryTest, WhoArrivesIsToldTheSceneAtOnce) {
    openVillage();
    enter(1, 5);
    ASSERT_TRUE(until([&] { return isTold(113); }));
    // Waits for either outcome, words or an early end, so that the next line can tell them apart
    // instead of running out of time.
    ASSERT_TRUE(until([&] { return story()._talkBoxPooler->isPlaying() || !story().isPlaying(); }));
    EXPECT_TRUE(isTold(113)) << "it ended without a word";
}

/// Wherever the last fight ended.
TEST_F(StoryTest, TheHeroStandsWhereNoGateHidesHim) {
    openArea(WdAreaKey::Build(1, 5));
    seconds(1);
    ASSERT_TRUE(readOn());
    const auto gate = std::ranges::find_if(world().area->objects, [](const auto& entry) {
        return entry.second->rule->type == WdObjectType::Gate;
    });
    ASSERT_NE(gate, world().area->objects.end());
    const auto walk = make<WdScWalkTo>();
    walk->target = hero().key();
    walk->marker = "Enemy-299";
    // The hero is sent to the place of the king plus this offset, that is 3.6 to his left and 2.5
    // below.
    walk->offset = {-3.6f, -2.5f};
    const Ref<WdUnit> king = story().FindTargetUnit(WdUnitKey::From(walk->marker));
    // Chosen so that the offset leads right behind the gate: king plus offset is gate plus (0,
    // 0.5), as the offset cancels out.
    king->SetPosition(gate->second->pos() - walk->offset + WdVec{0, 0.5f});
    story().run(story().PlayNoRuleScript(profile(walk)));
    ASSERT_TRUE(until([&] { return !story().isPlaying(); }));
    // The hero must end at plus 3.6 although the offset says minus 3.6: as the gate would hide him
    // on the left, he takes the mirrored place on the other side of the king.
    EXPECT_NEAR(hero().pos().x, king->pos().x + 3.6f, 0.2f);
}

TEST_F(StoryTest, ASceneDoesNotWaitForWhoOnlySwaysBeforeAnObstacle) {
    openVillage();
    const auto walk = make<WdScWalkTo>();
    walk->target = npc(9)->key();
    walk->marker = npc(1)->key().ToString();
    const WdVec held = npc(1)->pos() + WdVec{6, 0};
    npc(9)->SetPosition(held);
    story().run(story().PlayNoRuleScript(profile(walk)));
    seconds(0.3f);
    EXPECT_TRUE(until(
        [&] {
            // Puts the walker back on every pass and shifts him by 0.1 in every other tenth of a
            // second: at 1.23 the product is 12 and he stands at held, at 1.37 it is 13 and he
            // stands beside it. He moves all the time but gets no nearer, and the scene has to end
            // all the same.
            npc(9)->SetPosition(held + WdVec{int(Time::now * 10) % 2 == 0 ? 0.f : 0.1f, 0});
            return !story().isPlaying();
        },
        6));
}

TEST_F(StoryTest, WhoLeavesInTheMiddleOfASceneIsToldItAgain) {
    const WdUnitKey teasel{WdUnitType::Hero, 1};
    AutoWired<RuleService> rules;
    // Replaces all scripts of the hero's key by the one given. An empty Ref leaves an empty set,
    // so nothing of his is told while a world is being prepared.
    auto tellOnly = [&](Ref<RuleScript> scene) {
        auto only = make<RuleScriptSet>(teasel);
        if (scene) only->Add(scene);
        rules->scripts.set(teasel, only);
    };
    // Loads the world from what was saved and waits until the hero has an actor. The world is
    // asked for on each pass, because loading replaces it.
    auto openSaved = [&] {
        scene("World");
        ASSERT_TRUE(until([] {
            const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
            return world && world->hero && world->hero->actor;
        }));
    };
    for (const char* missing : {"can not found", "a marker that isn't here"}) expectLog(missing);
    openTest();
    // Copied before tellOnly puts another set in its place; the loop needs the rules as they were
    // at first.
    const std::vector<Ref<RuleScript>> scenesOfTeasel = rules->scripts.at(teasel)->scripts;
    for (const Ref<RuleScript>& rule : scenesOfTeasel) {
        // The first condition says where or by what the scene starts. Manual scenes are left out,
        // as no event starts them.
        const WdScriptCondition& place = rule->conditions.front();
        if (place.type == ScriptConditionType::Manual) continue;
        SCOPED_TRACE(rule->code);
        openTest();
        tellOnly({});
        // A fixed hour and seed give the same world on every run.
        WdTrial::ReadyWorld({.key = WdAreaKey::From(place.valueInt()), .hour = 12, .seed = 5});
        openSaved();
        // Fulfils the other conditions by hand while the scene itself is still withheld. Without
        // this it would never be due, and the wait below would run out.
        for (const WdScriptCondition& more : rule->conditions) {
            if (more.type == ScriptConditionType::HasLand)
                BeanContainer::GetBean<WdAreaService>()->ExpandArea(WdAreaKey::village, more.valueInt());
            if (more.type == ScriptConditionType::HasClearLog) {
                BeanContainer::GetBean<WdHistoryService>()->AddPlayHistory(WdAreaKey::From(more.valueInt()));
                BeanContainer::GetBean<WdHistoryService>()->AddClearHistory(WdAreaKey::From(more.valueInt()));
            }
        }
        tellOnly(rule);
        // A scene after a cleared dungeon is set off by the death of the last enemy. The others
        // belong to the arrival, which passed while nothing could be told, so the check is made
        // once more.
        if (place.type == ScriptConditionType::DungeonClear) {
            for (const auto& [no, enemy] : std::map(world().area->enemies)) enemy->Kill();
        } else {
            scripts().CheckStartSceneScript();
        }
        ASSERT_TRUE(until([&] { return isTold(rule->code); }));
        // Three seconds without a touch, and the scene must still be playing: it has to be
        // unfinished when the world is saved.
        seconds(3);
        ASSERT_TRUE(isTold(rule->code));

        BeanContainer::GetBean<WorldSaveService>()->Save();
        openTest();
        // The set is reduced again after openTest and before the world loads, so only this scene
        // can start. This time neither a kill nor a check helps: the saved world has to bring it
        // back by itself.
        tellOnly(rule);
        openSaved();
        EXPECT_TRUE(until([&] { return isTold(rule->code); }));
    }
}

// --- How it is told

TEST_F(StoryTest, LettersComeOneByOneAndTheHeroSpeaksByTouch) {
    openVillage();
    std::vector<std::string> seen;
    // The text holds the whole line from the start, with the part still to come behind a fully
    // transparent colour tag, so what stands before the tag is what can be read. Without a tag,
    // find gives npos and substr takes all of it. Only a change is noted, as the same text is seen
    // on many frames.
    auto visible = [&](Text& text) {
        const std::string shown = text.text.substr(0, text.text.find("<color=#FFFFFF00>"));
        if (!shown.empty() && (seen.empty() || seen.back() != shown)) seen.push_back(shown);
    };
    story().run(story().PlayTalk(world().hero, "Hello\nyou"));
    const Ref<WduTalkBox> balloon = story()._talkBoxPooler->talkBoxes.at(0);
    double start = Time::now;
    until([&] { return visible(*balloon->_message), balloon->isDone(); });
    // Only the first of the two lines, one letter at a time; the last step adds the space that
    // stands for the line break.
    EXPECT_EQ(seen, (std::vector<std::string>{"H", "He", "Hel", "Hell", "Hello", "Hello "}));
    EXPECT_NEAR(Time::now - start, 0.5, 0.15);
    EXPECT_FALSE(presenters().heroPresenter()->CanMove());
    // A tap on the screen and not OnTouch, so the way from the input to the story is tested as
    // well. It must open the second line, which is why the balloon plays but isn't done.
    tap(Input::screen * 0.5f);  // reads on, and the next line begins
    EXPECT_TRUE(balloon->isPlaying());
    EXPECT_FALSE(balloon->isDone());
    ASSERT_TRUE(readOn());
    EXPECT_TRUE(presenters().heroPresenter()->CanMove());

    seen.clear();
    story().PlaySimpleMonolog("안녕");
    start = Time::now;
    until([&] { return visible(*story()._monologueBox->_message), story()._monologueBox->isDone; });
    // Two steps for two syllables, each of several bytes. Cutting at the tag and not at a number
    // of bytes keeps them whole.
    EXPECT_EQ(seen, (std::vector<std::string>{"안", "안녕 "}));
    EXPECT_NEAR(Time::now - start, 0.633, 0.1);
    ASSERT_TRUE(readOn());
    EXPECT_FALSE(world().isScriptPlaying);
}

TEST_F(StoryTest, WhoeverSpeaksUpMeanwhileWaits) {
    openVillage();
    const auto& balloons = story()._talkBoxPooler->talkBoxes;
    // Both are started in the same moment, so the second has to wait for the first instead of
    // opening a balloon beside it.
    for (const char* text : {"One", "Two"}) story().run(story().PlayTalk(world().hero, text));
    for (const std::string text : {"One", "Two"}) {
        ASSERT_TRUE(until([&] { return balloons.size() == 1 && balloons[0]->isDone(); }));
        EXPECT_TRUE(balloons[0]->_message->text.starts_with(text));
        story().OnTouch();
        frames(2);
    }
    EXPECT_TRUE(until([&] { return !story().isPlaying(); }));

    auto line = make<WdScTalk>();
    auto crop = make<WdScScreenCrop>();
    line->talker = hero().key();
    line->messages = {"s111.2"};
    story().run(story().PlayNoRuleScript(profile(crop, line)));
    // Two frames give the scene time to begin, so the talk started next finds it playing and must
    // queue behind all its blocks, the silent crop as well as the line.
    frames(2);
    story().run(story().PlayTalk(world().hero, "After the scene"));
    ASSERT_TRUE(until([&] { return balloons.size() == 1 && balloons[0]->isDone(); }));
    EXPECT_FALSE(balloons[0]->_message->text.starts_with("After"));
    story().OnTouch();
    EXPECT_TRUE(
        until([&] { return balloons.size() == 1 && balloons[0]->_message->text.starts_with("After"); }));
}

TEST_F(StoryTest, ABalloonStaysClearOfTheBars) {
    openVillage();
    auto crop = make<WdScScreenCrop>();
    auto wait = make<WdScWait>();
    // Keeps the bars on the screen while the test plays a balloon of its own; the scene itself has
    // no words.
    wait->duration = 5;
    story().run(story().PlayNoRuleScript(profile(crop, wait)));
    seconds(2);
    const Ref<WduTalkBox> balloon = story()._talkBoxPooler->GetTalkBalloon();
    // Somebody whose head is beneath the upper bar
    const float top = presenters().mainCam()->cam->screenToWorld(Input::screen).y;
    const Ref<WdNpc> tall = npc(1);
    // Only 2 below the upper edge of the view, so a balloon placed above his head without regard
    // to the bars would run into the upper one.
    tall->SetPosition({hero().pos().x, top - 2});
    balloon->run(balloon->Play(tall, "Bramble", "Hello", 30));
    seconds(1);
    const Rect bar = story()._cropBox->top->worldBounds();
    // Compares the top of the balloon with the lower edge of the bar.
    EXPECT_LT(balloon->_background->get<UiRect>()->worldBounds().max().y, bar.y);
    balloon->NextTalk();
}

TEST_F(StoryTest, ABalloonLeavesWhatIsHeldUpInSight) {
    openVillage();
    auto carry = make<WdScCarry>();
    carry->code = 217;
    auto talk = make<WdScTalk>();
    talk->talker = hero().key(), talk->messages = {"s117.2"};
    story().run(story().PlayNoRuleScript(profile(carry, talk)));
    const auto& balloons = story()._talkBoxPooler->talkBoxes;
    ASSERT_TRUE(until([&] { return !balloons.empty() && balloons[0]->isDone(); }));
    const auto& icon = *cast<WdHeroCarry>(hero().actor->carry())->matIcon;
    // The balloon is measured on the screen and the icon stands in the world, so the upper edge of
    // the icon, 0.4 above its centre, is converted first. The balloon has to begin above it.
    const Vec2 top = presenters().mainCam()->cam->worldToScreen(icon.node().position() + Vec2{0, 0.4f});
    EXPECT_GT(balloons[0]->_background->get<UiRect>()->worldBounds().y, top.y);
}

/// A talk can't begin while another script plays, and this one ends only after it.
TEST_F(StoryTest, WhoStandsBesideTheHeroTalksWhenAScriptTouchesHim) {
    openVillage();
    hero().SetPosition(npc(1)->pos() + WdVec{1.3f, 0});
    auto touch = make<WdScTouch>();
    touch->target = npc(1)->key();
    story().run(story().PlayNoRuleScript(profile(touch)));
    // isPlaying is also true for the script that does the touching, so the key of the unit tells
    // whether the talk itself has begun.
    EXPECT_TRUE(
        until([&] { return story().isPlaying() && story().script->rule->unitKey() == touch->target; }));
}

TEST_F(StoryTest, WhoeverAScriptRemovesIsGone) {
    openVillage();
    const Ref<WdNpc> guest = npc(4);
    // The actor has to exist before the removal, or its absence afterwards would prove nothing.
    frames(2);
    ASSERT_TRUE(guest->actor);
    auto leave = make<WdScRemoveNpc>();
    leave->code = guest->no();
    story().run(story().PlayNoRuleScript(profile(leave)));
    ASSERT_TRUE(until([&] { return !world().area->GetNpc(guest->no()); }));
    // The guest is still held by this test after leaving the area, so it can be asked whether its
    // actor went too.
    EXPECT_FALSE(guest->actor);
    ASSERT_TRUE(readOn());
}

TEST_F(StoryTest, TheHeroGoesToSomebodyAndTalks) {
    openVillage();
    const Ref<WdNpc> bramble = npc(1);
    const int talks = bramble->entity->talkCount;
    hero().SetPosition(bramble->pos() + WdVec{0.3f, -1});
    seconds(0.6f);  // a finger that is still busy with what was told before means nobody
    // Nobody sets the target: standing close to Bramble has to be enough for the hero to choose
    // her.
    ASSERT_TRUE(until([&] { return hero().target && hero().target->key() == bramble->key(); }));
    tap(Input::screen * 0.5f);
    ASSERT_TRUE(until([&] { return story().isPlaying(); }));
    EXPECT_TRUE(until([&] { return shown("Bramble"); }));
    // He began only 0.3 beside her in x, so he must have stepped aside before the talk.
    EXPECT_GT(std::abs(hero().pos().x - bramble->pos().x), 1) << "he stood in front of him";
    ASSERT_TRUE(until([&] { return tap(Input::screen * 0.5f), !story().isPlaying(); }, 60));
    // Many taps, but a single talk.
    EXPECT_EQ(bramble->entity->talkCount, talks + 1);
    EXPECT_FALSE(world().isScriptPlaying);
    seconds(1);
    EXPECT_TRUE(presenters().heroPresenter()->CanMove());
    // The first tap after the end is taken for one more touch to read on and starts nothing; the
    // second, 0.7 seconds later, begins a talk again.
    for (const bool talks : {false, true}) {  // he didn't see at once that it was over
        tap(Input::screen * 0.5f);
        seconds(0.7f);
        EXPECT_EQ(story().isPlaying(), talks);
    }

    ASSERT_TRUE(readOn());
    seconds(3);
    presenters().ui()->popups->OpenPopup(WduPopupType::Chest);
    seconds(0.5);
    press(Key::Escape);
    seconds(1);
    // The pause after a talk must not follow the closing of a popup: the button has to work within
    // a second after the chest was shut.
    press(PadButton::A);
    EXPECT_TRUE(until([&] { return story().isPlaying(); }, 1)) << "what he has shut was no talk";
}

TEST_F(StoryTest, TheMarkerKnowsWhoWearsASign) {
    openVillage();
    EXPECT_EQ(npc(1)->use(), WdUnitUse::Story) << "there is news to tell";
    const Ref<WdNpc> other = npc(5);
    EXPECT_EQ(other->use(), WdUnitUse::Work);
    other->quest = make<WdQuestEntity>();
    // The quest was written straight into the field, so the actor has to be told before use can
    // change.
    other->actor->OnQuestUpdate();
    EXPECT_EQ(other->use(), WdUnitUse::Story);

    // Takes the quest away again, so that the sign below can come from the building alone.
    other->quest = nullptr;
    other->actor->OnQuestUpdate();
    EXPECT_EQ(other->use(), WdUnitUse::Work);
    constexpr int saw = 1;
    auto building = make<WdBuilding>(
        BeanContainer::GetBean<WdBuildingService>()->NewBuilding(WdAreaKey::village, saw, {}));
    building->Boot(world());
    world().area->AddBuilding(building, true);
    // No OnQuestUpdate this time: adding the building has to be enough.
    EXPECT_EQ(other->use(), WdUnitUse::Story) << "he has waited for it";
}

TEST_F(StoryTest, ANewPlayerReadsAndThenWalks) {
    openWorld();
    ASSERT_TRUE(story().isPlaying());
    EXPECT_FALSE(presenters().heroPresenter()->CanMove());
    ASSERT_TRUE(until([&] { return tap(Input::screen * 0.5f), !story().isPlaying(); }, 60));
    // The hero isn't free at the very moment the last word is gone, so the check waits a little.
    seconds(1);
    EXPECT_TRUE(presenters().heroPresenter()->CanMove());
}

TEST_F(StoryTest, AWordDoesNotOutliveItsArea) {
    openVillage();
    auto leave = make<WdScChangeArea>();
    leave->area = WdAreaKey::Build(1, 1).code();
    auto talk = make<WdScTalk>();
    talk->talker = hero().key(), talk->messages = {"s112.2"};
    story().run(story().PlayNoRuleScript(profile(leave, talk)));
    // The talk stands behind the change of area, and no touch is given. If it were still shown, it
    // would wait for a reader and the loop would run out.
    ASSERT_TRUE(until([&] { return !story().isPlaying(); }));  // nobody reads it
    EXPECT_EQ(world().area->key(), WdAreaKey::Build(1, 1));
    EXPECT_FALSE(world().isScriptPlaying);
    EXPECT_FALSE(story()._talkBoxPooler->isPlaying());
}

TEST_F(StoryTest, ASceneGoesOnWhereItLeadsAndBreaksOffWhenTheHeroLeaves) {
    openVillage();
    // Scenes of the areas themselves would start on arrival and mix with the one under test, so
    // every owner loses its scripts.
    for (const auto& [owner, own] : AutoWired<RuleService>()->scripts) own->scripts.clear();
    const auto history = BeanContainer::GetBean<WdHistoryService>();
    auto wait = make<WdScWait>();
    wait->duration = 1;
    auto end = make<WdScHistory>();
    end->history = WdActionHistoryType::Land2;
    // In the first round the hero leaves by himself and the scene must break off before it writes
    // its history; in the second the scene leads him away and has to go on to the end. This order
    // is needed, because a history entry once written would still be there in the other round.
    for (const auto& [leads, to] : {std::pair{false, WdAreaKey(1, 1)}, {true, WdAreaKey(1, 2)}}) {
        auto leave = make<WdScChangeArea>();
        leave->area = to.code();
        story().run(story().PlayNoRuleScript(leads ? profile(leave, wait, end) : profile(wait, end)));
        frames(2);
        const SceneNode& marker = *presenters().heroPresenter()->heroActor->targetMarker->anchor;
        // While a scene plays, the anchor of the target marker is parked 100 up, out of sight;
        // afterwards it is back at 0.
        EXPECT_EQ(marker.localPosition().y, 100);
        if (!leads) world().ChangeArea({to, WdAreaEntranceMethod::Gate});
        ASSERT_TRUE(until([&] { return !story().isPlaying(); }));
        frames(2);
        EXPECT_EQ(world().area->key(), to);
        EXPECT_EQ(history->HasActionHistory(end->history), leads);
        EXPECT_EQ(marker.localPosition().y, 0) << "he sees again what he aims at";
    }
}

/// A word that waited for the end of the one before may have begun in between.
TEST_F(StoryTest, ASceneLeadsToTheNextOne) {
    openVillage();
    auto leave = make<WdScChangeArea>();
    leave->area = WdAreaKey::Build(1, 5).code();
    story().run(story().PlayNoRuleScript(profile(leave)));
    // Waits behind the change of area. Nobody touches the screen, so this word must not keep
    // script 113 of the new area from starting.
    story().run(story().PlayTalk(world().hero, "Good-bye"));
    EXPECT_TRUE(until([&] { return isTold(113); }));
}

TEST_F(StoryTest, AMenuAnswersWithTheNumberOfItsEntry) {
    openVillage();
    WduPopups& popups = *presenters().ui()->popups;
    int chosen = -1;
    // The numbers have a gap, so an index can't pass for a number: "No" is the second entry and
    // has to answer 2.
    const WduInteractiveMenu::MenuSet set{{{0, "Yes"}, {2, "No"}, {3, "Perhaps"}},
                                          [&](int no) { chosen = no; }};
    popups.OpenPopup(WduPopupType::InteractiveMenu, set);
    // Taps at once and again after a quarter of a second; both must be ignored, so that a touch
    // meant for the talk before doesn't choose an entry.
    for (const float wait : {0.f, 0.25f}) {
        seconds(wait);
        tap("No");
        EXPECT_EQ(chosen, -1) << (wait > 0 ? "nobody has read it yet" : "it is still on its way");
    }
    seconds(1);
    // The distance from one entry to the next is its height plus 10. The lowest lies at 20 and
    // "Yes" is two steps above it: a height of 60, for example, would make the step 70 and put it
    // at 160.
    const float step = find("Perhaps")->parent()->get<UiRect>()->size().y + 10;
    EXPECT_NEAR(find("Yes")->parent()->get<UiRect>()->anchoredPosition().y, 20 + 2 * step, 0.01);
    tap("No");
    EXPECT_EQ(chosen, 2);
    EXPECT_EQ(menu()->lastMenuNo, 2);
    seconds(1);
    EXPECT_FALSE(shown("Perhaps"));

    // Closed by somebody else: no choice, and the next one opens.
    int done = 0;
    struct Counter : Object {
        int* count;
        void add() { ++*count; }
    };
    auto counter = make<Counter>();
    counter->count = &done;
    // Added only after the first choice, so the 1 below counts just the closing by HideAll. That
    // event has to come even without a choice, or whoever waits for the menu would wait for ever.
    world().eventBus->onInteractiveMenuDone.Add(counter.get(), &Counter::add);
    popups.OpenPopup(WduPopupType::InteractiveMenu, set);
    seconds(1);
    popups.HideAll();
    EXPECT_EQ(done, 1);
    EXPECT_EQ(chosen, 2);
    seconds(1);
    popups.OpenPopup(WduPopupType::InteractiveMenu, set);
    seconds(1);
    press(PadButton::B);
    EXPECT_EQ(chosen, 2) << "only a choice closes it";
    // Chooses "Perhaps", which also proves that the menu was still open after B.
    press(PadButton::A);
    EXPECT_EQ(chosen, 3);
}

// --- What is played

TEST_F(StoryTest, AFailedConditionSkipsAllUpToTheNextEnd) {
    openVillage();
    auto mark = [](WdActionHistoryType type) {
        auto block = make<WdScHistory>();
        block->history = type;
        return block;
    };
    auto check = [](int value) {
        auto block = make<WdScIf>();
        // Holds or fails by the amount of material 52 in the chest; the code is passed as text.
        block->condition = WdScIfCondition::Material, block->param = "52", block->value = value;
        return block;
    };
    using H = WdActionHistoryType;
    auto part = make<WdScSubScript>();
    part->code = 1002;
    part->subScript = profile(mark(H::Land3), make<WdScStop>());
    const auto materials = BeanContainer::GetBean<WdMaterialService>();
    materials->AddToChest(52, 3, false);
    auto broken = make<WdScSetPosition>();
    broken->target = hero().key(), broken->marker = "nowhere";
    expectLog(", WdScSetPosition: ");
    // The log may have no entry for 1002 yet, which counts as 0. Comparing with the count from
    // before keeps the check free of what was told earlier.
    const int parts = scripts().GetLog(1002) ? scripts().GetLog(1002)->count : 0;
    // The block with the unknown marker is logged and passed over. With 3 in the chest check(1)
    // fails, and all is skipped up to WdScEndIf, the second check included, so neither diary entry
    // is written. Land2 follows, then the inner script writes Land3 and stops. That stop ends the
    // outer script too, so Land4 is never reached.
    story().run(
        story().PlayNoRuleScript(profile(broken, check(1), mark(H::DiaryOne), check(3), mark(H::DiaryTwo),
                                         make<WdScEndIf>(), mark(H::Land2), part, mark(H::Land4))));
    ASSERT_TRUE(readOn());
    const auto history = BeanContainer::GetBean<WdHistoryService>();
    std::vector<bool> had;
    for (H type : {H::DiaryOne, H::DiaryTwo, H::Land2, H::Land3, H::Land4})
        had.push_back(history->HasActionHistory(type));
    EXPECT_EQ(had, (std::vector{false, false, true, true, false}));
    // The inner script is logged under its own code, even though it ended with a stop.
    EXPECT_EQ(scripts().GetLog(1002)->count, parts + 1);
}

/// Steps that no scene of ours takes so far.
TEST_F(StoryTest, AnAuthorMayUseEveryStep) {
    openVillage();
    const auto materials = BeanContainer::GetBean<WdMaterialService>();
    const Ref<WdNpc> guest = npc(4);
    auto play = [&](const auto&... blocks) { story().run(story().PlayNoRuleScript(profile(blocks...))); };

    auto pose = make<WdScSetState>();
    pose->target = guest->key(), pose->states = {{0.2f, WdUnitState::Doing}};
    auto fade = make<WdScFadeScreen>();
    fade->fromAlpha = 0, fade->toAlpha = 0.5f, fade->duration = 0.2f;
    // The first block has no target. It has to be logged and skipped, and the pose and the fade
    // after it still have to play.
    expectLog("can not find set state target");
    play(make<WdScSetState>(), pose, fade);
    EXPECT_TRUE(until([&] { return guest->state() == WdUnitState::Doing; }));
    ASSERT_TRUE(until([&] { return !story().isPlaying(); }));
    // The fade ends at half alpha, so the panel stays on after the script. The test takes it away
    // itself before the next steps.
    EXPECT_TRUE(App::mainUI->blinkPanel->node().active());
    App::mainUI->blinkPanel->End();

    auto busy = make<WdScDoing>();
    busy->target = hero().key();
    play(busy);
    EXPECT_TRUE(until([&] { return hero().state() == WdUnitState::Doing; }));
    ASSERT_TRUE(until([&] { return !story().isPlaying(); }, 3));
    EXPECT_EQ(hero().state(), WdUnitState::Idle);

    constexpr int ticket = 871;
    auto leave = make<WdScMoveNpc>(), arrive = make<WdScMoveNpc>();
    leave->target = arrive->target = guest->key();
    // Both moves share target and marker and differ in the area: one sends the guest away, the
    // other names none and has to bring him to where the hero is.
    leave->marker = arrive->marker = "Hero-1", arrive->offset = {1.5f, 0};
    leave->area = WdAreaKey::Build(1, 1).code();
    auto hole = make<WdScOpenPortal>();
    hole->code = ticket, hole->value.to = WdAreaKey::Build(1, 1);
    auto take = make<WdScRemoveMaterial>();
    take->code = 52;
    materials->AddToChest(ticket, 1, false);
    materials->AddToChest(take->code, 3, false);
    const size_t things = world().area->objects.size();
    play(leave, hole, take);
    ASSERT_TRUE(readOn());
    EXPECT_FALSE(world().area->GetNpc(guest->no()));
    // The portal counts as one more object of the area, and opening it uses up the ticket.
    EXPECT_EQ(world().area->objects.size(), things + 1);
    EXPECT_FALSE(materials->GetAtChest(ticket));
    // No amount was set on the block, and all three are gone.
    EXPECT_FALSE(materials->GetAtChest(take->code));
    play(arrive);
    ASSERT_TRUE(readOn());
    ASSERT_TRUE(world().area->GetNpc(guest->no()));
    // The unit alone isn't enough: he needs an actor to be seen after his return.
    EXPECT_TRUE(world().area->GetNpc(guest->no())->actor);

    play(make<WdScReview>());
    ASSERT_TRUE(until([&] { return shown("OK"); }));
    seconds(1);
    tap("OK");
    EXPECT_TRUE(until([&] { return !story().isPlaying(); }));
    expectLog("there is no sign-in");
    play(make<WdScBackUp>());
    EXPECT_TRUE(until([&] { return shown("OK"); })) << "nobody is signed in";
}

TEST_F(StoryTest, NoCarelessPressDeletesTheVillage) {
    openVillage();
    const auto isAsked = [&] { return presenters().ui()->popups->IsOpened(WduPopupType::NewGameModeSelect); };
    presenters().ui()->popups->OpenPopup(WduPopupType::NewGameModeSelect);
    seconds(0.3f);
    press(PadButton::A);  // meant for what was there before
    seconds(0.5f);
    ASSERT_TRUE(isAsked());
    // The early press changed nothing: the popup is still at its first entry.
    EXPECT_EQ(UiFocus::get()->name, "Party");
    UiFocus::move(UiFocus::Direction::Down);
    // The first round says no and has to come back to the same list with "Normal" still in focus;
    // the second says yes, and only that closes it.
    for (const char* answer : {"NoButton", "YesButton"}) {
        ASSERT_TRUE(isAsked());
        EXPECT_EQ(UiFocus::get()->name, "Normal");
        press(PadButton::A);
        seconds(1);
        // Sets the focus on the answer by name, so the test doesn't depend on which button has it
        // at first.
        UiFocus::set(find(answer));
        press(PadButton::A);
        seconds(1);
    }
    EXPECT_FALSE(isAsked());
}

TEST_F(StoryTest, WhoSaysBeginAgainCanStillStay) {
    openVillage();
    // Called only for its effect: it makes sure that Bramble stands in the village before the
    // script plays.
    npc(1);
    const auto isAsked = [&] { return presenters().ui()->popups->IsOpened(WduPopupType::NewGameModeSelect); };
    for (const bool goes : {false, true}) {
        story().run(story().PlayNoRuleScript("Script/Script1010"));
        // Two menus come one after the other. The first is answered with 0 in both rounds; the
        // second gets 1 from the one who stays and 0 from the one who goes.
        for (const int answer : {0, int(!goes)}) {
            const auto asks = [&] { return story().OnTouch(), menu()->isOpen; };
            ASSERT_TRUE(until(asks));
            EXPECT_FALSE(isAsked());
            menu()->OnClickItem(answer);
        }
        ASSERT_TRUE(until([&] { return goes ? isAsked() : !story().isPlaying(); }));
    }
    // Even after both answers the world is still there: so far the player has only been asked
    // which game to begin.
    EXPECT_EQ(Scenes::active(), "World");
}

TEST_F(StoryTest, ANewGameBeginsWithTheIntro) {
    const auto saves = BeanContainer::GetBean<WorldSaveService>();
    const auto areas = BeanContainer::GetBean<WdAreaService>();
    for (const WorldType type : {WorldType::Party, WorldType::Scenario}) {
        SCOPED_TRACE(rec::enumName(type));
        openVillage();
        ASSERT_TRUE(areas->GetArea(WdAreaKey::village));
        // The choice is stored before the block plays, since the block itself carries neither type
        // nor mode.
        story().SetNextGame(type, WdGameMode::Normal);
        story().run(story().PlayNoRuleScript(profile(make<WdScNewGame>())));
        ASSERT_TRUE(until([] { return Scenes::active() == "Intro"; }));
        ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
        EXPECT_TRUE(BeanContainer::GetBean<AccountService>()->account->partyOpen);
        if (type == WorldType::Party) EXPECT_EQ(saves->all->last, WorldType::Party);
        // The story goes on, or was forgotten
        EXPECT_EQ(bool(areas->GetArea(WdAreaKey::village)), type == WorldType::Party);
        seconds(1);
    }
}
