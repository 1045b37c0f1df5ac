/*
 * Nests the unlock screen: the popup names its pager, the pager holds pages and a page is a list
 * of cells. The unlock bases are served through overrides, pager() and Refresh() at the top,
 * UpdateState() and RefreshUI() in the cell. The info popup stands apart and gets nothing but a
 * skill code.
 */
#pragma once
// What the company knows: every skill of the party world, those not found yet in the dark.
#include "engine/ui/Text.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduUnlockPager.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class RuleService;
class StringBundleService;
enum class WdSkillCategory : int;

class WduPartyUnlockCell : public WduUnlockCellBase {
  public:
    Color colorLocked, colorOpened;
    int code = 0;  // of the skill
    // The state last read from the player. UpdateState compares with it, so setting it elsewhere
    // would hide a change from the caller.
    bool opened = false;

    void Display(int code, std::function<void(int code)> onClick);
    void OnClickCell();
    void fields(rec::Fields& v) override;

  protected:
    bool UpdateState() override;
    void RefreshUI() override;

  private:
    // Called without a test once the cell is opened, so Display must be given a function that is
    // not empty.
    std::function<void(int code)> onClick;
};

/// The skills of one category.
class WduPartyUnlockPage : public WduObjRows<WduPartyUnlockCell> {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    // Comes in through fields(); Display leaves out skills whose entry 1 has another category.
    WdSkillCategory category{};

    void Display(bool easing);
    void fields(rec::Fields& v) override;
};

class WduPartyUnlockPageBox : public WduUnlockPager {
  public:
    WduPartyUnlockPageBox() { renderingKey = "survival-unlock-page"; }
    std::vector<Ref<WduPartyUnlockPage>> pages;
    void Refresh(bool easing) override;
    void fields(rec::Fields& v) override;
};

class WduPartyUnlockPopup : public WduUnlockTree {
  public:
    Ref<WduPartyUnlockPageBox> pageBox;

    int GetKey() const override { return int(WduPopupType::PartyUnlock); }
    void fields(rec::Fields& v) override;

  protected:
    // The base reaches the pager through this reference, so pageBox has to be set.
    WduUnlockPager& pager() const override { return need(pageBox.get()); }
};

/// One of these skills. Takes its code.
class WduPartyUnlockInfoPopup : public WduPopup {
  public:
    AutoWired<StringBundleService> sbService;
    AutoWired<WdSpritePooler> spritePooler;
    Ref<TextOutFitterLimit> title;
    Ref<Text> desc;
    Ref<Image> icon;

    // The pointer form of any_cast gives null for another type, so a wrong parameter is refused
    // here without a throw.
    bool Accepts(const PopupParam& param) const override { return std::any_cast<int>(&param); }
    void OnDisplay(const PopupParam& param) override;
    float QueryBlackPanelAlpha() const override { return 0.9f; }
    int GetKey() const override { return int(WduPopupType::PartyUnlockInfo); }
    void fields(rec::Fields& v) override;
};
