#pragma once
#include <deque>

#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdReward.hpp"

class AccountService;
class RuleService;
class WdHero;
class WorldService;

/// A choice at the end of a party floor.
struct WdAreaGate {
    WdPartyAreaType type{};
    std::vector<WdReward> rewards;
};

/// Decides which floors may follow and what they give.
class WdPartyAreaHelper : public Object {
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    AutoWired<AccountService> accountService;

  public:
    using Codes = std::deque<int>;

    std::vector<WdAreaGate> MakeGates(WdAreaKey key);
    std::vector<WdPartyAreaType> SelectGates(const std::vector<WdPartyAreaType>& candidates,
                                             int remaining) const;
    std::vector<WdReward> MakeRewards(WdPartyAreaType type, WdAreaKey key, Codes& heroQueue,
                                      Codes& supportQueue);

  private:
    Codes GetRemainHeroSkills(const std::vector<Ref<WdHero>>& heroes, const std::vector<int>& unlocked,
                              int exp);
    Codes GetRemainSupportSkills(WdHero& hero);
    std::vector<int> GetNewHeroes(const std::vector<int>& unlocked, int exp);
    std::vector<int> GetRewardedSkills();
};
