#pragma once
#include "engine/ui/Text.hpp"
#include "game/worldui/WduCommonStatPresenter.hpp"
#include "game/worldui/WduList.hpp"

class RuleService;
struct RuleSkill;
struct WdHeroEntity;

class WduStatCell : public GoItem {
  public:
    Ref<Text> nameText, valueText;
    void Display(const WduStatValue& value);
    void fields(rec::Fields& v) override;
};

/// A hero in numbers, a row for each.
class WduStatBox : public WduObjRows<WduStatCell> {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;

    /// As the hero is now.
    void Display(const WdHeroEntity& hero);
    /// As a hero of the party starts.
    void Display(int code);
    /// A pad walks over the rows only where it has to, to scroll them.
    void onLate() override;

  private:
    void AddValue(const std::string& stat, const std::string& value);
    void addAttack(const WdHeroEntity& hero, const RuleSkill& skill, WdStatType type);
    void addPercent(const WdHeroEntity& hero, WdStatType type);
    void Refresh();
    std::vector<WduStatValue> values;
};
