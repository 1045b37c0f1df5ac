#pragma once
#include <map>
#include <string>

#include "game/base/BeanContainer.hpp"
#include "game/world/RuleHeroRows.hpp"

class RuleService;
class StringBundleService;
class WorldService;

/// Writes what a skill does at a level: its description and a line for each value, with the change from the
/// level before where that is wanted.
class WduSkillStatPresenter {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;

    std::string GetStatText(int skill, int level, bool includeDesc, bool showPrev);
    /// `rulePrev`: what the values are compared with; none: nothing.
    std::string GetStatText(Ref<RuleSkill> rule, Ref<RuleSkill> rulePrev, bool includeDesc);
    std::string GetSkillName(int code, int level) const;

  private:
    using Value = float (*)(const RuleSkill&);
    using Builder = std::function<std::string(WduSkillStatPresenter&)>;
    static const std::map<WdSkillType, Builder>& handlers();

    void Ready();
    std::string TrimFloat(float v) const;
    std::string GetIntValue(Value value) const;
    std::string GetPercentValue(Value value) const;
    std::string GetPercentF1Value(Value value) const;
    std::string GetFloatValue(Value value, const std::string& postfix = "") const;
    /// The new value, and the change if they differ.
    std::string compared(const std::string& value, bool same, float difference,
                         const std::string& change) const;

    template <class... Values>
    std::string line(const std::string& key, const Values&... values) const;
    std::string attackBoost() const;
    std::string attackDown() const;
    std::string chance(const std::string& key) const;
    std::string BuildEvolution() const;

    Ref<RuleSkill> rule, rulePrev;
    std::string magicColor, lvUpColor, evoUpColor;
};

/// Writes what a pickaxe digs out.
class WduPickaxeStatPresenter {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;
    std::string GetText(int level) const;
};
