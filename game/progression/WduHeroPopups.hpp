#pragma once
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduItemCells.hpp"
#include "game/progression/WduSkillParts.hpp"
#include "game/progression/WduSkillStatPresenter.hpp"
#include "game/progression/WduStatBox.hpp"
#include "game/worldui/WduPopup.hpp"

class WdHero;
class WdHeroService;
class WduCommonStatBox;
class WduCommonStatCell;
class WduMenu;
class WduSkillButton;

/// The hero: what it wears and carries, and its numbers.
class WduHeroPopup : public WduPopup {
  public:
    Ref<WduEquipBox> equipBox;
    Ref<WduItemInventory> inventory;
    Ref<WduStatBox> statBox;
    Ref<WduSkillButton> skillButton;  // to new skills

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void Refresh() override;
    void OnTop() override;
    void OnClickSkills();
    int GetKey() const override { return int(WduPopupType::Hero); }
    void fields(rec::Fields& v) override;

  private:
    void listen(bool on);
    void OnItem(Ref<WdItemEntity>) { Refresh(); }
    void OnHeroExpUp() { Refresh(); }
};

/// A piece of equipment with all that it gives.
class WduItemStatBody : public Component {
  public:
    Ref<Text> title;
    Ref<WduItemCell> itemCell;
    Ref<WduCommonStatBox> statBox;
    Ref<WduCommonStatCell> line, smallLine;
    WduCommonStatPresenter presenter;

    void Display(Ref<WdItemEntity> item, bool small);
    float GetHeight() const;
    void fields(rec::Fields& v) override;
};

/// Compares a piece with what is worn in its place. Takes the Ref<WdItemEntity>.
class WduItemStatPopup : public WduPopup {
  public:
    AutoWired<WdItemService> itemService;
    AutoWired<WdHeroService> heroService;
    AutoWired<RuleService> ruleService;
    Ref<WduItemStatBody> asIs, toBe;
    Ref<SceneNode> footer;
    Ref<Button> btnTrash, btnEquip;
    Ref<WdItemEntity> item;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnSelect() override;
    void OnClickEquip();
    void OnClickTrash();
    int GetKey() const override { return int(WduPopupType::ItemStat); }
    void fields(rec::Fields& v) override;

  private:
    WdEquipSlotType slot() const;
    float arrange(Ref<WdItemEntity> worn, bool small);
};

/// Someone of the party.
class WduHeroPartyTab : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> icon;
    Ref<WduMenu> menu;  // shows whether it is selected
    Ref<WdHero> hero;

    void Display(Ref<WdHero> hero, bool selected, std::function<void(Ref<WdHero>)> onClick);
    void fields(rec::Fields& v) override;
};

class WduHeroPartyTabs : public WduObjRows<WduHeroPartyTab> {
  public:
    AutoWired<WorldService> worldService;
    void Display(std::function<void(Ref<WdHero>)> onSelect);
};

/// What someone of the party does. The numbers below get the room that is left.
class WduHeroPartyBody : public Component {
  public:
    AutoWired<StringBundleService> sbService;
    Ref<Text> heroName, skillName;
    Ref<WduSkillIcon> skillIcon;
    Ref<WduCommonStatBox> skillStatBox;
    Ref<UiRect> statBox;
    WduSkillStatPresenter presenter;

    void Display(const WdHero& hero);
    void fields(rec::Fields& v) override;
};

/// The main hero and those who go along, one at a time.
class WduHeroPartyPopup : public WduPopup {
  public:
    Ref<WduHeroPartyTabs> tabs;
    Ref<WduHeroPartyBody> body;
    Ref<WduStatBox> statBox;
    Ref<WdHero> currentHero;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void Refresh() override;
    int GetKey() const override { return int(WduPopupType::HeroParty); }
    void fields(rec::Fields& v) override;
};
