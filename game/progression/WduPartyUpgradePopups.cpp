/*
 * Sells party upgrades level by level and sets the mode of the party world. The list shows the
 * bought levels; a click on an unlocked item opens the detail popup with the level to offer, and
 * paying there goes through the player service. While the list popup is displayed it listens to
 * onPartyUpgrade and rebuilds its items, so the gauges follow. The mode popup is separate: it
 * writes the choice into the world entity and closes.
 */
#include "game/progression/WduPartyUpgradePopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/Bec.hpp"
#include "game/app/SoundService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/World.hpp"
#include "game/worldui/WduCommonStatBox.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduPartyUpgradeItem);
REGISTER(WduPartyUpgradeList);
REGISTER(WduPartyUpgradePopup);
REGISTER(WduPartyUpgradeDetailPopup);
REGISTER(WduPartyModePopup);
CALLABLE(WduPartyUpgradeItem, OnClickItem);
CALLABLE(WduPartyUpgradeDetailPopup, OnClickEquip);
CALLABLE(WduPartyModePopup, OnClickNormal);
CALLABLE(WduPartyModePopup, OnClickEasy);

// --- All upgrades

void WduPartyUpgradeItem::Display(WdSkillKey key, std::function<void(WdSkillKey)> onClick) {
    this->key = key;
    this->onClick = std::move(onClick);
    // Needs a rule for this code, which holds for the list since it takes its codes from the same
    // map.
    maxLevel = ruleService->partyUpgrades.at(key.code)->maxLevel;
    title->text = sbService->Get(str("skill2.name.", key.code));
    icon->sprite = spritePooler->GetSkill(key.code, false);
    gauge->Display(key.level, maxLevel);
    unlocked = worldService->world->player()->IsUnlockedInParty(key.code);
    body->setActive(unlocked);
    lockBox->setActive(!unlocked);
}

void WduPartyUpgradeItem::OnClickItem() {
    if (!unlocked || !Bec::instance.Can()) return;
    const bool canUpgrade = key.level < maxLevel;
    // The item holds the bought level, the popup wants the one to show. Bought 2 of 5 offers 3;
    // bought 5 of 5 shows 5 again with nothing to buy.
    const WdSkillKey offered{key.code, canUpgrade ? key.level + 1 : maxLevel};
    worldService->presenters->ui()->popups->OpenPopup(
        WduPopupType::PartyUpgradeDetail, WduPartyUpgradeDetailPopupData::Build(offered, canUpgrade));
    // Passes the bought key, not the offered one. The list takes only the code from it, to put the
    // focus back on this item later.
    onClick(key);
}

void WduPartyUpgradeItem::fields(rec::Fields& v) {
    v("title", title)("icon", icon)("gauge", gauge)("body", body)("lockBox", lockBox);
}

void WduPartyUpgradeList::Display() {
    std::vector<int> codes;
    for (const auto& [code, rule] : ruleService->partyUpgrades) codes.push_back(code);
    // Gives the items one fixed order, whatever order the map yields.
    std::ranges::sort(codes);
    Clear();
    for (int code : codes)
        Add().Display(worldService->world->player()->GetPartyUpgrade(code),
                      [this](WdSkillKey key) { selected = key.code; });
    // A code clicked earlier survives the rebuild; only 0 falls back to the lowest code. Without
    // upgrades it stays 0 and OnSelect finds no item.
    if (selected == 0 && !codes.empty()) selected = codes.front();
}

void WduPartyUpgradeList::OnSelect() {
    for (const Ref<WduPartyUpgradeItem>& item : items)
        if (item->key.code == selected) item->get<Button>()->select();
}

void WduPartyUpgradePopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    upgradeList->Display();
    // Paired with the Remove in OnHide, which has to name the same object and method to take this
    // listener off again.
    world()->eventBus->onPartyUpgrade.Add(this, &WduPartyUpgradePopup::OnUpgrade);
}

void WduPartyUpgradePopup::OnHide() {
    WduPopup::OnHide();
    world()->eventBus->onPartyUpgrade.Remove(this, &WduPartyUpgradePopup::OnUpgrade);
}

void WduPartyUpgradePopup::OnTop() {
    RestoreButtons();
    OnSelect();
}

void WduPartyUpgradePopup::fields(rec::Fields& v) { v("upgradeList", upgradeList); }

// --- One of them

bool WduPartyUpgradeDetailPopup::Accepts(const PopupParam& param) const {
    const auto* data = std::any_cast<WduPartyUpgradeDetailPopupData>(&param);
    // A level without a rule is refused too, as Refresh uses the rule without a null test.
    return data && ruleService->GetPartyUpgrade(data->skill);
}

void WduPartyUpgradeDetailPopup::OnDisplay(const PopupParam& param) {
    WduCoinPopup::OnDisplay(param);
    data = std::any_cast<WduPartyUpgradeDetailPopupData>(param);
    Refresh();
}

void WduPartyUpgradeDetailPopup::Refresh() {
    const auto [code, level] = data.skill;
    rule = ruleService->GetPartyUpgrade(data.skill);
    title->SetText(presenter.GetSkillName(code, level));
    skillIcon->sprite = spritePooler->GetSkill(code, false);
    // Level 3 on offer is compared with level 2. Level 1 has nothing below it and a full upgrade
    // nothing to gain, so these are compared with themselves.
    const bool compared = level > 1 && data.canUpgrade;
    const Ref<RulePartyUpgrade> before = compared ? ruleService->GetPartyUpgrade({code, level - 1}) : rule;
    statBox->Display(presenter.GetStatText(rule->ToSkill(), before->ToSkill(), true));

    // Measured once Display has filled the box. A height of 200 makes the body 320 and the whole
    // panel 465.
    const float stats = statBox->GetHeight();
    body->setSize({body->size().x, stats + 120});
    rt()->setSize({rt()->size().x, stats + 265});

    showCoins();
    showPrice(rule->cost, *upgradeButton);
    // One flag drives both buttons, so exactly one is active, and OnSelect picks it by the same
    // flag.
    closeButton->node().setActive(!data.canUpgrade);
    upgradeButton->node().setActive(data.canUpgrade);
}

void WduPartyUpgradeDetailPopup::OnSelect() { (data.canUpgrade ? upgradeButton : closeButton)->select(); }

Ref<PopupPanelEaser> WduPartyUpgradeDetailPopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered());
}

void WduPartyUpgradeDetailPopup::OnClickEquip() {
    // The order matters: the player service is not asked to upgrade unless the price can be paid.
    // A no from either ends the click without sound, reward or closing.
    if (!canPay(rule->cost, "water") || !playerService->PartyUpgrade(rule->code)) return;
    soundService->PlayFx("up");
    upgradeButton->interactable = false;  // the next level has another price
    worldService->presenters->ui()->popups->OpenPopup(WduPopupType::Reward,
                                                      WdReward::Build(WdRewardType::Skill, rule->code, 0));
    showCoins();
    run(finish());
}

Routine<> WduPartyUpgradeDetailPopup::finish() {
    // Longer than the reveal in the reward popup, whose steps add up to 2.15 s (0.5 + 0.25 + 0.2 +
    // 0.2 + 1).
    co_await seconds(2.4);
    soundService->PlayFx("points");
    Hide();
}

void WduPartyUpgradeDetailPopup::fields(rec::Fields& v) {
    WduCoinPopup::fields(v);
    v("title", title)("skillIcon", skillIcon)("statBox", statBox)("body", body)("closeButton", closeButton)(
        "upgradeButton", upgradeButton);
}

// --- The mood

void WduPartyModePopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    RefreshUI();
}

void WduPartyModePopup::RefreshUI() {
    const bool easy = world()->entity->mode == WdGameMode::Easy;
    arrowEasy->setActive(easy);
    arrowNormal->setActive(!easy);
}

// Reads the mode from the arrows, so RefreshUI must have run before. The button sits on the parent
// of the arrow.
void WduPartyModePopup::OnSelect() {
    (arrowEasy->active() ? arrowEasy : arrowNormal)->parent()->get<Button>()->select();
}

void WduPartyModePopup::OnClickNormal() { choose(WdGameMode::Normal); }
void WduPartyModePopup::OnClickEasy() { choose(WdGameMode::Easy); }

void WduPartyModePopup::choose(WdGameMode mode) {
    // Written before RefreshUI, which reads it back to move the arrow.
    world()->entity->mode = mode;
    RefreshUI();
    Hide();
}

void WduPartyModePopup::fields(rec::Fields& v) { v("arrowNormal", arrowNormal)("arrowEasy", arrowEasy); }
