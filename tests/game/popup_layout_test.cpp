// What every popup owes its reader: texts that fit, and buttons that a pad reaches.
#include "engine/ui/Button.hpp"
#include "game/app/CommonAlertBox.hpp"
#include "game/app/TextLocale.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/progression/WduCraftPopup.hpp"
#include "game/progression/WduPartyUpgradePopups.hpp"
#include "game/progression/WduSkillPopups.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

/// Trees, skills and cast.
class PopupLayoutTest : public WorldTest {
  protected:
    using Popups = std::vector<std::pair<WduPopupType, PopupParam>>;
    AutoWired<RuleService> rules;

    void SetUp() override {
        WorldTest::SetUp();
        openArea(WdAreaKey::partyVillage);
        seconds(1);
        WdPlayerEntity& player = *world().player();
        player.asset.coin = 1234567;
        world().eventBus->onCoinUpdated.Fire();
        player.NeedBattleBook().battleTime = 3671;
        player.NeedBattleBook().killCount = 123456;
        player.NeedBattleBook().heroStats = {make<WdHeroStatistics>()};
        player.NeedBattleBook().heroStats.front()->damage = 617280;
        for (int code : {12, 102, 107}) player.AddUnlockedInParty(code);
        for (int code : {11, 12, 13, 14}) player.AddPartyCard(code);
    }
    /// Each with something in it.
    virtual Popups all() const {
        using enum WduPopupType;
        const auto skill = [](WdSkillKey key) { return WduSkill2StatPopupData::Build(key, false, false); };
        const auto upgrade = [](int level) {
            return WduPartyUpgradeDetailPopupData::Build({102, level}, level < 5);
        };
        return {
            {Unlock, {}},
            {UnlockInfo, rules->unlocks.at(18)},
            {UnlockInfo, rules->unlocks.at(1)},
            {PartyUnlock, {}},
            {PartyUnlockInfo, 12},
            {NewSkill2, {}},
            {SkillStat2, skill({12, 3})},
            {SkillStat2, skill({103, 2})},
            {PartyHero, {}},
            {PartyHeroDetail, 12},
            {PartyHeroDetail, 11},
            {PartyHeroDetail, 26},  // its card is still missing
            {PartyHeroLevelUp, 11},
            {PartyUpgrade, {}},
            {PartyUpgradeDetail, upgrade(2)},
            {PartyUpgradeDetail, upgrade(5)},
            {PartyCardBook, {}},
            {PartyMode, {}},
            {StartParty, {}},
            {PartyWrapUp, {}},
            {PartyHeroStatistics, {}},
        };
    }
    /// Texts fit in every language.
    void read();
    void read(const SceneNode& panel) const;
    /// A pad reaches every button, and begins at a useful one.
    void walk();
    /// B of a pad leaves it, unless something has to be chosen.
    void leave();
    /// A question that comes up while a popup opens gives the pad back to it.
    void ask();

  private:
    void each(const std::function<void(PopupBase& popup)>& look) {
        using enum WduPopupType;
        WduPopups& popups = *presenters().ui()->popups;
        for (const auto& [type, param] : all()) {
            SCOPED_TRACE(rec::enumName(type));
            popups.OpenPopup(type, param);
            seconds(type == Unlock || type == PartyUnlock || type == About ? 2 : 1.1f);
            ASSERT_EQ(popups.GetTopKey(), int(type));
            PopupBase& popup = *popups.GetPopup<PopupBase>(type);
            look(popup);
            popup.Hide();
            seconds(0.6f);
        }
    }
};

void PopupLayoutTest::read(const SceneNode& panel) const {
    constexpr float tolerance = 13;  // the room above and below tall scripts is empty
    EXPECT_LE(panel.get<UiRect>()->size().y, 1280) << "higher than the screen";
    for (const Text* text : panel.allInChildren<Text>()) {
        const Vec2 box = text->get<UiRect>()->size();
        EXPECT_LE(text->preferredHeight(), box.y + tolerance) << text->plain();
        EXPECT_FALSE(text->wrap && text->cutsWords()) << text->plain();
        const bool oneLine = !text->wrap || text->node().parent()->get<Button>();
        if (oneLine) EXPECT_LE(text->preferredWidth(), box.x + 1) << text->plain();
    }
}

void PopupLayoutTest::read() {
    const AutoWired<StringBundleService> texts;
    for (const std::string& language : texts->supportLangs) {
        SCOPED_TRACE(language);
        texts->settingService->value->language = language;
        TextLocale::RefreshAll();
        read(presenters().ui()->dashboard->node());
        each([this](PopupBase& popup) { read(popup.node()); });
        for (AlertBoxType type : {AlertBoxType::Ok, AlertBoxType::OkCancel, AlertBoxType::YesNo,
                                  AlertBoxType::Retry, AlertBoxType::Update, AlertBoxType::RetryCancel}) {
            SCOPED_TRACE(rec::enumName(type));
            const auto answer = App::mainUI->ShowAlertKey("error.code.500", type);
            seconds(0.6f);  // until it may be answered
            CommonAlertBox& box = *App::mainUI->currentCommonAlert;
            read(box.node());
            press(Key::Enter);
            ASSERT_TRUE(until([&] { return answer.done(); }));
        }
    }
}

void PopupLayoutTest::walk() {
    each([](PopupBase& popup) {
        SceneNode* first = UiFocus::get();
        ASSERT_TRUE(first);
        std::set<SceneNode*> reached{first};
        for (std::vector<SceneNode*> next{first}; !next.empty();) {
            SceneNode* from = next.back();
            next.pop_back();
            for (int direction = 0; direction < 4; ++direction) {
                UiFocus::set(from);
                UiFocus::move(UiFocus::Direction(direction));
                if (reached.insert(UiFocus::get()).second) next.push_back(UiFocus::get());
            }
        }
        for (Button* button : popup.node().allInChildren<Button>())
            if (button->enabled() && button->interactable && button->focusable)
                EXPECT_TRUE(reached.count(&button->node())) << button->node().name;
    });
}

void PopupLayoutTest::leave() {
    each([this](PopupBase& popup) {
        press(PadButton::B);
        seconds(1);
        const auto type = WduPopupType(popup.GetKey());
        EXPECT_EQ(popup.isShown(),
                  type == WduPopupType::PartyMode || type == WduPopupType::NewGameModeSelect);
    });
}

void PopupLayoutTest::ask() {
    WduPopups& popups = *presenters().ui()->popups;
    for (const int later : {-1, 0, 1, 9})
        for (const auto& [type, param] : all()) {
            SCOPED_TRACE(str(rec::enumName(type), ", asked ", later, " frames later"));
            if (later < 0) App::mainUI->ShowAlert("?", AlertBoxType::Ok);
            popups.OpenPopup(type, param);
            frames(std::max(0, later));
            if (later >= 0) App::mainUI->ShowAlert("?", AlertBoxType::Ok);
            seconds(2);
            PopupBase& popup = *popups.GetPopup<PopupBase>(type);
            EXPECT_FALSE(UiFocus::isIn(popup.node()));
            press(PadButton::A);
            seconds(1);
            EXPECT_FALSE(App::mainUI->currentCommonAlert);
            EXPECT_TRUE(popup.isShown());
            EXPECT_TRUE(UiFocus::isIn(popup.node()));
            popup.Hide();
            EXPECT_TRUE(until([] { return !App::mainUI->HasPopup(); }, 2));
        }
}

/// What the village offers, and runs.
class VillageLayoutTest : public PopupLayoutTest {
  protected:
    WdUnitKey kennel;
    Ref<WdItemEntity> bow;  // as strong as the one that is worn

    void SetUp() override {
        WorldTest::SetUp();
        openTest();
        for (const auto& [owner, own] : rules->scripts) own->scripts.clear();  // nobody talks in between
        openArea(WdAreaKey::village);
        setAddresses();
        seconds(1);
        for (int code : {1, 5}) world().player()->AddUnlockedInScenario(code);
        const auto buildings = BeanContainer::GetBean<WdBuildingService>();
        kennel = {WdUnitType::Building, buildings->NewBuilding(WdAreaKey::village, 5, {1, 1})->no};
        for (int code : {21, 31, 41, 201})
            BeanContainer::GetBean<WdMaterialService>()->AddToChest(code, 9, true);
        for (bool worn : {true, false}) {
            bow = BeanContainer::GetBean<WdItemService>()->AddItem(WdItemCategory::Rare, 103, 8, 100);
            bow->magics = {{1, 99}, {2, 99}, {3, 99}, {4, 99}, {5, 99}, {6, 99}};
            if (worn) BeanContainer::GetBean<WdHeroService>()->EquipItem(1, WdEquipSlotType::Weapon, *bow);
        }
    }
    Popups all() const override {
        using enum WduPopupType;
        WduCraftTarget pickaxe;
        pickaxe.type = WdResourceType::Pickaxe;
        pickaxe.code = 2;
        return {{Chest, {}},
                {Tile, {}},
                {MaterialInfo, 21},
                {Hero, {}},
                {ItemStat, bow},
                {DeckAds, {}},
                {Artifact, {}},
                {ArtifactStat, 201},
                {Building, {}},
                {Build, 1},
                {Build, 5},  // it stands already
                {BuildingInfo, kennel},
                {BuildingLevelUp, BeanContainer::GetBean<WdBuildingService>()->GetBuilding(kennel.no)},
                {Craft, pickaxe},
                {StartDungeon, WdAreaKey::Build(2, 1)},
                {GameHistory, {}},
                {GameHistoryDetail, {}},
                {NewGameModeSelect, {}},
                {About, {}},
                {Setting, {}},
                {Account, {}},
                {Gym, {}}};
    }
};

TEST_F(PopupLayoutTest, TextsFitInEveryLanguage) { read(); }
TEST_F(PopupLayoutTest, APadReachesEveryButton) { walk(); }
TEST_F(PopupLayoutTest, APadLeavesThem) { leave(); }
TEST_F(PopupLayoutTest, AQuestionGivesThePadBack) { ask(); }
TEST_F(VillageLayoutTest, TextsFitInEveryLanguage) { read(); }
TEST_F(VillageLayoutTest, APadReachesEveryButton) { walk(); }
TEST_F(VillageLayoutTest, APadLeavesThem) { leave(); }
TEST_F(VillageLayoutTest, AQuestionGivesThePadBack) { ask(); }
