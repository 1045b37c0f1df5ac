#include "game/progression/WduHeroPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduCommonStatBox.hpp"
#include "game/worldui/WduNavButtons.hpp"
#include "game/worldui/WduTab.hpp"

REGISTER(WduHeroPopup);
REGISTER(WduItemStatBody);
REGISTER(WduItemStatPopup);
REGISTER(WduHeroPartyTab);
REGISTER(WduHeroPartyTabs);
REGISTER(WduHeroPartyBody);
REGISTER(WduHeroPartyPopup);
CALLABLE(WduHeroPopup, OnClickSkills);
CALLABLE(WduItemStatPopup, OnClickEquip);
CALLABLE(WduItemStatPopup, OnClickTrash);

// --- The hero

void WduHeroPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    listen(true);
    world()->area->ReadItems();
    world()->SetState(WorldState::Pause, "Hero");
    Refresh();
}

void WduHeroPopup::listen(bool on) {
    WdEventBus& bus = *world()->eventBus;
    for (auto* topic : {&bus.onItemEquip, &bus.onItemDetach, &bus.onItemDeleted})
        topic->Switch(on, this, &WduHeroPopup::OnItem);
    bus.onHeroExpUp.Switch(on, this, &WduHeroPopup::OnHeroExpUp);
}

void WduHeroPopup::OnHide() {
    WduPopup::OnHide();
    listen(false);
    world()->SetState(WorldState::Play, "Hero");
}

void WduHeroPopup::Refresh() {
    const WdHeroEntity& hero = *world()->hero->entity;
    equipBox->Refresh(hero);
    inventory->Refresh(hero);
    statBox->Display(hero);
    skillButton->Boot(*world());
}

void WduHeroPopup::OnClickSkills() {
    if (Bec::instance.Can()) worldService->presenters->popups()->OpenPopup(WduPopupType::NewSkill2);
}

void WduHeroPopup::OnTop() {
    skillButton->Refresh();  // gone after the last choice: then something else is selected
    statBox->Display(*world()->hero->entity);
    WduPopup::OnTop();
    // The cells of the bag were dealt anew meanwhile.
    const SceneNode* focused = UiFocus::get();
    const WduItemCell* cell = focused ? focused->get<WduItemCell>() : nullptr;
    if (cell && !dynamic_cast<const WduEquipCell*>(cell)) inventory->SelectLast();
}

void WduHeroPopup::fields(rec::Fields& v) {
    v("equipBox", equipBox)("inventory", inventory)("statBox", statBox)("skillButton", skillButton);
}

// --- One piece of equipment

void WduItemStatBody::Display(Ref<WdItemEntity> item, bool small) {
    statBox->mold = small ? smallLine : line;
    statBox->Display(presenter.GetText(*item));
    itemCell->Display(item, {});
    title->text = presenter.GetItemName(item);
    UiRect& rt = *get<UiRect>();
    rt.setSize({rt.size().x, GetHeight()});
}

float WduItemStatBody::GetHeight() const { return std::max(130.f, statBox->GetHeight() + 100); }

void WduItemStatBody::fields(rec::Fields& v) {
    v("title", title)("itemCell", itemCell)("statBox", statBox)("line", line)("smallLine", smallLine);
}

bool WduItemStatPopup::Accepts(const PopupParam& param) const {
    const auto* item = std::any_cast<Ref<WdItemEntity>>(&param);
    return item && *item && ruleService->items.find((*item)->code);
}

void WduItemStatPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    item = std::any_cast<Ref<WdItemEntity>>(param);
    btnEquip->interactable = slot() != WdEquipSlotType::None;
    Refresh();
}

/// Where it would be worn; none: it can't be.
WdEquipSlotType WduItemStatPopup::slot() const {
    const std::vector<WdEquipSlotType> slots =
        WdItemService::GetTargetSlots(ruleService->items.at(item->code)->type);
    return slots.empty() ? WdEquipSlotType::None : slots.front();
}

void WduItemStatPopup::Refresh() {
    constexpr float width = 520, tallest = 1180;  // the cross stays on the screen
    const WdHeroEntity& hero = *world()->hero->entity;
    const auto found = hero.equips.find(slot());
    const Ref<WdItemEntity> worn = found == hero.equips.end() || found->second == item->no
                                       ? nullptr
                                       : itemService->GetItem(found->second);
    asIs->node().setActive(bool(worn));
    float height = arrange(worn, false);
    if (height > tallest) height = arrange(worn, true);
    rt()->setSize({width, height});
    footer->setActive(!hero.IsEquipped(*item));
}

/// One below the other. Returns the height of all.
float WduItemStatPopup::arrange(Ref<WdItemEntity> worn, bool small) {
    constexpr float margin = 20, heading = 95, frame = 120;
    float offset = margin;
    if (worn) {
        asIs->Display(worn, small);
        offset += asIs->GetHeight() + heading;
    }
    toBe->Display(item, small);
    toBe->get<UiRect>()->setAnchoredPosition({0, -offset});
    return offset + toBe->GetHeight() + frame;
}

void WduItemStatPopup::OnSelect() {
    if (!footer->active()) return WduPopup::OnSelect();
    (btnEquip->interactable ? btnEquip : btnTrash)->select();
}

void WduItemStatPopup::OnClickEquip() {
    if (!MayTake("blip")) return;  // what was worn is gone then
    heroService->EquipItem(world()->hero->code(), slot(), *item);
    btnEquip->interactable = false;
    Hide();
}

void WduItemStatPopup::OnClickTrash() {
    if (!MayTake()) return;
    WdHeroEntity& hero = *world()->hero->entity;
    if (hero.IsEquipped(*item)) hero.Detach(hero.FindSlot(*item));
    itemService->DeleteItem(item->no);
    Hide();
}

void WduItemStatPopup::fields(rec::Fields& v) {
    v("asIs", asIs)("toBe", toBe)("footer", footer)("btnTrash", btnTrash)("btnEquip", btnEquip);
}

// --- The party

void WduHeroPartyTab::Display(Ref<WdHero> hero, bool selected, std::function<void(Ref<WdHero>)> onClick) {
    this->hero = hero;
    icon->sprite = spritePooler->GetHeroFace(hero->code());
    menu->Display([hero, onClick = std::move(onClick)](std::string) { onClick(hero); }, selected);
}

void WduHeroPartyTab::fields(rec::Fields& v) { v("icon", icon)("menu", menu); }

void WduHeroPartyTabs::Display(std::function<void(Ref<WdHero>)> onSelect) {
    std::vector<Ref<WdHero>> heroes = worldService->world->GetAllHeroes();
    std::ranges::rotate(heroes, heroes.end() - 1);  // the main hero, the last of them, comes first
    Clear();
    for (const Ref<WdHero>& hero : heroes)
        Add().Display(hero, items.size() == 1, [this, onSelect](Ref<WdHero> hero) {
            for (const Ref<WduHeroPartyTab>& tab : items)
                tab->menu->SetSelected(tab->hero == hero, true, false);
            onSelect(hero);
        });
}

void WduHeroPartyBody::Display(const WdHero& hero) {
    constexpr float heading = 120, above = 175, room = 605, margin = 10;
    const WdSkillKey key = hero.entity->skills.at(0);
    heroName->text = sbService->Get(str("hero.name.", hero.code()));
    skillName->text = presenter.GetSkillName(key.code, key.level);
    skillStatBox->Display(presenter.GetStatText(key.code, key.level, true, false));
    skillIcon->Display(key);
    UiRect& rt = *get<UiRect>();
    const float height = skillStatBox->GetHeight() + heading;
    rt.setSize({rt.size().x, height});
    statBox->setAnchoredPosition({margin, -above - height});
    statBox->setSize({statBox->size().x, room - height});
}

void WduHeroPartyBody::fields(rec::Fields& v) {
    v("heroName", heroName)("skillName", skillName)("skillIcon", skillIcon);
    v("skillStatBox", skillStatBox)("statBox", statBox);
}

void WduHeroPartyPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    world()->area->ReadItems();
    world()->SetState(WorldState::Pause, "HeroParty");
    currentHero = world()->hero;
    tabs->Display([this](Ref<WdHero> hero) {
        currentHero = hero;
        Refresh();
    });
    Refresh();
}

void WduHeroPartyPopup::OnHide() {
    WduPopup::OnHide();
    world()->SetState(WorldState::Play, "HeroParty");
}

void WduHeroPartyPopup::Refresh() {
    body->Display(*currentHero);
    statBox->Display(*currentHero->entity);
}

void WduHeroPartyPopup::fields(rec::Fields& v) { v("tabs", tabs)("body", body)("statBox", statBox); }
