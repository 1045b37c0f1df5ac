// The party world: hiring, upgrading and a run from its first step to the way home.
#include <gmock/gmock.h>

#include "engine/draw/Drawable.hpp"
#include "game/app/Bec.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/progression/WduHeroPopups.hpp"
#include "game/progression/WduPartyCardBook.hpp"
#include "game/progression/WduPartyHeroPopups.hpp"
#include "game/progression/WduPartyRunPopups.hpp"
#include "game/progression/WduPartyUpgradePopups.hpp"
#include "game/scenery/WdProvingGround.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdDamageSet.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/worldui/WduDamageBox.hpp"
#include "game/worldui/WduInSight.hpp"
#include "game/worldui/WduStatusBoxes.hpp"
#include "game/worldui/WduTab.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

using testing::ElementsAre;

// Each test starts in the party village, a second after arriving, and moves on from there by
// popups or by go.
class PartyTest : public WorldTest {
  protected:
    AutoWired<RuleService> rules;

    void SetUp() override {
        WorldTest::SetUp();
        openArea(WdAreaKey::partyVillage);
        seconds(1);
    }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    WduPopupType top() const { return WduPopupType(popups().GetTopKey()); }
    // Waits for the popup to finish opening before it is used. A failed ASSERT here leaves only
    // this helper, and the test itself goes on; the same holds for go.
    void open(WduPopupType type, PopupParam param = {}) {
        popups().OpenPopup(type, param);
        seconds(0.6f);
        ASSERT_EQ(top(), type);
    }
    // Takes either the name of a node or the text on it. The wait afterwards lets a popup that the
    // click opens or closes finish moving.
    void click(const std::string& nameOrText) {
        Bec::instance.Clear();
        tap(nameOrText);
        seconds(0.6f);
    }
    // Compares the whole key, so the kind of the area has to fit as well as its level, then gives
    // the heroes a second to come in.
    void go(WdAreaKey to) {
        world().ChangeArea({to, WdAreaEntranceMethod::Gate, {}});
        ASSERT_TRUE(until([&] { return world().area->key() == to; }));
        seconds(1);
    }
    WdPlayerEntity& player() const { return *world().player(); }
    /// Higher ones are in front.
    static int order(WdUnit& unit) { return cast<WdUnitActorCore>(unit.core())->get<SortingGroup>()->order; }
};

TEST_F(PartyTest, TheLeadComesFirstInHisParty) {
    WdProvingGround::BringHero(world(), {.hero = 11, .helpers = {12, 13}});
    open(WduPopupType::HeroParty);
    const auto& popup = *popups().GetPopup<WduHeroPartyPopup>(WduPopupType::HeroParty);
    std::vector<int> codes;
    for (const Ref<WduHeroPartyTab>& tab : popup.tabs->items) {
        codes.push_back(tab->hero->code());
        // Exactly the tab of the lead is switched on: any other one being on fails as well.
        EXPECT_EQ(tab->menu->state == WduMenuState::On, tab->hero->main);
    }
    EXPECT_THAT(codes, ElementsAre(11, 12, 13));
    EXPECT_EQ(popup.currentHero->code(), 11);
}

TEST_F(PartyTest, TheCompanyComesInBesideItsLeadAndFeelsOneHeart) {
    go(WdAreaKey::Build(101, 2, WdPartyAreaType::Heal));  // nobody to fight there
    WdProvingGround::BringHero(world(), {.hero = 11, .helpers = {12, 13}});
    // The change of area is the point here: the company was brought in by hand before, and now has
    // to be placed by the entrance.
    go(WdAreaKey::Build(101, 4, WdPartyAreaType::Heal));
    for (const Ref<WdHero>& helper : world().helpers)
        EXPECT_GT(std::abs(helper->pos().x - hero().pos().x), 0.6f) << helper->code();
    picture("company");
    sounds.clear();
    // Every helper is healed within the same frame, which must be heard as one sound.
    for (const Ref<WdHero>& helper : world().helpers) world().eventBus->onHeal.Fire(helper);
    EXPECT_THAT(sounds, ElementsAre("Sound/heal")) << "one heart for all";
}

TEST_F(PartyTest, ARunEndsWithDeathAndComesHomeWithItsCoins) {
    // Kept from before the run, to check at the end that precisely the earned coins were added.
    const int coins = player().asset.coin;
    open(WduPopupType::StartParty);
    picture("start");
    click("Play");
    ASSERT_TRUE(
        until([&] { return world().area->key() == WdAreaKey::Build(101, 1, WdPartyAreaType::Battle); }));
    seconds(1);
    EXPECT_EQ(popups().opened.size(), 0u);
    picture("floor");

    // Whoever stands still shoots
    world().area->profile->partyCoinDropRate = 0;
    // The hero gets no input and yet has to kill somebody within the longer limit of 60.
    ASSERT_TRUE(until([&] { return player().NeedBattleBook().killCount > 0; }, 60));
    WdBattleBook& book = player().NeedBattleBook();
    book.coin = 1234;
    // A single damage far beyond any health, so the hero dies from one hit.
    auto blow = make<WdDamageSet>();
    blow->damages.resize(1);
    blow->damages[0].amount = 99999;
    hero().Hit(*blow);
    ASSERT_TRUE(until([&] { return top() == WduPopupType::PartyWrapUp; }));
    seconds(0.6f);
    picture("over");
    EXPECT_EQ(world().state, WorldState::Pause);
    const auto& popup = *popups().GetPopup<WduPartyWrapUpPopup>(WduPopupType::PartyWrapUp);
    // The time is cut to whole seconds, not rounded. Minutes are never turned into hours: 3600
    // seconds read "60min 0s".
    EXPECT_EQ(popup.playTimeText->text, popup.GetPlayTime(int(book.battleTime)));
    for (const auto& [seconds, text] : {std::pair{59, "59s"}, {61, "1min 1s"}, {3600, "60min 0s"}})
        EXPECT_EQ(popup.GetPlayTime(seconds), text);
    const int earned = book.coin;  // one more, if what fell last still came to him
    EXPECT_GE(earned, 1234);
    EXPECT_TRUE(shown(WduDamageLabel::Format(earned)));
    // Staying is offered only to a living hero, as after the last boss; here the way home is the
    // only one.
    EXPECT_FALSE(shown("Stay"));
    press(Key::Escape);
    EXPECT_EQ(top(), WduPopupType::PartyWrapUp) << "the dead can't go on";

    click("Applause");
    picture("applause");
    EXPECT_EQ(top(), WduPopupType::PartyHeroStatistics);
    EXPECT_TRUE(shown("1"));
    // Closes the statistics and uncovers the wrap-up below, whose button is needed next.
    press(Key::Escape);
    seconds(0.6f);
    click("Home");
    ASSERT_TRUE(until([&] { return world().area->key() == WdAreaKey::partyVillage; }));
    seconds(1);
    EXPECT_FALSE(hero().IsDead());
    EXPECT_EQ(world().state, WorldState::Play);
    EXPECT_EQ(player().asset.coin, coins + earned);
}

TEST_F(PartyTest, WhoWalksIntoAStageDoorStopsBeforeItUntilHeOpensIt) {
    go(WdAreaKey::Build(101, 2, WdPartyAreaType::Heal));  // nobody to fight there
    const Ref<WdUnit> door = world().area->GetGates().begin()->second.front();
    // Starts two units below the door and steers up for longer than the way needs, so it is the
    // door that stops him and not the time.
    hero().SetPosition(door->pos() - WdVec(0, 2));
    Input::steer({0, 1});
    seconds(1.5f);
    Input::steer({});
    seconds(0.2f);
    EXPECT_LT(hero().pos().y, door->pos().y) << "behind the scenery";
    ASSERT_TRUE(hero().target == door);
    Handle<> line = run(nullptr, presenters().scripts()->PlayTalk(&hero(), "I brought reeds."));
    // The count goes down only once the line is done. So the button is pressed for as long as the
    // talk lasts and then three times more in quick succession, and none of these presses may open
    // the door.
    for (int more = 4; more > 0; more -= line.done()) press(PadButton::A), seconds(0.25f);
    EXPECT_EQ(world().area->key().level, 2) << "he only read on";
    // After a pause the same button counts for the door again.
    seconds(1);
    press(PadButton::A);
    EXPECT_TRUE(until([&] { return world().area->key().level == 3; }));
}

TEST_F(PartyTest, WhoSteersOnBetweenTwoStageDoorsOpensTheMarkedOne) {
    go(WdAreaKey::Build(101, 2, WdPartyAreaType::Heal));  // nobody to fight there
    const Ref<WdUnit> door = world().area->GetGates().begin()->second.front();
    // Stands 0.9 to the side, so that he arrives between two doors. The steering is not let go
    // before the press, which must still open the door that is marked.
    hero().SetPosition(door->pos() - WdVec(0.9f, 2));
    Input::steer({0, 1});
    seconds(1.5f);
    press(PadButton::A);
    EXPECT_TRUE(until([&] { return world().area->key().level == 3; }, 3));
    // The steering is shared by all tests and would otherwise move the next hero.
    Input::steer({});
}

TEST_F(PartyTest, AClickOnAPrizeFetchesItAndOneOnAPromiseOpensItsDoor) {
    constexpr int BrightFlame = 101;
    const WdAreaKey key = WdAreaKey::Build(101, 2, WdPartyAreaType::Heal);  // nobody to fight there
    // The reward is handed over with the change of area, which lays it out there as the prize to
    // be fetched.
    world().ChangeArea(
        {key, WdAreaEntranceMethod::Gate, {WdReward::Build(WdRewardType::Skill, BrightFlame, 0)}});
    ASSERT_TRUE(until([&] { return world().area->key() == key; }));
    // The height is in world units above the foot of the thing, since the click is meant for what
    // floats over it. A frame between press and release makes it a click.
    const auto clickOver = [&](const WdUnit& thing, float height) {
        seconds(1);
        Input::press(Camera::main()->worldToScreen(Vec2(thing.pos()) + Vec2{0, height}), true);
        frames();
        Input::release();
    };
    const auto& all = world().area->objects;
    const auto plate = std::ranges::find_if(all, [](auto& o) { return o.second->code() == 111; });
    ASSERT_NE(plate, all.end());
    hero().SetPosition(plate->second->pos() - WdVec(5, 1));  // too far for its mark
    clickOver(*plate->second, 1.15f);
    // He has to walk there by himself before the skill is his, so this waits up to 4 for it to
    // appear among his skills.
    EXPECT_TRUE(
        until([&] { return std::ranges::count(hero().entity->skills, BrightFlame, &WdSkillKey::code); }, 4));
    clickOver(*world().area->GetGates().begin()->second.back(), 3.5f);
    EXPECT_TRUE(until([&] { return world().area->key().level == 3; }, 5));
}

TEST_F(PartyTest, WhoHasHeldOutSeesHisStarsAndThenTheDoors) {
    go(WdAreaKey::Build(101, 2, WdPartyAreaType::Survival));
    const Canvas& badge = *presenters().ui()->dashboard->_timeBox->get<Canvas>();
    // Ends the time to hold out at once. The badge must still be there after one second and be
    // gone after four.
    world().area->entity->duration = 0;
    seconds(1);
    EXPECT_TRUE(badge.enabled());
    seconds(3);
    EXPECT_FALSE(badge.enabled());
}

TEST_F(PartyTest, NothingCoversWhatADoorPromises) {
    go(WdAreaKey::Build(101, 2, WdPartyAreaType::Heal));  // nobody to fight there
    const WduDashboard& hud = *presenters().ui()->dashboard;
    // Collects the boxes that really met a promise. Without it the test would also pass if none
    // ever overlapped and nothing was checked.
    std::set<std::string> gone;
    const auto look = [&] {
        for (const WduMakingRoom* box : hud.node().allInChildren<WduMakingRoom>())
            for (const Ref<WduInSight>& promise : WduInSight::all) {
                // Only a box that lies over a promise has to vanish; the others may stay.
                if (!box->get<UiRect>()->worldBounds().overlaps(promise->bounds())) continue;
                gone.insert(box->node().name);
                EXPECT_EQ(box->get<CanvasGroup>()->alpha, 0) << box->node().name;
            }
    };
    for (const Vec2 window :
         {Vec2{720, 1280}, {1080, 2340}, {1080, 1920}, {1280, 720}, {1920, 1080}, {1536, 2048}}) {
        SCOPED_TRACE(str(window.x, 'x', window.y));
        resize(int(window.x), int(window.y));
        for (const auto& [to, gates] : world().area->GetGates())
            for (const float aside : {-3.f, 3.f})
                for (float below = 2; below < 8; below += 1.5f) {
                    // Eight places for each target of the gates: 3 to either side, and 2, 3.5, 5
                    // and 6.5 below the door. This moves the promise to different parts of the
                    // screen.
                    hero().SetPosition(gates.front()->pos() - WdVec(aside, below));
                    // Time for the camera to follow and for the boxes to fade, as the alpha has to
                    // be exactly 0.
                    seconds(0.6f);
                    look();
                }
    }
    EXPECT_THAT(gone, testing::IsSupersetOf({"Minimap", "Coins", "Hero"}));
    resize(720, 1280);
}

TEST_F(PartyTest, HeroesStandOnTheTrapdoorAndBehindTheCurtain) {
    constexpr int Trapdoor = 411, Curtain = 421;
    for (const auto& [type, code] :
         {std::pair{WdPartyAreaType::Survival, Trapdoor}, {WdPartyAreaType::Battle, Curtain}}) {
        go(WdAreaKey::Build(101, 2, type));
        const auto& all = world().area->objects;
        const auto found = std::ranges::find_if(all, [&](auto& o) { return o.second->code() == code; });
        ASSERT_NE(found, all.end());
        // One check for both cases: the trapdoor must be ordered below the hero, and the curtain
        // must not be.
        EXPECT_EQ(order(*found->second) < order(hero()), code == Trapdoor);
    }
}

TEST_F(PartyTest, AfterTheLastSceneAWayLeadsHome) {
    constexpr int Drain = 223;
    go(WdAreaKey::Build(101, 21, WdPartyAreaType::Boss));
    const WdArea& area = *world().area;
    // Kills everybody directly, as the area counts as cleared only when its enemies are beaten.
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(area.enemies)) enemy->Kill();
    ASSERT_TRUE(until([&] { return area.IsCleared(); }));
    seconds(0.5f);
    const auto drain = std::ranges::find_if(area.objects, [](auto& o) { return o.second->code() == Drain; });
    ASSERT_NE(drain, area.objects.end());
    // Stands for the hero reaching the drain and using it, without the walk.
    drain->second->OnTarget(hero());
    ASSERT_TRUE(until([&] { return top() == WduPopupType::PartyWrapUp; }));
    EXPECT_TRUE(shown("Stay"));
}

TEST_F(PartyTest, TheLastBossHidesNeitherHisTinNorTheWayHomeOnceHeHasFallen) {
    constexpr int Tin = 55, Drain = 223;
    go(WdAreaKey::Build(101, 21, WdPartyAreaType::Boss));
    const WdArea& area = *world().area;
    const auto boss = std::ranges::find_if(area.enemies, [](auto& e) { return e.second->entity->boss; });
    ASSERT_NE(boss, area.enemies.end());
    // Holds on to the boss himself, because he is still compared after his death.
    const Ref<WdEnemy> cloud = boss->second;
    EXPECT_EQ(order(*cloud), order(hero()));
    cloud->Kill();
    seconds(3);
    for (int code : {Tin, Drain}) {
        const auto thing =
            std::ranges::find_if(area.objects, [&](auto& o) { return o.second->code() == code; });
        ASSERT_NE(thing, area.objects.end()) << code;
        // Fallen, he lies behind both things, so they are drawn over him and can be seen.
        EXPECT_LT(order(*cloud), order(*thing->second)) << code;
    }
    world().SetScriptPlaying(true);  // somebody talks to him: no lamp behind him may cover his face
    seconds(0.1f);
    // While a script plays he is back at the order of the hero, though he is still dead.
    EXPECT_EQ(order(*cloud), order(hero()));
}

TEST_F(PartyTest, AHeroIsHiredRehearsedAndLeads) {
    const int code = 12;
    player().AddUnlockedInParty(code);
    // Unlocked but without money: he can be bought according to the list, and yet the click on
    // Hire must not give him away.
    player().asset.coin = 0;
    open(WduPopupType::PartyHero);
    picture("cast");
    auto& list = *popups().GetPopup<WduPartyHeroPopup>(WduPopupType::PartyHero)->heroList;
    EXPECT_EQ(list.items[11]->get<UiRect>()->anchoredPosition(), Vec2(100, -200));
    EXPECT_EQ(list.items[1]->state, WduHeroState::CanPurchase);
    open(WduPopupType::PartyHeroDetail, code);
    click("Hire");
    EXPECT_FALSE(player().IsInPartyHero(code));
    popups().HideAll();
    seconds(0.6f);

    player().asset.coin = 9999;
    // Opens the popup directly, because open would wait 0.6 seconds. The presses come after 0.1,
    // 0.2 and 0.3 seconds and must not buy anything, even though there are coins enough now.
    popups().OpenPopup(WduPopupType::PartyHeroDetail, code);
    for (int i = 0; i < 3; ++i) {  // nobody has read the price by now
        seconds(0.1f);
        press(PadButton::A);
    }
    EXPECT_FALSE(player().IsInPartyHero(code));
    seconds(1);
    picture("hire");
    click("Hire");
    EXPECT_TRUE(player().IsInPartyHero(code));
    EXPECT_EQ(top(), WduPopupType::Reward);
    // The reward is shown for a while before it can be taken.
    seconds(3);
    click("Take");
    picture("hired");
    click("Raise");
    picture("rehearse");
    click("Pay");
    EXPECT_EQ(player().GetPartyHeroStartingLv(code), 2);
    seconds(3);
    click("Take");
    EXPECT_EQ(top(), WduPopupType::PartyHeroDetail);
    EXPECT_FALSE(shown("Rehearse"));
    click("Lead");
    EXPECT_EQ(hero().code(), code);
}

TEST_F(PartyTest, AnUpgradeIsBoughtOnceAtItsPrice) {
    const int code = rules->partyUpgrades.begin()->first;
    const Ref<RulePartyUpgrade> first = rules->GetPartyUpgrade({code, 1});
    player().AddUnlockedInParty(code);
    player().asset.coin = 5000;
    open(WduPopupType::PartyUpgrade);
    picture("rail");
    // The key acts on the upgrade that has the focus, so no click is needed to get to its details.
    press(Key::Enter);
    seconds(0.6f);
    ASSERT_EQ(top(), WduPopupType::PartyUpgradeDetail);
    picture("upgrade");
    click("Sew");
    EXPECT_EQ(top(), WduPopupType::Reward);
    seconds(2);
    click("Take");
    seconds(0.6f);
    EXPECT_EQ(top(), WduPopupType::PartyUpgrade);
    EXPECT_EQ(player().GetPartyUpgrade(code).level, 1);
    // The price is taken exactly once, whatever else was pressed on the way.
    EXPECT_EQ(player().asset.coin, 5000 - first->cost);
    picture("sewn");
    enter(101, 1);
    // The rule gives percent and the stats hold a share: a v1 of 5 must arrive as 0.05.
    EXPECT_FLOAT_EQ(hero().entity->stats.GetAvgSum(WdStatType::UnitAttackBoost), first->v1 / 100);
}

TEST_F(PartyTest, TheMoodHasToBeChosen) {
    open(WduPopupType::PartyMode);
    picture("mood");
    // This popup can't be left without a choice, unlike others, which Escape closes.
    press(Key::Escape);
    EXPECT_EQ(top(), WduPopupType::PartyMode);
    click("Easy");
    EXPECT_EQ(world().mode(), WdGameMode::Easy);
    EXPECT_EQ(popups().opened.size(), 0u);
    seconds(1);
    open(WduPopupType::PartyMode);
    // The focus starts on the mood in force, so taking it at once leaves Easy as it was.
    for (int i = 0; i < 2; ++i) press(PadButton::A);  // shows what has the focus, and takes it
    EXPECT_EQ(popups().opened.size(), 0u);
    EXPECT_EQ(world().mode(), WdGameMode::Easy) << "who only looks changes nothing";
}

TEST_F(PartyTest, CardsFillTheAlbumInTheOrderOfTheCast) {
    // Puts hero 15 before hero 12, against the order of their codes and of the cards given below,
    // so only sort can explain the result.
    rules->hero.at(15)->sort = 1, rules->hero.at(12)->sort = 2;
    for (int code : {12, 15}) player().AddPartyCard(code);
    open(WduPopupType::PartyCardBook);
    const auto& pages = popups().GetPopup<WduPartyCardBookPopup>(WduPopupType::PartyCardBook)->pages;
    const auto name = [](int code) {
        const AutoWired<StringBundleService> texts;
        return texts->Get("party.book.sub.title", texts->Get(str("hero.name.", code)));
    };
    // One of the heroes has no place in the album.
    const size_t count = rules->hero.size() - 1;
    std::map<int, std::string> titles;  // by number; some stand on both sides of a leaf
    for (const Ref<WduPartyCardBookItem>& page : pages) {
        // Only the first title of a number is stored, and emplace returns that one when the number
        // comes again. So both sides of a leaf are compared with each other.
        const auto& title = titles.emplace(page->GetIndex(), page->titleText->text).first->second;
        EXPECT_EQ(page->titleText->text, title);
        EXPECT_EQ(page->noText->text, str(page->GetIndex(), '/', count));
    }
    EXPECT_EQ(titles.size(), count);
    EXPECT_EQ(titles[1], name(15));
    EXPECT_EQ(titles[2], name(12));
    // No card was given for the third place, so its name stays hidden.
    EXPECT_EQ(titles[3], "???");
    picture("album");
}

TEST(HeroStatisticsTest, DamageIsShort) {
    // The limit is tested before rounding: 999.6 is still below a thousand and becomes "1000", not
    // "1K". Zeros at the end are dropped, so 5000 is "5K".
    for (const auto& [damage, text] :
         {std::pair{999.6f, "1000"}, {12'340.f, "12.34K"}, {5000.f, "5K"}, {2.5e6f, "2.5M"}})
        EXPECT_EQ(WduHeroStatisticsItem::GetValue(damage), text);
}
