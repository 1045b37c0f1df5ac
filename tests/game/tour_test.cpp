/*
 * Opens popups of the running game one after another, several of them in two or three languages,
 * and takes pictures of what is on the screen. Little is asserted: open checks that the wanted
 * popup lies on top, and the rest is for the eye. A test enters an area, puts skills, items,
 * materials or kill counts where the popups will look for them, then repeats say, open and
 * picture, with HideAll before the next round. Data and language have to be set before a popup
 * opens. The seconds in between let popups come and go, so that a picture doesn't catch them
 * halfway.
 */
#include "game/app/TextLocale.hpp"
#include "game/base/SettingService.hpp"
#include "game/app/Bec.hpp"
#include "game/progression/WduSkillPopups.hpp"
#include "game/progression/WduPartyUnlockPopup.hpp"
#include "game/progression/WduUnlockPopup.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/AccountService.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdTileWork.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/area/WduCraftTarget.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"
namespace {
class TourTest : public WorldTest {
  protected:
    void SetUp() override {
        // With WIDE in the environment the engine is started here, wide and offscreen, ahead of
        // the base set-up. Later tests find the renderer running and skip this.
        if (getenv("WIDE") && !Renderer::started()) Engine::start({.width = 1280, .height = 720, .offscreen = true, .sound = false, .ownClock = true});
        WorldTest::SetUp();
        Bec::instance.Clear();
    }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    // A failed ASSERT leaves only this helper, not the test that called it, so a popup that didn't
    // come up is reported and the pictures go on.
    void open(WduPopupType type, PopupParam param = {}) {
        popups().OpenPopup(type, param);
        seconds(0.5);
        ASSERT_EQ(popups().GetTopKey(), int(type));
    }
    void click(const std::string& nameOrText) {
        Bec::instance.Clear();
        tap(nameOrText);
        seconds(0.5);
    }
};


// The setting is written first, so that the refresh finds the new language.
void say(const char* language) {
    BeanContainer::GetBean<SettingService>()->value->language = language;
    TextLocale::RefreshAll();
}
TEST_F(TourTest, Skills) {
    openArea(WdAreaKey::Build(1, 1));
    seconds(2);
    hero().entity->skills = {{1, 1}, {2, 3}, {4, 6}, {101, 2}, {104, 1}};
    hero().entity->skillPoint = 1;
    for (const char* language : {"en", "de", "ko"}) {
        say(language);
        open(WduPopupType::NewSkill2);
        // The language is part of the name, as in "1en", "1de" and "1ko", so that the rounds don't
        // overwrite each other's pictures.
        picture(str("1", language));
        open(WduPopupType::SkillStat2, WduSkill2StatPopupData::Build({2, 4}, true, true));
        picture(str("2", language));
        popups().HideAll();
        seconds(0.5);
    }
    // The loop has left the language at "ko", so this picture and the next are Korean. Neither 12
    // nor 103 is among the hero's skills set above.
    open(WduPopupType::SkillStat2, WduSkill2StatPopupData::Build({12, 3}, true, true));
    picture("3evo");
    open(WduPopupType::SkillStat2, WduSkill2StatPopupData::Build({103, 3}, true, true));
    picture("4target");
}
TEST_F(TourTest, Hero) {
    openArea(WdAreaKey::Build(1, 1));
    seconds(2);
    const Ref<WdItemService> items = BeanContainer::GetBean<WdItemService>();
    const Ref<WdHeroService> heroes = BeanContainer::GetBean<WdHeroService>();
    for (int code : {111, 151, 181}) {
        // The slot follows from the type in the item's rule, and the first that fits is taken. A
        // code without a rule would throw at this point.
        Ref<WdItemEntity> item = items->AddItem(WdItemCategory::Rare, code, 4, 50);
        heroes->EquipItem(1, WdItemService::GetTargetSlots(BeanContainer::GetBean<RuleService>()->items.at(code)->type)[0], *item);
    }
    Ref<WdItemEntity> last;
    // The remainder spreads the categories: 102 and 156 give 1, 152 and 176 give 3. These only
    // fill the bag, as `last` is overwritten below and the stat popup shows item 103.
    for (int code : {102, 152, 156, 176}) last = items->AddItem(WdItemCategory(code % 3 + 1), code, 7, 80);
    last = items->AddItem(WdItemCategory::Rare, 103, 12, 80);
    for (const char* language : {"en", "de", "ko"}) {
        say(language);
        open(WduPopupType::Hero);
        picture(str("1", language));
        open(WduPopupType::ItemStat, last);
        picture(str("2", language));
        popups().HideAll();
        seconds(0.5);
    }
    hero().entity->skills = {{1, 1}};
    world().AddHelper(12, {0, 0});
    open(WduPopupType::HeroParty);
    picture("3party");
}
TEST_F(TourTest, Village) {
    openArea(WdAreaKey::village);
    seconds(2);
    const Ref<WdMaterialService> mats = BeanContainer::GetBean<WdMaterialService>();
    const Ref<RuleService> rules = BeanContainer::GetBean<RuleService>();
    int n = 3;
    // The amount grows only for materials that are really added: the first gets 6, the next 9,
    // then 12, so that the numbers in the chest differ.
    for (const auto& [code, rule] : rules->materials) if (code < 110 || code == 245) mats->AddToChest(code, n += 3, false);
    for (int code : {1, 2, 3, 4, 5, 6}) world().player()->AddUnlockedInScenario(code);
    // Codes that the table doesn't have are passed over, so the list may name more than there are.
    for (int code : {201, 202, 203, 211, 221, 231}) if (rules->artifacts.find(code)) BeanContainer::GetBean<WdArtifactService>()->NewArtifact(code);
    const Ref<WdBuildingEntity> house = BeanContainer::GetBean<WdBuildingService>()->NewBuilding(WdAreaKey::village, 1, {10, 10});
    // One round through the village popups in one language. Letters that follow each other without
    // close() lie on top of one another, such as b over a, and the close after them takes both
    // away.
    auto all = [&](const std::string& lang) {
        say(lang.c_str());
        auto one = [&](const char* name, WduPopupType type, PopupParam param = {}) {
            open(type, param);
            picture(str(name, lang));
        };
        auto close = [&] { popups().HideAll(); seconds(0.5); };
        one("a", WduPopupType::Chest);
        one("b", WduPopupType::MaterialInfo, 22);
        close();
        one("c", WduPopupType::Tile);
        close();
        one("d", WduPopupType::Craft, WduCraftTarget{make<WdBuilding>(house), WdResourceType::Material, 22});
        close();
        one("e", WduPopupType::Craft, WduCraftTarget{nullptr, WdResourceType::Pickaxe, 2});
        close();
        one("f", WduPopupType::Building);
        one("g", WduPopupType::Build, 2);
        close();
        one("h", WduPopupType::BuildingInfo, WdUnitKey{WdUnitType::Building, house->no});
        // This makes another building 5 in each round, three in the whole test, while h shows the
        // one house made at the start.
        one("i", WduPopupType::BuildingLevelUp, BeanContainer::GetBean<WdBuildingService>()->NewBuilding(WdAreaKey::village, 5, {1, 1}));
        close();
        one("j", WduPopupType::Artifact);
        one("k", WduPopupType::ArtifactStat, 202);
        close();
        one("l", WduPopupType::Blueprint, 81);
        close();
        seconds(3);
        tap(Vec2{360, 1200});
        seconds(1);
        close();
        seconds(3);
    };
    all("en");
    all("de");
    all("ko");
}
TEST_F(TourTest, Build) {
    openArea(WdAreaKey::village);
    seconds(2);
    const Ref<WdMaterialService> mats = BeanContainer::GetBean<WdMaterialService>();
    for (int code : {21, 13, 22, 12, 14, 245, 42, 32, 33}) mats->AddToChest(code, 60, false);
    for (int code : {1, 2, 3, 4, 5, 6}) world().player()->AddUnlockedInScenario(code);
    // Building 1 comes last and has to be standing after the loop, because the menu below is
    // opened by targeting it.
    for (int code : {5, 1}) {
        open(WduPopupType::Build, code);
        press(Key::Enter);
        seconds(1);
        picture(str("0", code));
        presenters().heroPresenter()->inputEvent->FireOnMove({1, 0, 0}, false);
        seconds(0.5);

        picture(str("1", code));
        tap("OK");
        seconds(1);
        picture(str("2", code));
        // The next placing starts with the hero three units further to the right, away from the
        // house just built.
        hero().SetPosition(hero().pos() + WdVec{3, 0});
    }
    world().area->GetBuildingByCode(1)->OnTarget(hero());
    seconds(4);
    picture("3menu");
    popups().HideAll();
    seconds(1);
    presenters().areaPresenter()->tileWork->Construct(WdApTilemap::Deck, mats->GetAtChest(14));
    seconds(1);
    picture("4deck");
}
TEST_F(TourTest, Tree) {
    openArea(WdAreaKey::village);
    // Emptied before time runs on, so that no script of the tables can start and cover the
    // pictures.
    for (const auto& [owner, own] : AutoWired<RuleService>()->scripts) own->scripts.clear();
    seconds(2);
    for (int code : {1, 6, 4, 2}) world().player()->AddUnlockedInScenario(code);
    world().player()->remainUnlockPoint = 3;
    say("en");
    popups().OpenPopup(WduPopupType::Unlock);
    seconds(3);
    picture("1");
    cast<WduUnlockPopup>(popups().GetTop())->pageBox->SetTab(0);
    seconds(1);
    picture("2");
    cast<WduUnlockPopup>(popups().GetTop())->pageBox->SetTab(1);
    open(WduPopupType::UnlockInfo, AutoWired<RuleService>()->unlocks.at(32));
    picture("3");
    press(Key::Enter);
    // Three pictures of the animation, about 0.7, 1.4 and 2.1 seconds after the key.
    for (int i = 0; i < 3; ++i) { seconds(0.7); picture(str("4learn", i)); }
    seconds(2);
    picture("5");
    open(WduPopupType::UnlockInfo, AutoWired<RuleService>()->unlocks.at(33));
    picture("6");
}
TEST_F(TourTest, PartyTree) {
    openArea(WdAreaKey::partyVillage);
    seconds(2);
    for (int code : {11, 12, 15, 70, 71}) world().player()->AddUnlockedInParty(code);
    popups().OpenPopup(WduPopupType::PartyUnlock);
    seconds(3);
    picture("1");
    cast<WduPartyUnlockPopup>(popups().GetTop())->pageBox->SetTab(1);
    seconds(1);
    picture("2");
    // Code 12 is one of those unlocked above. This popup takes the bare code, whereas UnlockInfo
    // is given the row of the rules.
    open(WduPopupType::PartyUnlockInfo, 12);
    picture("3");
}
TEST_F(TourTest, Gym) {
    openArea(WdAreaKey::Build(99, 1));
    seconds(2);
    auto& kills = BeanContainer::GetBean<AccountService>()->account->killCounts;
    // `kills` is a reference, so this writes to the account itself. The counts are 1, 2, 3, 0 and
    // 2; 204 thus has an entry that says zero.
    for (int code : {105, 110, 115, 204, 290}) kills[code] = code % 4;
    for (const char* l : {"en", "de"}) {
        say(l);
        open(WduPopupType::Gym);
        picture(str("1", l));
        popups().HideAll();
        seconds(0.5);
        open(WduPopupType::GameHistory);
        picture(str("2", l));
        open(WduPopupType::GameHistoryDetail);
        picture(str("3", l));
        popups().HideAll();
        seconds(0.5);
        open(WduPopupType::NewGameModeSelect);
        picture(str("4", l));
        popups().HideAll();
        seconds(0.5);
    }
}
}  // namespace
