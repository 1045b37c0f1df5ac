// The popups of growing, in the running game.
#include <gmock/gmock.h>

#include "engine/ui/Button.hpp"
#include "game/app/Bec.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/progression/WduArtifactPopups.hpp"
#include "game/progression/WduBuildingPopups.hpp"
#include "game/progression/WduCraftPopup.hpp"
#include "game/progression/WduGymPopup.hpp"
#include "game/progression/WduHeroPopups.hpp"
#include "game/progression/WduMaterialPopups.hpp"
#include "game/progression/WduSkillPopups.hpp"
#include "game/progression/WduUnlockPopup.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class ProgressionTest : public WorldTest {
  protected:
    void SetUp() override {
        WorldTest::SetUp();
        Bec::instance.Clear();
    }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    void open(WduPopupType type, PopupParam param = {}) {
        popups().OpenPopup(type, param);
        seconds(0.5);
        ASSERT_EQ(popups().GetTopKey(), int(type));
    }
    void click(SceneNode& node) {
        Bec::instance.Clear();
        tap(place(node));
        seconds(0.5);
    }
    void click(const std::string& nameOrText) {
        Bec::instance.Clear();
        tap(nameOrText);
        seconds(0.5);
    }
};

TEST_F(ProgressionTest, ASkillPointBuysWhatIsOffered) {
    openArea(WdAreaKey::Build(1, 1));
    open(WduPopupType::NewSkill2);
    picture("none");
    EXPECT_FALSE(shown("Choose one")) << "there is nothing yet";
    sounds.clear();
    press(Key::Escape);
    EXPECT_THAT(sounds, ElementsAre("Sound/click"));
    seconds(0.5);

    hero().entity->skillPoint = 1;
    hero().entity->nextSkills = {{79, 1}};  // more life
    world().eventBus->onHeroUpdated.Fire();
    open(WduPopupType::Hero);
    picture("offer");
    SceneNode& offer = popups().GetPopup<WduHeroPopup>(WduPopupType::Hero)->skillButton->node();
    click(offer);
    ASSERT_EQ(popups().GetTopKey(), int(WduPopupType::NewSkill2));
    picture("skills");
    const WdSkillKey first =
        need(hero().entity->nextSkills.empty() ? nullptr : &hero().entity->nextSkills[0]);
    EXPECT_EQ(world().state, WorldState::Pause);
    press(Key::Enter);
    seconds(0.5);
    picture("one");
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::SkillStat2));
    press(Key::Enter);
    seconds(0.5);
    picture("taken");
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::Hero)) << "nothing is left to choose";
    EXPECT_TRUE(UiFocus::isIn(popups().GetTop()->GetMono().node())) << "keys and pad go on from here";
    ASSERT_TRUE(hero().entity->GetSkill(first.code));
    EXPECT_EQ(*hero().entity->GetSkill(first.code), first);
    EXPECT_TRUE(shown(str(hero().entity->stats.totalLife))) << "his numbers are those of before";
    EXPECT_EQ(hero().entity->skillPoint, 0);
    press(Key::Escape);
    seconds(0.5);
    EXPECT_FALSE(offer.active()) << "nothing is left to choose";
}

TEST_F(ProgressionTest, WhoRefusesTheLampHasNone) {
    openArea(WdAreaKey::Build(1, 1));
    open(WduPopupType::Tutorial, WdActionHistoryType::BasicTutorial5);
    click("No");
    ASSERT_TRUE(App::mainUI->currentCommonAlert);
    press(PadButton::Menu);  // does nothing
    press(PadButton::B);
    seconds(1);
    EXPECT_EQ(popups().GetTopKey(), 0);
    EXPECT_FALSE(AutoWired<SettingService>()->value->shadowEffect);
}

TEST_F(ProgressionTest, SkillTextsTellWhatALevelChanges) {
    openArea(WdAreaKey::Build(1, 1));
    auto row = [](WdSkillType type, int level, int count, float v1, float v2, float attackBoost) {
        auto rule = make<RuleSkill>();
        rule->type = type;
        rule->level = level;
        rule->maxLevel = 9;
        rule->count = count;
        rule->v1 = v1;
        rule->v2 = v2;
        rule->attackBoost = attackBoost;
        return rule;
    };
    auto harm = [](Ref<RuleSkill> rule, float chance, float duration) {
        rule->cc = make<RuleCc>();
        rule->cc->fireRate = chance;
        rule->cc->duration = duration;
        return rule;
    };
    using enum WdSkillType;
    struct Case {
        Ref<RuleSkill> from, to;
        std::string text;  // [...]: a value, {...}: its change
    } cases[] = {
        {{}, row(Bow, 1, 2, 0, 0, 0), "-At once: [2]\n"},
        {row(Bow, 2, 2, 0, 0, 20.2f), row(Bow, 3, 3, 0, 0, 19.8f), "-At once: [3]{(+1)}\n-Attack +[20%]\n"},
        {row(Bow, 2, 4, 0, 0, 0), row(Bow, 3, 3, 0, 0, 0), "-At once: [3]{(-1)}\n"},
        {row(Bone, 2, 1, 2, 0.25f, 0), row(Bone, 3, 1, 2, 0.3f, 0),
         "-At once: [1]\n-Bounces: [2]\n-Weaker with each bounce: [30%]{(+5%)}\n"},
        {{}, row(Gacha, 1, 1, 2, 0, 0), "-At once: [1]-[3]\n"},
        {row(LifeStolen, 1, 0, 1.5f, 0, 0), row(LifeStolen, 2, 0, 2, 0, 0), "-Life per hit: [2%]{(+0.5%)}\n"},
        {{},
         harm(row(MiniDisk, 1, 2, 0, 0, 0), 0.125f, 1.5f),
         "-At once: [2]\n-Keeps hurting for [1.5] s (chance [12%])\n"},
        {{}, harm(row(Ghost, 1, 0, 12, 0, 0), 0, 1.5f), "-Every [12.0] s nothing touches you for [1.5] s\n"},
        {{}, row(None, 1, 1, 1, 1, 1), ""},
    };
    WduSkillStatPresenter presenter;
    for (const Case& c : cases) {
        std::string text = presenter.GetStatText(c.to, c.from, false);
        for (auto [tag, open, close] :
             {std::tuple{"<color=\"#3B4FAE\">", '[', ']'}, {"<color=\"#26794A\">", '{', '}'}})
            for (size_t at; (at = text.find(tag)) != text.npos;) {
                text.replace(at, std::strlen(tag), 1, open);
                text.replace(text.find("</color>", at), 8, 1, close);
            }
        EXPECT_EQ(text, c.text);
    }
    for (const auto& [code, set] : BeanContainer::GetBean<RuleService>()->skills)
        if (code < 1000 && code != 27)  // the boulder tells nothing but its description
            EXPECT_NE(presenter.GetStatText(set->skills.at(1), {}, false), "") << code;
    EXPECT_EQ(presenter.GetSkillName(1, 3), "Wick Shot Lv.3");
    const int last = BeanContainer::GetBean<RuleService>()->skills.at(12)->maxLevel;
    EXPECT_THAT(presenter.GetStatText(12, last, false, false),
                testing::EndsWith(
                    "-<color=\"#9F572B\">(Evolved)</color> Attack power <color=\"#9F572B\">15%</color> \n"
                    "-<color=\"#9F572B\">(Evolved)</color> Faster skills <color=\"#9F572B\">10%</color> \n"));
    EXPECT_THAT(presenter.GetStatText(12, last - 1, false, false), testing::Not(HasSubstr("Evolved")));
}

TEST_F(ProgressionTest, EquipmentIsComparedWornAndThrownAway) {
    openArea(WdAreaKey::Build(1, 1));
    const Ref<WdItemService> items = BeanContainer::GetBean<WdItemService>();
    const WdHeroEntity& record = *hero().entity;
    auto add = [&](int code) { return items->AddItem(WdItemCategory::Normal, code, 1, 50); };
    const Ref<WdItemEntity> ring = add(181), sword = add(111), bow = add(102);
    open(WduPopupType::Hero);
    const auto& bag = popups().GetPopup<WduHeroPopup>(WduPopupType::Hero)->inventory->items;
    auto carried = [&] {
        std::vector<int> codes;
        for (const Ref<WduItemCell>& cell : bag)
            if (cell->item) codes.push_back(cell->item->code);
        return codes;
    };
    EXPECT_EQ(bag.size(), 10u);
    EXPECT_THAT(carried(), ElementsAre(181, 111, 102));

    // No ring is worn yet; the focus begins on the button
    click(bag[0]->node());
    EXPECT_FALSE(shown("Worn now"));
    press(Key::Enter);
    seconds(0.5);
    EXPECT_EQ(record.FindSlot(*ring), WdEquipSlotType::Ring1);
    EXPECT_THAT(carried(), ElementsAre(111, 102));

    // A second press in haste doesn't throw away what is worn
    for (int i = 0; i < 2; ++i) press(PadButton::A), seconds(0.4f);
    EXPECT_TRUE(shown("Worn now"));
    EXPECT_EQ(record.FindSlot(*sword), WdEquipSlotType::None);
    click("Wear");
    EXPECT_EQ(record.FindSlot(*sword), WdEquipSlotType::Weapon);

    click(bag[0]->node());
    click("Discard");
    EXPECT_THAT(carried(), IsEmpty());
    press(PadButton::Menu);
    seconds(0.5);
    EXPECT_EQ(popups().GetTopKey(), 0);
    EXPECT_EQ(world().state, WorldState::Play);
}

TEST_F(ProgressionTest, AHeroIsShownInNumbers) {
    openArea(WdAreaKey::Build(1, 1));
    open(WduPopupType::Hero);
    WduStatBox& box = *popups().GetPopup<WduHeroPopup>(WduPopupType::Hero)->statBox;
    auto rows = [&] {
        std::vector<std::string> texts;
        for (const WduStatCell* cell : box.node().allInChildren<WduStatCell>())
            if (cell->IsActive()) texts.push_back(cell->nameText->text + ": " + cell->valueText->text);
        return texts;
    };
    using enum WdStatType;
    auto skill = BeanContainer::GetBean<RuleService>()->GetSkill({1, 1});
    skill->attackBoost = 30;
    skill->cool = 1.5f;
    WdHeroEntity record;
    record.code = 1;
    record.skills = {{1, 1}};
    record.stats.all = {{PhysicalAttack, 10, 14},  {PhysicalAttack, 5}, {FireAttack, 3},
                        {UnitAttackBoost, 0.2f},   {Defense, 3, 4},     {DropBonus, 0.1f, 0.25f},
                        {LifeStolenPerHit, 0.125f}};
    record.stats.atkSpdBoost = 1.25f;
    record.stats.totalLife = 1234.5f;
    BeanContainer::GetBean<RuleService>()->hero.at(1)->speed = 2.5f;
    record.stats.moveSpdBoost = 1.2f;
    auto takesFocus = [&] { return box.items.front()->get<Button>()->focusable; };
    EXPECT_FALSE(takesFocus()) << "all is in view: the pad goes on to the bag";
    box.Display(record);
    frames();
    EXPECT_TRUE(takesFocus());
    EXPECT_THAT(rows(),
                ElementsAre("Attack: 34-43", "Fire: 7", "Pause between attacks: 1.2s", "Speed: 3",
                            "Life: 1,235", "Defence: 4", "More finds: 10-25%", "Life per hit: 12.5%"));
    EXPECT_EQ(box.content->size().y, 440);
}

class VillageGrowthTest : public ProgressionTest {
  protected:
    AutoWired<RuleService> rules;
    AutoWired<WdMaterialService> materials;

    void SetUp() override {
        ProgressionTest::SetUp();
        openTest();
        for (const auto& [owner, own] : rules->scripts) own->scripts.clear();  // nobody talks in between
        openArea(WdAreaKey::village);
        seconds(1);
    }
    void pay(int building) {
        for (const Ref<WdMaterialEntity>& m : rules->buildings.at(building)->recipe)
            materials->AddToChest(m->code, m->amount, true);
    }
};

TEST_F(VillageGrowthTest, ABuildingIsPutUpWorksAndGoesAgain) {
    constexpr int saw = 1, peg = 12, wood = 21;
    world().player()->AddUnlockedInScenario(saw);
    pay(saw);
    open(WduPopupType::Building);
    press(Key::Enter);  // what can be built comes first
    seconds(0.5);
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::Build));
    press(Key::Enter);
    seconds(1);
    EXPECT_EQ(popups().GetTopKey(), 0);
    EXPECT_FALSE(world().area->GetBuildingByCode(saw));
    Button& ok = *find("OK")->getInParents<Button>();
    for (int i = 0; i < 9 && !ok.interactable; ++i) {  // away from the square
        presenters().heroPresenter()->inputEvent->FireOnMove({1, -0.1f, 0}, false);
        seconds(0.2f);
    }
    picture("place");
    click("OK");
    const Ref<WdBuilding> building = world().area->GetBuildingByCode(saw);
    ASSERT_TRUE(building);
    EXPECT_FALSE(materials->GetAtChest(wood));

    // It makes pegs
    const auto& recipe = rules->materials.at(peg)->recipe;
    materials->AddToChest(recipe[0]->code, recipe[0]->amount, true);
    building->OnTarget(hero());
    ASSERT_TRUE(until([&] { return popups().GetTopKey() == int(WduPopupType::BuildingMenu); }));
    seconds(0.5);
    click("Peg");
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::Craft));
    click("Make");
    click("Make");  // nothing left for a second one
    EXPECT_EQ(building->entity->works.size(), 1u);
    EXPECT_FALSE(materials->GetAtChest(recipe[0]->code));
    hero().SetPosition(building->gatePos() - WdVec(0, 1));
    EXPECT_TRUE(until([&] { return shown("In the trunk: 1"); }, 6)) << "he has picked it up";
    materials->AddToChest(recipe[0]->code, 2 * recipe[0]->amount, true);
    Button& make = *popups().GetPopup<WduCraftPopup>(WduPopupType::Craft)->craftButton;
    EXPECT_TRUE(make.interactable);
    make.select();
    press(Key::Enter);
    seconds(0.4f);
    press(Key::Escape);  // while it is still being made
    seconds(1);
    EXPECT_EQ(building->entity->works.size(), 1u);
    EXPECT_TRUE(UiFocus::isIn(popups().GetTop()->GetMono().node())) << "keys choose what is made next";
    popups().HideAll();
    seconds(0.5);

    open(WduPopupType::Build, saw);
    EXPECT_FALSE(materials->HasEnough(rules->buildings.at(saw)->recipe));
    EXPECT_EQ(popups().GetPopup<WduBuildPopup>(WduPopupType::Build)->bdItem->icon->material.grey, 0)
        << "it stands there, whatever a second one costs";
    picture("remove");
    click("Remove");
    seconds(1);
    EXPECT_FALSE(world().area->GetBuildingByCode(saw));
}

TEST_F(VillageGrowthTest, BuildingsAreSortedByWhatCanBeDone) {
    auto set = [&](int code, int page, int max) {
        rules->buildings.at(code)->page = page;
        rules->buildings.at(code)->maxBuild = max;
    };
    for (const auto& [code, rule] : rules->buildings) rule->page = 0;
    set(1, 3, 1), set(2, 1, 1), set(3, 2, 2), set(4, 5, 1), set(6, 4, 1);
    for (int code : {1, 2, 3, 6}) world().player()->AddUnlockedInScenario(code);
    for (int code : {1, 3, 4, 6}) pay(code), pay(code);
    rules->buildings.at(2)->recipe = {make<WdMaterialEntity>()};
    rules->buildings.at(2)->recipe[0]->code = 81, rules->buildings.at(2)->recipe[0]->amount = 1;
    BeanContainer::GetBean<WdBuildingService>()->NewBuilding(WdAreaKey::village, 3, {1, 1});
    open(WduPopupType::Building);
    const auto& popup = *popups().GetPopup<WduBuildingPopup>(WduPopupType::Building);
    std::vector<int> codes;
    for (const Ref<WduBuildingItem>& item : popup.list->items) codes.push_back(item->code);
    EXPECT_THAT(codes, ElementsAre(1, 6, 3, 2, 4));
    EXPECT_EQ(popup.list->items.back()->nameLabel->text, "???");
    EXPECT_EQ(popup.list->items.back()->get<UiRect>()->anchoredPosition(), Vec2(0, -560));
    EXPECT_EQ(popup.list->content->size().y, 820);
}

TEST_F(VillageGrowthTest, AThingStaysChosenWhileTheTrunkFills) {
    for (int code : {21, 31, 41}) materials->AddToChest(code, 1, true);
    open(WduPopupType::Chest);
    const auto& cells = popups().GetPopup<WduChestPopup>(WduPopupType::Chest)->materialList->items;
    UiFocus::set(&cells[1]->node());
    materials->AddToChest(31, 4, true);  // it comes out of the kiln
    frames();
    EXPECT_EQ(UiFocus::get(), &cells[1]->node());
    EXPECT_EQ(cells[1]->countText->text, "x5");
}

TEST_F(VillageGrowthTest, AScrollIsReadOnceAndTaken) {
    constexpr int scroll = 81, building = 1;
    materials->AddToChest(scroll, 3, true);
    popups().OpenPopup(WduPopupType::Blueprint, scroll);
    frames(12);
    popups().GetPopup<PopupBase>(WduPopupType::Blueprint)->Hide();  // too early
    EXPECT_TRUE(materials->GetAtChest(scroll));
    seconds(0.5);
    click("Close");
    EXPECT_FALSE(materials->GetAtChest(scroll));
    EXPECT_TRUE(world().player()->IsUnlockedInScenario(building));
    seconds(0.5);
    EXPECT_TRUE(shown("New plan: Trestle Saw"));
    EXPECT_TRUE(popups().IsOpened(WduPopupType::Blueprint));
    seconds(2);
    tap(Vec2{360, 1200});
    seconds(1);
    EXPECT_FALSE(popups().IsOpened(WduPopupType::Blueprint));
}

TEST_F(VillageGrowthTest, CuriosArePutUpAndTakenDown) {
    const Ref<WdArtifactService> artifacts = BeanContainer::GetBean<WdArtifactService>();
    for (int code : {201, 202}) artifacts->NewArtifact(code);
    open(WduPopupType::Artifact);
    auto& popup = *popups().GetPopup<WduArtifactPopup>(WduPopupType::Artifact);
    EXPECT_TRUE(shown("Curios 2/30"));
    click(popup.inventory->items[1]->node());
    click("Put up");
    EXPECT_THAT(world().player()->artifacts, ElementsAre(202));
    EXPECT_EQ(popup.equipBoxes[0]->items[0]->code, 202);
    EXPECT_EQ(popup.inventory->items[1]->code, 0);
    click(popup.equipBoxes[0]->items[0]->node());
    click("Take down");
    EXPECT_THAT(world().player()->artifacts, IsEmpty());
}

TEST_F(VillageGrowthTest, PointsAreSpentInTheTree) {
    constexpr int saw = 1, soup = 6, tea = 9;
    WdPlayerEntity& player = *world().player();
    player.remainUnlockPoint = 1;
    player.AddUnlockedInScenario(saw);
    open(WduPopupType::Unlock);
    seconds(2.5);
    auto& box = *popups().GetPopup<WduUnlockPopup>(WduPopupType::Unlock)->pageBox;
    const auto& pages = box.pages;
    auto state = [&](int no) { return pages[1]->GetCell(rules->unlocks.at(no)->key())->state; };
    EXPECT_EQ(state(saw), WduUnlockState::Learned);
    EXPECT_EQ(state(soup), WduUnlockState::Opened);
    EXPECT_EQ(state(tea), WduUnlockState::Locked);
    EXPECT_TRUE(pages[1]->GetCell(rules->unlocks.at(soup)->key())->armR->active());
    EXPECT_TRUE(pages[0]->lockBox->node().active());
    EXPECT_EQ(UiFocus::get(), &pages[1]->GetCell(rules->unlocks.at(saw)->key())->node());

    // A finger turns the pages, also where it comes down on a node
    drag({500, 1080}, {100, 1080});
    seconds(0.6f);
    EXPECT_EQ(box.currentTab, 2u);
    EXPECT_EQ(box.get<UiRect>()->anchoredPosition().x, -445);
    click("Next");  // there is none
    EXPECT_EQ(box.currentTab, 2u);
    for (const auto& [size, x] : {std::pair(Vec2{1280, 720}, 0), {Vec2{720, 1280}, -445}}) {
        Input::resize(size);  // a wide window shows all pages
        seconds(0.5);
        EXPECT_EQ(box.get<UiRect>()->anchoredPosition().x, x);
        EXPECT_EQ(box.turner->active(), x != 0);
    }
    click("Prev");
    EXPECT_EQ(box.currentTab, 1u);

    click(pages[1]->GetCell(rules->unlocks.at(soup)->key())->node());
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::UnlockInfo));
    EXPECT_TRUE(shown("Comes after"));  // the saw is learned already
    press(PadButton::Menu);             // closes the node, not the tree
    seconds(0.7f);
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::Unlock));
    EXPECT_TRUE(popups().GetPopup<WduUnlockPopup>(WduPopupType::Unlock)->isShown());
    click(pages[1]->GetCell(rules->unlocks.at(soup)->key())->node());
    press(Key::Enter);
    press(Key::Escape);  // too late to think better of it
    seconds(3);
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::Unlock));
    EXPECT_TRUE(player.IsUnlockedInScenario(soup));
    EXPECT_EQ(player.remainUnlockPoint, 0);
    EXPECT_EQ(state(tea), WduUnlockState::Opened);

    click(pages[1]->GetCell(rules->unlocks.at(tea)->key())->node());
    expectLog("No points left");
    click("Learn");
    EXPECT_TRUE(shown("No points left"));
    EXPECT_FALSE(player.IsUnlockedInScenario(tea));

    // Who knows it already doesn't wait
    click("OK");
    popups().HideAll();
    seconds(1);
    popups().OpenPopup(WduPopupType::Unlock);
    seconds(0.2f);
    EXPECT_EQ(UiFocus::get(), &pages[1]->GetCell(rules->unlocks.at(saw)->key())->node());
    picture("at once");
}

TEST_F(VillageGrowthTest, ARiddleOpensAPageForGood) {
    open(WduPopupType::Unlock);
    seconds(2.5);
    auto& box = *popups().GetPopup<WduUnlockPopup>(WduPopupType::Unlock)->pageBox;
    box.SetTab(0);
    seconds(1);
    for (WduRollingButton* roll : box.pages[0]->node().allInChildren<WduRollingButton>())
        while (!roll->IsUnlocked()) roll->OnClickButton();
    // Put away while it opens, it goes on the next time
    seconds(0.3f);
    popups().HideAll();
    seconds(2);
    open(WduPopupType::Unlock);
    seconds(5);
    EXPECT_FALSE(box.pages[0]->lockBox->node().active());
    EXPECT_TRUE(box.pages[0]->body->node().active());
    EXPECT_TRUE(
        BeanContainer::GetBean<WdHistoryService>()->HasActionHistory(WdActionHistoryType::GuideBook2Page1));
}

TEST_F(ProgressionTest, OldAcquaintancesComeToTheRing) {
    openArea(WdAreaKey::Build(99, 1));
    seconds(1);
    auto& kills = BeanContainer::GetBean<AccountService>()->account->killCounts;
    kills = {{110, 3}, {105, 0}};
    open(WduPopupType::Gym);
    const auto& items = popups().GetPopup<WduGymPopup>(WduPopupType::Gym)->list->items;
    auto item = [&](int code) {
        return std::ranges::find(items, code, [](const auto& item) { return item->unit.rule->code; })->get();
    };
    for (const Ref<WduGymItem>& shown : items)
        EXPECT_TRUE(shown->unit.rule->code >= 100 && shown->unit.rule->code < 300);
    EXPECT_TRUE(item(105)->adsIcon->active());
    click(item(115)->node());  // never met
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::Gym));
    for (int round = 0; round < 2; ++round) {  // the second replaces the first
        if (round) open(WduPopupType::Gym);
        click(item(110)->node());
        EXPECT_EQ(popups().GetTopKey(), 0);
        EXPECT_EQ(world().state, WorldState::Play);
        ASSERT_EQ(world().area->enemies.size(), 1u);
        EXPECT_EQ(world().area->enemies.begin()->second->code(), 110);
    }
}
