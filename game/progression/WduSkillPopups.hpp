/*
 * Declares the popups about skills and the data that opens one of them. Where Accepts is
 * overridden, it tells whether the parameter has the type that OnDisplay casts it to, as that cast
 * throws for another one. OnDisplay stores what it was given, and Refresh draws from the stored
 * state, so it can run again at any change.
 */
#pragma once
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduSkillParts.hpp"
#include "game/progression/WduSkillStatPresenter.hpp"
#include "game/worldui/WduPopup.hpp"

class SoundService;
class WdHeroService;
class WduCommonStatBox;
struct WduMenuDataSet;

/// What the hero can do and, while it has points to spend, what it may learn.
class WduNewSkillPopup2 : public WduPopup {
  public:
    AutoWired<WdHeroService> heroService;
    Ref<WduEquipSkillBox> skillBox;
    Ref<WduNewSkillBox> newSkillBox;
    // Switched off in the party, where the list shows the skills alone.
    Ref<SceneNode> newBox;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    void OnTop() override;
    int GetKey() const override { return int(WduPopupType::NewSkill2); }
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
    void OnSkillUpdate(WdSkillKey);
    bool learnt = false;  // since it was opened
};

struct WduSkill2StatPopupData {
    // Must have a rule, or the popup won't accept the data.
    WdSkillKey skill;
    // Also decides which button gets the focus.
    bool needEquip = false;  // it may be taken
    // Without effect at level 1, which has no level before.
    bool showPrev = false;   // compared with the level before

    static WduSkill2StatPopupData Build(WdSkillKey skill, bool needEquip, bool showPrev) {
        return {skill, needEquip, showPrev};
    }
};

/// One skill. Takes a WduSkill2StatPopupData.
class WduSkill2StatPopup : public WduPopup {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WdHeroService> heroService;
    AutoWired<SoundService> soundService;
    Ref<TextOutFitterLimit> title;
    Ref<WduSkillGauge> gauge;
    Ref<WduSkillIcon> skillIcon;
    Ref<SceneNode> heroIconBox;
    Ref<Image> heroIcon;
    Ref<WduCommonStatBox> statBox;
    // Sized in Refresh from the height of statBox.
    Ref<UiRect> body;
    Ref<Button> closeButton, selectButton;
    // For the support skills of the party.
    Ref<WduSkill2StatTargetBox> targetBox;
    // For a hero's skill in the party below its last level, so never together with targetBox.
    Ref<WduSkill2StatEvoBox> evoBox;
    // The popup's own copy, set in OnDisplay before Refresh reads it.
    WduSkill2StatPopupData data;
    WduSkillStatPresenter presenter;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnHide() override;
    void OnSelect() override;
    void OnClickEquip();
    int GetKey() const override { return int(WduPopupType::SkillStat2); }
    void fields(rec::Fields& v) override;
};

/// For developers: any skill at any level. Takes the WdSkillCategory that is looked for.
class WduSkill2NewAdminPopup : public WduPopup {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdHeroService> heroService;
    AutoWired<SoundService> soundService;
    Ref<TextOutFitterLimit> title;
    Ref<WduSkillIcon> skillIcon;
    Ref<Button> btnNew;
    // Code 0 is no skill; the level starts at 1 so that the first pick has one.
    WdSkillKey key{0, 1};
    // Taken from the parameter; limits the menu of skills.
    WdSkillCategory category{};
    WduSkillStatPresenter presenter;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnClickIcon();
    void OnClickName();
    void OnClickEquip();
    int GetKey() const override { return int(WduPopupType::SkillNewAdmin); }
    void fields(rec::Fields& v) override;

  private:
    void OnSelectIcon(int code);
    void OnSelectLevel(int level);
    // Opens the menu; the choice comes back through its onSelect.
    void pick(Ref<WduMenuDataSet> menu);
};
