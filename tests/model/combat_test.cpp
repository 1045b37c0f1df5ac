// The stat block, effects on units and the damage rule.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/world/WdAttack.hpp"
#include "game/world/WdTime.hpp"
#include "game/world/WdUnit.hpp"

using testing::ElementsAre;
using enum WdStatType;

namespace {
Ref<WdCc> cc(WdCcType type, float v1, float remain) {
    auto effect = make<WdCc>();
    effect->type = type;
    effect->v1 = v1;
    effect->remain = remain;
    return effect;
}

// A unit with little more than the damage rule needs: a position and a stat block. It has no world
// to give, as ws() ends in throwNone(), so the code under test must do without one.
struct Dummy : WdUnit {
    WdVec at;
    // The argument is the block's tickDot, the same value that is read back after loading in
    // LimitEffectsAndSaveThem.
    WdStats block{0.5f};
    // When false, stats() returns null, and the last check of DamageRule expects a hit without any
    // damages.
    bool fights = true;

    Dummy(WdVec at, std::vector<WdStat> lines) : at(at) { block.Refresh(std::move(lines)); }
    int no() const override { return 1; }
    int code() const override { return 1; }
    WdUnitType type() const override { return WdUnitType::Pet; }
    WdVec pos() const override { return at; }
    WdStats* stats() override { return fights ? &block : nullptr; }
    Ref<WdIUnitActorCore> core() const override { return {}; }
    WdISharedRes& ws() const override { throwNone(); }
    WdUnitState state() const override { return WdUnitState::Idle; }
    void SetPosition(WdVec pos) override { at = pos; }
};

Ref<RuleCc> rule(WdCcType type, float fireRate, float duration, float v1) {
    auto cc = make<RuleCc>();
    cc->type = type;
    cc->fireRate = fireRate;
    cc->duration = duration;
    cc->v1 = v1;
    return cc;
}
}  // namespace

TEST(Stats, AreMadeFromLines) {
    WdStats stats;
    stats.hpRate = 0.5f;
    // Life counts with the upper end of each line: (60 + 40) * 1.5 = 150, of which an hpRate of
    // 0.5 leaves 75. The reductions add up to 0.9 and are capped at 0.75; 1.5 and -1.5 are rounded
    // away from zero. The attack boost starts from 1.
    stats.Refresh({{Life, 60},
                   {Life, 30, 40},
                   {LifeBoost, 0.5f},
                   {DamageReduction, 0.5f},
                   {DamageReduction, 0.4f},
                   {Duplicator, 1.5f},
                   {Repeater, -1.5f},
                   {FireAttack, 2, 4},
                   {UnitAttackBoost, 0.25f}});
    EXPECT_FLOAT_EQ(stats.totalLife, 150);
    EXPECT_FLOAT_EQ(stats.hp(), 75);
    EXPECT_FLOAT_EQ(stats.damageReduction, 0.75f);
    EXPECT_EQ(stats.duplicator, 2);
    EXPECT_EQ(stats.repeater, -2);
    EXPECT_FLOAT_EQ(stats.atkBoost, 1.25f);
    // The average takes the middle of each Life line, 60 + 35, and leaves LifeBoost out.
    EXPECT_FLOAT_EQ(stats.GetAvgSum(Life), 95);
    // UnitAttackBoost doesn't count as an attack, which leaves the FireAttack line.
    ASSERT_EQ(stats.GetAllAttacks().size(), 1u);
    // More damage than there is life stops at a rate of 0, just as too much healing stops at 1
    // further down.
    stats.ReduceHp(1000);
    EXPECT_EQ(stats.hpRate, 0);
    stats.AddHp(1.4f);
    EXPECT_FALSE(stats.IsDead());
    stats.ReduceHp(0.9f);
    EXPECT_TRUE(stats.IsDead());  // half a point is no life
    // New lines don't wake the dead: Refresh works out the totals again but leaves the unit
    // without life until AddHp.
    stats.Refresh({{Life, 100}});
    EXPECT_TRUE(stats.IsDead());
    stats.AddHp(1000);
    EXPECT_EQ(stats.hpRate, 1);
    // This leaves 1.5 of 100 points, a rate of 0.015, which would be just 0.75 of the new 50.
    // Refresh lifts the survivor to about 1.75 instead.
    stats.ReduceHp(98.5f);
    stats.Refresh({{Life, 50}});
    EXPECT_FALSE(stats.IsDead());  // nobody dies of taking off his armour
    EXPECT_NEAR(stats.hp(), 1.75, 0.1);
}

TEST(Stats, EffectsSlowHurtAndEnd) {
    WdStats stats;
    stats.Refresh({{Life, 100}, {WalkBoost, 0.5f}, {CoolReduction, 0.25f}});
    stats.AddCc(cc(WdCcType::Slow, 0.25f, 1));
    stats.AddCc(cc(WdCcType::Slow, 0.5f, 0.5f));
    stats.AddCc(cc(WdCcType::DotDamage, 10, 1.125f));
    // The boosts are 1.5 for moving and 1.25 for attacking, less the sum of the running slows: 1.5
    // - 0.75 = 0.75, and 1.25 once the stronger slow has ended. The dot of 10 a second deals 5 at
    // every other tick; after one second 0.125 s of it are left, which gives 1.25.
    struct {
        float damage;
        std::vector<float> ended;  // strengths
        float move, attack;
    } ticks[] = {{5, {}, 0.75f, 0.5f}, {0, {}, 0.75f, 0.5f},          {5, {0.5f}, 1.25f, 1},
                 {0, {}, 1.25f, 1},    {1.25f, {0.25f}, 1.5f, 1.25f}, {0, {10}, 1.5f, 1.25f}};
    WdTime time(720);
    time.SetPlayTime(100);
    time.deltaTime = 0.25f;
    for (const auto& tick : ticks) {
        // The stats tick before the clock moves on, so the first row shows the state at time 100,
        // with no time passed yet.
        stats.OnTick(time);
        float damage = 0;
        for (const WdDamage& d : stats.dotDamages) damage += d.amount;
        std::vector<float> ended;
        for (const auto& effect : stats.removed) ended.push_back(effect->v1);
        EXPECT_FLOAT_EQ(damage, tick.damage) << time.timestamp;
        EXPECT_EQ(ended, tick.ended) << time.timestamp;
        EXPECT_FLOAT_EQ(stats.moveSpdBoost, tick.move) << time.timestamp;
        EXPECT_FLOAT_EQ(stats.atkSpdBoost, tick.attack) << time.timestamp;
        time.OnTick(0.25f);
    }
}

TEST(Stats, LimitEffectsAndSaveThem) {
    WdStats stats;
    for (float v1 : {1.f, 2.f, 3.f}) stats.AddCc(cc(WdCcType::Slow, v1, 9));
    for (int i = 0; i < 5; ++i) stats.AddCc(cc(WdCcType::Freeze, 0, 9));
    // Two slows are kept: the one of strength 1, both the oldest and the weakest, has made room.
    // Freeze has a limit of its own, four.
    EXPECT_EQ(stats.ccs[WdCcType::Slow][0]->v1, 2);
    EXPECT_EQ(stats.ccs[WdCcType::Freeze].size(), 4u);
    stats.ccImmuneSet = {WdCcType::Hurt};
    // Immunity is checked when an effect is added, and the result tells the caller that it was
    // refused.
    EXPECT_FALSE(stats.AddCc(cc(WdCcType::Hurt, 0, 1)));
    stats.ccs.erase(WdCcType::Freeze);
    stats.ccs[WdCcType::Slow].pop_back();
    std::string json = rec::toJson(stats);
    EXPECT_EQ(json,
              R"({"hpRate":1,"ccs":{"Slow":[{"type":1,"effect":0,"v1":2,"v2":0,"remain":9,"nextTick":0}]},)"
              R"("ccImmune":[9]})");
    // tickDot isn't part of the saved text, so the value given here has to survive the loading.
    WdStats loaded(0.25f);
    rec::fromJson(json, loaded);
    EXPECT_TRUE(loaded.HasCc(WdCcType::Slow));
    EXPECT_TRUE(loaded.ccImmuneSet.contains(WdCcType::Hurt));
    EXPECT_EQ(loaded.tickDot, 0.25f);
    loaded.RecoverAll();
    EXPECT_TRUE(loaded.removed.empty());
    EXPECT_TRUE(loaded.IsDead());  // nothing to recover before the first Refresh
}

TEST(DamageRule, ReducesAndInflicts) {
    // The last rule has a duration of 0, which keeps its slow from taking hold although the hit
    // itself lands.
    auto slow = rule(WdCcType::Slow, 1, 2, 0.5f), poison = rule(WdCcType::DotDamage, 1, 3, 0),
         never = rule(WdCcType::Slow, 1, 0, 0.5f);
    // Poison of 30 over 3 s is 10 a second, runs for 1.5 s as MagicDurationReduction halves it,
    // and deals 1 at once; without an effect it deals half, 15. A DamageReduction of 2 is capped
    // at 0.75 and leaves 25. A physical hit brought down to 0 still slows, a magic one doesn't.
    struct {
        const char* what;
        WdStat line;
        std::vector<WdStat> target;
        float amount, ccV1, ccRemain;  // 0: no effect
    } cases[] = {
        {"plain", {PhysicalAttack, 100}, {}, 100, 0, 0},
        {"armour", {PhysicalAttack, 100}, {{Defense, 1000}}, 50, 0, 0},
        {"resistance above 1 lets effects through",
         {PhysicalAttack, 100, 100, {}, slow},
         {{PhysicalResist, 1.5f}},
         0,
         0.5f,
         2},
        {"magic", {FireAttack, 100}, {{MagicResist, 0.25f}}, 75, 0, 0},
        {"magic without damage has no effect", {ColdAttack, 100, 100, {}, slow}, {{MagicResist, 1}}, 0, 0, 0},
        {"poison that takes hold",
         {PoisonAttack, 30, 30, {}, poison},
         {{MagicDurationReduction, 0.5f}},
         1,
         10,
         1.5f},
        {"poison that doesn't", {PoisonAttack, 30}, {}, 15, 0, 0},
        {"no duration", {PhysicalAttack, 100, 100, {}, never}, {}, 100, 0, 0},
        {"damage reduction", {FireAttack, 100}, {{DamageReduction, 2}}, 25, 0, 0},
    };
    auto me = make<Dummy>(WdVec(1, 1), std::vector<WdStat>{});
    WdAttackCalculator calculator(*me);
    auto attack = make<WdAttack>();
    // With all factors at 1, the amounts in the table show the target's stats alone.
    attack->cool = attack->attackRate = attack->attackBoost = 1;
    attack->power = 3;
    for (auto& c : cases) {
        auto target = make<Dummy>(WdVec(1, 5), c.target);
        attack->attacks = {c.line, {Life, 5}};  // what is no attack line is left out
        auto hit = calculator.MakeDamages(*attack, *target);
        ASSERT_EQ(hit->damages.size(), 1u) << c.what;
        EXPECT_FLOAT_EQ(hit->GetTotalDamage(), c.amount) << c.what;
        const Ref<WdCc>& effect = hit->damages[0].cc;
        EXPECT_FLOAT_EQ(effect ? effect->v1 : 0, c.ccV1) << c.what;
        EXPECT_FLOAT_EQ(effect ? effect->remain : 0, c.ccRemain) << c.what;
        EXPECT_EQ(hit->direction, WdVec::up);
        EXPECT_EQ(hit->power, 3);
    }
    // Here the factors differ from 1 and multiply the line: 10 * 1.5 * 1.2 = 18.
    attack->attacks = {{PhysicalAttack, 10}};
    attack->cool = 1.5f;
    attack->attackBoost = 1.2f;
    auto target = make<Dummy>(WdVec(1, 1), std::vector<WdStat>{});
    auto hit = calculator.MakeDamages(*attack, *target);
    EXPECT_FLOAT_EQ(hit->GetTotalDamage(), 18);
    EXPECT_EQ(hit->direction, WdVec::zero);  // both stand on one point
    target->fights = false;
    EXPECT_TRUE(calculator.MakeDamages(*attack, *target)->damages.empty());
}
