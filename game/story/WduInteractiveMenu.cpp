/*
 * Shows a story's choices as pooled entries that slide up from below, and reports the chosen
 * number. A click on an entry goes through the callback given to Display, is noted in the menu and
 * hides it; only OnHide then tells the caller. Start and done events on the world's bus frame each
 * showing, with or without a choice.
 */
#include "game/story/WduInteractiveMenu.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduInteractiveMenu);
REGISTER(WduInteractiveMenuItem);
CALLABLE(WduInteractiveMenuItem, OnClickItem);

void WduInteractiveMenu::fields(rec::Fields& v) { v("mold", mold); }

Ref<PopupPanelEaser> WduInteractiveMenu::GetPopupEaser() {
    return make<PopupPanelEaserDelay>(this, 0.5f);  // until the entries have left
}

void WduInteractiveMenu::OnDisplay(const PopupParam& param) {
    // A second menu is refused while one is open, which keeps the first one's entries and
    // callback.
    if (isOpen) return log::error("Already has menu");
    const auto* set = std::any_cast<MenuSet>(&param);
    // A parameter of another type gives an empty menu: no entries and no callback.
    menuSet = set ? *set : MenuSet{};
    node().setActive(true);
    RefreshUI();
}

void WduInteractiveMenu::RefreshUI() {
    soundService->PlayFx("popup", true);
    isOpen = true;
    chosen.reset();
    worldService->world->eventBus->onInteractiveMenuStart.Fire();
    const int total = int(menuSet.menus.size());
    for (int i = 0; i < total; ++i) {
        const Ref<WduInteractiveMenuItem> item = goPooler->Get(mold, &node());
        items.push_back(item);
        item->Display(menuSet.menus[size_t(i)], total, i, [this](int no) { OnClickItem(no); });
    }
}

void WduInteractiveMenu::OnSelect() {
    // A focus beyond the entries, or an empty menu, selects nothing.
    if (menuSet.focus < items.size()) items[menuSet.focus]->get<Button>()->select();
}

void WduInteractiveMenu::onFrame() {
    if (isOpen && !items.empty() && Input::wentBack()) items.back()->get<Button>()->select();
}

void WduInteractiveMenu::OnClickItem(int no) {
    lastMenuNo = no;
    chosen = no;
    Hide();
}

void WduInteractiveMenu::OnHide() {
    isOpen = false;
    // The entries are taken out of the list and isOpen is cleared before onClick runs, so the
    // callback finds no old entries here.
    for (const auto& item : std::exchange(items, {})) item->Hide();
    if (chosen && menuSet.onClick) menuSet.onClick(*chosen);
    worldService->world->eventBus->onInteractiveMenuDone.Fire();
    PopupBase::OnHide();
}

// --- One entry

void WduInteractiveMenuItem::fields(rec::Fields& v) {
    v("background", _background)("menuText", _menuText);
    v("visitedColor", _visitedColor)("disableColor", _disableColor);
}

void WduInteractiveMenuItem::Display(const WduInteractiveMenu::Menu& menu, int total, int index,
                                     std::function<void(int)> onClick) {
    no = menu.no;
    shownAt = Time::real;
    this->onClick = std::move(onClick);
    _menuText->text = menu.text;
    _menuText->color.a = menu.disabled ? 0.5f : 1;
    // Disabled wins over visited.
    _background->color = menu.disabled ? _disableColor : menu.visited ? _visitedColor : Color{1, 1, 1, 1};
    Button& button = need(get<Button>());
    button.setEnabled(true);
    // A disabled entry can still be clicked, and its number is reported like the others.
    button.interactable = true;

    UiRect& rt = need(get<UiRect>());
    rt.setAnchoredPosition({0, -150});
    // The first entry is on top. With three entries 50 high, index 0 lands at 60 * 2 + 20 = 140
    // and index 2 at 20.
    const float y = (rt.size().y + kMargin) * float(total - 1 - index) + kBottomMargin;
    // The delay follows the entry's number, not its row: number 3 waits 0.21 seconds.
    move(0.07f * float(no), {0, y}, false);
}

void WduInteractiveMenuItem::Hide() { move(0, {0, -150}, true); }

void WduInteractiveMenuItem::move(float delay, Vec2 to, bool hide) {
    // An entry may be hidden while it still slides in; two moves would fight over its position.
    moveRoutine.stop();
    moveRoutine = App::mainUI->Run(MoveTo(delay, 0.2f, to, hide));
}

Routine<> WduInteractiveMenuItem::MoveTo(float delay, float duration, Vec2 to, bool hide) {
    if (delay > 0) co_await realSeconds(delay);
    co_await TweenExtensions::MoveTo(Ref<UiRect>(get<UiRect>()), EaseType::easeOutQuad, duration, to, false);
    if (hide) pool->Return(this);
}

// The running move also blocks entries on their way out, so a second tap can't choose again.
void WduInteractiveMenuItem::OnClickItem() {
    // It may have come up under a finger that still taps the talk on.
    if (moveRoutine.running() || !Bec::Means(shownAt) || !Bec::instance.Can()) return;
    onClick(no);
}
