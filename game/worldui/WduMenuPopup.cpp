/*
 * Shows a list of choices and hands the picked key to the caller. OnDisplay keeps the caller's
 * set, Refresh builds a row for each entry, and a click runs from the row through the popup to the
 * set's onSelect.
 */
#include "game/worldui/WduMenuPopup.hpp"

#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"

REGISTER(WduMenuItem);
REGISTER(WduMenuList);
REGISTER(WduMenuPopup);
CALLABLE(WduMenuItem, OnClickItem);

void WduMenuItem::Display(const WduMenuData& data, std::function<void(int key)> onClick) {
    this->onClick = std::move(onClick);
    key = data.key;
    text->text = data.text;
    background->color = data.bgColor;
    text->color = data.textColor;
}

void WduMenuItem::OnClickItem() {
    if (onClick) onClick(key);
}

void WduMenuItem::fields(rec::Fields& v) { v("background", background)("text", text); }

bool WduMenuPopup::Accepts(const PopupParam& param) const {
    // The pointer form gives null on a wrong type instead of throwing; OnDisplay relies on this
    // check.
    return std::any_cast<Ref<WduMenuDataSet>>(&param);
}

void WduMenuPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    menuSet = std::any_cast<Ref<WduMenuDataSet>>(param);
    Refresh();
}

void WduMenuPopup::Refresh() {
    constexpr float rowStep = 85, frame = 80, width = 520;
    current = 0;
    list->Clear();
    for (const WduMenuData& data : menuSet->menus) {
        // Turns a key into a row index: the size before Add is the index of the coming row.
        // Without a match the first row gets the focus.
        if (data.key == menuSet->current) current = list->items.size();
        list->Add().Display(data, [this](int key) { OnClickItem(key); });
    }
    // Four rows need 85 * 4 + 80 = 420; a longer list is capped by the scene's height and scrolls.
    const float needed = rowStep * float(list->items.size()) + frame;
    rt()->setSize({width, std::min(needed, App::mainUI->GetSceneSize().y - frame)});
    list->ToStart();
}

void WduMenuPopup::OnSelect() {
    if (!list->Select(current)) WduPopup::OnSelect();
}

void WduMenuPopup::OnClickItem(int key) {
    if (!CanHide()) return;  // it would act, but the list would stay
    soundService->PlayFx("click", true);
    if (menuSet->onSelect) menuSet->onSelect(key, menuSet);
    Hide();
}

void WduMenuPopup::fields(rec::Fields& v) { v("list", list); }
