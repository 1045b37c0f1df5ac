#pragma once
#include "game/app/GoPooler.hpp"
#include "game/views/WdUnitDcGate.hpp"
#include "game/world/WdReward.hpp"

class WdSpritePooler;

/// One thing that hangs over a gate and says what lies behind it.
class WdUnitDcPartyGateRewardItem : public GoItem {
  public:
    virtual WdRewardType type() const = 0;
    virtual void Boot(const WdReward& reward) { Close(); }
    virtual void Open(bool showAnim) = 0;
    void Close() { node().setActive(false); }
};

/// Coins and potions: a clip for each.
class WdUnitDcPartyGateRewardItemClip : public WdUnitDcPartyGateRewardItem {
  public:
    WdRewardType reward{};
    Ref<Animator> anim;  // "Birth", "Idle"

    WdRewardType type() const override { return reward; }
    void Open(bool showAnim) override;
    void fields(rec::Fields& v) override;
};

/// A skill or the face of a hero.
class WdUnitDcPartyGateRewardItemSkill : public WdUnitDcPartyGateRewardItem {
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;

  public:
    Ref<SpriteRenderer> rd;
    Ref<Animator> animator;  // "Birth1", "Idle1"; 2 for what brings a hero to the last level

    WdRewardType type() const override { return WdRewardType::Skill; }
    void Boot(const WdReward& reward) override;
    void Open(bool showAnim) override;
    void fields(rec::Fields& v) override;

    /// Whether one more of it brings a hero of the party to the last level.
    static bool IsEvolution(int skill);

  private:
    bool evo = false;
};

struct WdUnitDcPartyGateRewardInfo {
    Ref<WdUnitDcPartyGateRewardItem> target;
    WdReward reward;
};

/// All that a gate promises, one above the other.
class WdUnitDcPartyGateRewardBox : public Component {
    AutoWired<GoPooler> goPooler;

  public:
    std::vector<Ref<WdUnitDcPartyGateRewardItem>> molds;  // one for each kind of reward
    std::vector<WdUnitDcPartyGateRewardInfo> info;

    void Boot(const std::vector<WdReward>& rewards);
    void Open(bool showAnim);
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Ref<WdUnitDcPartyGateRewardItem> GetItem(WdRewardType type);
};

/// The door to the next stage. While the hero looks at it, its rewards have names.
class WdUnitDcPartyGate : public WdUnitDcWay {
  public:
    Ref<Animator> animator;                     // "Lock", "Unlock"
    Ref<WdUnitDcPartyGateRewardBox> rewardBox;  // or none

    void OnBoot() override;
    void OnReturn() override;
    void OnTouch(WdHero& hero) override;
    void fields(rec::Fields& v) override;

  protected:
    void Refresh(bool force) override;
    void OnWalkDone(WdHero& hero) override;

  private:
    void OnHeroTarget(Ref<WdUnit> from, Ref<WdUnit> to);
};
