#pragma once
// What the skill popups are made of.
#include "engine/ui/Text.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/worldui/WduList.hpp"

class RuleService;
class SettingService;
class StringBundleService;
class WdSpritePooler;
class WorldService;
enum class WdSkillCategory : int;

/// An image that shows a skill; at its last level it may have another look.
class WduSkillIcon : public Component {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;
    void Display(WdSkillKey key);
};

/// How far a skill has come: a part for each level.
class WduSkillGauge : public Component {
  public:
    AutoWired<RuleService> ruleService;
    Ref<Slider> slider;
    Ref<Image> foreground;
    std::vector<Ref<Sprite>> frames;  // by highest level, from 1

    void Display(WdSkillKey key);
    void Display(int current, int maxLevel);
    void fields(rec::Fields& v) override;
};

/// A place for a skill.
class WduEquipSkillCell : public GoItem {
  public:
    using OnClick = std::function<void(std::optional<WdSkillKey> key, WdSkillCategory category)>;
    AutoWired<WorldService> worldService;
    Ref<Image> background;
    Ref<WduSkillIcon> icon;
    Ref<SceneNode> lockIcon;
    Ref<WduSkillGauge> gauge;
    std::optional<WdSkillKey> skill;
    WdSkillCategory category{};
    bool locked = false;

    void Display(std::optional<WdSkillKey> skill, WdSkillCategory category, OnClick onClick, bool locked);
    void SetPosition(float x, float y);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    OnClick onClick;
};

/// The skills of the hero and of those who go along; those that support them one row below.
class WduEquipSkillBox : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    AutoWired<SettingService> settingService;
    Ref<WduEquipSkillCell> mold;
    std::vector<Ref<WduEquipSkillCell>> skillCells;

    void Display();
    Ref<WduEquipSkillCell> GetFirstCell() const { return skillCells.empty() ? nullptr : skillCells.front(); }
    void fields(rec::Fields& v) override;

  private:
    void AddCell(std::optional<WdSkillKey> key, WdSkillCategory category, float x, float y, bool locked);
    void OnClickSkill(std::optional<WdSkillKey> key, WdSkillCategory category);
};

/// A skill that may be taken now.
class WduNewSkillItem : public GoItem {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;
    Ref<WduSkillIcon> icon;
    Ref<Image> background;
    Ref<Text> text;
    WdSkillKey key;

    void Display(WdSkillKey key, std::function<void(WdSkillKey)> onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    std::function<void(WdSkillKey)> onClick;
};

class WduNewSkillBox : public WduObjRows<WduNewSkillItem> {
  public:
    AutoWired<WorldService> worldService;
    Ref<SceneNode> heading, noSkillDesc;  // with an offer, without one

    void Display();
    Ref<WduNewSkillItem> GetFirstCell() const { return items.empty() ? nullptr : items.front(); }
    void fields(rec::Fields& v) override;

  private:
    void OnClickItem(WdSkillKey key);
};

/// A hero whom a skill serves. One who isn't known yet stays a shadow.
class WduSkill2StatTargetItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> icon;
    void Display(int code, bool unlocked);
    void fields(rec::Fields& v) override;
};

class WduSkill2StatTargetBox : public WduObjRows<WduSkill2StatTargetItem> {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;

    void Display(int code);

  private:
    /// 0 stands for all.
    std::vector<int> GetTarget(int code) const;
};

/// What a skill must meet to grow beyond itself.
class WduSkill2StatEvoBox : public Component {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;
    Ref<Image> icon;
    void Display(int code);
    void OnClickHelp();
    void fields(rec::Fields& v) override;
};
