/*
 * Works out what an attack does to one target, without touching the target's life. MakeDamages
 * walks the attack's stat lines, and MakeDamage sends each to Physical or MagicDamage, which roll
 * a value, lower it by the target's stats and may attach an effect. DamageReduction then has the
 * last word on the amount. The attack, line and target in hand sit in members that the helpers
 * read, so the helpers can't be called before these are set.
 */
#include "game/world/WdAttack.hpp"

#include <algorithm>

#include "game/units/WdEnemy.hpp"
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdUnit.hpp"

WdAttackCalculator::WdAttackCalculator(WdUnit& unit) : me(&unit) {}

Ref<WdDamageSet> WdAttackCalculator::MakeDamages(WdAttack& attack, WdUnit& target) {
    return MakeDamages(attack, target, me->pos());
}
Ref<WdDamageSet> WdAttackCalculator::MakeDamages(WdAttack& attack, WdUnit& target, WdVec from) {
    // Set before the loop because AttackValue reads the rates from it; MakeDamage sets only the
    // line and the target.
    this->attack = &attack;
    auto set = make<WdDamageSet>();
    for (const WdStat& line : attack.attacks)
        if (auto damage = MakeDamage(line, &target)) set->damages.push_back(std::move(*damage));
    set->direction = WdUnitUtil::GetDirection(from, target.pos());
    set->power = attack.power;
    set->delay = attack.delay;
    set->shake = attack.shake;
    return set;
}

// Answers nothing without a target, for a line that is no attack, or when the target has no stat
// block. MakeDamages skips such lines, so its set may be empty but is never null.
std::optional<WdDamage> WdAttackCalculator::MakeDamage(const WdStat& line, Ref<WdUnit> target) {
    currentAttack = line;
    this->target = target;
    if (!target) return {};
    if (!WdStats::IsAttack(line)) {
        log::error("Can not found handler " + std::string(rec::enumName(line.type)));
        return {};
    }
    auto damage = line.type == WdStatType::PhysicalAttack ? Physical(line.type) : MagicDamage(line.type);
    // Comes after the effect is made, so damage over time is reckoned from the amount before this
    // reduction.
    if (damage) damage->amount = DamageReduction(damage->amount, *target);
    return damage;
}

// A roll of 15 with rate 1.2, cool 0.5 and boost 1 gives 9. As cool is a factor, attacking twice
// as often halves each blow. The boost is a plain factor, so 0 means no damage.
float WdAttackCalculator::AttackValue() {
    return WdEngineRandom::Range(currentAttack.minV, currentAttack.maxV) * attack->attackRate * attack->cool *
           attack->attackBoost;
}

std::optional<WdDamage> WdAttackCalculator::Physical(WdStatType) {
    float value = AttackValue();
    WdStats* stats = target->stats();
    if (!stats) return {};
    float defence = stats->GetAvgSum(WdStatType::Defense);
    float resist = stats->GetAvgSum(WdStatType::PhysicalResist);
    // Defence has diminishing returns: 1000 halves a value of 200 to 100, and 3000 leaves 50.
    float reduced = value - value * defence / (defence + 1000);
    // Without the test a resistance above 1 would make the damage negative.
    float damage = resist > 1 ? 0 : reduced - reduced * resist;
    // A blow that armour swallows still slows and stuns.
    return WdDamage{me->key(), target->key(), damage, value > 0 ? tryCc(damage) : Ref<WdCc>{}};
}

// Defence plays no part here. A poison value of 40 after resistance deals 1 when an effect took
// hold, otherwise 20.
std::optional<WdDamage> WdAttackCalculator::MagicDamage(WdStatType type) {
    float value = AttackValue();
    WdStats* stats = target->stats();
    if (!stats) return {};
    float resist = stats->GetAvgSum(WdStatType::MagicResist);
    value = resist >= 1 ? 0 : value - value * resist;
    WdDamage damage{me->key(), target->key(), value, value > 0 ? tryCc(value) : Ref<WdCc>{}};
    // Poison works through its effect.
    if (type == WdStatType::PoisonAttack) damage.amount = damage.cc ? 1 : value * 0.5f;
    return damage;
}

// Reductions multiply: 100 with a damageReduction of 0.2 becomes 80, and a further 0.1 for the
// hero makes it 72. The second step applies only to enemies hitting heroes, and outside party
// worlds only to bosses.
float WdAttackCalculator::DamageReduction(float amount, WdUnit& target) {
    if (WdStats* stats = target.stats(); stats && stats->damageReduction > 0)
        amount *= 1 - stats->damageReduction;
    auto enemy = WdUnitUtil::ToEnemy(me);
    if (!enemy || target.type() != WdUnitType::Hero) return amount;
    WdISharedRes& ws = me->ws();
    bool boss = enemy->entity->boss;
    if (ws.type() == WorldType::Party)
        return amount * (1 - (boss ? ws.partyHeroDamageDownBoss() : ws.partyHeroDamageDown()));
    return boss ? amount * (1 - ws.storyHeroDamageDownBoss()) : amount;
}

// --- Effects

Ref<WdCc> WdAttackCalculator::tryCc(float damage) {
    // Other effect types yield no effect. The helpers below read currentAttack.cc unchecked and
    // rely on this test.
    switch (currentAttack.cc ? currentAttack.cc->type : WdCcType::None) {
        case WdCcType::Hurt:
            return MakeHurt();
        case WdCcType::DotDamage:
            return MakeDotDamage(damage);
        case WdCcType::Slow:
            return MakeSlow();
        default:
            return {};
    }
}

float WdAttackCalculator::GetCcFireRate() {
    // Capped at 1 so that the chance can't turn negative; resistance 0.25 lowers a fire rate of
    // 0.4 to 0.3.
    return (1 - std::min(target->stats()->GetAvgSum(WdStatType::MagicResist), 1.f)) *
           currentAttack.cc->fireRate;
}
float WdAttackCalculator::GetCcDuration() {
    return (1 - std::min(target->stats()->GetAvgSum(WdStatType::MagicDurationReduction), 1.f)) *
           currentAttack.cc->duration;
}

/// The effect without its strength, when it takes hold.
Ref<WdCc> WdAttackCalculator::fireCc() {
    const RuleCc& rule = *currentAttack.cc;
    // Turning away a duration of 0 here also protects the division in MakeDotDamage.
    if (rule.duration <= 0 || !(WdEngineRandom::NextFloat(1) < GetCcFireRate())) return {};
    auto cc = make<WdCc>();
    cc->type = rule.type;
    cc->effect = rule.effect;
    cc->remain = GetCcDuration();
    return cc;
}

Ref<WdCc> WdAttackCalculator::MakeHurt() { return fireCc(); }
Ref<WdCc> WdAttackCalculator::MakeSlow() {
    auto cc = fireCc();
    if (cc) cc->v1 = currentAttack.cc->v1;
    return cc;
}
Ref<WdCc> WdAttackCalculator::MakeDotDamage(float value) {
    auto cc = fireCc();
    const RuleCc& rule = *currentAttack.cc;
    // Damage per second: 60 with v1 0.5 over 3 seconds gives 10. It divides by the rule's full
    // duration, so a target that shortens the effect also takes less in total.
    if (cc) cc->v1 = (rule.v1 == 0 ? 1 : rule.v1) * value / rule.duration;
    return cc;
}
