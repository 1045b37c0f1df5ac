/*
 * Turns a unit's stat lines and active effects into the values used in a fight. Refresh takes new
 * lines and derives life, boosts and speeds from them; AddCc adds an effect and marks the speeds
 * as outdated. OnTick then collects damage over time, drops effects that have run out and works
 * out the speeds again if something changed. Hit points are kept as a fraction of total life, so
 * they scale when total life changes.
 */
#include "game/world/WdStats.hpp"

#include <algorithm>

#include "game/world/WdTime.hpp"
#include "game/world/WdUtil.hpp"

void WdStats::fields(rec::Fields& v) { v("hpRate", hpRate)("ccs", ccs)("ccImmune", ccImmune); }
// AddCc looks only at the set; the vector is its saved form and has to be filled before each
// write, or changes to the set would be lost.
void WdStats::beforeWrite() { ccImmune.assign(ccImmuneSet.begin(), ccImmuneSet.end()); }
void WdStats::afterRead() {
    hpRate = std::clamp(hpRate, 0.f, 1.f);
    ccImmuneSet = {ccImmune.begin(), ccImmune.end()};
}

// Before the first Refresh there is no life to gain or lose.
void WdStats::ReduceHp(float amount) {
    // The rate falls by the share of total life: 50 points out of 200 take off 0.25.
    if (totalLife > 0) hpRate = std::max(0.f, hpRate - amount / totalLife);
}
void WdStats::AddHp(float amount) {
    if (totalLife > 0) hpRate = std::min(1.f, hpRate + amount / totalLife);
}
void WdStats::StayAlive() {
    if (IsDead()) AddHp(1.01f);  // of one alone, rounding could leave less
}
void WdStats::RecoverAll() {
    hpRate = 1;
    RemoveAllCc();
    // The effects are still in their lists with no time left, so the next tick reports them as
    // removed.
    removed.clear();
}

float WdStats::GetMinSum(WdStatType type) const {
    float sum = 0;
    for (const WdStat& line : all)
        if (line.type == type) sum += line.minV;
    return sum;
}
float WdStats::GetMaxSum(WdStatType type) const {
    float sum = 0;
    for (const WdStat& line : all)
        if (line.type == type) sum += line.maxV;
    return sum;
}
// Passing the same type twice still counts each line once, because a line has to match either of
// them.
float WdStats::GetAvgSum(WdStatType type) const { return GetAvgSum2(type, type); }
float WdStats::GetAvgSum2(WdStatType type1, WdStatType type2) const {
    float sum = 0;
    for (const WdStat& line : all)
        if (line.type == type1 || line.type == type2) sum += (line.minV + line.maxV) * 0.5f;
    return sum;
}
WdStat WdStats::GetSum(WdStatType type) const { return {type, GetMinSum(type), GetMaxSum(type)}; }
std::vector<WdStat> WdStats::GetAll(WdStatType type) const {
    std::vector<WdStat> lines;
    for (const WdStat& line : all)
        if (line.type == type) lines.push_back(line);
    return lines;
}
std::vector<WdStat> WdStats::GetAllAttacks() const {
    std::vector<WdStat> lines;
    for (const WdStat& line : all)
        if (IsAttack(line)) lines.push_back(line);
    return lines;
}

int WdStats::MaximumOverlap(WdCcType type) {
    return type == WdCcType::Slow || type == WdCcType::Fast ? 2 : 4;
}

bool WdStats::AddCc(Ref<WdCc> cc) {
    if (ccImmuneSet.contains(cc->type)) return false;
    auto& active = ccs[cc->type];
    // A third Slow pushes out the oldest of the two, so the newest effect always gets in.
    if (int(active.size()) >= MaximumOverlap(cc->type)) active.erase(active.begin());
    active.push_back(cc);
    // The speeds change at the next OnTick, not here.
    dirty = true;
    return true;
}
bool WdStats::HasCc(WdCcType type) const {
    auto active = ccs.find(type);
    return active != ccs.end() && !active->second.empty();
}
void WdStats::RemoveAllCc() {
    for (auto& [type, active] : ccs)
        for (Ref<WdCc>& cc : active) {
            cc->remain = 0;  // the next tick drops it
            removed.push_back(cc);
        }
}

void WdStats::Refresh(std::vector<WdStat> lines) {
    // Has to be read before total life changes. A unit with 2 of 200 points whose life drops to 50
    // would have 0.5 left and count as dead; StayAlive lifts it to about 1.5. At the first Refresh
    // total life is still 0, so a saved rate of 0 stays dead.
    const bool alive = !IsDead();
    all = std::move(lines);
    // Life lines of 100 and a LifeBoost of 0.2 give 120.
    totalLife = GetMaxSum(WdStatType::Life) * (1 + GetMaxSum(WdStatType::LifeBoost));
    atkBoost = 1 + GetMaxSum(WdStatType::UnitAttackBoost);
    // Set before CalculateSpeed, which adds the effects to atkSpdBase.
    atkSpdBase = atkSpdBoost = 1 + GetMaxSum(WdStatType::CoolReduction);
    damageReduction = std::min(GetMaxSum(WdStatType::DamageReduction), 0.75f);
    duplicator = WdUtil::Round(GetMaxSum(WdStatType::Duplicator));
    repeater = WdUtil::Round(GetMaxSum(WdStatType::Repeater));
    hitRangeUp = WdUtil::Round(GetMaxSum(WdStatType::HitRangeUp));
    atkDurationBoost = 1 + GetMaxSum(WdStatType::AttackDurationBoost);
    goldBoost = 1 + GetMaxSum(WdStatType::GoldBoost);
    bonusLife = GetMaxSum(WdStatType::BonusLife);
    lifeRecoverEF = GetMaxSum(WdStatType::LifeRecoverEF);
    lifeStolenPerHit = GetMaxSum(WdStatType::LifeStolenPerHit);
    CalculateSpeed();
    dirty = true;
    if (alive) StayAlive();
}

// Starts from the lines each time, so effects that ended leave no trace. A WalkBoost of 0.1 and a
// Slow of 0.3 give a move speed of 0.8; the floor of 0 keeps stacked slows from turning it
// negative.
void WdStats::CalculateSpeed() {
    float move = GetAvgSum(WdStatType::WalkBoost), attack = 0;
    auto apply = [&](WdCcType type, auto change) {
        if (auto active = ccs.find(type); active != ccs.end())
            for (const Ref<WdCc>& cc : active->second) change(cc->v1);
    };
    apply(WdCcType::Slow, [&](float v) { move -= v, attack -= v; });
    apply(WdCcType::Fast, [&](float v) { move += v, attack += v; });
    apply(WdCcType::Freeze, [&](float) { move -= 1, attack -= 1; });
    apply(WdCcType::MoveSpeedUp, [&](float v) { move += v; });
    apply(WdCcType::AttackSpeedUp, [&](float v) { attack += v; });
    atkSpdBoost = std::max(0.f, atkSpdBase + attack);
    moveSpdBoost = std::max(0.f, 1 + move);
}

void WdStats::CalculateDotDamage(const WdTime& time) {
    auto active = ccs.find(WdCcType::DotDamage);
    if (active == ccs.end()) return;
    for (const Ref<WdCc>& cc : active->second) {
        if (cc->nextTick > time.timestamp) continue;
        // An effect about to end pays only for the time it has left. With 0.5 between ticks, v1 of
        // 10 and a tick late by 0.1, the span is 0.6 and the damage 6.
        float span = std::min(tickDot, cc->remain);
        if (cc->nextTick > 0) span += float(time.timestamp - cc->nextTick);  // a late tick makes up for it
        dotDamages.push_back({{}, {}, span * cc->v1, {}});
        // Counted from now, not from the missed moment, since the delay has just been paid for.
        cc->nextTick = time.timestamp + tickDot;
    }
}

void WdStats::OnTick(const WdTime& time) {
    removed.clear();
    dotDamages.clear();
    // Runs before the loop below, so that an effect can still deal damage for its remaining time
    // before that time is counted down.
    CalculateDotDamage(time);
    for (auto& [type, active] : ccs) {
        for (size_t i = 0; i < active.size();) {
            // This reference of its own keeps the effect usable after the erase, when active[i] is
            // already the next one or past the end.
            Ref<WdCc> cc = active[i];
            if (cc->remain <= WdUtil::epsilon) {
                removed.push_back(cc);
                active.erase(active.begin() + i);
                dirty = true;
            } else {
                ++i;
            }
            cc->remain -= time.deltaTime;
        }
    }
    if (!dirty) return;
    CalculateSpeed();
    dirty = false;
}
