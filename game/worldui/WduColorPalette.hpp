/*
 * Holds the game's category colours as fields of a scene component and hands them out by category,
 * so that cells and texts take them from one place.
 */
#pragma once
#include "engine/core/Vec.hpp"
#include "engine/scene/Component.hpp"
#include "game/units/WdItemEntity.hpp"

// Declared with their underlying type, these enums can be passed by value here without the rule
// headers, which the .cpp includes.
enum class WdArtifactCategory : int;
enum class WdSkillCategory : int;

/// The colours of items, artifacts and skills, for cells and texts.
class WduColorPalette : public Component {
  public:
    Color itemNone, itemNormal, itemMagic, itemRare, itemUnique, itemSet;
    Color itemTxtNormal, itemTxtMagic, itemTxtRare, itemTxtUnique, itemTxtSet;
    Color levelUp;
    Color afNone, afRune, afFood, afSpecial;
    Color skillHero, skillSupport;

    Color GetItemColor(WdItemCategory category) const;
    Color GetItemTextColor(WdItemCategory category) const;
    /// "#RRGGBB", for coloured spans.
    std::string GetItemTextHexColor(WdItemCategory category) const;
    Color GetArtifactColor(WdArtifactCategory category) const;
    Color GetSkillColor(WdSkillCategory category) const;
    std::string GetColorLevelUpHexColor() const;
    void fields(rec::Fields& v) override;
};
