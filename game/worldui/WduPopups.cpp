/*
 * Opens popups by kind and keeps those that are open in a stack, the topmost last. Each has a
 * routine in open that finds or makes the panel, tells the one beneath that it is covered, shows
 * the new one and waits until it closes. Then it takes the panel off the stack and tells the one
 * now on top. HideAll empties the stack at once, and the waiting routines end by themselves.
 */
#include "game/worldui/WduPopups.hpp"

#include "engine/scene/Molds.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduPopups);

void WduPopups::onCreate() {
    if (!App::ready) return;
    // Goes over a copy, so the loop holds even if waking a child changes the list.
    for (const Ref<SceneNode>& child : std::vector<Ref<SceneNode>>(node().children())) {
        auto* popup = child->get<PopupBase>();
        if (!popup) continue;
        popups[WduPopupType(popup->GetKey())] = popup;
        child->setActive(true);  // takes its parts
        child->setActive(false);
    }
}

void WduPopups::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAreaTearDown.Add(this, &WduPopups::OnAreaTearDown);
    world.eventBus->onHeroDead.Add(this, &WduPopups::OnHeroDead);
    // For a hero who is dead already when the world starts, as no event will tell of it.
    wrapUpDeadHero();
    App::mainUI->onCommonAlertStart.Add(this, &WduPopups::OnCommonAlertStart);
    App::mainUI->onCommonAlertEnd.Add(this, &WduPopups::OnCommonAlertEnd);
    IWorldPresenter& presenters = *worldService->presenters;
    presenters.ui()->alerts->onShow.Add(this, &WduPopups::OnShowAlert);
    presenters.ui()->alerts->onHide.Add(this, &WduPopups::OnHideAlert);
    presenters.heroPresenter()->inputEvent->onButtonMenu.Add(this, &WduPopups::OnButtonMenu);
}

Ref<IPopupPanel> WduPopups::find(WduPopupType type) {
    if (auto known = popups.find(type); known != popups.end()) return known->second;
    Mold* mold = Molds::find(str("UI/Popups/", rec::enumName(type)));
    PopupBase* popup = mold ? Molds::instantiate(*mold, &node())->get<PopupBase>() : nullptr;
    // A kind without a mold is remembered as null, so it is searched for once and open returns
    // without showing anything.
    return popups[type] = popup;
}

void WduPopups::OpenPopup(WduPopupType type, PopupParam param) { run(open(type, std::move(param))); }

Routine<> WduPopups::OpenPopupWait(WduPopupType type, PopupParam param) {
    co_await run(open(type, std::move(param)));
}

Routine<> WduPopups::open(WduPopupType type, PopupParam param) {
    // Lives in the routine's frame, so it lasts until the popup has closed and goes on the early
    // return as well.
    const HudHider hider(worldService->presenters->ui()->dashboard, str("Popup: ", rec::enumName(type)),
                         0.15f);
    Ref<IPopupPanel> panel = find(type);
    if (!panel) co_return;
    if (!opened.empty()) opened.back()->OnBack();
    try {
        panel->GetMono().node().setLastSibling();
        // Display comes before the push: if it throws, the stack has never held the panel, and the
        // steps after the catch still run.
        panel->Display(param);
        opened.push_back(panel);
        co_await panel->WaitForClose();
    } catch (...) {
        log::exception(std::current_exception(), str("popup ", rec::enumName(type)));
    }
    // Whoever hid all popups has emptied the stack.
    if (auto place = std::find(opened.begin(), opened.end(), panel); place != opened.end())
        opened.erase(place);
    // Popups needn't close in order. With A beneath B, closing A leaves B in the stack, and B is
    // told that it is on top.
    if (!opened.empty()) opened.back()->OnTop();
}

bool WduPopups::IsOpened(WduPopupType type) const {
    return std::any_of(opened.begin(), opened.end(), [type](const Ref<IPopupPanel>& panel) {
        // Panels that are no PopupBase are left out before their key is compared.
        return cast<PopupBase>(panel) && panel->GetKey() == int(type);
    });
}

void WduPopups::HideAll() {
    // A copy, topmost first, because a closing popup's routine may erase from the stack meanwhile.
    const std::vector<Ref<IPopupPanel>> all(opened.rbegin(), opened.rend());
    for (const Ref<IPopupPanel>& panel : all)
        if (panel->isShown() && !panel->Hide()) run(hideOnceShown(panel));
    // Cleared without waiting for those that still refuse, so IsOpened is false for all of them
    // from here on.
    opened.clear();
}

/// One that is just coming up refuses for a moment.
Routine<> WduPopups::hideOnceShown(Ref<IPopupPanel> panel) {
    while (panel && panel->isShown() && !panel->Hide()) co_await nextFrame();
}

WduPopupType WduPopups::GetWrapUpPopupKey() const {
    return world->activeArea().IsParty() ? WduPopupType::PartyWrapUp : WduPopupType::WrapUp;
}

void WduPopups::wrapUpDeadHero() {
    // A hero with a bonus life left gets no wrap-up.
    if (world->hero->IsDead() && !world->hero->HasBonusLife()) OpenPopup(GetWrapUpPopupKey());
}

void WduPopups::OnHeroDead() {
    HideAll();
    // Who was just leaving may be at home by then, and well again.
    runAfter(2, [this] { wrapUpDeadHero(); }, false);
}

// An alert doesn't enter the stack. The top popup is told as if another had covered it, and
// OnCommonAlertEnd gives it back its place.
void WduPopups::OnCommonAlertStart() {
    if (!opened.empty()) opened.back()->OnBack();
}

void WduPopups::OnCommonAlertEnd() {
    if (!opened.empty()) opened.back()->OnTop();
}

void WduPopups::OnShowAlert(WduAlertType type) {
    if (type == WduAlertType::System) OnCommonAlertStart();
}

void WduPopups::OnHideAlert(WduAlertType type) {
    if (type == WduAlertType::System) OnCommonAlertEnd();
}

void WduPopups::OnButtonMenu(bool) {
    // An error in a popup's way back is logged here and doesn't reach the input event that called.
    try {
        if (Ref<PopupBaseBP> top = cast<PopupBaseBP>(GetTop())) top->OnAndroidBack();
    } catch (const std::exception& e) {
        log::error(e.what());
    }
}

void WduPopups::PlayShake(float magnitude, float duration, int wave, bool scaleDown) {
    // Only one shake may move the node at a time. Popups made by find are its children and shake
    // with it.
    shakeRoutine.stop();
    shakeRoutine = run(TweenExtensions::Shake(&node(), magnitude, duration, wave, scaleDown));
}
