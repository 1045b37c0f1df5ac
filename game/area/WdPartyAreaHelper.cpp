/*
 * Builds the choices offered after a party floor: which kinds of area may follow and which rewards
 * each one shows. MakeGates collects the party, then lists in two shuffled queues the hero and
 * support codes that can still be learnt. SelectGates plans with the combined length of the
 * queues, and MakeRewards then pops codes from them, gate after gate. Skills among the current
 * area's rewards count as already learnt, and the shuffles and rolls let repeated calls differ.
 */
#include "game/area/WdPartyAreaHelper.hpp"

#include "game/base/Shuffle.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

/// The first level of a skill, or none.
static Ref<RuleSkill> FirstLevel(const RuleService& rules, int code) {
    const auto& set = rules.skills.find(code);
    return set ? set->skills.find(1) : nullptr;
}

static bool IsHeroSkill(const RuleService& rules, int code) {
    auto skill = FirstLevel(rules, code);
    return skill && skill->category == WdSkillCategory::Hero;
}

static bool IsPartySupport(const RuleSkill& skill) {
    return skill.world == WorldType::Party && skill.category == WdSkillCategory::Support;
}

static int GetInt(const RuleService& rules, WdVariableKey key) {
    return rules.GetVariable(key)->GetIntValue();
}

// --- Gates

std::vector<WdAreaGate> WdPartyAreaHelper::MakeGates(WdAreaKey key) {
    const auto& floor = ruleService->partyAreas.at(key.level);
    const Ref<World>& world = worldService->world;
    Ref<WdPlayerEntity> player = world ? world->player() : nullptr;
    auto summary =
        world && accountService->account ? accountService->account->GetSummary(world->type()) : nullptr;
    const auto heroes = GetHeroes();

    const auto& gateSet = WdRandomUtil::Next(floor->gates);
    Codes heroQueue = GetRemainHeroSkills(heroes, player ? player->partyUnlocked : std::vector<int>{},
                                          summary ? summary->killCount : 0);
    Codes supportQueue = GetRemainSupportSkills(heroes.back());
    std::vector<WdAreaGate> gates;
    // SelectGates runs once, before the first MakeRewards, so it sees the full queues: 3 hero and
    // 2 support codes make 5. The queues are shared by reference, so a code popped for one gate is
    // gone for the next.
    for (WdPartyAreaType type : SelectGates(gateSet->gates, int(heroQueue.size() + supportQueue.size())))
        gates.push_back({type, MakeRewards(type, key, heroQueue, supportQueue)});
    return gates;
}

// Walks through the candidates with a running budget of skills. With 3 left and two gates of 2
// skills each, the first passes and leaves 1; the second cannot be filled, so it becomes Battle,
// or is dropped if it was Survival.
std::vector<WdPartyAreaType> WdPartyAreaHelper::SelectGates(const std::vector<WdPartyAreaType>& candidates,
                                                            int remaining) const {
    std::vector<WdPartyAreaType> selected;
    for (WdPartyAreaType type : candidates) {
        const RuleParty& row = *ruleService->parties.at(type);
        const bool givesSkills = row.rewardType == WdRewardType::Skill;
        if (givesSkills && (remaining == 0 || remaining < row.rewardAmount))
            type = type == WdPartyAreaType::Survival ? WdPartyAreaType::None : WdPartyAreaType::Battle;
        if (type == WdPartyAreaType::None) continue;
        selected.push_back(type);
        // The row still belongs to the original type, so a gate turned into Battle is charged the
        // amount of the type it replaced. A dropped gate never gets here and costs nothing.
        if (givesSkills) remaining = std::max(0, remaining - row.rewardAmount);
    }
    return selected;
}

// Falls back to the other queue once the preferred one is empty. MakeRewards reads 0, returned
// when both are empty, as a slot for coin or potion.
static int Pop(WdPartyAreaHelper::Codes& queue, WdPartyAreaHelper::Codes& other) {
    auto& from = queue.empty() ? other : queue;
    if (from.empty()) return 0;
    int code = from.front();
    from.pop_front();
    return code;
}

std::vector<WdReward> WdPartyAreaHelper::MakeRewards(WdPartyAreaType type, WdAreaKey key, Codes& heroQueue,
                                                     Codes& supportQueue) const {
    if (type == WdPartyAreaType::Heal) return {WdReward::Build(WdRewardType::Potion, 452, 0)};
    if (type == WdPartyAreaType::Gold) return {WdReward::Build(WdRewardType::Coin, 0, 0)};
    if (type != WdPartyAreaType::Battle && type != WdPartyAreaType::Survival) return {};
    std::vector<WdReward> rewards;
    for (int i = 0; i < ruleService->parties.at(type)->rewardAmount; ++i) {
        // The two kinds alternate, and the parity of the level decides which starts: on level 3
        // slot 0 is a hero turn and slot 1 a support turn, on level 4 the reverse.
        const bool isHeroTurn = (i + key.level) % 2 == 1;
        const int code = isHeroTurn ? Pop(heroQueue, supportQueue) : Pop(supportQueue, heroQueue);
        if (code != 0) {
            rewards.push_back(WdReward::Build(WdRewardType::Skill, code, 0));
        } else {
            const bool isCoin = WdEngineRandom::NextFloat(1) < 0.5f;
            rewards.push_back(WdReward::Build(isCoin ? WdRewardType::Coin : WdRewardType::Potion, 0, 0));
        }
    }
    return rewards;
}

// --- What may still be learnt

/// The party, the main hero last.
std::vector<WdPartyAreaHelper::Hero> WdPartyAreaHelper::GetHeroes() const {
    std::vector<Hero> heroes;
    const Ref<World>& world = worldService->world;
    if (world)
        for (const Ref<WdHero>& helper : world->helpers)
            heroes.push_back({helper->code(), helper->entity->skills});
    // Either branch adds an entry, so MakeGates and GetRemainHeroSkills can call heroes.back()
    // without a check.
    if (world && world->hero) {
        heroes.push_back({world->hero->code(), world->hero->entity->skills});
    } else {
        heroes.push_back({11, {WdSkillKey::Build(11, 1)}});  // somebody has to be there
    }
    return heroes;
}

/// Skills that the hero got with the way into this floor.
std::set<int> WdPartyAreaHelper::GetRewardedSkills() const {
    std::set<int> codes;
    if (const Ref<World>& world = worldService->world)
        for (const WdReward& reward : world->currentAreaReward)
            if (reward.type == WdRewardType::Skill) codes.insert(reward.code);
    return codes;
}

/// Hidden heroes turn up now and then.
bool WdPartyAreaHelper::IsOpen(int heroCode) const {
    // A Ready hero costs no draw; others are rolled afresh on each call, so two calls for one code
    // can disagree.
    if (ruleService->hero.at(heroCode)->state == WdHeroState::Ready) return true;
    return WdEngineRandom::NextFloat(1) <
           ruleService->GetVariable(WdVariableKey::HiddenHeroOpenRate)->GetFloatValue();
}

static void QueueFirst(WdPartyAreaHelper::Codes& queue, std::vector<int> candidates, int count) {
    Shuffle(candidates);
    for (int i = 0; i < std::min(count, int(candidates.size())); ++i) queue.push_back(candidates[size_t(i)]);
}

WdPartyAreaHelper::Codes WdPartyAreaHelper::GetRemainHeroSkills(const std::vector<Hero>& heroes,
                                                                const std::vector<int>& unlocked,
                                                                int exp) const {
    const auto rewarded = GetRewardedSkills();
    std::set<int> attached, party;
    for (WdSkillKey key : heroes.back().skills) attached.insert(key.code);
    Codes queue;
    for (const Hero& hero : heroes) {
        if (hero.skills.empty()) continue;
        auto skill = ruleService->GetSkill(hero.skills.front());
        if (!skill) continue;
        party.insert(skill->code);
        // With maxLevel 5, level 3 and the skill among the rewards, 5 - 3 - 1 leaves 1 and the evo
        // skill is required. Without the reward 2 remain and it is not.
        const int remaining = skill->maxLevel - skill->level - int(rewarded.contains(skill->code));
        // The last level needs the skill with which it evolves.
        const bool canLearn =
            remaining > 1 || (remaining == 1 && attached.contains(ruleService->hero.at(hero.code)->evo));
        if (canLearn) queue.push_back(skill->code);
    }
    int joining = 0;
    for (int code : rewarded) joining += ruleService->hero.contains(code) && !party.contains(code);
    const int free = GetInt(*ruleService, WdVariableKey::PartySize) - int(heroes.size()) - int(joining > 1);
    if (free > 0) {
        std::vector<int> candidates;
        for (int code : unlocked)
            if (IsHeroSkill(*ruleService, code) && !party.contains(code) && IsOpen(code))
                candidates.push_back(code);
        // GetNewHeroes skips unlocked codes, so it cannot add a code from the loop above a second
        // time.
        for (int code : GetNewHeroes(unlocked, exp)) candidates.push_back(code);
        QueueFirst(queue, candidates, free);
    }
    // Upgrades were queued before newcomers and Pop takes from the front, so without this they
    // would be offered first.
    Shuffle(queue);
    return queue;
}

/// Heroes whom nobody unlocked join as the player's experience allows.
std::vector<int> WdPartyAreaHelper::GetNewHeroes(const std::vector<int>& unlocked, int exp) const {
    int unlockedHeroes = 0, allowance = 0;
    for (int code : unlocked) unlockedHeroes += IsHeroSkill(*ruleService, code);
    // The highest count reached wins, whatever the table's order: counts 3, 5 and 8 at 0, 100 and
    // 500 exp allow 5 for exp 120.
    for (const auto& [count, row] : ruleService->partyHeroUnlocks)
        if (row->requiredExp <= exp) allowance = std::max(allowance, row->count);
    // Heroes that are not Ready are considered only once about 70% of the table is unlocked, 7 of
    // 10 for example, and each must then still pass IsOpen's roll.
    const bool hiddenToo = unlockedHeroes >= WdUtil::Round(float(ruleService->hero.size()) * 0.7f);
    std::vector<int> candidates;
    for (const auto& [code, row] : ruleService->hero) {
        if (!row->IsForParty() || std::ranges::count(unlocked, code)) continue;
        if (row->state == WdHeroState::Ready || (hiddenToo && IsOpen(code))) candidates.push_back(code);
    }
    Shuffle(candidates);
    // An allowance of 5 with 3 heroes unlocked keeps 2 of the shuffled list. The clamp covers a
    // spent allowance and a list that is too short.
    candidates.resize(size_t(std::clamp(allowance - unlockedHeroes, 0, int(candidates.size()))));
    return candidates;
}

WdPartyAreaHelper::Codes WdPartyAreaHelper::GetRemainSupportSkills(const Hero& hero) const {
    const auto rewarded = GetRewardedSkills();
    std::set<int> taken;
    Codes queue;
    for (WdSkillKey key : hero.skills) {
        auto skill = ruleService->GetSkill(key);
        if (!skill || !IsPartySupport(*skill)) continue;
        // Recorded before the level test, because a skill at its top level still occupies one of
        // the places.
        taken.insert(key.code);
        // A level 4 skill with maxLevel 5 that is also among the rewards counts as 5 and is not
        // queued.
        if (key.level + int(rewarded.contains(key.code)) < skill->maxLevel) queue.push_back(key.code);
    }
    // A newly rewarded support skill uses up a place too. As taken is a set, an upgrade of a held
    // skill counts once.
    for (int code : rewarded)
        if (auto skill = FirstLevel(*ruleService, code); skill && skill->category == WdSkillCategory::Support)
            taken.insert(code);
    const int free = GetInt(*ruleService, WdVariableKey::PartySupportSkillSize) - int(taken.size());
    if (free > 0) {
        std::vector<int> candidates;
        for (const auto& [code, set] : ruleService->skills) {
            auto skill = FirstLevel(*ruleService, code);
            if (skill && IsPartySupport(*skill) && !taken.contains(code)) candidates.push_back(code);
        }
        QueueFirst(queue, candidates, free);
    }
    Shuffle(queue);
    return queue;
}
