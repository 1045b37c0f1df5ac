/*
 * Gives developers short cuts into the game: a menu of jumps and gifts, a frame rate display, a
 * popup that switches developer mode on and one that takes typed commands. They meet in
 * settingService->isDev, which the password popup sets and the frame counter and the command popup
 * read. The menu turns its table of rows into a WduMenuDataSet and gets the key of the picked row
 * back through onSelect. Menu and commands share addCoins and WduDevMenu::Reset.
 */
#include "game/worldui/WduDevTools.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduAccountPopup.hpp"
#include "game/worldui/WduMenuPopup.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduSettingPopup.hpp"

REGISTER(WduDevMenu);
REGISTER(WduFrameCounter);
REGISTER(WduDevPasswordPopup);
REGISTER(WduDevCheatPopup);
CALLABLE(WduDevCheatPopup, OnClickCommand);

namespace {
// The numbers travel as plain ints through WduMenuData::key and come back in OnSelectMenu, so each
// must stay unique.
enum class Row {
    Gym = 1,
    Tube = 3,
    Ending = 4,
    Deck = 5,
    Cheat = 6,
    Reset = 7,
    DeckAds = 9,
    NewScenario = 10,
    Gold = 11,
    History = 12,
    Consent = 21
};
// The order here is the order on the screen, whatever the numbers. A row may stand twice, as Gold
// does: both carry the same key and do the same.
constexpr std::pair<Row, const char*> rows[] = {{Row::Gym, "GYM"},
                                                {Row::History, "HISTORY"},
                                                {Row::Gold, "GOLD 10000"},
                                                {Row::Tube, "TUBE"},
                                                {Row::Ending, "ENDING"},
                                                {Row::Deck, "GET DECK"},
                                                {Row::DeckAds, "GET DECK BY ADS"},
                                                {Row::Consent, "CONSENT RESET"},
                                                {Row::Cheat, "CHEAT"},
                                                {Row::Gold, "GOLD 10000"},
                                                {Row::NewScenario, "NEW SCENARIO"},
                                                {Row::Reset, "RESET"}};

// Adds to what the player has, then fires the event by which listeners learn of the new sum.
void addCoins(World& world, int coins) {
    world.player()->asset.coin += coins;
    world.eventBus->onCoinUpdated.Fire();
}
}  // namespace

// --- The menu

void WduDevMenu::Display() {
    auto set = make<WduMenuDataSet>();
    for (const auto& [row, label] : rows) set->menus.push_back(WduMenuData::Build(int(row), label));
    set->onSelect = [this](int menu, Ref<WduMenuDataSet>) { OnSelectMenu(menu); };
    // The lambda holds its own Ref to the set, which keeps the rows alive until the delay is over.
    // Whether the menu may open is asked then, not when Display is called.
    runAfter(0.25, [this, set] {
        if (Bec::instance.Can()) worldService->presenters->popups()->OpenPopup(WduPopupType::Menu, set);
    });
}

// Runs inside the menu popup's click, before that popup hides. A key without a case does nothing.
void WduDevMenu::OnSelectMenu(int menu) {
    WduIPopups& popups = *worldService->presenters->popups();
    World& world = *worldService->world;
    switch (Row(menu)) {
        case Row::Gym:
            return world.ChangeArea({WdAreaKey::Build(99, 1), WdAreaEntranceMethod::Gate});
        case Row::History:
            return popups.OpenPopup(WduPopupType::GameHistory);
        case Row::Gold:
            return addCoins(world, 10000);
        case Row::Tube:
            return openTube(WduPopupType::Tube);
        case Row::Ending:
            return openTube(WduPopupType::Ending);
        case Row::Deck:
            return materialService->AddToChest(WdMaterialService::duckboard, 100, true);
        case Row::DeckAds:
            return popups.OpenPopup(WduPopupType::DeckAds);
        case Row::Consent:
            for (const Ref<WdIAdConsent>& ads : consents) ads->ResetConsent();
            return;
        case Row::Cheat:
            return giveEverything();
        case Row::NewScenario:
            AutoWired<WorldSaveService>()->NewScenario();
            App::mainUI->SwitchScene(SceneType::Intro);
            return;
        case Row::Reset:
            App::mainUI->Run(Reset());
    }
}

// Has each maker lay out a level 1 board before the popup opens, so it doesn't open on an old one.
void WduDevMenu::openTube(WduPopupType popup) {
    for (const Ref<PzIBoardMaker>& maker : boardMakers) maker->NewBoard(1);
    worldService->presenters->popups()->OpenPopup(popup);
}

void WduDevMenu::giveEverything() {
    const AutoWired<WdArtifactService> artifacts;
    // Set, not added: a second call leaves 25 again, while the materials below grow by another 100
    // each time.
    worldService->world->player()->remainUnlockPoint = 25;
    // Codes from 100 up are left out, and so is the duckboard, which has a menu row of its own.
    for (const auto& [code, material] : ruleService->materials)
        if (code < 100 && code != WdMaterialService::duckboard) materialService->AddToChest(code, 100, false);
    // Artifacts the player already has are skipped, so repeating this makes no duplicates.
    for (const auto& [code, artifact] : ruleService->artifacts)
        if (!artifacts->GetArtifact(code)) artifacts->NewArtifact(code);
    // One event after the loop stands for all the materials added.
    worldService->world->eventBus->onMaterialUpdate.Fire();
}

// Static, so that the typed command can start it without a menu. An answer other than Yes leaves
// the data alone.
Routine<> WduDevMenu::Reset() {
    const char* question = "All game data will be deleted. Do you want to continue?";
    if (co_await App::mainUI->ShowAlert(question, AlertBoxType::YesNo) == AlertBoxResult::Yes)
        WduAccountPopup::EraseAll();
}

// Averages over at least half a second of real time, which also keeps the divisor above zero: 31
// frames in 0.52 s show as 60. Outside developer mode the text is emptied at the same pace.
void WduFrameCounter::onFrame() {
    time += Time::realDt;
    ++frames;
    if (time < 0.5f) return;
    get<Text>()->text = settingService->isDev ? str(std::lround(float(frames) / time)) : "";
    time = 0;
    frames = 0;
}

// --- The way in

void WduDevPasswordPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    inputField->text.clear();
}

// The word is checked on closing, however the popup was closed. An empty devPassword matches
// nothing, so developer mode can't be opened here without one. A wrong word doesn't switch the
// mode off.
void WduDevPasswordPopup::OnHide() {
    WduPopup::OnHide();
    const std::string& password = environmentService->env->devPassword;
    if (!password.empty() && StringUtil::Trim(inputField->text) == password) settingService->isDev = true;
}

void WduDevPasswordPopup::fields(rec::Fields& v) { v("inputField", inputField); }

// --- Words

bool WduDevCheatPopup::Accepts(const PopupParam&) const { return settingService->isDev; }

void WduDevCheatPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    inputField->text.clear();
    // OnHide sets Play under the same "Command" key; the two strings must stay equal.
    world()->SetState(WorldState::Pause, "Command");
}

void WduDevCheatPopup::OnHide() {
    WduPopup::OnHide();
    world()->SetState(WorldState::Play, "Command");
}

// Trims and lowers the input, so " Kill ALL " runs as "kill all". The word is copied before the
// field is emptied, and the popup is told to hide before the command runs.
void WduDevCheatPopup::OnClickCommand() {
    std::string word = StringUtil::Trim(inputField->text);
    // std::tolower is undefined for negative values, which a plain char can hold for letters
    // beyond ASCII; hence the cast.
    for (char& c : word) c = char(std::tolower(static_cast<unsigned char>(c)));
    inputField->text.clear();
    Hide();
    command(word);
}

// Compares whole words; an unknown one does nothing. In a party area "kill all" and "heal" match
// no branch and are ignored too. The world needs a hero, whichever word comes.
void WduDevCheatPopup::command(const std::string& word) {
    WdHero& hero = *world()->hero;
    const bool party = world()->activeArea().IsParty();
    if (word == "kill all" && !party) {
        // A copy, so that the loop stays valid even if Kill changes the area's own map.
        const auto enemies = world()->area->enemies;
        for (const auto& [no, enemy] : enemies) enemy->Kill();
    } else if (word == "heal" && !party) {
        hero.Heal(300);
    } else if (word == "shoes on fire") {
        // Set rather than multiplied, so repeating the word doesn't add up.
        hero.entity->stats.moveSpdBoost = 1.5f;
        world()->eventBus->onHeroStatUpdated.Fire();
    } else if (word == "show me the money") {
        party ? addCoins(*world(), 1000) : giveMaterials();
    } else if (word == "reset") {
        App::mainUI->Run(WduDevMenu::Reset());
    }
}

// Ten of each Nature material with a code below 100, then a single event for them all.
void WduDevCheatPopup::giveMaterials() {
    for (const auto& [code, material] : ruleService->materials)
        if (code < 100 && material->category == WdResourceCategory::Nature)
            materialService->AddToChest(code, 10, false);
    world()->eventBus->onMaterialUpdate.Fire();
}

void WduDevCheatPopup::fields(rec::Fields& v) { v("inputField", inputField); }
