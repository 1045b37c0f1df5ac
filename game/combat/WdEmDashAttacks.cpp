// Enemies that throw themselves at the hero.
#include <set>

#include "game/app/SoundService.hpp"
#include "game/base/Ease.hpp"
#include "game/combat/WdEmMeleeAttack.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdUnitCollisionRadar.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdUtil.hpp"

namespace {
/// Learns what the body touches for as long as the view lives, not only during the rush.
class WdEmRush : public WdEmBlow {
  public:
    // Set by Run at the start of each rush. The sums in move and Reflect expect its length to be
    // one.
    WdVec direction;

    // Without such a radar no touches are reported, and a rush learns of the hero only from what
    // move returns.
    explicit WdEmRush(WdEnemy& enemy) : WdEmBlow(enemy) {
        auto radar = cast<WdUnitCollisionRadar>(enemy.actor->collisionRadar());
        if (!radar) return;
        // The callbacks own a reference each, so this object can't be destroyed while the radar
        // still holds them and may call.
        const Ref<WdEmRush> me = this;  // until the view lets go of it
        radar->onHitWall = [me](Vec2 point, Vec2 normal) { me->OnRadarHitWall(point, normal); };
        radar->onUnitEnter = [me](Ref<WdUnit> unit, Vec2, Vec2 normal) {
            me->OnRadarUnitEnter(unit, normal);
        };
    }
    virtual void OnRadarHitWall(WdVec point, WdVec normal) = 0;
    virtual void OnRadarUnitEnter(Ref<WdUnit> unit, WdVec normal) = 0;
    virtual WdCamShake GetShake() { return WdCamShake::Normal; }
    virtual float GetPower() = 0;

    /// Always strikes the main hero: the touch is the range.
    void MeleeAttack(float rate) {
        if (!heroLives()) return;
        Ref<WdAttack> attack = NewAttack(*enemy, rate);
        attack->power = GetPower();
        Strike(*attack);
        FireHitEffect(WdEffectType::Hit1);
    }
    void PlayHitEffect() {
        if (!enemy->IsDead()) WdShotScene::PlayShake(GetShake());
    }

  protected:
    /// Rather than beside it.
    bool isInTheWay(WdVec point) const {
        // 0.5 is the cosine of 60 degrees: a point counts within 60 degrees of the line of travel,
        // ahead or behind. A wall that is merely brushed at the side gives about 0 and neither
        // stops nor turns the rush.
        return std::abs(WdVec::Dot(WdUnitUtil::GetDirection(enemy->pos(), point), direction)) > 0.5f;
    }
    /// Whether it met the hero on the way: who touches him already isn't told so by its body.
    bool move(float speed) {
        const WdVec from = enemy->actor->GetPosition();
        const float way = speed * Time::dt;
        enemy->actor->OnSetPosition(from + direction * way);
        const WdVec toHero = hero().pos() - from;
        // Finds the spot on this frame's way that is nearest to the hero, so that a fast step
        // can't jump over him. With a way of 0.2 and the hero 0.5 straight ahead, passed is 0.2
        // and 0.3 remains, which is less than the radius plus 0.3: a hit. A speed of 0 just
        // compares the distance where the enemy stands.
        const float passed = std::clamp(WdVec::Dot(toHero, direction), 0.f, way);
        constexpr float heroBody = 0.3f;
        return (toHero - direction * passed).Len() < enemy->radius() + heroBody;
    }
};

/// Rushes straight ahead and stops at the first thing it meets.
class WdEmDashAttack : public WdEmRush {
  public:
    bool isHit = false, isHitWall = false;

    using WdEmRush::WdEmRush;
    virtual void OnBeforeRun() {}
    virtual void OnDash(float remain) {}
    virtual void OnHit() {}
    virtual void OnHitWall(WdVec place) {}
    WdCamShake GetShake() override { return WdCamShake::High; }
    float GetPower() override { return 5; }

    Routine<> Run(Ref<WdUnitAction> action) final {
        this->action = action;
        OnBeforeRun();
        enemy->actor->SetForward(hero().pos());
        // Enemies without an Sp1 clip skip the wind-up and dash at once.
        if (const float length = enemy->core()->GetAnimLen(WdUnitState::Sp1); length > 0) {
            enemy->SetState(WdUnitState::Sp1);
            co_await seconds(length);
        }
        enemy->actor->AttackTo(hero(), WdUnitState::Attack1);
        // Taken after the wind-up and kept for the whole dash, so the hero can step aside.
        direction = WdUnitUtil::GetDirection(*enemy, hero());
        // Cleared this late because the radar reports at any time: a touch from before the dash
        // would otherwise end it after its first step.
        isHit = isHitWall = false;
        const float speed = enemy->rule->v1;
        // The range is turned into time: 6 at a speed of 12 lasts 0.5 seconds. A speed of 0 gives
        // no dash rather than a division by zero.
        for (float remain = speed > 0 ? attackRange() / speed : 0; remain > 0;) {
            // The hero may be noticed both here and by the radar; Hit lets only the first of the
            // two strike.
            if (move(speed)) Hit();
            OnDash(remain);
            remain -= Time::dt;
            if (isHit || isHitWall || enemy->IsDead()) break;
            co_await nextFrame();
        }
        co_await SlowDown(speed);
        notifyFired();
        idle();
    }

    void OnRadarUnitEnter(Ref<WdUnit> unit, WdVec) final {
        if (unit.get() == enemy->ws().hero.get()) Hit();
    }
    void OnRadarHitWall(WdVec point, WdVec) final {
        if (!isInTheWay(point)) return;
        isHitWall = true;
        PlayHitEffect();
        OnHitWall(point);
    }
    /// Once in each dash.
    void Hit() {
        if (isHit || enemy->IsDead()) return;
        isHit = true;
        MeleeAttack(1);
        PlayHitEffect();
        OnHit();
    }

  private:
    // Eases from the dash's speed to walking speed within 0.2 seconds, however the dash ended. It
    // can still hit the hero if the dash itself didn't. The share is capped at 1 because the last
    // frame usually overshoots.
    Routine<> SlowDown(float speed) {
        const float walk = WdUtil::ValueFor(enemy->rule->walkSpeed) * enemy->stats()->moveSpdBoost;
        for (float elapsed = 0; elapsed < 0.2f;) {
            elapsed += Time::dt;
            co_await nextFrame();
            if (move(Ease::Run(EaseType::easeOutQuad, speed, walk, std::min(elapsed / 0.2f, 1.f)))) Hit();
        }
    }
};

/// Leaves puffs of ice behind, one for each quarter of a second.
class WdEmAttack510 : public WdEmDashAttack {
    // The quarters that already have their puff in this dash. They must be cleared before the next
    // one, where the same numbers come again.
    std::set<int> buckets;

  public:
    using WdEmDashAttack::WdEmDashAttack;
    void OnBeforeRun() override { buckets.clear(); }
    void OnDash(float remain) override {
        // At 0.5 and at 0.4 seconds left the rounded number is 2, so only the first leaves a puff;
        // at 0.3 it is 1 and the next one follows.
        if (buckets.insert(WdUtil::Round(remain * 4)).second)
            FireEffect(WdEffectType::IceDust1, enemy->pos());
    }
    void OnHit() override { FireImpactDust(WdShotScene::bodyOf(hero())); }
    void OnHitWall(WdVec place) override { FireImpactDust(place); }

  private:
    void FireImpactDust(WdVec place) {
        soundService->PlayFx("impact1", true);
        FireEffect(WdEffectType::Impact1, place);
    }
};

/// Charges for some time, bounces off walls and heroes, and strikes at every touch.
class WdEmCharge : public WdEmRush {
  public:
    using WdEmRush::WdEmRush;
    virtual float duration() = 0;
    virtual float speedBoost() = 0;

    Routine<> Run(Ref<WdUnitAction>) final {
        enemy->SetState(WdUnitState::Sp1);
        co_await waitForClip(WdUnitState::Sp1);
        enemy->actor->AttackTo(hero(), WdUnitState::Attack1);
        direction = WdUnitUtil::GetDirection(*enemy, hero());
        const float speed = WdUtil::ValueFor(enemy->rule->walkSpeed) * speedBoost();
        // The radar tells only of bodies that enter, so a hero who touches the enemy from the
        // start is looked for once here. Later touches come through OnRadarUnitEnter, which is why
        // the loop ignores what move returns.
        if (move(0)) Hit();
        for (float elapsed = 0; elapsed < duration() && !enemy->IsDead();) {
            move(speed);
            elapsed += Time::dt;
            co_await nextFrame();
        }
        // Leaves before Sp2, which would replace the state of the dead.
        if (enemy->IsDead()) co_return;
        enemy->SetState(WdUnitState::Sp2);
        co_await waitForClip(WdUnitState::Sp2);
        idle();
    }

    void OnRadarUnitEnter(Ref<WdUnit> unit, WdVec normal) final {
        if (unit->type() != WdUnitType::Hero) return;
        Hit();
        Reflect(normal);
    }
    void Hit() {
        // The radar also calls outside the charge. Only in the state Attack1 does a touch strike,
        // not during the wind-up or the rest after it.
        if (enemy->IsDead() || enemy->state() != WdUnitState::Attack1) return;
        MeleeAttack(1);
        PlayHitEffect();
    }
    void OnRadarHitWall(WdVec point, WdVec normal) final {
        if (!isInTheWay(point)) return;
        PlayHitEffect();
        Reflect(normal);
    }
    // Mirrors the direction at the surface: (0.6, 0.8) against the normal (0, -1) becomes (0.6,
    // -0.8). With a normal of length one the speed stays the same.
    void Reflect(WdVec normal) {
        direction = direction - normal * (2 * WdVec::Dot(normal, direction));
        enemy->actor->SetForward(enemy->pos() + direction);
    }
};

class WdEmAttack635 : public WdEmCharge {
  public:
    using WdEmCharge::WdEmCharge;
    // Here v1 is the length of the charge in seconds and v2 a factor on the walking speed, whereas
    // WdEmDashAttack reads v1 as its speed.
    float duration() override { return enemy->rule->v1; }
    float speedBoost() override { return enemy->rule->v2; }
    float GetPower() override { return 3; }
};

class WdEmAttack891 : public WdEmCharge {
  public:
    using WdEmCharge::WdEmCharge;
    // Fixed numbers, so changes to v1 and v2 in the rule row have no effect on this one.
    float duration() override { return 1.5f; }
    float speedBoost() override { return 1.8f; }
    float GetPower() override { return 5; }
};
}  // namespace

EM_ATTACK(WdEmAttack510, 510);
EM_ATTACK(WdEmAttack635, 635, 639);
EM_ATTACK(WdEmAttack891, 891);
