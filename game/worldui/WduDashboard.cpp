/*
 * Runs the layer of bars and boxes over the game, and the system menu. Boot hands the world to the
 * parts and subscribes to its events and to the hero's input. Hide and Show work with a list of
 * keys, so several callers can keep the layer hidden at once and it returns when the last has let
 * go. The menu offers rows that fit the area; a chosen row travels as a number to OnSelectMenu,
 * which finds the method for it.
 */
#include "game/worldui/WduDashboard.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduDevTools.hpp"
#include "game/worldui/WduMenuPopup.hpp"
#include "game/worldui/WduMinimap.hpp"
#include "game/worldui/WduNavBars.hpp"
#include "game/worldui/WduStatusBoxes.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduDashboard);
CALLABLE(WduDashboard, OnClickMenu);
CALLABLE(WduDashboard, OnClickSetting);
CALLABLE(WduDashboard, OnClickAbout);
CALLABLE(WduDashboard, OnClickDev);
CALLABLE(WduDashboard, OnClickExit);
CALLABLE(WduDashboard, OnClickBackup);
CALLABLE(WduDashboard, OnClickImport);
CALLABLE(WduDashboard, OnClickTitle);

// These numbers go through the menu as plain ints and come back to OnSelectMenu, so they must
// differ, and each row needs an entry in the map there. Import is 4, About 5, and Exit follows Dev
// with 100.
enum class MenuRow { Setting = 1, EmergencyExit, Backup, Import, About, Dev = 99, Exit };

void WduDashboard::Boot(World& world) {
    this->world = &world;
    cg = get<CanvasGroup>();
    // Keys left from an earlier world would keep the layer hidden. This has to come before the
    // Hide below, which adds a key for the new one.
    hideStack.clear();
    cg->hits = true;
    if (_timeBox) _timeBox->Boot(world);
    if (_minimap) _minimap->Boot(world);
    if (_villageNav) _villageNav->Boot(world);
    if (_dungeonNav) _dungeonNav->Boot(world);
    if (_potionBox) _potionBox->Boot(world);
    if (_coinBox) _coinBox->Boot(world);
    cg->alpha = 1;
    // The hero may be dead already when the world boots, so the layer is hidden at once, without a
    // fade. It must come after alpha is set to 1, which would undo it.
    if (world.hero->IsDead()) Hide("HeroBack", 0);
    world.eventBus->onHeroDead.Add(this, &WduDashboard::OnHeroDead);
    world.eventBus->onHeroBack.Add(this, &WduDashboard::OnHeroBack);
    world.eventBus->onAreaStart.Add(this, &WduDashboard::OnAreaStart);
    WdInputEvent& input = *worldService->presenters->heroPresenter()->inputEvent;
    input.onButtonMenu.Add(this, &WduDashboard::OnButtonMenu);
    input.onButtonY.Add(this, &WduDashboard::OnButtonY);
    Refresh();
}

void WduDashboard::Refresh() {
    const WdAreaKey key = world->activeArea();
    // Neither bar shows in a party village or in the tutorial dungeon.
    if (_villageNav) _villageNav->SetEnable(key.IsVillage() && !key.IsParty());
    if (_dungeonNav) _dungeonNav->SetEnable(key.IsDungeon() && !key.IsTutorialDungeon());
}

void WduDashboard::Hide(const std::string& key, float easing) {
    // There is nothing to hide before Boot has set the group, and the key isn't kept either.
    if (!cg) return;
    log::debug("Hide Dashboard: " + key);
    hideStack.push_back(key);
    // Only the first key fades the layer; later ones are just remembered. The same key may be in
    // the list twice and then needs two calls of Show.
    if (hideStack.size() > 1) return;
    cg->hits = false;
    fade(0, easing);
    if (_villageNav) _villageNav->Fold();
}

void WduDashboard::Show(const std::string& key, float easing) {
    log::debug("Show Dashboard: " + key);
    const auto held = std::find(hideStack.begin(), hideStack.end(), key);
    // A key that isn't held is logged and changes nothing, so a stray Show can't reveal a layer
    // that others keep hidden.
    if (held == hideStack.end()) {
        log::error("No key for Dashboard: " + key);
        return;
    }
    hideStack.erase(held);
    // After Hide("A") and Hide("B"), Show("A") leaves "B" in the list and the layer stays hidden;
    // Show("B") brings it back.
    if (!hideStack.empty()) return;
    cg->hits = true;
    fade(1, easing);
    if (_villageNav) _villageNav->Unfold();
}

void WduDashboard::fade(float to, float easing) {
    // A fade still running towards the other end would work against the new one.
    cgRoutine.stop();
    if (easing <= 0) {
        cg->alpha = to;
    } else {
        cgRoutine = run(TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, easing, to, {}, false));
    }
}

Routine<> WduDashboard::OpenPopup(WduPopupType popup, PopupParam param, std::function<void()> onDone) {
    if (Bec::instance.Can())
        co_await worldService->presenters->ui()->popups->OpenPopupWait(popup, std::move(param));
    // Called even when no popup was opened. OnClickMenu relies on this: it pauses the world first
    // and resumes it here.
    if (onDone) onDone();
}

// --- The system menu

void WduDashboard::OnClickMenu() {
    // No menu before Boot or while a script plays.
    if (!world || world->isScriptPlaying) return;
    const WdAreaKey area = world->activeArea();
    auto set = make<WduMenuDataSet>();
    auto add = [&](MenuRow row, const char* key) {
        set->menus.push_back(WduMenuData::Build(int(row), sbService->Get(key)));
    };
    add(MenuRow::Setting, "menu.setting");
    if (area.IsDungeon() && !area.IsTutorialDungeon()) add(MenuRow::EmergencyExit, "menu.emergency.exit");
    if (area.IsVillage()) {
        // Backup and import are offered only when a server is configured.
        if (!environmentService->env->apiHost.empty()) {
            add(MenuRow::Backup, "menu.backup");
            add(MenuRow::Import, "menu.import");
        }
        add(MenuRow::About, "menu.about");
        add(MenuRow::Exit, "menu.exit");
        // Colours the row added last, so this must stay right behind Exit.
        set->menus.back().bgColor = {0.5f, 0.5f, 0.5f, 1};
    }
    if (settingService->isDev) set->menus.push_back(WduMenuData::Build(int(MenuRow::Dev), "DEV"));
    set->onSelect = [this](int menu, Ref<WduMenuDataSet>) { OnSelectMenu(menu); };
    world->SetState(WorldState::Pause, "Dashboard");
    // The key must be the one used for the pause above.
    run(OpenPopup(WduPopupType::Menu, set, [this] { world->SetState(WorldState::Play, "Dashboard"); }));
}

void WduDashboard::OnSelectMenu(int menu) {
    static const std::map<MenuRow, void (WduDashboard::*)()> actions{
        {MenuRow::Setting, &WduDashboard::OnClickSetting},
        {MenuRow::EmergencyExit, &WduDashboard::OnClickExit},
        {MenuRow::Backup, &WduDashboard::OnClickBackup},
        {MenuRow::Import, &WduDashboard::OnClickImport},
        {MenuRow::About, &WduDashboard::OnClickAbout},
        {MenuRow::Dev, &WduDashboard::OnClickDev},
        {MenuRow::Exit, &WduDashboard::OnClickTitle}};
    // The method is looked up now and runs 0.1 seconds later. A number without an entry makes at()
    // throw here, not in the delayed call.
    runAfter(0.1, [this, action = actions.at(MenuRow(menu))] { (this->*action)(); }, false);
}

void WduDashboard::OnClickSetting() { worldService->presenters->popups()->OpenPopup(WduPopupType::Setting); }
void WduDashboard::OnClickAbout() { worldService->presenters->popups()->OpenPopup(WduPopupType::About); }
void WduDashboard::OnClickDev() { _devMenu->Display(); }

void WduDashboard::OnClickExit() {
    if (world->activeArea().IsParty()) {
        // A party battle is evaluated before its summary opens, and the player isn't asked; other
        // dungeons go through the question in exitDungeon.
        world->EvaluateBattle();
        worldService->presenters->ui()->popups->OpenPopup(WduPopupType::PartyWrapUp, 0);
    } else {
        run(exitDungeon());
    }
}

Routine<> WduDashboard::exitDungeon() {
    world->SetState(WorldState::Pause, "Exit");  // nobody fights while he is asked
    const AlertBoxResult answer = co_await App::mainUI->ShowAlertKey("exit.dungeon", AlertBoxType::YesNo);
    // Resumed before the answer is looked at, so that both Yes and No end the pause.
    world->SetState(WorldState::Play, "Exit");
    // He may have been on his way home already.
    if (answer != AlertBoxResult::Yes || !world->activeArea().IsDungeon()) co_return;
    // Scenario worlds lead back to the village, all others to the party village.
    const bool story = world->type() == WorldType::Scenario;
    world->ChangeArea({story ? WdAreaKey::village : WdAreaKey::partyVillage, WdAreaEntranceMethod::Gate});
}

void WduDashboard::OnClickBackup() { run(doData(&WduIAuthPresenter::Backup)); }
void WduDashboard::OnClickImport() { run(doData(&WduIAuthPresenter::Import)); }

Routine<> WduDashboard::doData(Routine<> (WduIAuthPresenter::*flow)()) {
    // Holds the flag for as long as the flow runs. The destructor clears it on every way out, also
    // when the flow throws or the routine is destroyed while it waits.
    struct Doing {
        bool& flag;
        // Inside the body the name means the parameter, which refers to the same bool as the
        // member.
        explicit Doing(bool& flag) : flag(flag) { flag = true; }
        ~Doing() { flag = false; }
    } const doing(doingDataThings);
    co_await ((*_authPresenter).*flow)();
}

void WduDashboard::OnClickTitle() {
    // The next scene is stored and synced before the switch, so the wish is recorded when this
    // scene is left.
    settingService->value->shared.nextScene = SceneType::Title;
    settingService->Sync(true);
    App::mainUI->SwitchScene(SceneType::Intro);
}

// --- Keyboard and pad

/// Escape opens the menu when there is nothing to close.
void WduDashboard::onFrame() {
    // Worked out anew in each frame, so it follows popups and alerts as they come and go.
    Input::escapeIsMenu = world && !App::mainUI->HasPopup() && !App::mainUI->currentCommonAlert;
}
// The flag is shared by the whole input, and onFrame no longer updates it once this is disabled;
// it would keep its last value.
void WduDashboard::onDisable() { Input::escapeIsMenu = false; }

void WduDashboard::OnButtonMenu(bool canMove) {
    WduPopups& popups = *worldService->presenters->ui()->popups;
    if (canMove) {
        // The same button opens and closes the menu. When the hero can't move, it closes the menu
        // only if that is the topmost popup, and leaves others alone.
        OnClickMenu();
    } else if (popups.GetTopKey() == int(WduPopupType::Menu)) {
        // The panel is picked now and hidden in the next frame, so a popup that opens in between
        // isn't closed in its place.
        runNextFrame([top = popups.GetTop()] { top->Hide(); });
    }
}

void WduDashboard::OnButtonY(bool canMove) {
    // The button works for the minimap in dungeons only. There it opens the large map, or closes
    // it if that is on top.
    if (!world->activeArea().IsDungeon()) return;
    WduPopups& popups = *worldService->presenters->ui()->popups;
    if (canMove) {
        if (_minimap) _minimap->OnClickMinimap();
    } else if (popups.GetTopKey() == int(WduPopupType::Minimap)) {
        popups.GetTop()->Hide();
    }
}

void WduDashboard::fields(rec::Fields& v) {
    v("_timeBox", _timeBox)("_minimap", _minimap)("_dungeonNav", _dungeonNav)("_villageNav", _villageNav)(
        "_potionBox", _potionBox)("_coinBox", _coinBox)("_authPresenter", _authPresenter)("_devMenu",
                                                                                          _devMenu);
}
