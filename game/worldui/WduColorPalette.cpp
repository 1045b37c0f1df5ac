#include "game/worldui/WduColorPalette.hpp"

REGISTER(WduColorPalette);

namespace {
std::string hex(Color color) {
    std::string text = "#";
    for (float part : {color.r, color.g, color.b}) {
        const int value = int(std::lround(std::clamp(part, 0.f, 1.f) * 255));
        for (int digit : {value / 16, value % 16}) text += "0123456789ABCDEF"[digit];
    }
    return text;
}
}  // namespace

Color WduColorPalette::GetItemColor(WdItemCategory category) const {
    switch (category) {
        case WdItemCategory::Normal:
            return itemNormal;
        case WdItemCategory::Magic:
            return itemMagic;
        case WdItemCategory::Rare:
            return itemRare;
        case WdItemCategory::Unique:
            return itemUnique;
        case WdItemCategory::Set:
            return itemSet;
        default:
            return itemNone;
    }
}

Color WduColorPalette::GetItemTextColor(WdItemCategory category) const {
    switch (category) {
        case WdItemCategory::Normal:
            return itemTxtNormal;
        case WdItemCategory::Magic:
            return itemTxtMagic;
        case WdItemCategory::Rare:
            return itemTxtRare;
        case WdItemCategory::Unique:
            return itemTxtUnique;
        case WdItemCategory::Set:
            return itemTxtSet;
        default:
            return itemNone;
    }
}

std::string WduColorPalette::GetItemTextHexColor(WdItemCategory category) const {
    return hex(GetItemTextColor(category));
}

Color WduColorPalette::GetArtifactColor(WdArtifactCategory category) const {
    switch (category) {
        case WdArtifactCategory::Rune:
            return afRune;
        case WdArtifactCategory::Food:
            return afFood;
        case WdArtifactCategory::Special:
            return afSpecial;
        default:
            return afNone;
    }
}

Color WduColorPalette::GetSkillColor(WdSkillCategory category) const {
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
