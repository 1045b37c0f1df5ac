#include "game/worldui/WduMenuPopup.hpp"

#include "engine/ui/Button.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"

REGISTER(WduMenuItem);
REGISTER(WduMenuPopup);
CALLABLE(WduMenuItem, OnClickItem);

void WduMenuItem::onCreate() {
    rt = get<UiRect>();
    button = get<Button>();
}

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

void WduMenuItem::Select() { button->select(); }

void WduMenuItem::fields(rec::Fields& v) { v("background", background)("text", text); }

bool WduMenuPopup::Accepts(const PopupParam& param) const {
    return std::any_cast<Ref<WduMenuDataSet>>(&param);
}

void WduMenuPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    menuSet = std::any_cast<Ref<WduMenuDataSet>>(param);
    Refresh();
}

void WduMenuPopup::Refresh() {
    constexpr float rowStep = 85, frame = 80, gap = 15, width = 520;
    goPooler->Return(items, true);
    target = nullptr;
    float height = 0;
    for (const WduMenuData& data : menuSet->menus) {
        Ref<WduMenuItem> item = goPooler->Get(mold, &content->node());
        item->Display(data, [this](int key) { OnClickItem(key); });
        item->SetPos({0, -height});
        if (data.key == menuSet->current) target = item;
        items.push_back(item);
        height += rowStep;
    }
    const float needed = height + frame, limit = App::mainUI->GetSceneSize().y - frame;
    rt()->setSize({width, std::min(needed, limit)});
    scrollRect->vertical = needed >= limit;
    content->setSize({content->size().x, height - gap});
    content->setAnchoredPosition({});
}

void WduMenuPopup::OnSelect() {
    if (target) {
        target->Select();
    } else {
        WduPopup::OnSelect();
    }
}

void WduMenuPopup::OnNavigate(Ref<UiRect> item) {
    if (item && item->get<WduMenuItem>()) scrollTo(*scrollRect, *item);
}

void WduMenuPopup::OnClickItem(int key) {
    if (!CanHide()) return;  // it would act, but the list would stay
    soundService->PlayFx("click", true);
    if (menuSet->onSelect) menuSet->onSelect(key, menuSet);
    Hide();
}

void WduMenuPopup::fields(rec::Fields& v) { v("mold", mold)("content", content)("scrollRect", scrollRect); }
