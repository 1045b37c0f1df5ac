#pragma once
// What a fighting unit carries: stat lines, the values made from them, hit points and the effects on it.
#include <map>
#include <set>
#include <vector>

#include "engine/core/Record.hpp"
#include "game/world/RuleCc.hpp"
#include "game/world/WdDamageSet.hpp"

class WdTime;

ENUM(WdStatType, None = 0, Life = 1, LifeBoost = 2, PhysicalAttack = 3, FireAttack = 4, ColdAttack = 5,
     LightningAttack = 6, PoisonAttack = 7, ItemAttackBoost = 8, UnitAttackBoost = 9, Defense = 10,
     PhysicalResist = 11, MagicResist = 12, MagicDurationReduction = 13, LifeStolenPerHit = 14,
     CoolReduction = 15, WalkBoost = 16, DropBonus = 17, ArtifactDropBonus = 18, HeartDrop = 19,
     NeverCancel = 20, DamageReduction = 51, Duplicator = 52, HitRangeUp = 53, AttackDurationBoost = 54,
     Repeater = 55, BonusLife = 56, LifeRecoverEF = 57, GoldBoost = 58, GoldDrop = 101, RubyDrop = 102,
     BonusSkill = 103, Potion = 104, StaringWeapon = 105, AttackBoostLessHp = 110, BonusChest = 111,
     BonusBarrel = 112, Cooltime = 200, MoveSpeed = 201, AttackRange = 202, StartingLevel = 203,
     CircleSpeed = 501, GhostDR = 502, BeamAB = 503, BonusLifeLB = 504, TornadoCount = 505,
     CenterFieldHitRangeUp = 506, LightningStrikeAB = 507, ThornWallCount = 508)
/// How an item's line came about: a plain one, one that magic raised, one that magic added.
ENUM(WdStatMagicType, None, MagicBoosted, Magic)

/// One bonus or attack value.
struct WdStat {
    WdStatType type{};
    float minV = 0, maxV = 0;
    WdStatMagicType magic{};
    Ref<RuleCc> cc;  // what an attack line may inflict; shared with the data table

    WdStat() = default;
    WdStat(WdStatType type, float minV, float maxV, WdStatMagicType magic = {}, Ref<RuleCc> cc = {})
        : type(type), minV(minV), maxV(maxV), magic(magic), cc(cc) {}
    WdStat(WdStatType type, float value) : WdStat(type, value, value) {}
    WdStat Clone() const { return *this; }
};

class WdStats {
  public:
    // Saved
    float hpRate = 1;
    std::map<WdCcType, std::vector<Ref<WdCc>>> ccs;  // each list oldest first
    std::vector<WdCcType> ccImmune;
    // Made by Refresh and OnTick
    float totalLife = 0;
    float atkBoost = 1;
    float atkSpdBase = 0;   // from stat lines alone
    float atkSpdBoost = 1;  // with the effects on the unit
    float moveSpdBoost = 1;
    float damageReduction = 0;  // at most 0.75
    float atkDurationBoost = 0;
    int duplicator = 0, repeater = 0, hitRangeUp = 0;
    float goldBoost = 0;
    float bonusLife = 0;
    float lifeRecoverEF = 0;
    float lifeStolenPerHit = 0;
    std::vector<WdStat> all;
    bool dirty = false;
    std::vector<Ref<WdCc>> removed;    // ended during the last tick
    std::vector<WdDamage> dotDamages;  // of the last tick
    std::set<WdCcType> ccImmuneSet;
    float tickDot = 0.5f;  // seconds between two ticks of damage over time

    explicit WdStats(float tickDot = 0.5f) : tickDot(tickDot) {}

    float hp() const { return hpRate * totalLife; }
    /// Less than one hit point left is dead.
    bool IsDead() const { return int(hp()) <= 0; }
    void Kill() { hpRate = 0; }
    void ReduceHp(float amount);
    void AddHp(float amount);
    void RecoverAll();
    /// For those whom something may beat, but not kill.
    void StayAlive();

    float GetMinSum(WdStatType type) const;
    float GetMaxSum(WdStatType type) const;
    float GetAvgSum(WdStatType type) const;
    float GetAvgSum2(WdStatType type1, WdStatType type2) const;
    WdStat GetSum(WdStatType type) const;
    std::vector<WdStat> GetAll(WdStatType type) const;
    std::vector<WdStat> GetAllAttacks() const;
    static bool IsAttack(const WdStat& line) {
        return line.type >= WdStatType::PhysicalAttack && line.type <= WdStatType::PoisonAttack;
    }

    /// False when the unit is immune.
    bool AddCc(Ref<WdCc> cc);
    static int MaximumOverlap(WdCcType type);
    bool HasCc(WdCcType type) const;
    void RemoveAllCc();
    /// Replaces all stat lines and what is made from them. Keeps the rate of hit points, but nobody falls
    /// dead who takes off his armour.
    void Refresh(std::vector<WdStat> lines);
    /// Afterwards the owner reads `dotDamages` and `removed`.
    void OnTick(const WdTime& time);

    void fields(rec::Fields& v);
    void beforeWrite();
    void afterRead();

  private:
    void CalculateSpeed();
    void CalculateDotDamage(const WdTime& time);
};
