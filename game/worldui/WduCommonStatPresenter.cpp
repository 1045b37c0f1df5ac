/*
 * Turns stats into text for the player. The type of a stat decides how its value is written: as a
 * whole number, seconds, a percentage, a name or nothing. GetTextKV pairs the values with their
 * names and colours them, and GetText joins the pairs into lines. The factor attackCool is kept
 * between calls: GetText sets it, and a direct call of GetTextKV uses the one set last, or 1 at
 * first.
 */
#include "game/worldui/WduCommonStatPresenter.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdItemService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduColorPalette.hpp"

namespace {
std::string coloured(const std::string& color, const std::string& text) {
    return str("<color=\"", color, "\">", text, "</color>");
}

/// At most two decimals.
std::string number(float value) { return StringUtil::TrimFloat(StringUtil::Fixed(value, 2)); }

/// One number, or both ends.
std::string span(const std::string& from, const std::string& to) {
    // Compares the finished texts, not the numbers, so ends that differ only beyond the shown
    // precision give one number: 5.1 and 5.3 as whole numbers are just "5".
    return from == to ? from : from + "-" + to;
}
}  // namespace

std::vector<WduStatValue> WduCommonStatPresenter::GetTextKV(const std::vector<WdStat>& stats) const {
    const std::string magic = worldService->presenters->palette()->GetItemTextHexColor(WdItemCategory::Magic);
    std::vector<WduStatValue> lines;
    for (const WdStat& stat : stats) {
        std::string name = sbService->Get(str("stat.name.", rec::enumName(stat.type))), text = value(stat);
        // Magic colours the name and the value, None neither, and any other kind the value alone.
        if (stat.magic == WdStatMagicType::Magic) name = coloured(magic, name);
        if (stat.magic != WdStatMagicType::None) text = coloured(magic, text);
        lines.push_back({name, text});
    }
    return lines;
}

std::string WduCommonStatPresenter::GetText(const std::vector<WdStat>& stats, float attackCool) {
    // Must be set before GetTextKV, since the values are scaled while they are written.
    this->attackCool = attackCool;
    std::string text;
    // The last line ends with a line break too. A stat without a value leaves its name and a
    // space.
    for (const WduStatValue& line : GetTextKV(stats)) text += line.name + " " + line.value + "\n";
    return text;
}

std::string WduCommonStatPresenter::GetText(const WdItemEntity& item) {
    // The 1 also replaces a factor left by an earlier call.
    return GetText(itemService->CalculateStats(item), 1);
}

std::string WduCommonStatPresenter::GetItemName(const Ref<WdItemEntity>& item) const {
    if (!item) return {};
    const std::string name = sbService->Get(str("item.", item->code, ".name"));
    // Only Magic and Rare names are wrapped in a colour; those of other categories come back
    // plain.
    if (item->category != WdItemCategory::Magic && item->category != WdItemCategory::Rare) return name;
    return coloured(worldService->presenters->palette()->GetItemTextHexColor(item->category), name);
}

std::string WduCommonStatPresenter::value(const WdStat& stat) const {
    switch (stat.type) {
        case WdStatType::Life:
        case WdStatType::PhysicalAttack:
        case WdStatType::Defense:
        case WdStatType::Duplicator:
        case WdStatType::HitRangeUp:
        case WdStatType::Repeater:
        case WdStatType::LifeRecoverEF:
        case WdStatType::BonusSkill:
        case WdStatType::StaringWeapon:
        case WdStatType::StartingLevel:
        case WdStatType::TornadoCount:
        case WdStatType::CenterFieldHitRangeUp:
        case WdStatType::ThornWallCount:
            return integer(stat);
        case WdStatType::FireAttack:
        case WdStatType::ColdAttack:
        case WdStatType::LightningAttack:
        case WdStatType::PoisonAttack:
            return magicAttack(stat);
        case WdStatType::Potion:
            // Here minV isn't an amount but the code of a material, whose name is shown.
            return sbService->Get(str("mat.name.", WdUtil::Round(stat.minV)));
        case WdStatType::AttackBoostLessHp:
            // The stat holds a fraction and the text wants a percentage: 0.3 is passed as 30.
            return sbService->Get("stat.desc.AttackBoostLessHp", WdUtil::RoundToEven(stat.minV * 100));
        case WdStatType::Cooltime:
            return valuePrefix + number(stat.minV) + sbService->Get("common.sec");
        case WdStatType::MoveSpeed:
        case WdStatType::AttackRange:
            // Scaled like the whole numbers, but with decimals: 1.25 with a factor of 2 is written
            // as 2.5.
            return valuePrefix + span(number(stat.minV * attackCool), number(stat.maxV * attackCool));
        case WdStatType::None:
        case WdStatType::LifeBoost:
        case WdStatType::NeverCancel:
        case WdStatType::GoldDrop:
        case WdStatType::RubyDrop:
            // For these types the name says it all.
            return {};
        default:
            // Types not listed above are taken as fractions and shown as percentages, without
            // attackCool: 0.25 to 0.5 gives "25-50%". A new type with plain numbers needs a case
            // of its own.
            return valuePrefix + span(number(stat.minV * 100), number(stat.maxV * 100)) + "%";
    }
}

// Both ends are scaled before they are rounded. With the prefix "+" and a factor of 2, a stat of 3
// to 5 gives "+6-10"; the prefix stands once, before the pair.
std::string WduCommonStatPresenter::integer(const WdStat& stat) const {
    return valuePrefix + span(str(WdUtil::RoundToEven(stat.minV * attackCool)),
                              str(WdUtil::RoundToEven(stat.maxV * attackCool)));
}

std::string WduCommonStatPresenter::magicAttack(const WdStat& stat) const {
    std::string text = integer(stat) + " ";
    // Without an effect there is just the damage, with the space still behind it.
    if (!stat.cc) return text;
    if (stat.type == WdStatType::ColdAttack)
        text += sbService->Get("stat.desc.Cold", stat.cc->duration, number(stat.cc->v1 * 100)) + " ";
    if (stat.type == WdStatType::PoisonAttack)
        text += sbService->Get("stat.desc.Poison", stat.cc->duration) + " ";
    // The chance closes the text for each element that has an effect; a fireRate of 0.2 is shown
    // as "20%". Fire and lightning get no other words.
    return text + sbService->Get("stat.desc.Chance", str(WdUtil::RoundToEven(stat.cc->fireRate * 100), '%'));
}
