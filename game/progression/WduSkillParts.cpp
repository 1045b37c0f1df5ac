/*
 * Fills the widgets from which the skill popups are put together. A box reads the world or the
 * rules and gives its cells a key or code; a cell turns that into a picture, a colour or a level
 * bar. Clicks go the other way: a skill cell calls the function its box gave it, and the box opens
 * the popup. The boxes that hold cells give up their old ones before they fill themselves, so
 * Display can be called again after the skills change.
 */
#include "game/progression/WduSkillParts.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/progression/WduSkillPopups.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduColorPalette.hpp"

REGISTER(WduSkillIcon);
REGISTER(WduSkillGauge);
REGISTER(WduEquipSkillCell);
REGISTER(WduEquipSkillBox);
REGISTER(WduNewSkillItem);
REGISTER(WduNewSkillBox);
REGISTER(WduSkill2StatTargetItem);
REGISTER(WduSkill2StatTargetBox);
REGISTER(WduSkill2StatEvoBox);
CALLABLE(WduEquipSkillCell, OnClickItem);
CALLABLE(WduNewSkillItem, OnClickItem);
CALLABLE(WduSkill2StatEvoBox, OnClickHelp);

void WduSkillIcon::Display(WdSkillKey key) {
    // Code 0 means that no skill is picked yet; the rule isn't looked up then and the sprite is
    // asked for as one below the last level.
    const Ref<RuleSkill> rule = key.code ? ruleService->GetSkill(key) : nullptr;
    get<Image>()->sprite = spritePooler->GetSkill(key.code, rule && rule->IsMaxLevel());
}

// --- Gauge

void WduSkillGauge::Display(WdSkillKey key) {
    const Ref<RuleSkill> rule = ruleService->GetSkill(key);
    if (!rule) return;
    // A hero's skill in the party has its last level for the evolution, which gets no part of its
    // own: with maxLevel 6 the gauge has 5 parts and level 3 fills 3 / 5.
    const bool evolves = rule->world == WorldType::Party && rule->category == WdSkillCategory::Hero;
    Display(key.level, rule->maxLevel - evolves);
}

void WduSkillGauge::Display(int current, int maxLevel) {
    // The frames start at highest level 1, so maxLevel 5 takes frames[4]. Outside the list the
    // gauge keeps its former look; a 0 would also divide by zero below.
    if (maxLevel < 1 || size_t(maxLevel) > frames.size()) return log::error("Wrong max level");
    foreground->sprite = frames[size_t(maxLevel - 1)];
    slider->value = float(current) / float(maxLevel);
}

void WduSkillGauge::fields(rec::Fields& v) {
    v("slider", slider)("foreground", foreground)("frames", frames);
}

// --- What the hero can do

void WduEquipSkillCell::Display(std::optional<WdSkillKey> skill, WdSkillCategory category, OnClick onClick,
                                bool locked) {
    // Cells come from a pool and may have shown something else, so even an empty place sets its
    // state anew before the early return.
    this->skill = skill;
    this->category = category;
    this->onClick = std::move(onClick);
    this->locked = locked;
    background->color = worldService->presenters->palette()->GetSkillColor(category);
    icon->node().setActive(skill.has_value());
    gauge->node().setActive(skill.has_value());
    lockIcon->setActive(!skill && locked);
    if (!skill) return;
    icon->Display(*skill);
    gauge->Display(*skill);
}

void WduEquipSkillCell::SetPosition(float x, float y) { get<UiRect>()->setAnchoredPosition({x, y}); }

void WduEquipSkillCell::OnClickItem() {
    // An empty place still answers, with no key but with its category, so that the box knows which
    // kind is wanted.
    if (!locked && Bec::instance.Can()) onClick(skill, category);
}

void WduEquipSkillCell::fields(rec::Fields& v) {
    v("background", background)("icon", icon)("lockIcon", lockIcon)("gauge", gauge);
}

void WduEquipSkillBox::Display() {
    constexpr float step = 100, supportRow = -120;
    const World& world = *worldService->world;
    // The hero's own skills come first, then the first skill of each helper who has one; this
    // order decides the cells.
    std::vector<WdSkillKey> keys = world.hero->entity->skills, heroKeys, supportKeys;
    for (const Ref<WdHero>& helper : world.helpers)
        if (!helper->entity->skills.empty()) keys.push_back(helper->entity->skills.front());
    // A key without a rule, or of a third category, gets no cell.
    for (WdSkillKey key : keys) {
        const Ref<RuleSkill> rule = ruleService->GetSkill(key);
        if (rule && rule->category == WdSkillCategory::Hero) heroKeys.push_back(key);
        if (rule && rule->category == WdSkillCategory::Support) supportKeys.push_back(key);
    }
    const bool party = world.activeArea().IsParty();
    auto slots = [&](WdVariableKey key) { return size_t(ruleService->GetVariable(key)->GetIntValue()); };
    // Draws the slots from first up to, but without, end. x counts from first, so with first 1
    // from[1] stands at 0 and from[2] at 100; slots beyond the list become empty cells.
    auto place = [&](const std::vector<WdSkillKey>& from, WdSkillCategory category, size_t first, size_t end,
                     float y) {
        for (size_t i = first; i < end; ++i)
            AddCell(i < from.size() ? std::optional(from[i]) : std::nullopt, category,
                    step * float(i - first), y, false);
    };
    goPooler->Return(skillCells, true);
    // In the story everybody has the first skill: it goes without saying.
    if (party) {
        // More heroes than slots stay in view: 4 slots and 5 skills give 5 cells, 4 slots and 2
        // skills give 4 cells with 2 of them empty.
        place(heroKeys, WdSkillCategory::Hero, 0, std::max(slots(WdVariableKey::PartySize), heroKeys.size()),
              0);
    } else {
        place(heroKeys, WdSkillCategory::Hero, 1, slots(WdVariableKey::ScenarioActiveSkillSize), 0);
    }
    place(supportKeys, WdSkillCategory::Support, 0,
          slots(party ? WdVariableKey::PartySupportSkillSize : WdVariableKey::ScenarioSupportSkillSize),
          supportRow);
}

void WduEquipSkillBox::AddCell(std::optional<WdSkillKey> key, WdSkillCategory category, float x, float y,
                               bool locked) {
    const Ref<WduEquipSkillCell> cell = goPooler->Get(mold, &node());
    cell->Display(
        key, category,
        [this](std::optional<WdSkillKey> key, WdSkillCategory category) { OnClickSkill(key, category); },
        locked);
    cell->SetPosition(x, y);
    skillCells.push_back(cell);
}

void WduEquipSkillBox::OnClickSkill(std::optional<WdSkillKey> key, WdSkillCategory category) {
    const Ref<WduIPopups> popups = worldService->presenters->popups();
    if (key) {
        // Only to look at: without the button to take it and without the level before.
        popups->OpenPopup(WduPopupType::SkillStat2, WduSkill2StatPopupData::Build(*key, false, false));
    } else if (settingService->isDev) {
        popups->OpenPopup(WduPopupType::SkillNewAdmin, category);
    }
}

void WduEquipSkillBox::fields(rec::Fields& v) { v("mold", mold); }

// --- What it may learn

void WduNewSkillItem::Display(WdSkillKey key, std::function<void(WdSkillKey)> onClick) {
    this->key = key;
    this->onClick = std::move(onClick);
    text->text = sbService->Get(str("skill2.name.", key.code));
    icon->Display(key);
    // The key needs a rule here, for its category is read at once.
    background->color =
        worldService->presenters->palette()->GetSkillColor(ruleService->GetSkill(key)->category);
}

void WduNewSkillItem::OnClickItem() {
    if (Bec::instance.Can()) onClick(key);
}

void WduNewSkillItem::fields(rec::Fields& v) { v("icon", icon)("background", background)("text", text); }

void WduNewSkillBox::Display() {
    Clear();
    for (WdSkillKey key : worldService->world->hero->entity->nextSkills)
        Add().Display(key, [this](WdSkillKey key) { OnClickItem(key); });
    // Exactly one of the two is shown.
    heading->setActive(!items.empty());
    noSkillDesc->setActive(items.empty());
}

void WduNewSkillBox::OnClickItem(WdSkillKey key) {
    worldService->presenters->popups()->OpenPopup(WduPopupType::SkillStat2,
                                                  WduSkill2StatPopupData::Build(key, true, true));
}

void WduNewSkillBox::fields(rec::Fields& v) {
    WduObjRows::fields(v);
    v("heading", heading)("noSkillDesc", noSkillDesc);
}

// --- Whom a skill serves, and what lets it evolve

void WduSkill2StatTargetItem::Display(int code, bool unlocked) {
    constexpr int everybody = 780, unknown = 0;
    icon->sprite = code && unlocked ? spritePooler->GetHeroFace(code)
                                    : spritePooler->GetMaterial(code ? unknown : everybody);
}

void WduSkill2StatTargetItem::fields(rec::Fields& v) { v("icon", icon); }

std::vector<int> WduSkill2StatTargetBox::GetTarget(int code) const {
    const Ref<RuleSkillTargetSet> set = ruleService->skillTargets.find(code);
    return set ? set->targets : std::vector<int>{0};
}

void WduSkill2StatTargetBox::Display(int code) {
    const Ref<WdPlayerEntity> player = worldService->world->player();
    auto unlocked = [&](int hero) { return player->IsUnlockedInParty(hero); };
    std::vector<int> targets = GetTarget(code);
    // Known heroes move to the front and both groups keep the order of the rules: of 1, 2, 3, 4
    // with 2 and 4 unlocked comes 2, 4, 1, 3. Target 0 is tested too, but its picture doesn't
    // depend on the answer.
    std::stable_partition(targets.begin(), targets.end(), unlocked);
    Clear();
    for (int target : targets) Add().Display(target, unlocked(target));
    ToStart();
}

void WduSkill2StatEvoBox::Display(int code) {
    // The code of a hero's party skill is also the hero's code; evo in that hero's rule is the
    // code of the skill to show.
    icon->sprite = spritePooler->GetSkill(ruleService->hero.at(code)->evo, false);
}

void WduSkill2StatEvoBox::OnClickHelp() { App::mainUI->ShowAlertKey("p.skill.evo.desc", AlertBoxType::Ok); }

void WduSkill2StatEvoBox::fields(rec::Fields& v) { v("icon", icon); }
