/*
 * Brings the world scene up in a fixed order and ties saving to its lifetime. onStart runs start,
 * which wraps boot: boot chooses the world, boots the service, hands the world to the presenters
 * and only then hooks saving to pause and quit. A standard exception on that path ends in start,
 * which may ask or tell the player something and then goes to the intro scene. onDestroy takes the
 * subscriptions back.
 */
#include "game/presentation/WorldPresenter.hpp"

#include "engine/app/Engine.hpp"
#include "engine/core/Log.hpp"
#include "engine/input/Input.hpp"
#include "engine/motion/NavGrid.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/GoContainer.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamMask.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/views/WdBuildingPresenter.hpp"
#include "game/views/WdDropPresenter.hpp"
#include "game/views/WdEnemyPresenter.hpp"
#include "game/views/WdNpcPresenter.hpp"
#include "game/views/WdObjectPresenter.hpp"
#include "game/views/WdPetPresenter.hpp"
#include "game/views/WdResourcePresenter.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduColorPalette.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WorldPresenter);

// The unit factory is missing from this list on purpose: it is set at run time through
// SetUnitFactory.
void WorldPresenter::fields(rec::Fields& v) {
    v("areaPresenter", areaPresenter_)("mainCam", mainCam_)("heroPresenter", heroPresenter_)(
        "petPresenter", petPresenter_)("enemyPresenter", enemyPresenter_)(
        "objectPresenter", objectPresenter_)("resourcePresenter", resourcePresenter_)(
        "dropMaterialPresenter", dropMaterialPresenter_)("dropItemPresenter", dropItemPresenter_)(
        "npcPresenter", npcPresenter_)("buildingPresenter", buildingPresenter_)(
        "gymPresenter", gymPresenter_)("navMeshes", navMeshes_)("scriptPresenter", scriptPresenter_)(
        "ui", ui_)("palette", palette_);
}

// May be null; bootPresenters tests for that before it boots the story.
Ref<WdIScriptPresenter> WorldPresenter::scripts() const { return scriptPresenter_; }
Ref<WduIPopups> WorldPresenter::popups() const { return ui_->popups; }
Ref<WduIAlerts> WorldPresenter::alerts() const { return ui_->alerts; }
World* WorldPresenter::world() const { return worldService->world; }

// --- Start

void WorldPresenter::onStart() {
    if (App::ready) run(start());  // else the intro comes first
}

Routine<> WorldPresenter::start() {
    // C++ allows no co_await inside a catch handler, so the message is carried out of it in this
    // string and the waiting is done below.
    std::string trouble;
    try {
        co_await boot();
    } catch (const std::exception& e) {
        trouble = e.what();
    }
    if (trouble.empty()) co_return;
    log::error("the world doesn't start: " + trouble);
    // The account service decides what the player hears. Any result other than the two tested
    // below leads to the intro without a message.
    const WorldFailure failure = accountService->OnWorldFailed();
    if (failure == WorldFailure::Ask) {
        co_await App::mainUI->ShowAlertKey("error.unknown", AlertBoxType::Retry);
    } else if (failure == WorldFailure::BeginsAnew) {
        const Ref<StringBundleService> texts = BeanContainer::GetBean<StringBundleService>();
        co_await App::mainUI->ShowAlert(texts->Get("save.anew", URL::localRoot()), AlertBoxType::Ok);
    }
    App::mainUI->SwitchScene(SceneType::Intro);
}

Routine<> WorldPresenter::boot() {
    worldService->presenters = this;
    // The screen stays black from here until the fade at the end of boot, so the half-built scene
    // isn't seen.
    mainCam_->blackMask->FillColor({0, 0, 0, 1});
    Scenes::load("Factory", LoadMode::Beside);  // enters its unit factory here
    co_await seconds(0.05);

    // From here to the end of the boot is one frame: the world must not tick before it is seen.
    accountService->onImport.Add(this, &WorldPresenter::OnImportAccount);
    // Set before the world is readied and booted, so that a machine made by either step already
    // finds this hook.
    WdMachine::createContainer = []() -> Ref<Host> { return GoContainer::New("WorldMachine", false); };
    // The order matters: ReadyWorld leaves a world in worldService, Boot starts it, and only then
    // can the presenters be given a reference to it. PostBoot comes after them, when they have all
    // been booted.
    ReadyWorld();
    worldService->Boot();
    bootPresenters(*worldService->world);
    worldService->PostBoot();
    accountService->OnWorldStarted();
    // A world that has started only half may be saved by nobody.
    Input::onPause.Add(this, &WorldPresenter::OnPause);
    Engine::onQuit.Add(this, &WorldPresenter::save);

    co_await seconds(0.1);
    // The fade isn't awaited, so the UI gets its full alpha as the fade begins and not when it
    // ends.
    mainCam_->blackMask->FadeIn(1);
    ui_->get<CanvasGroup>()->alpha = 1;
}

// Runs without a wait between the calls, so no presenter may count on a frame passing before the
// next one boots. An exception from one of them skips the rest and is caught in start.
void WorldPresenter::bootPresenters(World& world) {
    areaPresenter_->Boot(world);
    heroPresenter_->Boot(world);
    petPresenter_->Boot(world);
    enemyPresenter_->Boot(world);
    objectPresenter_->Boot(world);
    resourcePresenter_->Boot(world);
    dropMaterialPresenter_->Boot(world);
    dropItemPresenter_->Boot(world);
    npcPresenter_->Boot(world);
    buildingPresenter_->Boot(world);
    gymPresenter_->Boot(world);
    mainCam_->Boot(world);
    ui_->Boot(world);
    if (auto story = scripts()) story->Boot(world);
}

void WorldPresenter::ReadyWorld() {
    // The type that was played last decides which world is readied.
    const WorldType type = worldSaveService->all->last;
    worldService->ReadyWorld(type);
    WorldEntity& entity = *worldService->world->entity;
    if (type == WorldType::Party) {
        // An area that doesn't belong to the party world is replaced; a party area is kept, so
        // play goes on where it stopped.
        if (!entity.activeArea.IsParty()) entity.activeArea = WdAreaKey::partyVillage;
    } else {
        // Only world number 1 without a village area counts as new. With an empty active area such
        // a world begins in the tutorial, while world number 2 begins in the village. An active
        // area that is already set is kept in either case.
        const bool isNew = entity.no == 1 && !areaService->GetArea(WdAreaKey::village);
        if (entity.activeArea.IsEmpty()) entity.activeArea = isNew ? WdAreaKey::tutorial : WdAreaKey::village;
        entity.activeHero = 1;
    }
    settingService->value->shared.nextScene = SceneType::World;
    settingService->Sync(false);
}

// --- End

void WorldPresenter::onDestroy() {
    // These run even if boot never began or stopped early, so Remove has to accept a handler that
    // was never added.
    accountService->onImport.Remove(this, &WorldPresenter::OnImportAccount);
    Input::onPause.Remove(this, &WorldPresenter::OnPause);
    Engine::onQuit.Remove(this, &WorldPresenter::save);
}

// Nothing is reloaded in place: the way out is the same as after a failed start.
void WorldPresenter::OnImportAccount() { App::mainUI->SwitchScene(SceneType::Intro); }

void WorldPresenter::OnPause(bool paused) {
    // Saves on the way into the pause only; coming back from it changes nothing here.
    if (paused) save();
}

void WorldPresenter::save() { accountService->SaveAll(); }
