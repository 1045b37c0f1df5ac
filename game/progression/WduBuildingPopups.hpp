#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduCraftPopup.hpp"
#include "game/worldui/WduCommonStatBox.hpp"
#include "game/worldui/WduList.hpp"

class WdBuildingService;
struct RuleBuilding;
struct WdBuildingEntity;

/// A building of the village. One whose plan isn't known yet stays a riddle.
class WduBuildingItem : public GoItem {
  public:
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WdBuildingService> buildingService;
    Ref<Image> icon;
    Ref<Text> nameLabel;
    Material bpMat;                        // of what neither stands here nor can be built now
    Ref<SceneNode> alertIcon, alert2Icon;  // it can be built; it lacks material. Or none
    int code = 0;
    bool hasBlueprint = false;

    void Display(int code, int level, std::function<void(int code)> onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    void RefreshAlert(const RuleBuilding& rule);
    std::function<void(int code)> onClick;
};

class WduBuildingList : public WduObjRows<WduBuildingItem> {};

/// What the popups of buildings have in common.
class WduBuildingPopupBase : public WduPopup {
  public:
    AutoWired<WdBuildingService> buildingService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<StringBundleService> sbService;

    /// Every frame is drawn while it is open, if it has a key for that.
    explicit WduBuildingPopupBase(const char* renderingKey = "") : renderingKey(renderingKey) {}
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;

  protected:
    int countHere(int code) const;
    std::string stats(int code, int level);
    WduCommonStatPresenter statPresenter;

  private:
    const std::string renderingKey;
};

/// All buildings; those that can be built come first.
class WduBuildingPopup : public WduBuildingPopupBase {
  public:
    WduBuildingPopup() : WduBuildingPopupBase("building") {}
    Ref<WduBuildingList> list;

    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnSelect() override;
    int GetKey() const override { return int(WduPopupType::Building); }
    void fields(rec::Fields& v) override;

  private:
    std::vector<Ref<RuleBuilding>> catalogue() const;
};

/// Builds or removes a building. Takes its code.
class WduBuildPopup : public WduBuildingPopupBase {
  public:
    WduBuildPopup() : WduBuildingPopupBase("build") {}
    Ref<WduBuildingItem> bdItem;
    Ref<WduMaterialRequiredList> matList;
    Ref<Text> desc;
    Ref<Button> btnClose, btnBuild, btnDestroy;
    int code = 0;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void OnClickBuild();
    void OnClickDestroy();
    int GetKey() const override { return int(WduPopupType::Build); }
    void fields(rec::Fields& v) override;
};

/// What a building gives. Takes its WdUnitKey.
class WduBuildingInfoPopup : public WduBuildingPopupBase {
  public:
    Ref<WduBuildingItem> bdItem;
    Ref<Text> descText;
    Ref<WduCommonStatBox> statBox;
    Ref<UiRect> bottomBox;
    Ref<SceneNode> footer;
    Ref<WdBuildingEntity> building;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void Refresh() override;
    void OnClickLevelUp();
    void onCreate() override;
    int GetKey() const override { return int(WduPopupType::BuildingInfo); }
    void fields(rec::Fields& v) override;

  private:
    void OnLevelUp(Ref<WdBuildingEntity>) { Refresh(); }
};

/// Improves a building. Takes its Ref<WdBuildingEntity>.
class WduBuildingLevelUpPopup : public WduBuildingPopupBase {
  public:
    WduBuildingLevelUpPopup() : WduBuildingPopupBase("buildingLevelUp") {}
    Ref<WduBuildingItem> bdItem;
    Ref<WduCommonStatBox> statFromBox, statToBox;
    Ref<WduMaterialRequiredList> matList;
    Ref<Button> levelUpButton;
    Ref<WdBuildingEntity> building;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void OnClickLevelUp();
    int GetKey() const override { return int(WduPopupType::BuildingLevelUp); }
    void fields(rec::Fields& v) override;
};
