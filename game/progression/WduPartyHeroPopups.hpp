/*
 * Declares a list of heroes and three popups that pass a hero's code from one to the next. A click
 * travels from the item through the list to the list popup by stored callbacks, and from there on
 * popups are opened by type with the code as parameter. The detail and level-up popups keep that
 * code in OnDisplay, and their later refreshes and clicks depend on it.
 */
#pragma once
// The cast of the party world: who leads, who can be hired, and how well they begin.
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduCoinPopup.hpp"
#include "game/worldui/WduList.hpp"

class RuleService;
class SoundService;
class StringBundleService;
class WdHero;
class WdSpritePooler;
class WduStatBox;

// Opened heroes belong to the player. CanPurchase ones are unlocked but not owned and appear gray,
// though the detail popup may still ask for their card. Hidden ones show a lock instead of a face
// and ignore clicks.
ENUM(WduHeroState, Opened, CanPurchase, Hidden)

class WduPartyHeroItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> image;
    Ref<SceneNode> lockIcon, selectedIcon;
    // Worn by the face of a hero that is unlocked but not owned.
    Material gray;
    std::function<void(int code)> onClick;
    int code = 0;
    WduHeroState state{};

    void Display(int code, WduHeroState state, bool selected, std::function<void(int code)> onClick);
    void SetSelected(bool selected) { selectedIcon->setActive(selected); }
    void OnClickItem();
    void fields(rec::Fields& v) override;
};

class WduPartyHeroList : public WduObjRows<WduPartyHeroItem> {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    std::function<void(int code)> onClick;
    Ref<WduPartyHeroItem> selectedItem;  // where the focus goes

    // Has to come before any click on a row, since it sets the callback in which clicks end.
    void Display(std::function<void(int code)> onClick, int currentHero);
    void RefreshUI(int current);
    void OnClickItem(int code);
};

class WduPartyHeroPopup : public WduPopup {
  public:
    Ref<WduPartyHeroList> heroList;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    void OnTop() override;
    int GetKey() const override { return int(WduPopupType::PartyHero); }
    void fields(rec::Fields& v) override;

  private:
    void OnClickHero(int code);
    void OnChangeHero(Ref<WdHero> from, Ref<WdHero> to);
    // Redraws the bought hero as owned and moves the focus target to it.
    void OnPurchase(int code) { heroList->RefreshUI(code); }
};

/// One of them: takes the code.
class WduPartyHeroDetailPopup : public WduCoinPopup {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> heroIcon, skillIcon;
    Ref<TextOutFitterLimit> heroNameText, skillDesc;
    Ref<Text> skillNameText;
    Ref<Button> selectButton, purchaseButton, upgradeButton;
    Ref<SceneNode> cardHint;  // the card has to be found first
    Ref<WduStatBox> statBox;
    Ref<UiRect> skillBoxRt, statBoxRt;
    // Set by OnDisplay; icons, texts, price and buttons are all looked up by it.
    int code = 0;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void OnClickChange();
    void OnClickPurchase();
    void OnClickLevelUp();
    int GetKey() const override { return int(WduPopupType::PartyHeroDetail); }
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
    void showButtons();
    // Ignores its argument and refreshes for a change to any hero, as RefreshUI reads the level
    // again anyway.
    void OnStartingLevel(int) { RefreshUI(); }
};

/// Raises the level at which a hero starts. Takes the code.
class WduPartyHeroLevelUpPopup : public WduCoinPopup {
  public:
    AutoWired<SoundService> soundService;
    Ref<Button> levelUpButton;
    Ref<Text> levelText;
    int code = 0;

    // Tests only the type. The pointer becomes the bool, not the number behind it, so even a code
    // of 0 is accepted, and no rule is looked up.
    bool Accepts(const PopupParam& param) const override { return std::any_cast<int>(&param); }
    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnClickLevelUp();
    int GetKey() const override { return int(WduPopupType::PartyHeroLevelUp); }
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
    // One above the player's present starting level for this hero. No upper limit is applied here.
    int nextLevel() const;
};
