/*
 * Fills the pages of party skills and answers a click on a cell. A page gathers the codes of its
 * category from the rules, adds a cell for each and hands it a callback. The cell asks the player
 * whether its skill is unlocked, paints itself and, once opened, calls back with its code. The
 * callback opens the info popup, which looks up icon and texts by that code.
 */
#include "game/progression/WduPartyUnlockPopup.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"

REGISTER(WduPartyUnlockCell);
REGISTER(WduPartyUnlockPage);
REGISTER(WduPartyUnlockPageBox);
REGISTER(WduPartyUnlockPopup);
REGISTER(WduPartyUnlockInfoPopup);
CALLABLE(WduPartyUnlockCell, OnClickCell);

void WduPartyUnlockCell::Display(int code, std::function<void(int code)> onClick) {
    this->code = code;
    this->onClick = std::move(onClick);
    UpdateState();
    // Drawn whatever UpdateState returned: a new cell that stays locked reports no change but
    // still needs its colour and icon.
    RefreshUI();
}

bool WduPartyUnlockCell::UpdateState() {
    const bool now = playerService->GetPlayer()->IsUnlockedInParty(code);
    // True only if the state flipped, as from false to true after an unlock; locked and still
    // locked gives false.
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
    constexpr int firstOfParty = 10;
    // With easing the present cells are refreshed and none is added, so a page fills only through
    // a call without easing.
    if (easing) {
        for (const Ref<WduPartyUnlockCell>& item : items) item->Refresh();
        return;
    }
    std::set<int> codes;
    // Entry 1 decides for the whole set, and a set without one is passed over. Code 9 is dropped,
    // 10 is the lowest that can pass.
    for (const auto& [code, set] : ruleService->skills)
        if (const Ref<RuleSkill> first = set->skills.find(1);
            code >= firstOfParty && first && first->world == WorldType::Party && first->category == category)
            codes.insert(code);
    Clear();
    for (int code : codes)
        Add().Display(code, [this](int code) {
            worldService->presenters->popups()->OpenPopup(WduPopupType::PartyUnlockInfo, code);
        });
}

void WduPartyUnlockPage::fields(rec::Fields& v) {
    WduObjRows::fields(v);
    v("category", category);
}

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
    // Needs an int, the type that Accepts asks for; any_cast by value throws on another.
    const int code = std::any_cast<int>(param);
    icon->sprite = spritePooler->GetSkill(code, false);
    title->SetText(sbService->Get(str("skill2.name.", code)));
    desc->text = sbService->Get(str("skill2.desc.", code));
}

void WduPartyUnlockInfoPopup::fields(rec::Fields& v) { v("title", title)("desc", desc)("icon", icon); }
