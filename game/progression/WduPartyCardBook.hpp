#pragma once
// The album of the cards that heroes of the party world leave behind.
#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"
#include "game/story/WduBookPopups.hpp"

class RuleService;
class StringBundleService;
class WdSpritePooler;

/// A place for one card. Its name ends with its number: Page_1 is the first.
class WduPartyCardBookItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    Ref<Image> cardImage;
    Ref<Text> titleText, noText;

    /// 0: nothing yet.
    void Display(int code);
    int GetIndex();
    void fields(rec::Fields& v) override;

  private:
    int _index = 0;
};

class WduPartyCardBookPopup : public WduBookPopup {
  public:
    AutoWired<RuleService> ruleService;
    std::vector<Ref<WduPartyCardBookItem>> pages;  // by number

    void onCreate() override;
    void OnDisplay(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    int GetKey() const override { return int(WduPopupType::PartyCardBook); }
};
