/*
 * Declares the about popup, the credits popup and the rows of the credits. The credits pass
 * through two stages: dataSet holds them as plain lines, and the list then makes a title or an
 * item from each. The popups get their services through AutoWired members and are told apart by
 * GetKey.
 */
#pragma once
// Who made the game, and how to reach them.
#include "game/app/CurtainPopup.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/RuleStoryRows.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class AccountService;
class EnvironmentService;
class RuleService;
class SoundService;
class StringBundleService;
class Text;
class WorldService;

class WduAboutPopup : public CurtainPopup {
  public:
    // The last four are bound in fields; firstButton is not, as showButtons picks it from them at
    // each opening.
    Ref<Button> firstButton, mail, site, terms, credits;
    AutoWired<WorldService> worldService;
    AutoWired<SoundService> soundService;
    AutoWired<AccountService> accountService;
    AutoWired<EnvironmentService> environmentService;
    // Empty if no music played when the popup opened.
    std::string lastBgm;

    int GetKey() const override { return int(WduPopupType::About); }
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void OnClickURL(std::string url);
    void OnClickMail();
    void OnClickCredit();
    void OnClickTerms();
    void fields(rec::Fields& v) override;

  private:
    void showButtons();
};

ENUM(WduCreditDataType, Title, Item)

/// A line of the credits.
struct WduCreditData {
    WduCreditDataType type{};
    // Set on titles and items alike, but only a title's text is made from it.
    WdCreditType creditType{};
    Ref<RuleCredit> credit;  // of an item
};

class WduCreditItem : public GoItem {
  public:
    Ref<Text> key, value;
    Ref<SceneNode> arrow;  // it leads somewhere
    // Null until Display has run, so a click must not come before that.
    Ref<RuleCredit> rule;

    void Display(const Ref<RuleCredit>& rule);
    void OnClickItem();
    void fields(rec::Fields& v) override;
};

class WduCreditItemTitle : public GoItem {
  public:
    Ref<Text> title;
    void fields(rec::Fields& v) override;
};

// Rows are of the common base GoItem, so that titles and items can stand in one list.
class WduCreditList : public WduObjRows<GoItem> {};

class WduCreditPopup : public WduPopup {
  public:
    Ref<WduCreditList> itemBox;
    // This and creditTitleItem are handed to itemBox->Add as patterns; the texts are set on the
    // rows it returns.
    Ref<WduCreditItem> creditItem;
    Ref<WduCreditItemTitle> creditTitleItem;
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    std::vector<WduCreditData> dataSet;

    int GetKey() const override { return int(WduPopupType::Credit); }
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void ReadyData();
    void RefreshUI();
    void fields(rec::Fields& v) override;
};
