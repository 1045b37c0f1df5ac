/*
 * Maps the categories of items, artifacts and skills to the colours set on this component, either
 * as a Color or as hex text for coloured spans. Most lookups go through pick, which uses the
 * category's number as a place in a list, so the lists must keep the order of the enums.
 */
#include "game/worldui/WduColorPalette.hpp"

#include "game/world/RuleHeroTypes.hpp"
#include "game/world/RuleItemTypes.hpp"

REGISTER(WduColorPalette);

namespace {
// Alpha is dropped. Parts are clamped to 0..1 first, so two digits are always enough: 0.5 becomes
// 127.5, rounds to 128 and is written as "80".
std::string hex(Color color) {
    std::string text = "#";
    for (float part : {color.r, color.g, color.b}) {
        const int value = int(std::lround(std::clamp(part, 0.f, 1.f) * 255));
        for (int digit : {value / 16, value % 16}) text += "0123456789ABCDEF"[digit];
    }
    return text;
}

/// One for each category, in their order; the first for all others.
template <class Category>
Color pick(std::initializer_list<Color> colors, Category category) {
    // A negative category turns into a huge unsigned number and so fails the range test below,
    // like one past the end. With four artifact colours, category 4 gives afNone.
    const auto at = size_t(category);
    return colors.begin()[at < colors.size() ? at : 0];
}
}  // namespace

Color WduColorPalette::GetItemColor(WdItemCategory category) const {
    return pick({itemNone, itemNormal, itemMagic, itemRare, itemUnique, itemSet}, category);
}

Color WduColorPalette::GetItemTextColor(WdItemCategory category) const {
    return pick({itemNone, itemTxtNormal, itemTxtMagic, itemTxtRare, itemTxtUnique, itemTxtSet}, category);
}

std::string WduColorPalette::GetItemTextHexColor(WdItemCategory category) const {
    return hex(GetItemTextColor(category));
}

Color WduColorPalette::GetArtifactColor(WdArtifactCategory category) const {
    return pick({afNone, afRune, afFood, afSpecial}, category);
}

Color WduColorPalette::GetSkillColor(WdSkillCategory category) const {
    // Whatever isn't Hero counts as support.
    return category == WdSkillCategory::Hero ? skillHero : skillSupport;
}

std::string WduColorPalette::GetColorLevelUpHexColor() const { return hex(levelUp); }

void WduColorPalette::fields(rec::Fields& v) {
    v("itemNone", itemNone)("itemNormal", itemNormal)("itemMagic", itemMagic)("itemRare", itemRare)(
        "itemUnique", itemUnique)("itemSet", itemSet);
    v("itemTxtNormal", itemTxtNormal)("itemTxtMagic", itemTxtMagic)("itemTxtRare", itemTxtRare)(
        "itemTxtUnique", itemTxtUnique)("itemTxtSet", itemTxtSet);
    v("levelUp", levelUp)("afNone", afNone)("afRune", afRune)("afFood", afFood)("afSpecial", afSpecial)(
        "skillHero", skillHero)("skillSupport", skillSupport);
}
