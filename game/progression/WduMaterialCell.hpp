#pragma once
#include "engine/ui/Text.hpp"
#include "game/progression/WduSlidingItem.hpp"
#include "game/world/WdMaterialEntity.hpp"
#include "game/worldui/WduList.hpp"

class RuleService;
class WdSpritePooler;
class WorldService;

/// A material with its amount. What there is only one of has no number.
class WduMaterialCell : public WduSlidingItem {
  public:
    using OnClick = std::function<void(WduMaterialCell& cell)>;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;
    Ref<Image> icon;
    Ref<Text> countText;
    Ref<WdMaterialEntity> mat;  // none: an empty cell

    void Display(Ref<WdMaterialEntity> mat, OnClick onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    OnClick onClick;
};

/// A row of materials. New ones slide in from the right.
class WduCollectedList : public WduList {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    Ref<WduMaterialCell> mold;

    void Display(const std::vector<Ref<WdMaterialEntity>>& materials, bool easing);
    void fields(rec::Fields& v) override;

  private:
    void OnClickMaterial(WduMaterialCell& cell);
    std::map<int, Ref<WduMaterialCell>> items;  // by code of the material
};
