/*
 * Lists a hero's numbers as rows of name and value. One Display reads the summed stats of a living
 * hero, the other works out from the rules how a hero of the party starts. Both fill `values` and
 * end in Refresh, which rebuilds the rows from it, so the order of filling is the order on screen.
 */
#include "game/progression/WduStatBox.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduDamageBox.hpp"

REGISTER(WduStatCell);
REGISTER(WduStatBox);

namespace {
std::string ToIntValue(float v) { return WduDamageLabel::Format(WdUtil::Round(v)); }

// One decimal, dropped when it is zero: 12.34 gives "12.3" and 12.0 gives "12".
std::string ToFloatValue1(float v) {
    std::string text = StringUtil::Fixed(v, 1);
    return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
}

// Compares the finished texts, so two ends that read the same give one number: "5" and "5" make
// "5", "5" and "8" make "5-8".
std::string span(const std::string& from, const std::string& to) {
    return from == to ? from : from + "-" + to;
}
}  // namespace

void WduStatCell::Display(const WduStatValue& value) {
    nameText->text = value.name;
    valueText->text = value.value;
}

void WduStatCell::fields(rec::Fields& v) { v("nameText", nameText)("valueText", valueText); }

void WduStatBox::AddValue(const std::string& stat, const std::string& value) {
    values.push_back({sbService->Get("stat.name." + stat), value});
}

void WduStatBox::Display(const WdHeroEntity& hero) {
    values.clear();
    // The main attack is the skill that carries the hero's own code. A hero that doesn't hold it
    // yet is shown with level 1 of it.
    const auto main = std::find_if(hero.skills.begin(), hero.skills.end(),
                                   [&](WdSkillKey key) { return key.code == hero.code; });
    const RuleSkill& skill =
        *ruleService->GetSkill(main == hero.skills.end() ? WdSkillKey{hero.code, 1} : *main);
    const WdStats& stats = hero.stats;
    using enum WdStatType;
    for (WdStatType type : {PhysicalAttack, FireAttack, ColdAttack, PoisonAttack})
        addAttack(hero, skill, type);
    // A greater boost shortens the wait: 1.5 seconds at a boost of 1.25 give 1.2. A boost near
    // zero shows 0 instead of dividing by it.
    const float cool = stats.atkSpdBoost > 0.001f ? skill.cool / stats.atkSpdBoost : 0;
    AddValue("Cooltime", ToFloatValue1(cool) + sbService->Get("common.sec"));
    AddValue("MoveSpeed", ToFloatValue1(ruleService->hero.at(hero.code)->speed * stats.moveSpdBoost));
    AddValue("Life", ToIntValue(stats.totalLife));
    if (const float defense = stats.GetAvgSum(Defense); defense > 0) AddValue("Defense", ToIntValue(defense));
    for (WdStatType type : {WalkBoost, DropBonus, PhysicalResist, MagicResist, MagicDurationReduction,
                            DamageReduction, LifeStolenPerHit})
        addPercent(hero, type);
    Refresh();
}

void WduStatBox::addAttack(const WdHeroEntity& hero, const RuleSkill& skill, WdStatType type) {
    const WdStats& stats = hero.stats;
    // A hero without an entry of this kind of attack gets no row for it.
    if (stats.GetAll(type).empty()) return;
    // UnitAttackBoost is a fraction and the skill's attackBoost a percentage, hence the division.
    // With 0.2, 30 and a cool of 2 the factor is (0.2 + 1 + 0.3) * 2 = 3, so an attack of 10 to 14
    // is shown as 30 to 42.
    const float boost =
        (stats.GetAvgSum(WdStatType::UnitAttackBoost) + 1 + skill.attackBoost / 100) * skill.cool;
    const float from = stats.GetMinSum(type) * boost, to = stats.GetMaxSum(type) * boost;
    // The tolerance grows with the values, so rounding in the sums doesn't turn one number into a
    // range. Two zeros count as the same because the comparison includes equality.
    const bool same = std::abs(to - from) <= 1e-6f * std::max(std::abs(from), std::abs(to));
    AddValue(std::string(rec::enumName(type)), ToIntValue(from) + (same ? "" : "-" + ToIntValue(to)));
}

// The stats are fractions: a sum from 0.05 to 0.125 is shown as 5 to 12.5 percent. The lower end
// decides whether there is a row.
void WduStatBox::addPercent(const WdHeroEntity& hero, WdStatType type) {
    auto percent = [](float v) { return StringUtil::TrimFloat(StringUtil::Fixed(v * 100, 2)); };
    const WdStat sum = hero.stats.GetSum(type);
    if (sum.minV != 0)
        AddValue(std::string(rec::enumName(type)), span(percent(sum.minV), percent(sum.maxV)) + "%");
}

// Takes the hero at skill level 1 with the starting weapon. The party's starting level and the
// life that the mode adds come from the current world, so the same hero can read differently in
// another mode.
void WduStatBox::Display(int code) {
    const World& world = *worldService->world;
    const RuleHero& hero = *ruleService->hero.at(code);
    const RuleSkill& skill = *ruleService->GetSkill({code, 1});
    const RuleItem& item = *ruleService->items.at(hero.startingItem);
    const RuleHeroModeStat& mode = *ruleService->heroModeStats.at(world.mode());
    // The middle of the weapon's range: 4 to 10 counts as 7. With a base attack of 5, a weapon
    // rate of 0.5 and a cool of 2 the attack below is 2 * (5 + 3.5) = 17.
    const float weapon = item.v1 + (item.v2 - item.v1) * 0.5f;
    std::vector<WdStat> stats{
        {WdStatType::StartingLevel, float(world.player()->GetPartyHeroStartingLv(code))},
        {WdStatType::PhysicalAttack, skill.cool * (hero.baseAttack + hero.weaponRate * weapon)},
        {WdStatType::Cooltime, skill.cool},
        {WdStatType::AttackRange, hero.attackRange},
        {WdStatType::MoveSpeed, hero.speed},
        {WdStatType::Life, hero.life + mode.life}};
    // Heroes without extra starting stats have no entry here, and the list stays as it is.
    if (const Ref<RuleHeroStatingStatSet> more = ruleService->heroStatingStat.find(code))
        for (const Ref<RuleHeroStatingStat>& row : more->stats)
            stats.push_back({row->type, row->minV, row->maxV});
    values = WduCommonStatPresenter().GetTextKV(stats);
    Refresh();
}

// The one unit of slack keeps a tiny difference in the layout from counting as something to
// scroll.
void WduStatBox::onLate() {
    const bool scrolls = extent().y > scrollRect->get<UiRect>()->size().y + 1;
    for (const Ref<WduStatCell>& row : items) row->get<Button>()->focusable = scrolls;
}

// The old rows go first, since the next hero may have fewer of them. It returns to the start so
// that a new hero isn't shown half scrolled.
void WduStatBox::Refresh() {
    Clear();
    for (const WduStatValue& value : values) Add().Display(value);
    ToStart();
}
