#pragma once
#include <deque>

#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WdSkillKey.hpp"

class AccountService;
class RuleService;
class WorldService;

/// A choice at the end of a party floor.
struct WdAreaGate {
    WdPartyAreaType type{};
    std::vector<WdReward> rewards;
};

/// Decides which floors may follow and what they give: mostly skills, of which no gate offers the same.
class WdPartyAreaHelper : public Object {
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    AutoWired<AccountService> accountService;

  public:
    using Codes = std::deque<int>;
    struct Hero {
        int code = 0;
        std::vector<WdSkillKey> skills;  // the first is its own
    };

    std::vector<WdAreaGate> MakeGates(WdAreaKey key);
    /// Leaves out or changes floors whose skills nobody could learn any more.
    std::vector<WdPartyAreaType> SelectGates(const std::vector<WdPartyAreaType>& candidates,
                                             int remaining) const;
    /// Takes what it gives out of the queues.
    std::vector<WdReward> MakeRewards(WdPartyAreaType type, WdAreaKey key, Codes& heroQueue,
                                      Codes& supportQueue) const;

    /// Heroes who may learn more or join; the last of `heroes` is the main hero.
    Codes GetRemainHeroSkills(const std::vector<Hero>& heroes, const std::vector<int>& unlocked,
                              int exp) const;
    Codes GetRemainSupportSkills(const Hero& hero) const;

  private:
    std::vector<int> GetNewHeroes(const std::vector<int>& unlocked, int exp) const;
    std::vector<Hero> GetHeroes() const;
    std::set<int> GetRewardedSkills() const;
    bool IsOpen(int heroCode) const;
};
