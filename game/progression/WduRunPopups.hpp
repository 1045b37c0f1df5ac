#pragma once
// Into a dungeon, through it and out again.
#include "game/progression/WduMaterialPopups.hpp"
#include "game/world/WdAreaKey.hpp"

class Button;
class ScrollView;
class WdHistoryService;
class WduCollectedList;
class WduMinimapTags;
class WduTopDungeonNav;

/// Before the gate, with the WdAreaKey of the floor behind it. The world goes there once the player says so.
class WduStartDungeonPopup : public WduPopup {
  public:
    AutoWired<WdHistoryService> historyService;
    AutoWired<StringBundleService> stringBundleService;
    Ref<Text> desc;
    Ref<Image> icon;
    std::vector<Ref<Sprite>> actIcon;  // by act, the first for act 1
    Ref<Button> playButton;
    WdAreaKey targetArea;

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnClickPlay();
    int GetKey() const override { return int(WduPopupType::StartDungeon); }
    /// "2nd", "2ª" or "2"
    static std::string ordinal(int n, const std::string& language);
    /// Whoever opens a start popup may have darkened the screen.
    static Routine<> clearScreen();
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
};

/// The end of a run: what the hero brings home and what is lost.
class WduWrapUpPopup : public WduPopup {
  public:
    AutoWired<StringBundleService> sbService;
    Ref<TextOutFitterLimit> title;
    Ref<Text> descLabel;
    Ref<SceneNode> ripIcon, portalIcon, btnStay;
    Ref<Button> btnSelected;
    Ref<WduCollectedList> keepList, loseList;

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnClickRetreat();
    void OnClickStay();
    void OnClickBlackPanel() override {}
    void OnAndroidBack() override {}
    int GetKey() const override { return int(WduPopupType::WrapUp); }
    void fields(rec::Fields& v) override;
};

/// What a portal scroll does. Takes the code of the scroll.
class WduPortalPopup : public WduMaterialInfoPopup {
  public:
    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnClickOpen();
    int GetKey() const override { return int(WduPopupType::Portal); }
};

/// The map of the area in full.
class WduMinimapPopup : public WduPopup {
  public:
    Ref<RawImage> minimap;
    Ref<UiRect> anchor;
    Ref<WduMinimapTags> tags;
    Ref<WduTopDungeonNav> floor;
    Ref<ScrollView> scrollRect;

    void onCreate() override;
    void OnDisplay(const PopupParam& param) override;
    int GetKey() const override { return int(WduPopupType::Minimap); }
    void fields(rec::Fields& v) override;

  private:
    void center();
    Routine<> trace();
};
