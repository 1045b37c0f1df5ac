/*
 * Shows the menu that a provider supplies as a list of buttons under the building's name. The
 * popup keeps the provider and not the menu, so Refresh can ask for a new set on display and after
 * a pickaxe level-up. A click goes to the handler that came with the menu, which is given the
 * popup to act on.
 */
#include "game/progression/WduBuildingMenuPopup.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduBuildingMenuItem);
REGISTER(WduBuildingMenuList);
REGISTER(WduBuildingMenuPopup);
CALLABLE(WduBuildingMenuItem, OnClickItem);

void WduBuildingMenuItem::Display(const BuildingMenu& menu, Ref<IPopupPanel> popup) {
    // Kept in the item, because the set it comes from is a local of Refresh and is gone when a
    // click arrives.
    this->menu = menu;
    this->popup = popup;
    button->interactable = menu.enabled;
    get<CanvasGroup>()->alpha = menu.enabled ? 1 : 0.5f;
    menuName->text = menu.title;
    icon->sprite = menu.sprite ? menu.sprite : emptyIcon;
    icon->color = menu.sprite ? Color{} : Color{0.5f, 0.5f, 0.5f, 1};
}

void WduBuildingMenuItem::OnClickItem() {
    if (menu.onClick && Bec::instance.Can()) menu.onClick(*popup);
}

void WduBuildingMenuItem::fields(rec::Fields& v) {
    v("button", button)("icon", icon)("menuName", menuName)("emptyIcon", emptyIcon);
}

void WduBuildingMenuList::Display(const BuildingMenuSet& menuSet, Ref<IPopupPanel> popup) {
    Clear();
    for (const BuildingMenu& menu : menuSet.menus) {
        WduBuildingMenuItem& item = Add();
        item.Display(menu, popup);
        const float y = item.get<UiRect>()->anchoredPosition().y;
        // Places the item farther out first, then sends it to its real position. With y at -200 it
        // starts at -240; an item at 0 doesn't move.
        item.SetPos(0, y * 1.2f, false);
        item.SetPos(0, y, true);
    }
}

bool WduBuildingMenuPopup::Accepts(const PopupParam& param) const {
    const auto* provider = std::any_cast<Ref<BuildingMenuProvider>>(&param);
    // Both tests are needed: the parameter may be of another type, or a null reference, which
    // Refresh would dereference.
    return provider && *provider;
}

void WduBuildingMenuPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    provider = std::any_cast<Ref<BuildingMenuProvider>>(param);
    Refresh();
    world()->eventBus->onPickaxeLevelUp.Add(this, &WduBuildingMenuPopup::Refresh);
}

void WduBuildingMenuPopup::OnHide() {
    // Pairs with the Add in OnDisplay, so a hidden popup no longer rebuilds its list.
    world()->eventBus->onPickaxeLevelUp.Remove(this, &WduBuildingMenuPopup::Refresh);
    WduPopup::OnHide();
}

void WduBuildingMenuPopup::Refresh() {
    constexpr float step = 110, frame = 40, width = 520;
    const BuildingMenuSet menuSet = provider->GetBuildingMenu();
    menuList->Display(menuSet, this);
    titleLabel->SetText(sbService->Get(str("bd.name.", menuSet.code)));
    // The height never falls below 4 rows: 2 menus give 110 * 4 + 40 = 480, and 6 menus give 700.
    rt()->setSize({width, step * float(std::max(menuSet.menus.size(), size_t(4))) + frame});
}

void WduBuildingMenuPopup::OnSelect() {
    // The first enabled item gets the focus; if all are disabled or the list is empty, the base
    // class chooses.
    for (const Ref<WduBuildingMenuItem>& item : menuList->items)
        if (item->button->interactable) return item->button->select();
    WduPopup::OnSelect();
}

void WduBuildingMenuPopup::fields(rec::Fields& v) { v("titleLabel", titleLabel)("menuList", menuList); }
