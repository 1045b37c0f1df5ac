#include "game/progression/WduPartyUnlockPopup.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"

REGISTER(WduPartyUnlockCell);
REGISTER(WduPartyUnlockPage);
REGISTER(WduPartyUnlockPageBox);
REGISTER(WduPartyUnlockPopup);
REGISTER(WduPartyUnlockInfoPopup);
CALLABLE(WduPartyUnlockCell, OnClickCell);

void WduPartyUnlockCell::Display(int code, float x, float y, std::function<void(int code)> onClick) {
    this->code = code;
    this->onClick = std::move(onClick);
    get<UiRect>()->setAnchoredPosition({x, y});
    UpdateState();
    RefreshUI();
}

bool WduPartyUnlockCell::UpdateState() {
    const bool now = playerService->GetPlayer()->IsUnlockedInParty(code);
    return std::exchange(opened, now) != now;
}

void WduPartyUnlockCell::RefreshUI() {
    background->color = opened ? colorOpened : colorLocked;
    icon->sprite = spritePooler->GetSkill(opened ? code : 0, false);
}

void WduPartyUnlockCell::OnClickCell() {
    if (opened) onClick(code);
}

void WduPartyUnlockCell::fields(rec::Fields& v) {
    WduUnlockCellBase::fields(v);
    v("colorLocked", colorLocked)("colorOpened", colorOpened);
}

void WduPartyUnlockPage::Display(bool easing) {
    constexpr size_t columns = 4;
    constexpr float step = 100;
    constexpr int firstOfParty = 10;
    if (easing) {
        for (const Ref<WduPartyUnlockCell>& item : items) item->Refresh();
        return;
    }
    std::set<int> codes;
    for (const auto& [code, set] : ruleService->skills)
        if (const Ref<RuleSkill> first = set->skills.find(1);
            code >= firstOfParty && first && first->world == WorldType::Party && first->category == category)
            codes.insert(code);
    goPooler->Return(items, true);
    for (int code : codes) {
        const Ref<WduPartyUnlockCell> item = goPooler->Get(mold, &body->node());
        const size_t i = items.size();
        item->Display(code, step * float(i % columns), -step * float(i / columns), [this](int code) {
            worldService->presenters->popups()->OpenPopup(WduPopupType::PartyUnlockInfo, code);
        });
        items.push_back(item);
    }
}

void WduPartyUnlockPage::fields(rec::Fields& v) { v("mold", mold)("category", category)("body", body); }

void WduPartyUnlockPageBox::Refresh(bool easing) {
    for (const Ref<WduPartyUnlockPage>& page : pages) page->Display(easing);
}

void WduPartyUnlockPageBox::fields(rec::Fields& v) {
    WduUnlockPager::fields(v);
    v("pages", pages);
}

void WduPartyUnlockPopup::fields(rec::Fields& v) {
    WduUnlockTree::fields(v);
    v("pageBox", pageBox);
}

void WduPartyUnlockInfoPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    const int code = std::any_cast<int>(param);
    icon->sprite = spritePooler->GetSkill(code, false);
    title->SetText(sbService->Get(str("skill2.name.", code)));
    desc->text = sbService->Get(str("skill2.desc.", code));
}

void WduPartyUnlockInfoPopup::fields(rec::Fields& v) { v("title", title)("desc", desc)("icon", icon); }
