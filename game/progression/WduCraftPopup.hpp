/*
 * Declares the crafting popup and the recipe list it shows, which other popups can use as well. A
 * list gets a vector of materials and makes one row for each; a row compares the amount needed
 * with the chest. The popup picks the recipe by its target, and its two routines do the making.
 */
#pragma once
#include "engine/ui/Button.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WduCraftTarget.hpp"
#include "game/progression/WduSkillStatPresenter.hpp"
#include "game/world/WdMaterialEntity.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class WdMaterialService;
class WdPlayerService;
class WdSpritePooler;

/// A material that something takes, and how much of it the chest holds.
class WduMaterialRequired : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WorldService> worldService;
    Ref<Image> icon;
    Ref<Text> countText;
    // When false, a row shows just the amount needed, such as "x3", without the count from the
    // chest.
    bool showInChest = true;
    Ref<WdMaterialEntity> mat;

    void Display(Ref<WdMaterialEntity> mat);
    void OnClickMaterial();
    void fields(rec::Fields& v) override;
};

/// A recipe.
class WduMaterialRequiredList : public WduObjRows<WduMaterialRequired> {
  public:
    void Display(const std::vector<Ref<WdMaterialEntity>>& materials);
};

/// Makes a material in a building, or the next pickaxe. Takes a WduCraftTarget.
class WduCraftPopup : public WduPopup {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdPlayerService> playerService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> icon;
    Ref<TextOutFitterLimit> nameLabel;
    Ref<Text> descLabel;
    Ref<Button> craftButton;
    Ref<WduMaterialRequiredList> matList;
    // Set in OnDisplay; the refreshes, the recipe and the routines all read it.
    WduCraftTarget target;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void Refresh() override;
    void OnSelect() override;
    void OnClickCraft();
    int GetKey() const override { return int(WduPopupType::Craft); }
    void fields(rec::Fields& v) override;

  private:
    void OnMaterialUpdate();
    void RefreshMaterial();
    void RefreshPickaxe();
    // Refers to the list inside the rule and copies nothing, so callers must not keep it longer
    // than the rule.
    const std::vector<Ref<WdMaterialEntity>>& recipe() const;
    Routine<> CraftMaterial();
    Routine<> PickaxeLevelUp();

    // The craft started last. While it runs, a material update can't switch the button back on.
    Handle<> making;
};
