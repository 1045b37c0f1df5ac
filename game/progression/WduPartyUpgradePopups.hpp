/*
 * Splits the purchase between two popups. The list popup shows one item per upgrade and reacts to
 * a finished purchase; the detail popup receives a key with a flag that says whether it can be
 * bought, and keeps the rule it found for the later click. The mode popup has no part in this and
 * stays until a mode is chosen.
 */
#pragma once
// What makes the whole cast of the party world better, for good.
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduCoinPopup.hpp"
#include "game/progression/WduSkillParts.hpp"
#include "game/progression/WduSkillStatPresenter.hpp"

class SoundService;
class WduCommonStatBox;

class WduPartyUpgradeItem : public GoItem {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WorldService> worldService;
    Ref<Text> title;
    Ref<Image> icon;
    Ref<WduSkillGauge> gauge;
    Ref<SceneNode> body, lockBox;
    WdSkillKey key;  // as bought
    // Set by Display along with key; the two together decide whether a next level is offered.
    int maxLevel = 0;
    // As of the last Display. A click does not ask the player again, so a fresh unlock counts only
    // after the list is displayed anew.
    bool unlocked = false;

    void Display(WdSkillKey key, std::function<void(WdSkillKey)> onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    std::function<void(WdSkillKey)> onClick;
};

class WduPartyUpgradeList : public WduObjRows<WduPartyUpgradeItem> {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    int selected = 0;  // where the focus goes, or 0

    void Display();
    void OnSelect();
    // Forgets the last click, so the next Display starts at the lowest code. A rebuild while the
    // list is shown keeps it.
    void onDisable() override { selected = 0; }
};

class WduPartyUpgradePopup : public WduPopup {
  public:
    Ref<WduPartyUpgradeList> upgradeList;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override { upgradeList->OnSelect(); }
    void OnTop() override;
    int GetKey() const override { return int(WduPopupType::PartyUpgrade); }
    void fields(rec::Fields& v) override;

  private:
    // Which upgrade it was does not matter: all items are rebuilt, and the selected code outlives
    // the old ones because the list holds it.
    void OnUpgrade(WdSkillKey) { upgradeList->Display(); }
};

// Travels as the popup parameter, so whoever opens the detail popup must pass exactly this type; a
// bare WdSkillKey is refused by Accepts.
struct WduPartyUpgradeDetailPopupData {
    WdSkillKey skill;         // the level that is shown
    bool canUpgrade = false;  // and can be bought

    static WduPartyUpgradeDetailPopupData Build(WdSkillKey skill, bool canUpgrade) {
        return {skill, canUpgrade};
    }
};

/// One level of an upgrade. Takes a WduPartyUpgradeDetailPopupData.
class WduPartyUpgradeDetailPopup : public WduCoinPopup {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<SoundService> soundService;
    Ref<TextOutFitterLimit> title;
    Ref<Image> skillIcon;
    Ref<WduCommonStatBox> statBox;
    Ref<UiRect> body;
    Ref<Button> closeButton, upgradeButton;
    WduPartyUpgradeDetailPopupData data;
    WduSkillStatPresenter presenter;
    // Set by Refresh for the level on show. OnClickEquip charges its cost and upgrades its code,
    // so the player pays the price that was displayed.
    Ref<RulePartyUpgrade> rule;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnSelect() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void OnClickEquip();
    int GetKey() const override { return int(WduPopupType::PartyUpgradeDetail); }
    void fields(rec::Fields& v) override;

  private:
    Routine<> finish();
};

/// How hard the party world is. The player has to choose.
class WduPartyModePopup : public WduPopup {
  public:
    Ref<SceneNode> arrowNormal, arrowEasy;

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnClickNormal();
    void OnClickEasy();
    // Empty like OnAndroidBack, so neither closes the popup and the way out leads through
    // choose().
    void OnClickBlackPanel() override {}
    void OnAndroidBack() override {}
    int GetKey() const override { return int(WduPopupType::PartyMode); }
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
    void choose(WdGameMode mode);
};
