#pragma once
#include "engine/ui/ScrollView.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"
#include "game/worldui/WduCommonStatPresenter.hpp"

class RuleService;
struct RuleSkill;
struct WdHeroEntity;

class WduStatCell : public GoItem {
  public:
    Ref<Text> nameText, valueText;
    void Display(const WduStatValue& value);
    void SetPos(float x, float y) { get<UiRect>()->setAnchoredPosition({x, y}); }
    void fields(rec::Fields& v) override;
};

/// A hero in numbers, a row for each.
class WduStatBox : public Component {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<GoPooler> goPooler;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;
    Ref<WduStatCell> mold;
    Ref<ScrollView> scrollRect;
    Ref<UiRect> content;

    /// As the hero is now.
    void Display(const WdHeroEntity& hero);
    /// As a hero of the party starts.
    void Display(int code);
    void fields(rec::Fields& v) override;

  private:
    void Ready();
    void AddValue(const std::string& stat, const std::string& value);
    void addAttack(const WdHeroEntity& hero, const RuleSkill& skill, WdStatType type);
    void addPercent(const WdHeroEntity& hero, WdStatType type);
    void Refresh();
    std::vector<WduStatValue> values;
    std::vector<Ref<WduStatCell>> cells;
};
