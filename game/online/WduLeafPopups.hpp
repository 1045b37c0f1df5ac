#pragma once
// Leaves for those who watch a film: they fall into the popup and are picked up one by one.
#include <set>

#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduPopup.hpp"

class AccountService;
class AdsService;
class Button;
class StringBundleService;
class WdMaterialService;
class WdUnitDcAdsChest;

class WduLeafItem : public GoItem {
  public:
    Ref<Button> button;
    Ref<Image> image;
    Ref<UiRect> rt;
    using Action = std::function<void(WduLeafItem& leaf)>;
    Action onClick;

    void Play(Action onClick, Action onLanded);
    void OnClickItem() { onClick(*this); }
    void onCreate() override;
};

/// What the popups with leaves have in common. Leaves that were earned lie on the ground, and fall again each
/// time, until they are picked up.
class WduLeafPopup : public WduPopup {
  public:
    Ref<Button> btnAds;
    Ref<UiRect> sandBox;        // the leaves fall in it
    Ref<SceneNode> messageBox;  // says to pick them up
    Ref<WduLeafItem> mold;
    Ref<Text> leavesText;
    AutoWired<AdsService> adsService;
    AutoWired<AccountService> accountService;
    AutoWired<GoPooler> goPooler;
    AutoWired<StringBundleService> sb;
    std::set<Ref<WduLeafItem>> items;

    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    int GetCurrentLeaves() const;
    void OnClickAds();
    void fields(rec::Fields& v) override;

  protected:
    /// The film was seen to its end.
    virtual void OnEarned() = 0;
    void earn(int leaves);

  private:
    Routine<> watch();
    Routine<> GenerateLeaves(int count, float interval);
    void OnClickLeaf(WduLeafItem& leaf);
    void OnLanded(WduLeafItem& leaf);
    bool focusNext = false;  // the next leaf, for those without a pointer
};

/// Leaves, and Duckboards to buy with them.
class WduDeckAdsPopup : public WduLeafPopup {
  public:
    static constexpr int kDeckCode = 14, kAdsRewardAmount = 10;
    static constexpr float adsPause = 6;  // seconds
    Ref<Button> btnGet;
    Ref<Text> messageText;
    AutoWired<WdMaterialService> materialService;
    double lastAdsTime = -adsPause;
    int deckPrice = 150;

    int GetKey() const override { return int(WduPopupType::DeckAds); }
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnClickDeck();
    void fields(rec::Fields& v) override;

  protected:
    void OnEarned() override;

  private:
    void refreshAfterPause();
    Routine<> buyDeck();
};

/// What a certain chest holds, once. Takes the chest.
class WduDeckChestAdsPopup : public WduLeafPopup {
  public:
    static constexpr int kAdsRewardAmount = 20;
    Ref<Text> getText;
    Ref<WdUnitDcAdsChest> chest;

    int GetKey() const override { return int(WduPopupType::DeckChestAds); }
    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnEarned() override;
};
