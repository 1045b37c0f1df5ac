/*
 * Runs three popups: one lists what the hero has and may learn, one shows a single skill and can
 * take it, and one lets developers add a skill. The boxes of the list open the other two. The list
 * hears of changed skills through the event bus, redraws its boxes and closes once nothing is left
 * to choose. The first two pause the world in OnDisplay and let it play in OnHide, each under a
 * name of its own, so the two calls must stay paired.
 */
#include "game/progression/WduSkillPopups.hpp"

#include "engine/core/Random.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/Bec.hpp"
#include "game/app/SoundService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduCommonStatBox.hpp"
#include "game/worldui/WduMenuPopup.hpp"

REGISTER(WduNewSkillPopup2);
REGISTER(WduSkill2StatPopup);
REGISTER(WduSkill2NewAdminPopup);
CALLABLE(WduSkill2StatPopup, OnClickEquip);
CALLABLE(WduSkill2NewAdminPopup, OnClickIcon);
CALLABLE(WduSkill2NewAdminPopup, OnClickName);
CALLABLE(WduSkill2NewAdminPopup, OnClickEquip);

// --- All skills

void WduNewSkillPopup2::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    // Runs before RefreshUI, which reads the offer from the hero's nextSkills.
    heroService->ReadyNewSkill();
    world()->SetState(WorldState::Pause, "NewSkill2");
    // Both events lead to the same method, and OnHide removes both; without that the bus would go
    // on calling a closed popup.
    world()->eventBus->onSkillEquip.Add(this, &WduNewSkillPopup2::OnSkillUpdate);
    world()->eventBus->onSkillUpdated.Add(this, &WduNewSkillPopup2::OnSkillUpdate);
    // The popup can be shown again, and a choice from last time must not close it in OnTop.
    learnt = false;
    RefreshUI();
    const bool party = world()->activeArea().IsParty();
    // In the party the offer is hidden and the height falls from 740 to 310.
    newBox->setActive(!party);
    rt()->setSize({rt()->size().x, party ? 310.f : 740.f});
}

void WduNewSkillPopup2::RefreshUI() {
    skillBox->Display();
    newSkillBox->Display();
}

void WduNewSkillPopup2::OnSelect() {
    Ref<GoItem> first = newSkillBox->GetFirstCell();
    // The offer can't be seen in the party, so the focus goes to the skills instead; with no cell
    // at all the base class chooses.
    if (world()->activeArea().IsParty()) first = skillBox->GetFirstCell();
    if (first) {
        first->get<Button>()->select();
    } else {
        WduPopup::OnSelect();
    }
}

void WduNewSkillPopup2::OnSkillUpdate(WdSkillKey) {
    learnt = true;
    RefreshUI();
}

/// After the last choice there is nothing left to do here.
void WduNewSkillPopup2::OnTop() {
    WduPopup::OnTop();
    // This waits for OnTop, as the popup with the skill may still lie above when OnSkillUpdate
    // runs. learnt keeps a list that was opened without an offer from closing at once.
    if (learnt && !world()->activeArea().IsParty() && !newSkillBox->GetFirstCell()) Hide();
}

void WduNewSkillPopup2::OnHide() {
    WduPopup::OnHide();
    world()->SetState(WorldState::Play, "NewSkill2");
    world()->eventBus->onSkillEquip.Remove(this, &WduNewSkillPopup2::OnSkillUpdate);
    world()->eventBus->onSkillUpdated.Remove(this, &WduNewSkillPopup2::OnSkillUpdate);
}

void WduNewSkillPopup2::fields(rec::Fields& v) {
    v("skillBox", skillBox)("newSkillBox", newSkillBox)("newBox", newBox);
}

// --- One skill

bool WduSkill2StatPopup::Accepts(const PopupParam& param) const {
    const auto* data = std::any_cast<WduSkill2StatPopupData>(&param);
    // The pointer form of any_cast gives null for another type instead of throwing. The rule is
    // checked as well, since Refresh reads it without a test.
    return data && ruleService->GetSkill(data->skill);
}

void WduSkill2StatPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    data = std::any_cast<WduSkill2StatPopupData>(param);
    world()->SetState(WorldState::Pause, "SkillStat2");
    Refresh();
}

void WduSkill2StatPopup::Refresh() {
    const auto [code, level] = data.skill;
    const RuleSkill& rule = *ruleService->GetSkill(data.skill);
    const bool party = rule.world == WorldType::Party, ofHero = rule.category == WdSkillCategory::Hero;
    title->SetText(presenter.GetSkillName(code, level));
    skillIcon->Display(data.skill);
    statBox->Display(presenter.GetStatText(code, level, true, data.showPrev));
    gauge->Display(data.skill);

    // At the last level there is nothing more to evolve into. evolves and serves exclude each
    // other by category, so at most one extra box is shown.
    const bool evolves = party && ofHero && !rule.IsMaxLevel();
    const bool serves = party && rule.category == WdSkillCategory::Support;
    evoBox->node().setActive(evolves);
    if (evolves) evoBox->Display(code);
    targetBox->node().setActive(serves);
    if (serves) targetBox->Display(code);

    // The height follows the stats, so they must be filled before. With stats 200 the body gets
    // 320 and the popup 460, or 620 with an extra box.
    const float stats = statBox->GetHeight();
    body->setSize({body->size().x, stats + 120});
    rt()->setSize({rt()->size().x, stats + 260 + (evolves || serves ? 160.f : 0.f)});

    selectButton->node().setActive(data.needEquip);
    heroIconBox->setActive(party && ofHero);
    if (party && ofHero) heroIcon->sprite = spritePooler->GetHeroFace(code);
}

// The button to take the skill is active only with needEquip, so otherwise the focus falls on the
// close button.
void WduSkill2StatPopup::OnSelect() { (data.needEquip ? selectButton : closeButton)->select(); }

void WduSkill2StatPopup::OnClickEquip() {
    if (!MayTake("water")) return;
    heroService->EquipSkill(world()->hero->code(), data.skill.code);
    Hide();
}

void WduSkill2StatPopup::OnHide() {
    WduPopup::OnHide();
    world()->SetState(WorldState::Play, "SkillStat2");
}

void WduSkill2StatPopup::fields(rec::Fields& v) {
    v("title", title)("gauge", gauge)("skillIcon", skillIcon)("heroIconBox", heroIconBox);
    v("heroIcon", heroIcon)("statBox", statBox)("body", body)("closeButton", closeButton);
    v("selectButton", selectButton)("targetBox", targetBox)("evoBox", evoBox);
}

// --- For developers

bool WduSkill2NewAdminPopup::Accepts(const PopupParam& param) const {
    return std::any_cast<WdSkillCategory>(&param);
}

void WduSkill2NewAdminPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    key = {0, 1};
    category = std::any_cast<WdSkillCategory>(param);
    Refresh();
}

void WduSkill2NewAdminPopup::Refresh() {
    skillIcon->Display(key);
    title->SetText(key.code ? presenter.GetSkillName(key.code, key.level) : "Select Skill");
    btnNew->interactable = key.code != 0;
}

void WduSkill2NewAdminPopup::pick(Ref<WduMenuDataSet> menu) {
    if (Bec::instance.Can()) worldService->presenters->popups()->OpenPopup(WduPopupType::Menu, menu);
}

void WduSkill2NewAdminPopup::OnClickIcon() {
    auto menu = make<WduMenuDataSet>();
    for (const auto& [code, set] : ruleService->skills) {
        const Ref<RuleSkill> first = set->skills.find(1);
        // Level 1 speaks for the whole set: it must be of the wanted category and of this world's
        // type, and the hero must not have the skill yet.
        if (first && first->category == category && first->world == world()->type() &&
            !world()->hero->entity->GetSkill(code))
            menu->menus.push_back(WduMenuData::Build(code, sbService->Get(str("skill2.name.", code))));
    }
    menu->onSelect = [this](int code, Ref<WduMenuDataSet>) { OnSelectIcon(code); };
    pick(menu);
}

void WduSkill2NewAdminPopup::OnSelectIcon(int code) {
    // The level chosen before is kept as far as the new skill goes: level 5 becomes 3 when
    // maxLevel is 3.
    key = {code, std::min(key.level, ruleService->skills.at(code)->maxLevel)};
    Refresh();
}

void WduSkill2NewAdminPopup::OnClickName() {
    if (!key.code) return;
    auto menu = make<WduMenuDataSet>();
    for (int level = 1; level <= ruleService->skills.at(key.code)->maxLevel; ++level)
        menu->menus.push_back(WduMenuData::Build(level, str("Lv.", level)));
    menu->onSelect = [this](int level, Ref<WduMenuDataSet>) { OnSelectLevel(level); };
    pick(menu);
}

void WduSkill2NewAdminPopup::OnSelectLevel(int level) {
    key.level = level;
    Refresh();
}

void WduSkill2NewAdminPopup::OnClickEquip() {
    if (!CanHide() || !key.code) return;
    soundService->PlayFx("water");
    // In the party a hero's skill stands for a hero, who joins as a helper close by; other skills
    // are attached through heroService.
    if (ruleService->GetSkill(key)->category == WdSkillCategory::Hero &&
        world()->type() == WorldType::Party) {
        const WdVec pos = world()->hero->pos();
        world()->AddHelper(key.code,
                           {pos.x + float(Random::range(-1, 1)), pos.y + float(Random::range(-1, 1))});
    } else {
        heroService->AttachSkill(key);
    }
    Hide();
}

void WduSkill2NewAdminPopup::fields(rec::Fields& v) {
    v("title", title)("skillIcon", skillIcon)("btnNew", btnNew);
}
