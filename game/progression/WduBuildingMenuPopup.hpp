/*
 * Declares the popup that shows what can be done at a building. The popup is opened with a
 * provider, its list takes a whole BuildingMenuSet, and each row takes a single BuildingMenu. The
 * panel reference goes down from list to row along with the menu.
 */
#pragma once
#include "engine/ui/Button.hpp"
#include "engine/ui/Canvas.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/BuildingMenu.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduSlidingItem.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

// Named here only as a template argument, so the full header isn't needed.
class StringBundleService;

/// Something that can be done here.
class WduBuildingMenuItem : public WduSlidingItem {
  public:
    Ref<Button> button;
    Ref<Image> icon;
    Ref<Text> menuName;
    Ref<Sprite> emptyIcon;  // of what has no picture

    void Display(const BuildingMenu& menu, Ref<IPopupPanel> popup);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    // An object of the row's own, not a reference into the set that the list was given.
    BuildingMenu menu;
    Ref<IPopupPanel> popup;
};

class WduBuildingMenuList : public WduObjRows<WduBuildingMenuItem> {
  public:
    void Display(const BuildingMenuSet& menuSet, Ref<IPopupPanel> popup);
};

/// What can be done at a building. Takes its Ref<BuildingMenuProvider>.
class WduBuildingMenuPopup : public WduPopup {
  public:
    AutoWired<StringBundleService> sbService;
    Ref<TextOutFitterLimit> titleLabel;
    Ref<WduBuildingMenuList> menuList;
    Ref<BuildingMenuProvider> provider;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void Refresh() override;
    void OnSelect() override;
    int GetKey() const override { return int(WduPopupType::BuildingMenu); }
    void fields(rec::Fields& v) override;
};
