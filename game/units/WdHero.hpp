#pragma once
#include <set>

#include "game/base/BeanContainer.hpp"
#include "game/base/OrderedMap.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdIHeroActor.hpp"
#include "game/units/WdRecordUnit.hpp"
#include "game/world/RuleHeroRows.hpp"

class RuleService;
class StringBundleService;
class WdHeroPickaxeCore;
class WdIHsHandler;

/// The main hero, whom the player steers, and the helpers that follow it.
class WdHero : public WdFightingUnit<WdHeroEntity, WdIHeroActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;

    WdVec direction_;
    std::set<WdUnitKey> hitOnThisFrame;  // whose damage arrived since the last tick
    Ref<WdUnit> chosen;                  // by the player; the hero is on his way there
    double goneAt = -INFINITY;           // time at which what was marked was gone or given up
    double pressedAt = -INFINITY;        // by the player, whatever was marked
    bool steered = false;                // to where he is: neither sent there nor only just come
    bool hasSetOut = false;              // in this area, wherever the player wanted him

  public:
    Ref<RuleHero> rule;
    Ref<RuleHeroModeStat> modeRule;
    Ref<WdUnit> target;  // an enemy or something to interact with, or none
    Vec3 camFocusOffset;
    bool interaction = true;  // false: radars of other units ignore the hero
    bool main = false;
    Ref<WdHeroPickaxeCore> pickaxeCore;
    Ref<WdIHelperAI> ai;
    OrderedMap<int, Ref<WdIHsHandler>> skillHandlers;  // by code of the skill
    int attackCount = 0;                               // raised and read by some weapons

    explicit WdHero(Ref<WdHeroEntity> entity);
    ~WdHero() override;
    void Boot(WdISharedRes& ws);
    void OnRemoved();
    void SetActor(Ref<WdIHeroActor> actor);
    void TurnOnAI();
    void RemoveActor();

    WdUnitType type() const override { return WdUnitType::Hero; }
    WdVec direction() const override { return direction_; }
    Vec3 camFocusPos() const override;

    // Orders
    void WalkTo(WdVec to) override;
    /// The player walks him there himself.
    void Steer(WdVec to);
    void TurnInteration(bool on) { interaction = on; }
    std::string GetName() const override;

    // Targets and attacks
    void SetTarget(Ref<WdUnit> unit);
    /// The player means this one, whatever is nearer.
    void Choose(Ref<WdUnit> unit);
    /// The player presses, whatever is marked.
    void OnPress();
    /// Whether a press may be meant for something of that use now. None leads him away unawares.
    bool MayMark(WdUnitUse use) const;
    bool IsWalking() const;
    /// The player has sent him there or steers him that way. Who is sent elsewhere only passes by.
    bool IsBoundFor(const WdUnit& unit) const;
    bool IsBossAbout() const;
    void ClearTarget();
    Ref<WdUnit> FindNextTarget();
    void StartMining();
    Ref<WdResource> GetMineTarget() const;
    bool FireMainAttack();
    bool IsInAttackRange(const WdUnit& unit) const;
    /// In range, and no wall stands between.
    bool CanHit(const WdUnit& unit) const;
    /// On foot, as things stand now.
    bool CanReach(WdVec place) const { return !actor || actor->CanReach(place); }
    void AddAttackCount() { ++attackCount; }
    void Attack(WdUnit& enemy, WdDamageSet& damages) override;
    void NotifyAttackFired(WdUnitAction& action, float duration);
    void OnActionStart(WdUnitAction& action);
    void OnActionDone(WdUnitAction& action);

    // Skills
    void RefreshSkills();
    void EquipSkill(WdSkillKey key);
    void OnSkillUpdated(WdSkillKey key);
    /// None while the hero has no skill.
    Ref<RuleSkill> mainSkill() const { return GetMainAttackSkill(); }
    Ref<RuleSkill> GetMainAttackSkill() const;
    Ref<WdIHsHandler> GetMainSkillHandler() const;

    // Life
    void OnTick(const WdTime& time) override;
    float Hit(WdDamageSet& damages) override;
    void Heal(float amount);
    void Kill() override;
    bool HasBonusLife() const;
    void UseBonusLife();
    void DrinkPotionWhenLessHp();

  private:
    /// Whatever the calls do to the handlers.
    template <class Call>
    void eachHandler(Call call) const {
        std::vector<Ref<WdIHsHandler>> handlers;
        handlers.reserve(skillHandlers.size());
        for (const auto& [code, handler] : skillHandlers) handlers.push_back(handler);
        for (const Ref<WdIHsHandler>& handler : handlers) call(*handler);
    }
    void clearHandlers();
    void AttackCoreTick(const WdTime& time);
    void FireHit(WdDamageSet& damages);
    void CcHit(std::vector<WdDamage> damages);
    void DamageFilter(std::vector<WdDamage>& damages) const;
    void keepAliveInGym();
    void OnDamage(WdDamageSet& damages);
    void die();
    void BringBack();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
    void enterShelter();
};
