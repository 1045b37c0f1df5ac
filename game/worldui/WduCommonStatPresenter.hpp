#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/world/WdStats.hpp"

class StringBundleService;
class WdItemService;
class WorldService;
struct WdItemEntity;

struct WduStatValue {
    std::string name, value;
};

/// Writes stat lines for the player: a name and a value each, what magic gave in the colour of magic.
class WduCommonStatPresenter {
  public:
    AutoWired<WdItemService> itemService;
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sbService;
    std::string valuePrefix;  // of most values, such as "+"

    std::vector<WduStatValue> GetTextKV(const std::vector<WdStat>& stats) const;
    /// A line for each; plain numbers are multiplied by `attackCool`.
    std::string GetText(const std::vector<WdStat>& stats, float attackCool);
    /// Values of items are never scaled.
    std::string GetText(const WdItemEntity& item);
    /// In the colour of its category.
    std::string GetItemName(const Ref<WdItemEntity>& item) const;

  private:
    std::string value(const WdStat& stat) const;
    std::string integer(const WdStat& stat) const;
    std::string magicAttack(const WdStat& stat) const;
    float attackCool = 1;
};
