/*
 * Lets the player look through the heroes of the party world, switch to one, buy one or raise the
 * level one starts at. The list popup opens the detail popup with the code of the clicked hero,
 * and that one opens the level-up popup with the same code. What is drawn is read again from the
 * player on each refresh, so a change needs only a refresh to show. The list and detail popups
 * learn of changes from the event bus, where they listen from OnDisplay until OnHide.
 */
#include "game/progression/WduPartyHeroPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdHeroFactory.hpp"
#include "game/progression/WduStatBox.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdReward.hpp"
#include "game/worldui/WduColorPalette.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduPartyHeroItem);
REGISTER(WduPartyHeroList);
REGISTER(WduPartyHeroPopup);
REGISTER(WduPartyHeroDetailPopup);
REGISTER(WduPartyHeroLevelUpPopup);
CALLABLE(WduPartyHeroItem, OnClickItem);
CALLABLE(WduPartyHeroDetailPopup, OnClickChange);
CALLABLE(WduPartyHeroDetailPopup, OnClickPurchase);
CALLABLE(WduPartyHeroDetailPopup, OnClickLevelUp);
CALLABLE(WduPartyHeroLevelUpPopup, OnClickLevelUp);

// --- The cast

void WduPartyHeroItem::Display(int code, WduHeroState state, bool selected,
                               std::function<void(int code)> onClick) {
    this->code = code;
    this->state = state;
    this->onClick = std::move(onClick);
    const bool hidden = state == WduHeroState::Hidden;
    image->sprite = spritePooler->GetHeroFace(code);
    image->node().setActive(!hidden);
    // Both cases assign a material, so a hero shown gray before gets the default one back once
    // owned.
    image->material = state == WduHeroState::CanPurchase ? gray : Material{};
    lockIcon->setActive(hidden);
    get<Button>()->interactable = !hidden;  // it looks locked and doesn't sink
    SetSelected(selected);
}

void WduPartyHeroItem::OnClickItem() {
    // Checked here as well as on the button, so a hidden hero never reaches the callback.
    if (state != WduHeroState::Hidden) onClick(code);
}

void WduPartyHeroItem::fields(rec::Fields& v) {
    v("image", image)("lockIcon", lockIcon)("selectedIcon", selectedIcon)("gray", gray);
}

void WduPartyHeroList::Display(std::function<void(int code)> onClick, int currentHero) {
    // Stored before the refresh, because the items built there lead their clicks back to it
    // through OnClickItem.
    this->onClick = std::move(onClick);
    RefreshUI(currentHero);
}

// Rebuilds all rows. Two marks are kept apart: the selected icon shows the hero who leads in the
// world, while current only decides selectedItem. If hero 3 leads and hero 5 is clicked, the icon
// stays on 3 and selectedItem becomes 5.
void WduPartyHeroList::RefreshUI(int current) {
    std::vector<Ref<RuleHero>> rules;
    for (const auto& [code, rule] : ruleService->hero)
        if (rule->IsForParty()) rules.push_back(rule);
    // The code breaks ties, so heroes with the same sort value keep a fixed order.
    std::ranges::sort(rules, {}, [](const Ref<RuleHero>& rule) { return std::pair(rule->sort, rule->code); });

    Clear();
    // The old rows are gone, so the pointer must not outlive them. It stays null if current is not
    // among the party heroes.
    selectedItem = nullptr;
    const World& world = *worldService->world;
    const Ref<WdPlayerEntity> player = world.player();
    for (const Ref<RuleHero>& rule : rules) {
        const int code = rule->code;
        // The unlock test comes first: a hero that isn't unlocked is Hidden whatever the other
        // test would say.
        const WduHeroState state = !player->IsUnlockedInParty(code) ? WduHeroState::Hidden
                                   : player->IsInPartyHero(code)    ? WduHeroState::Opened
                                                                    : WduHeroState::CanPurchase;
        Add().Display(code, state, code == world.hero->code(), [this](int code) { OnClickItem(code); });
        if (code == current) selectedItem = items.back();
    }
}

void WduPartyHeroList::OnClickItem(int code) {
    // Refreshed before the callback opens the details, so that selectedItem is already the clicked
    // hero when the focus comes back to the list.
    RefreshUI(code);
    onClick(code);
}

void WduPartyHeroPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    heroList->Display([this](int code) { OnClickHero(code); }, world()->hero->code());
    // Each listener added here has its Remove in OnHide. Keep the two in step, or a hidden popup
    // would go on refreshing its list.
    world()->eventBus->onChangeHero.Add(this, &WduPartyHeroPopup::OnChangeHero);
    world()->eventBus->onPartyPurchaseHero.Add(this, &WduPartyHeroPopup::OnPurchase);
}

void WduPartyHeroPopup::OnHide() {
    WduPopup::OnHide();
    world()->eventBus->onChangeHero.Remove(this, &WduPartyHeroPopup::OnChangeHero);
    world()->eventBus->onPartyPurchaseHero.Remove(this, &WduPartyHeroPopup::OnPurchase);
}

void WduPartyHeroPopup::OnSelect() {
    // No selected item means the current hero has no row, and the focus is left to the base class.
    if (heroList->selectedItem) {
        heroList->selectedItem->get<Button>()->select();
    } else {
        WduPopup::OnSelect();
    }
}

void WduPartyHeroPopup::OnTop() {
    RestoreButtons();
    // Puts the focus on the hero for whom the list was last refreshed, such as the one just
    // clicked or bought.
    OnSelect();
}

void WduPartyHeroPopup::OnClickHero(int code) {
    worldService->presenters->ui()->popups->OpenPopup(WduPopupType::PartyHeroDetail, code);
}

void WduPartyHeroPopup::OnChangeHero(Ref<WdHero>, Ref<WdHero> to) { heroList->RefreshUI(to->code()); }

void WduPartyHeroPopup::fields(rec::Fields& v) { v("heroList", heroList); }

// --- One of them

bool WduPartyHeroDetailPopup::Accepts(const PopupParam& param) const {
    // The pointer form of any_cast gives null for another type instead of throwing. OnDisplay
    // casts by value, which would throw, so it relies on this test.
    const int* code = std::any_cast<int>(&param);
    return code && ruleService->hero.find(*code);
}

void WduPartyHeroDetailPopup::OnDisplay(const PopupParam& param) {
    WduCoinPopup::OnDisplay(param);
    code = std::any_cast<int>(param);
    RefreshUI();
    world()->eventBus->onPartyStartingLevelUpdated.Add(this, &WduPartyHeroDetailPopup::OnStartingLevel);
}

void WduPartyHeroDetailPopup::OnHide() {
    WduCoinPopup::OnHide();
    world()->eventBus->onPartyStartingLevelUpdated.Remove(this, &WduPartyHeroDetailPopup::OnStartingLevel);
}

// Draws everything from code. It runs on display, after a purchase and whenever a starting level
// changes.
void WduPartyHeroDetailPopup::RefreshUI() {
    heroIcon->sprite = spritePooler->GetHeroFace(code);
    heroNameText->SetText(sbService->Get(str("hero.name.", code)));
    skillIcon->sprite = spritePooler->GetSkill(code, false);
    skillNameText->text = sbService->Get(str("skill2.name.", code));
    skillDesc->SetText(sbService->Get(str("skill2.desc.", code)));
    statBox->Display(code);
    showButtons();

    // Measured only now that the text is set, since both boxes depend on its height. With a height
    // of 100 the skill box becomes 235 high, and the stat box starts at -380 and takes the popup's
    // height less 515.
    const float desc = skillDesc->GetSize().y;
    skillBoxRt->setSize({490, desc + 135});
    statBoxRt->setAnchoredPosition({10, -(desc + 280)});
    statBoxRt->setSize({470, rt()->size().y - desc - 415});

    showPrice(playerService->GetHeroPurchaseCost(), *purchaseButton);
    showCoins();
}

// Sorts the hero into one of three cases. An owned one can be selected, one not owned can be
// bought, and one that is locked as well shows only the hint about its card.
void WduPartyHeroDetailPopup::showButtons() {
    const Ref<WdPlayerEntity> player = playerService->GetPlayer();
    const bool owned = player->IsInPartyHero(code);
    // Only a CanNotPick hero can be locked, and holding its card lifts that. The lookup with at()
    // needs a rule for the code, which Accepts has checked.
    const bool locked =
        ruleService->hero.at(code)->state == WdHeroState::CanNotPick && !player->HasPartyCard(code);
    selectButton->node().setActive(owned);
    // Offered only while the hero still starts at level 1, so the button goes away after the first
    // upgrade.
    upgradeButton->node().setActive(owned && player->GetPartyHeroStartingLv(code) == 1);
    purchaseButton->node().setActive(!owned && !locked);
    cardHint->setActive(!owned && locked);
}

void WduPartyHeroDetailPopup::OnSelect() {
    // These two are never active together, because one needs an owned hero and the other one not
    // owned. A locked hero has neither, so the base class decides.
    for (const Ref<Button>& button : {purchaseButton, selectButton})
        if (button->node().active()) return button->select();
    WduCoinPopup::OnSelect();
}

Ref<PopupPanelEaser> WduPartyHeroDetailPopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered(), Vec2{0, -20});
}

void WduPartyHeroDetailPopup::OnClickChange() {
    if (!Bec::instance.Can()) return;
    // A hero without a core in the factory can't be changed to. The alert appears and the popup
    // stays open.
    if (worldService->presenters->unitFactory()->heroFactory().HasCore(code)) {
        world()->ChangeHero(code);
        Hide();
    } else {
        App::mainUI->ShowAlert("Not ready yet", AlertBoxType::Ok);
    }
}

void WduPartyHeroDetailPopup::OnClickPurchase() {
    if (!canPay(playerService->GetHeroPurchaseCost())) return;
    // A failed purchase ends here, without a refresh or a reward popup.
    if (!playerService->PurchaseHero(code)) return;
    // Ownership has changed, so the purchase button has to make room for the select button.
    RefreshUI();
    worldService->presenters->ui()->popups->OpenPopup(WduPopupType::Reward,
                                                      WdReward::Build(WdRewardType::Hero, code, 0));
}

void WduPartyHeroDetailPopup::OnClickLevelUp() {
    worldService->presenters->ui()->popups->OpenPopup(WduPopupType::PartyHeroLevelUp, code);
}

void WduPartyHeroDetailPopup::fields(rec::Fields& v) {
    WduCoinPopup::fields(v);
    v("heroIcon", heroIcon)("skillIcon", skillIcon)("heroNameText", heroNameText)("skillDesc", skillDesc)(
        "skillNameText", skillNameText)("selectButton", selectButton)("purchaseButton", purchaseButton)(
        "upgradeButton", upgradeButton)("cardHint", cardHint)("statBox", statBox)("skillBoxRt", skillBoxRt)(
        "statBoxRt", statBoxRt);
}

// --- Rehearsal

void WduPartyHeroLevelUpPopup::OnDisplay(const PopupParam& param) {
    WduCoinPopup::OnDisplay(param);
    // The code has to be set before the refresh, which works out level and price from it.
    code = std::any_cast<int>(param);
    RefreshUI();
}

void WduPartyHeroLevelUpPopup::OnSelect() { levelUpButton->select(); }

int WduPartyHeroLevelUpPopup::nextLevel() const {
    // Read from the player each time: a starting level of 1 gives 2, and right after an upgrade
    // the same call gives 3.
    return playerService->GetPlayer()->GetPartyHeroStartingLv(code) + 1;
}

void WduPartyHeroLevelUpPopup::RefreshUI() {
    showPrice(playerService->GetHeroLevelUpCost(nextLevel()), *levelUpButton);
    // For a hero starting at level 1 this reads 2(+1), with only the bracket coloured.
    levelText->text = str(nextLevel(), "<color=\"",
                          worldService->presenters->palette()->GetColorLevelUpHexColor(), "\">(+1)</color>");
}

void WduPartyHeroLevelUpPopup::OnClickLevelUp() {
    // The price is worked out before the upgrade. Afterwards nextLevel() would already name the
    // level beyond it.
    if (!canPay(playerService->GetHeroLevelUpCost(nextLevel()))) return;
    if (!playerService->UpgradeHeroStartingLevel(code)) return;
    soundService->PlayFx("up");
    RefreshUI();
    worldService->presenters->ui()->popups->OpenPopup(WduPopupType::Reward,
                                                      WdReward::Build(WdRewardType::Hero, code, 0));
    Hide();
    // Runs on the main UI and captures the sound service instead of this, because the popup has
    // been hidden by the time the sound is due.
    App::mainUI->runAfter(2.4, [sounds = soundService] { sounds->PlayFx("points"); });
}

void WduPartyHeroLevelUpPopup::fields(rec::Fields& v) {
    WduCoinPopup::fields(v);
    v("levelUpButton", levelUpButton)("levelText", levelText);
}
