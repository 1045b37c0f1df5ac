/*
 * Turns the numbers of a skill's rule into the coloured text of the popups, and does the same for
 * a pickaxe. GetStatText stores the rule to show and the one to compare with, then looks up a
 * builder by the skill's type. The builder joins lines, whose numbers come from methods that read
 * both rules and put the change in brackets. The rules and colours are shared through the object,
 * so builders and value methods work only after GetStatText has set them.
 */
#include "game/progression/WduSkillStatPresenter.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduColorPalette.hpp"
#include "game/worldui/WduCommonStatPresenter.hpp"

namespace {
std::string coloured(const std::string& color, const std::string& text) {
    return str("<color=\"", color, "\">", text, "</color>");
}

bool nearlyEqual(float a, float b) {
    const float size = std::max(std::abs(a), std::abs(b));
    // The tolerance grows with the larger number: near 10 it is 0.00001. The tiny second bound
    // makes 0 and 0 equal, since size is 0 then and the comparison is strict.
    return std::abs(b - a) < std::max(0.000001f * size, 8 * std::numeric_limits<float>::denorm_min());
}

float count(const RuleSkill& r) { return float(r.count); }
float cool(const RuleSkill& r) { return r.cool; }
float hitRange(const RuleSkill& r) { return r.hitRange; }
float boost(const RuleSkill& r) { return r.attackBoost; }
float v1(const RuleSkill& r) { return r.v1; }
float v2(const RuleSkill& r) { return r.v2; }
// For values stored as fractions: 0.25 becomes 25. Skills that already store percents use v1
// directly.
float v1Percent(const RuleSkill& r) { return r.v1 * 100; }
float v2Percent(const RuleSkill& r) { return r.v2 * 100; }
// The upper end of the range for Gacha: count 2 and v1 3 give 5, shown as 2-5.
float most(const RuleSkill& r) { return r.v1 + float(r.count); }
float ccDuration(const RuleSkill& r) { return r.cc ? r.cc->duration : 0; }
}  // namespace

// Maps a type of skill to the builder for its lines. A type without an entry gets no lines, only
// what GetStatText adds itself, so a new type needs a row here.
const std::map<WdSkillType, WduSkillStatPresenter::Builder>& WduSkillStatPresenter::handlers() {
    using P = WduSkillStatPresenter;
    using enum WdSkillType;
    // These helpers give back a builder that reads the rules only when it runs. It copies key and
    // value, since the table outlives the locals of this call.
    auto number = [](const char* key, Value value) {
        return [=](P& p) { return p.line(key, p.GetIntValue(value)); };
    };
    auto percent = [](const char* key, Value value) {
        return [=](P& p) { return p.line(key, p.GetPercentValue(value)); };
    };
    auto decimal = [](const char* key, Value value) {
        return [=](P& p) { return p.line(key, p.GetFloatValue(value)); };
    };
    // Joins the parts in the order given; an empty part leaves no gap, as a line brings its own
    // line break.
    auto all = [](auto... parts) { return [=](P& p) { return (std::string() + ... + parts(p)); }; };
    const auto ab = [](P& p) { return p.attackBoost(); };
    const auto down = [](P& p) { return p.attackDown(); };

    const auto shots = number("skill2.stat.projectile.count", count);
    const auto shards = number("skill2.stat.sub.projectile.count", count);
    const auto bounces = [=](Value value) { return number("skill2.stat.ricochet.count", value); };
    const auto range = decimal("skill2.stat.attack.range", hitRange);
    const auto wait = decimal("skill2.stat.cool.time", cool);
    // Shared by the skills that last for a time: v1 is their duration and takes its unit from
    // common.sec.
    const auto lasting = all(
        wait,
        [](P& p) {
            return p.line("skill2.stat.duration", p.GetFloatValue(v1, p.sbService->Get("common.sec")));
        },
        ab);

    // Built on the first call and then kept. v1 and v2 have no fixed meaning: v1 is the number of
    // bounces for Bone but a duration for Cannon, so check the row before changing a rule.
    static const std::map<WdSkillType, Builder> table{
        {Piercing, percent("skill2.stat.piercing.reduce", boost)},
        {Ricochet, all(bounces(count), percent("skill2.stat.ricochet.reduce", boost))},
        {Bow, all(shots, ab)},
        {Boomerang, all(shots, ab)},
        {Bomb, all(shots, ab)},
        {FireBreath, all(shots, ab)},
        {Jelly, all(shots, ab)},
        {Beads, all(shots, ab)},
        {Candy, all(shots, ab)},
        {IceBolt, all(shards, ab)},
        {Bullet, all(shards, ab)},
        {Tornado, all(shards, ab)},
        {Canine, all(
                     number("skill2.stat.fire.count", v1),
                     [](P& p) { return p.chance("skill2.stat.poison.damage"); }, ab)},
        {Bone, all(shots, bounces(v1), percent("skill2.stat.ricochet.reduce", v2Percent), ab)},
        {PoisonJar, all(wait, shots, range, ab)},
        {LightningStrike, all(shots, range, ab)},
        {Carrot, all(percent("skill2.heart.drop.rate", v1Percent), ab)},
        {Punch, all(number("skill2.stat.punch.count", count), ab)},
        {MagicCard, all(shots, number("skill2.stat.magic.card", v1), ab)},
        {Gacha, all(
                    [](P& p) {
                        return p.line("skill2.stat.projectile.count",
                                      p.GetIntValue(count) + "-" + p.GetIntValue(most));
                    },
                    ab)},
        {Beam, all(range, ab)},
        {CenterField, all(range, ab)},
        {SwordAura, all(number("skill2.stat.aura.count", count), ab)},
        {ThornWall, all(number("skill2.stat.thorn.count", count), ab)},
        {GingerBread, lasting},
        {Cannon, lasting},
        {MiniDisk, all(
                       shots, [](P& p) { return p.chance("skill2.stat.blood.damage"); }, ab)},
        {AttackUp, percent("skill2.stat.attack.boost", v1)},
        {CoolTimeReduction, percent("skill2.stat.cool.time.reduction", v1)},
        {Duplicator, all(number("skill2.stat.duplicator", v1), down)},
        {Repeater, all(number("skill2.stat.repeat", v1), down)},
        {HitRangeUp, all(number("skill2.stat.range.up", v1), down)},
        {DurationUp, percent("skill2.stat.duration.up", v1)},
        {DamageReduction, percent("skill2.stat.damage.reduction", v1)},
        {MaxHp, number("skill2.stat.max.hp", v1)},
        {LifeRecoverEF, percent("skill2.stat.recover.ef", v1)},
        {LifeStolen, [](P& p) { return p.line("skill2.stat.life.stolen", p.GetPercentF1Value(v1)); }},
        {MoveSpeedUp, percent("skill2.stat.move.speed.up", v1)},
        {GoldBoost, percent("skill2.stat.move.gold.up", v1)},
        {Ghost,
         [](P& p) { return p.line("skill2.stat.ghost", p.GetFloatValue(v1), p.GetFloatValue(ccDuration)); }},
        {BonusLife, percent("skill2.bonus.life", v1)},
    };
    return table;
}

void WduSkillStatPresenter::Ready() {
    // The colours are fetched once, on first use; magicColor stands for all three, so it must not
    // be set alone.
    if (!magicColor.empty()) return;
    const Ref<WduColorPalette> palette = worldService->presenters->palette();
    magicColor = palette->GetItemTextHexColor(WdItemCategory::Magic);
    lvUpColor = palette->GetColorLevelUpHexColor();
    evoUpColor = palette->GetItemTextHexColor(WdItemCategory::Rare);
}

std::string WduSkillStatPresenter::GetStatText(int skill, int level, bool includeDesc, bool showPrev) {
    const Ref<RuleSkill> shown = ruleService->GetSkill({skill, level});
    // Level 3 with showPrev is compared with level 2. At level 1 or without showPrev the rule is
    // compared with itself, so the differences are 0 and no brackets appear.
    return GetStatText(shown, level > 1 && showPrev ? ruleService->GetSkill({skill, level - 1}) : shown,
                       includeDesc);
}

std::string WduSkillStatPresenter::GetStatText(Ref<RuleSkill> rule, Ref<RuleSkill> rulePrev,
                                               bool includeDesc) {
    Ready();
    this->rule = rule;
    // A missing level before is replaced by the rule itself, as the value methods read both
    // without a test.
    this->rulePrev = rulePrev ? rulePrev : rule;
    std::string text;
    if (includeDesc) {
        text = sbService->Get(str("skill2.desc.", rule->code));
        const std::string mark = "{name}",
                          hero = sbService->Get(str("hero.name.", worldService->world->hero->code()));
        // Goes on behind the inserted name: after a name of 3 bytes put in at 0 the search resumes
        // at 3. A name that held the mark itself would otherwise be replaced without end.
        for (size_t at = 0; (at = text.find(mark, at)) != text.npos; at += hero.size())
            text.replace(at, mark.size(), hero);
        text += "\n\n";
    }
    if (auto builder = handlers().find(rule->type); builder != handlers().end())
        text += builder->second(*this);
    // Only the last level of a hero's skill in the party is the evolved one.
    if (rule->world == WorldType::Party && rule->category == WdSkillCategory::Hero && rule->IsMaxLevel())
        text += BuildEvolution();
    return text;
}

std::string WduSkillStatPresenter::GetSkillName(int code, int level) const {
    return str(sbService->Get(str("skill2.name.", code)), " Lv.", level);
}

// --- Values

std::string WduSkillStatPresenter::TrimFloat(float v) const {
    return StringUtil::TrimFloat(StringUtil::Fixed(v, 1));
}

std::string WduSkillStatPresenter::compared(const std::string& value, bool same, float difference,
                                            const std::string& change) const {
    if (same) return value;
    // A falling value has its minus in change already, so only the plus is added: 10 to 12 gives
    // 12(+2), 10 to 8 gives 8(-2).
    return value + coloured(lvUpColor, str('(', difference > 0 ? "+" : "", change, ')'));
}

std::string WduSkillStatPresenter::GetIntValue(Value value) const {
    // Rounds both before subtracting, so that the change fits the numbers seen at the two levels:
    // 2.4 and 3.6 show as 2 and 4, hence +2 and not +1.
    const int to = WdUtil::Round(value(*rule)), d = to - WdUtil::Round(value(*rulePrev));
    return compared(coloured(magicColor, str(to)), d == 0 || rule->level <= 1, float(d), str(d));
}

std::string WduSkillStatPresenter::GetPercentValue(Value value) const {
    const int to = WdUtil::Round(value(*rule)), d = to - WdUtil::Round(value(*rulePrev));
    return compared(coloured(magicColor, str(to, '%')), d == 0 || rule->level <= 1, float(d), str(d, '%'));
}

std::string WduSkillStatPresenter::GetPercentF1Value(Value value) const {
    const float from = value(*rulePrev), to = value(*rule);
    // The raw numbers are compared here, not rounded ones, so float noise calls for nearlyEqual
    // rather than ==.
    return compared(coloured(magicColor, TrimFloat(to) + "%"), rule->level <= 1 || nearlyEqual(from, to),
                    to - from, TrimFloat(to - from) + "%");
}

std::string WduSkillStatPresenter::GetFloatValue(Value value, const std::string& postfix) const {
    const float from = value(*rulePrev), to = value(*rule);
    // The postfix stays outside the colour of the value and is repeated behind the change: with
    // the unit s, 1.5 after 1.0 reads 1.5s(+0.5s).
    return compared(coloured(magicColor, StringUtil::Fixed(to, 1)) + postfix,
                    rule->level <= 1 || nearlyEqual(from, to), to - from,
                    StringUtil::Fixed(to - from, 1) + postfix);
}

// --- Lines

template <class... Values>
std::string WduSkillStatPresenter::line(const std::string& key, const Values&... values) const {
    return "-" + sbService->Get(key, values...) + "\n";
}

std::string WduSkillStatPresenter::attackBoost() const {
    // No boost, no line; the number is a percent already, so 20 reads 20%.
    return rule->attackBoost > 0 ? line("skill2.stat.attack.boost", GetPercentValue(boost)) : "";
}

std::string WduSkillStatPresenter::attackDown() const {
    return rule->v2 > 0 ? line("skill.stat.attackDown", GetPercentValue(v2)) : "";
}

std::string WduSkillStatPresenter::chance(const std::string& key) const {
    // The chance is that of the shown level alone, while the duration is compared with the level
    // before. A fireRate of 0.3 gives 30%, a rule without cc 0%.
    const int percent = WdUtil::RoundToEven(rule->cc ? rule->cc->fireRate * 100 : 0);
    return "-" + sbService->Get(key, GetFloatValue(ccDuration)) +
           sbService->Get("stat.desc.Chance", coloured(magicColor, str(percent, '%'))) + "\n";
}

std::string WduSkillStatPresenter::BuildEvolution() const {
    const Ref<RuleSkillEvolutionSet> evolution = ruleService->skillEvolutions.find(rule->code);
    if (!evolution) return {};
    const std::string mark = coloured(evoUpColor, "(" + sbService->Get("common.evo") + ")");
    std::string text;
    // The mark and the colour for Rare items set these lines apart from the ordinary ones above
    // them.
    for (const WduStatValue& stat : WduCommonStatPresenter().GetTextKV(evolution->GetStats()))
        text += str('-', mark, ' ', stat.name, ' ', coloured(evoUpColor, stat.value), " \n");
    return text;
}

std::string WduPickaxeStatPresenter::GetText(int level) const {
    const std::string magic = worldService->presenters->palette()->GetItemTextHexColor(WdItemCategory::Magic);
    // Both levels must be in pickaxes, so the lowest level that can be shown is the one above the
    // first entry.
    const RulePickaxe &prev = *ruleService->pickaxes.at(level - 1), &shown = *ruleService->pickaxes.at(level);
    const int more = shown.moreDropRate - prev.moreDropRate;
    std::string text =
        str(sbService->Get("px.stat.more.drop"), ' ', coloured(magic, str('+', shown.moreDrop)), '\n',
            sbService->Get("px.stat.more.drop.rate"), ' ', coloured(magic, str(shown.moreDropRate, '%')));
    // Only a gain is shown: from 10 to 15 it reads 15% (+5%), while with the same or a lower rate
    // the brackets are left out.
    if (more > 0) text += str(" (", coloured(magic, str('+', more, '%')), ')');
    return text + "\n";
}
