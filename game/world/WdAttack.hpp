#pragma once
// An attack and the rule that makes damage of it.
#include <optional>
#include <vector>

#include "game/world/WdStats.hpp"

class WdUnit;

/// What an attack deals and how it goes about it.
struct WdAttack : Object {
    std::vector<WdStat> attacks;
    float cool = 0;  // seconds between two attacks; also a factor of every roll
    float attackRate = 0;
    float attackBoost = 0;
    int ricochet = 0;
    bool piercing = false;
    float ricochetReduce = 0;
    float piercingReduce = 0;
    float power = 0;
    float delay = 0;
    WdCamShake shake{};
    int count = 0;
    float duration = 0;
    float durationBoost = 0;
    float range = 0;
    float distance = 0;
    int opt1 = 0, opt2 = 0;

    Ref<WdAttack> Clone() const { return make<WdAttack>(*this); }
};

/// Belongs to an attack behaviour and works for one unit, one hit at a time.
class WdAttackCalculator : public Object {
  public:
    Ref<WdUnit> me;
    Ref<WdAttack> attack;
    WdStat currentAttack;
    Ref<WdUnit> target;

    explicit WdAttackCalculator(WdUnit& unit);
    /// The hit comes from the point `from`, such as a projectile's position.
    Ref<WdDamageSet> MakeDamages(WdAttack& attack, WdUnit& target, WdVec from);
    Ref<WdDamageSet> MakeDamages(WdAttack& attack, WdUnit& target);
    std::optional<WdDamage> MakeDamage(const WdStat& line, Ref<WdUnit> target);
    float DamageReduction(float amount, WdUnit& target);
    float AttackValue();
    std::optional<WdDamage> Physical(WdStatType type);
    std::optional<WdDamage> MagicDamage(WdStatType type);

    Ref<WdCc> MakeSlow();
    Ref<WdCc> MakeDotDamage(float value);
    Ref<WdCc> MakeHurt();
    float GetCcFireRate();
    float GetCcDuration();

  private:
    Ref<WdCc> tryCc(float damage);
    Ref<WdCc> fireCc();
};
