#pragma once
// The player's games: those he played, and the next one.
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdHistory.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduSheets.hpp"

class AccountService;
class StringBundleService;

/// One game.
class WduGameHistoryItem : public GoItem {
  public:
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;
    Ref<Text> noText, playTimeText;
    Ref<Image> modeIcon;
    Ref<SceneNode> activeAlert;  // on the one that is played
    Ref<Sprite> normalModeIcon, hardModeIcon;
    Ref<WdPlaySummaryDAO> summary;

    void Display(Ref<WdPlaySummaryDAO> summary);
    void OnClickItem();
    /// "1h 2min"
    static std::string GetPlayTime(StringBundleService& texts, int seconds);
    void fields(rec::Fields& v) override;
};

class WduGameHistoryList : public WduObjRows<WduGameHistoryItem> {};

/// All games of one kind.
class WduGameHistoryTab : public WduBottomUpTab {
  public:
    AutoWired<AccountService> accountService;
    Ref<WduGameHistoryList> list;
    WorldType type{};
    void Display() override;
    void fields(rec::Fields& v) override;
};

/// The story's games on one page, the Company's on the other.
class WduGameHistoryPopup : public WduBottomUpPopupBase {
  public:
    AutoWired<AccountService> accountService;

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void RefreshUI() override { OnSelect(); }
    int GetKey() const override { return int(WduPopupType::GameHistory); }
};

/// Takes a Ref<WdPlaySummaryDAO>, or nothing for the game that is played.
class WduGameHistoryDetailPopup : public WduPopup {
  public:
    AutoWired<AccountService> accountService;
    AutoWired<StringBundleService> sbService;
    Ref<Image> modeIcon;
    Ref<Text> modeText, playTimeText, clearLevelText, killCountText, deathCountText, clearCountText;
    Ref<Sprite> normalModeIcon, hardModeIcon;
    Ref<SceneNode> modeBox, deathBox, clearBox;

    void OnDisplay(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    int GetKey() const override { return int(WduPopupType::GameHistoryDetail); }
    void fields(rec::Fields& v) override;
};

/// Which game follows this one. One must be chosen.
class WduNewGameModePopup : public WduPopup {
  public:
    AutoWired<StringBundleService> sbService;
    Ref<Text> normalText, hardText;

    void OnDisplay(const PopupParam& param) override;
    void OnClickBlackPanel() override {}
    void OnAndroidBack() override {}
    void OnClickParty();
    void OnClickNormal();
    void OnClickHard();
    int GetKey() const override { return int(WduPopupType::NewGameModeSelect); }
    void fields(rec::Fields& v) override;

  private:
    void choose(WorldType type, WdGameMode mode);
    /// A new story deletes the village for good.
    Routine<> askFirst(WdGameMode mode);
};
