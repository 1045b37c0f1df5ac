/*
 * Runs the two bars of the HUD, one for the village and one for the dungeon. Boot stores the
 * world, boots the buttons and subscribes to the pad, and has to come first because the area
 * checks read that world. Pad handlers check whether the area allows the action, then close a
 * popup or call the same OnClick method that a button uses. From there the way leads through
 * isMeant and, for popups, through OpenPopup, which asks Bec before it hands over to the world's
 * popups.
 */
#include "game/worldui/WduNavBars.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdTileWork.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduNavVillage);
REGISTER(WduNavDungeon);
CALLABLE(WduNavVillage, OnClickBuilding);
CALLABLE(WduNavVillage, OnClickUnlock);
CALLABLE(WduNavVillage, OnClickDeck);
CALLABLE(WduNavDungeon, OnClickHero);
CALLABLE(WduNavDungeon, OnClickSkill2);
CALLABLE(WduNavDungeon, OnClickGym);

// Not virtual, and both bars have their own version that calls this one. Call it on the bar's own
// type, or their part is left out.
void WduNavBar::SetEnable(bool enable) {
    get<Canvas>()->setEnabled(enable);
    anchor->setAnchoredPosition({0, enable ? 0.f : -200.f});
}

bool WduNavBar::isMeant() const {
    // Only the pointer needs the hero presenter's word; input of other kinds counts as meant.
    return Input::lastUsed() != InputKind::Pointer || worldService->presenters->heroPresenter()->IsMeant();
}

// Ends when the popup has closed, or at once if Bec refuses.
Routine<> WduNavBar::OpenPopup(WduPopupType popup, PopupParam param) {
    if (Bec::instance.Can())
        co_await worldService->presenters->popups()->OpenPopupWait(popup, std::move(param));
}

void WduNavBar::hideTop(std::initializer_list<WduPopupType> kinds) {
    const Ref<IPopupPanel> top = worldService->presenters->ui()->popups->GetTop();
    // Looks at the topmost popup alone: one of these kinds that lies beneath another stays open.
    if (!top || std::ranges::find(kinds, WduPopupType(top->GetKey())) == kinds.end()) return;
    // A popup may refuse to hide, and then there is no sound.
    if (top->Hide()) soundService->PlayFx("click", true);
}

void WduNavBar::fields(rec::Fields& v) { v("anchor", anchor); }

// --- Village

void WduNavVillage::Boot(World& world) {
    this->world = &world;
    buildButton->Boot(world);
    unlockButton->Boot(world);
    deckButton->Boot(world);
    WdInputEvent& input = *worldService->presenters->heroPresenter()->inputEvent;
    input.onButtonX.Add(this, &WduNavVillage::OnButtonX);
    input.onButtonB.Add(this, &WduNavVillage::OnButtonB);
    input.onButtonY.Add(this, &WduNavVillage::OnButtonY);
}

void WduNavVillage::SetEnable(bool enable) {
    WduNavBar::SetEnable(enable);
    if (!enable) return;
    // A slide still under way would go on moving the bar after it has been set in place.
    moveRoutine.stop();
    get<UiRect>()->setAnchoredPosition({0, unfolded});
}

void WduNavVillage::slide(float y) {
    // One slide at a time, or two would pull the same rectangle to different heights. It moves the
    // bar's own rectangle, while SetEnable of the base moves the anchor.
    moveRoutine.stop();
    moveRoutine = run(
        TweenExtensions::MoveTo(Ref<UiRect>(get<UiRect>()), EaseType::easeOutQuad, 0.2f, Vec2{0, y}, false));
}

bool WduNavVillage::inVillage() const {
    const WdAreaKey key = world->activeArea();
    return key.IsVillage() && !key.IsParty();
}

void WduNavVillage::OnButtonX(bool canMove) {
    if (!canMove) return hideTop({WduPopupType::Building});
    // The same check decides in WduBuildButton::Refresh whether the button is there, so the pad
    // opens nothing that the screen doesn't offer.
    if (world->player()->IsUnlockedInScenario(1) && inVillage()) OnClickBuilding();
}

void WduNavVillage::OnButtonB(bool canMove) {
    if (!canMove) return hideTop({WduPopupType::Unlock});
    // canUnlock is as fresh as the button's last Refresh; Boot of the button has made the first
    // one before the pad is subscribed.
    if (unlockButton->canUnlock && inVillage()) OnClickUnlock();
}

void WduNavVillage::OnButtonY(bool canMove) {
    if (canMove && deckButton->CanBuild() && inVillage()) OnClickDeck();
}

void WduNavVillage::OnClickBuilding() {
    if (!isMeant()) return;
    run(OpenPopup(WduPopupType::Building));
    // Written without waiting for the popup to close.
    historyService->AddActionHistory(WdActionHistoryType::Build);
}

void WduNavVillage::OnClickUnlock() {
    if (!isMeant()) return;
    run(OpenPopup(WduPopupType::Unlock));
    historyService->AddActionHistory(WdActionHistoryType::Unlock);
}

void WduNavVillage::OnClickDeck() {
    if (isMeant()) run(constructDeck());
}

Routine<> WduNavVillage::constructDeck() {
    // While the history has no entry for the deck, the tutorial comes first and building waits
    // until it is closed. The boards are fetched from the chest only after that.
    if (!historyService->HasActionHistory(WdActionHistoryType::Deck))
        co_await OpenPopup(WduPopupType::Tutorial, WdActionHistoryType::Deck);
    worldService->presenters->areaPresenter()->tileWork->Construct(
        WdApTilemap::Deck, materialService->GetAtChest(WdMaterialService::duckboard));
}

void WduNavVillage::fields(rec::Fields& v) {
    // The base adds the anchor, which SetEnable can't do without.
    WduNavBar::fields(v);
    v("buildButton", buildButton)("unlockButton", unlockButton)("deckButton", deckButton);
}

// --- Dungeon

void WduNavDungeon::Boot(World& world) {
    this->world = &world;
    heroButton->Boot(world);
    skillButton2->Boot(world);
    WdInputEvent& input = *worldService->presenters->heroPresenter()->inputEvent;
    input.onButtonX.Add(this, &WduNavDungeon::OnButtonX);
    input.onButtonB.Add(this, &WduNavDungeon::OnButtonB);
}

void WduNavDungeon::SetEnable(bool enable) {
    WduNavBar::SetEnable(enable);
    if (!enable) return;
    // Brings the buttons up to date whenever the bar appears.
    heroButton->Refresh();
    skillButton2->Refresh();
    gymIcon->setActive(world->activeArea().IsGym());
}

// Guards the pad only, for closing as well as opening. Taps reach the OnClick methods without it.
bool WduNavDungeon::listens() const {
    const WdAreaKey key = world->activeArea();
    return key.IsDungeon() && !key.IsTutorialDungeon() && !world->hero->IsDead();
}

void WduNavDungeon::OnButtonX(bool canMove) {
    if (!listens()) return;
    const bool gym = world->activeArea().IsGym();
    if (!canMove) {
        // The button closes either hero popup, whichever is on top, while OnClickHero opens the
        // one that fits the area.
        gym ? hideTop({WduPopupType::Gym}) : hideTop({WduPopupType::HeroParty, WduPopupType::Hero});
    } else {
        gym ? OnClickGym() : OnClickHero();
    }
}

void WduNavDungeon::OnButtonB(bool canMove) {
    if (!listens()) return;
    canMove ? OnClickSkill2() : hideTop({WduPopupType::NewSkill2});
}

void WduNavDungeon::OnClickHero() {
    open(world->activeArea().IsParty() ? WduPopupType::HeroParty : WduPopupType::Hero);
}
void WduNavDungeon::OnClickSkill2() { open(WduPopupType::NewSkill2); }
void WduNavDungeon::OnClickGym() { open(WduPopupType::Gym); }

void WduNavDungeon::open(WduPopupType popup) {
    if (isMeant()) run(OpenPopup(popup));
}

void WduNavDungeon::fields(rec::Fields& v) {
    WduNavBar::fields(v);
    v("heroButton", heroButton)("skillButton2", skillButton2)("gymIcon", gymIcon);
}
