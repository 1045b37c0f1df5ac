#pragma once
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduMaterialCell.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class StringBundleService;
class WdArtifactService;
class WdBuildingService;
class WdMaterialService;

/// Materials in rows and columns. Empty cells fill the last rows.
class WduChestList : public WduObjRows<WduMaterialCell> {
  public:
    using Materials = std::vector<Ref<WdMaterialEntity>>;
    using OnClick = std::function<void(Ref<WdMaterialEntity> material)>;
    int rows = 4;  // at least

    void Display(const Materials& materials, OnClick onClick);
    void fields(rec::Fields& v) override;
};

/// A popup that shows materials of the chest, and follows it.
class WduChestPopupBase : public WduPopup {
  public:
    AutoWired<WdMaterialService> materialService;
    AutoWired<RuleService> ruleService;
    Ref<WduChestList> materialList;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void fields(rec::Fields& v) override;

  protected:
    bool isTile(const Ref<WdMaterialEntity>& material) const;
    virtual WduChestList::Materials materials() const = 0;
    virtual void OnClickItem(const WdMaterialEntity& material) = 0;

  private:
    void OnMaterialUpdate();
};

/// All that is kept in the village.
class WduChestPopup : public WduChestPopupBase {
  public:
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdArtifactService> artifactService;
    Ref<SceneNode> layButton;  // there while some of it is floor

    void OnDisplay(const PopupParam& param) override;
    void OnClickLay();
    int GetKey() const override { return int(WduPopupType::Chest); }
    void fields(rec::Fields& v) override;

  protected:
    WduChestList::Materials materials() const override;
    void OnClickItem(const WdMaterialEntity& material) override;
};

/// Tiles that can be laid in the village.
class WduTilePopup : public WduChestPopupBase {
  public:
    Ref<PopupPanelEaser> GetPopupEaser() override;
    int GetKey() const override { return int(WduPopupType::Tile); }

  protected:
    WduChestList::Materials materials() const override;
    void OnClickItem(const WdMaterialEntity& material) override;
};

/// Tells about a material. Takes its code.
class WduMaterialInfoPopup : public WduPopup {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;
    Ref<Image> icon;
    Ref<TextOutFitterLimit> title;
    Ref<Text> desc;
    int code = 0;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    int GetKey() const override { return int(WduPopupType::MaterialInfo); }
    void fields(rec::Fields& v) override;
};
