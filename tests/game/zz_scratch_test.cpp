/*
 * Drives the game through hand-picked situations and takes pictures, or prints "@@" lines, for a
 * person to look at; the cases assert nothing themselves. A case opens an area, sets up hero,
 * player or pop-up directly, and lets game time pass with seconds before each picture so that
 * movements can finish. Pop-ups are opened one at a time and hidden again before the next. The
 * language is a shared setting, so it stays as last chosen until a case sets another.
 */
#include "engine/core.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/CommonAlertBox.hpp"
#include "game/app/TextLocale.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/scenery/WdProvingGround.hpp"
#include "game/story/WduBookPopups.hpp"
#include "game/story/PaperBook.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

class ZzScratch : public WorldTest {
  protected:
    void SetUp() override { WorldTest::SetUp(); expectLog(""); }
    // Changes the shared setting first and refreshes the texts after it. Nothing sets the old
    // language back.
    void language(const std::string& l) {
        AutoWired<StringBundleService>()->settingService->value->language = l;
        TextLocale::RefreshAll();
    }
};

TEST_F(ZzScratch, Gates) {
    // These floors are in act 101. For each, the fight is ended by killing the enemies, then the
    // gates are visited.
    for (int floor : {2, 7, 12, 17}) {
        openArea(WdTrial::ReadKey(str("Act101_", floor, "_Battle")));
        seconds(1.5);
        if (floor == 2) picture("start");
        if (floor != 2) picture(str("statue", floor));
        for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world().area->enemies)) enemy->Kill();
        seconds(2.5);
        // The second round reaches enemies that joined the area in the 2.5 seconds since the
        // first.
        for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world().area->enemies)) enemy->Kill();
        seconds(2);
        // Counts the gates of one floor, so that pictures are named gate7_0, gate7_1 and so on.
        int n = 0;
        for (const auto& [no, thing] : WdArea::Units<WdObject>(world().area->objects)) {
            // Gates with a code below 260 are passed over, as are all other objects.
            if (thing->rule->type != WdObjectType::Gate || thing->code() < 260) continue;
            // Stands the hero 1.2 below the gate on the y axis before its picture is taken.
            hero().SetPosition(thing->gatePos() + WdVec(0, -1.2f));
            seconds(1.5);
            picture(str("gate", floor, "_", n++));
        }
    }
}

TEST_F(ZzScratch, Coins) {
    openArea(WdAreaKey::partyVillage);
    world().player()->asset.coin = 1234567;
    // The coins were written straight into the asset, so the event is fired by hand for whoever
    // shows them.
    world().eventBus->onCoinUpdated.Fire();
    for (int code : {12, 102, 107}) world().player()->AddUnlockedInParty(code);
    for (int code : {11, 12, 13, 14}) world().player()->AddPartyCard(code);
    seconds(2);
    picture("hud");
    hero().SetPosition({5, 9});
    seconds(2);
    picture("sky1");
    seconds(4);
    picture("sky2");
    WduPopups& popups = *presenters().ui()->popups;
    for (const char* l : {"en", "ja"}) {
        language(l);
        // Code 12 is in the unlocked list above and 11 isn't, while both were given as cards, so
        // the two pictures cover both cases.
        popups.OpenPopup(WduPopupType::PartyHeroDetail, 12);
        seconds(1.2f);
        picture(str("cast_", l));
        popups.GetTop()->Hide();
        // Gives the pop-up time to close before the same type is opened again.
        seconds(1);
        popups.OpenPopup(WduPopupType::PartyHeroDetail, 11);
        seconds(1.2f);
        picture(str("lead_", l));
        popups.GetTop()->Hide();
        seconds(1);
    }
    for (const char* l : {"ko", "de"}) {
        language(l);
        popups.OpenPopup(WduPopupType::Setting);
        seconds(1.2f);
        picture(str("settings_", l));
        popups.GetTop()->Hide();
        seconds(1);
        auto a = App::mainUI->ShowAlertKey("error.code.500", AlertBoxType::OkCancel);
        seconds(0.5f);
        picture(str("alert_", l));
        // The alert is closed through its own button; GetTop is used here for pop-ups.
        App::mainUI->currentCommonAlert->OnClickOk();
        seconds(0.5f);
    }
}

TEST_F(ZzScratch, Books) {
    openArea(WdAreaKey::village);
    seconds(1);
    WduPopups& popups = *presenters().ui()->popups;
    // Goes through the supported languages and the three books and prints the texts whose used
    // size differs from the size set for them.
    for (const std::string& l : AutoWired<StringBundleService>()->supportLangs) {
        language(l);
        for (WduPopupType type : {WduPopupType::Book1, WduPopupType::Book2, WduPopupType::Book3}) {
            popups.OpenPopup(type);
            seconds(1.3f);
            auto& book = *popups.GetPopup<WduBookPopup>(type);
            for (Text* text : book.papers->node().allInChildren<Text>(true)) {
                // A text shown at its set size fits and needs no line in the output.
                if (text->usedDot() == text->dot) continue;
                const Vec2 size = text->get<UiRect>()->size();
                const float small = text->smallDot;
                // The height and the cut words are measured with smallDot at 0. The old value is
                // kept aside and put back below, so the open book isn't left changed.
                text->smallDot = 0;
                std::cerr << "@@ " << l << ' ' << rec::enumName(type) << " needs " << text->preferredHeight() << " of " << size.y
                          << " cuts " << text->cutsWords() << " : " << text->plain().substr(0, 40) << "\n";
                text->smallDot = small;
            }
            popups.GetTop()->Hide();
            seconds(0.7f);
        }
    }
}

TEST_F(ZzScratch, Ring) {
    openArea(WdAreaKey::Build(99, 1));
    seconds(2);
    // Replaces the whole table of kills before the pop-up opens.
    AutoWired<AccountService>()->account->killCounts = {{2999, 2}, {105, 3}};
    WduPopups& popups = *presenters().ui()->popups;
    for (const char* l : {"en", "ru", "de"}) {
        language(l);
        popups.OpenPopup(WduPopupType::Gym);
        seconds(1.2f);
        picture(str("list_", l));
        popups.GetTop()->Hide();
        seconds(0.8f);
    }
    // The loop above ended in German, and the tap below looks for an English name.
    language("en");
    popups.OpenPopup(WduPopupType::Gym);
    seconds(1.2f);
    tap("Noon");
    seconds(0.5f);
    picture("noon");
    for (SceneNode* root : Scenes::roots())
        for (Button* b : root->allInChildren<Button>())
            if (b->node().name.starts_with("Enemy") && b->activeInScene()) { tap(place(b->node())); break; }
    // Five pictures at steps of 1.5 seconds cover the first 7.5 seconds after the tap.
    for (int i = 0; i < 5; ++i) {
        seconds(1.5f);
        picture(str("overcast", i));
    }
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world().area->enemies)) { std::cerr << "@@ enemy " << enemy->code() << "\n"; enemy->Kill(); }
    seconds(4);
    picture("after");
    std::cerr << "@@ area " << world().area->key().ToString() << " clear log " << "\n";
}

TEST_F(ZzScratch, Ending) {
    openArea(WdAreaKey::village);
    seconds(1);
    resize(2560, 1080);
    presenters().ui()->popups->OpenPopup(WduPopupType::Ending);
    // Covers 44 seconds in steps of 2. Numbering from 10 gives wide10 to wide31, which sort by
    // name in the order taken.
    for (int i = 0; i < 22; ++i) {
        seconds(2);
        picture(str("wide", i + 10));
    }
    // Back to the upright format, so the wide one doesn't outlast the pictures.
    resize(720, 1280);
}

TEST_F(ZzScratch, Mirage) {
    openArea(WdAreaKey::Build(99, 1));
    seconds(2);
    // The area is emptied before 435 is put 3 above the hero on the y axis.
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world().area->enemies)) enemy->Kill();
    seconds(1);
    WdProvingGround::Put(world(), 435, hero().pos() + WdVec(0, 3), false);
    seconds(1);
    picture("mirage");
}
