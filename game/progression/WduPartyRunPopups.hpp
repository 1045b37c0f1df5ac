#pragma once
// Onto the stage of the party world and back to its village.
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class Button;
class RuleService;
class StringBundleService;
class WdHistoryService;
class WdSpritePooler;

/// An act that a run can begin with. The first is always open, each later one once the one before was
/// cleared.
class WduStartPartyItem : public GoItem {
  public:
    using OnClick = std::function<void(WdAreaKey key)>;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdHistoryService> historyService;
    Ref<Image> icon;
    Ref<Text> title;
    Ref<Button> button;
    std::vector<Ref<Sprite>> chapterIcons;  // by number; first that of a locked one
    WdAreaKey key;
    bool isLocked = false;

    void Display(WdAreaKey key, OnClick onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    OnClick onClick;
};

/// Before the gate of the party village. Every run begins on the same floor, with the skill of the hero.
class WduStartPartyPopup : public WduPopup {
  public:
    AutoWired<StringBundleService> stringBundleService;
    AutoWired<WdHistoryService> historyService;
    Ref<Text> desc;
    Ref<Button> selected;
    Ref<WduStartPartyItem> act;
    WdAreaKey startingKey = WdAreaKey::Build(101, 1, WdPartyAreaType::Battle);

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    void OnClickPlay();
    int GetKey() const override { return int(WduPopupType::StartParty); }
    void fields(rec::Fields& v) override;

  private:
    void OnAreaTearDown(WdAreaKey) { Hide(); }
};

/// How far the run came. The world stands still, and only a living hero may go on.
class WduPartyWrapUpPopup : public WduPopup {
  public:
    AutoWired<StringBundleService> sbService;
    Ref<SceneNode> btnStay;
    Ref<Button> btnBack;
    Ref<Text> playTimeText, floorText, killCountText, coinText;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    void OnClickRetreat();
    void OnClickStay() { OnClickHide(); }
    void OnClickStatistic();
    void OnClickBlackPanel() override;
    void OnAndroidBack() override;
    int GetKey() const override { return int(WduPopupType::PartyWrapUp); }
    /// "1min 5s"
    std::string GetPlayTime(int seconds) const;
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
};

/// What a hero did in the run.
struct WdHeroStatisticsData {
    int code = 0, floor = 0;
    float damage = 0, damageR = 0;  // and its share of all damage
};

class WduHeroStatisticsItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> icon;
    Ref<Text> value1, value2;  // damage, floors

    void Display(const WdHeroStatisticsData& data);
    /// 950, 12.34K or 2.5M
    static std::string GetValue(float value);
    void fields(rec::Fields& v) override;
};

class WduHeroStatisticsList : public WduObjRows<WduHeroStatisticsItem> {};

/// All heroes of the run, the strongest first.
class WduHeroStatisticsPopup : public WduPopup {
  public:
    Ref<WduHeroStatisticsList> body;

    void OnDisplay(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    int GetKey() const override { return int(WduPopupType::PartyHeroStatistics); }
    void fields(rec::Fields& v) override;

  private:
    std::vector<WdHeroStatisticsData> collect() const;
};
