/*
 * Builds the enemies' blows and lands them on the hero. NewAttack fills an attack from the enemy's
 * stats and rule row, the caller or a hook adjusts it, and Strike has the calculator turn it into
 * damages that the enemy then deals. In melee, Run merely starts the clip and waits; the clip's
 * "fire" event leads to MeleeAttack, which checks the range, strikes and shows the effect. The
 * small classes near the end change only the effect and the sound.
 */
#include "game/combat/WdEmMeleeAttack.hpp"

#include "game/app/SoundService.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdUtil.hpp"

WdEmBlow::WdEmBlow(WdEnemy& enemy) : WdEmAttack(enemy), calculator(make<WdAttackCalculator>(enemy)) {}

Ref<WdAttack> WdEmBlow::NewAttack(WdEnemy& enemy, float rate) {
    auto attack = make<WdAttack>();
    attack->attacks = enemy.stats()->GetAllAttacks();
    attack->cool = WdUtil::ValueFor(enemy.rule->attackSpeed);
    attack->attackRate = rate;
    // The boosts are added to one: a sum of 0.2 makes 1.2, none at all leaves 1.
    attack->attackBoost = 1 + enemy.stats()->GetAvgSum(WdStatType::UnitAttackBoost);
    return attack;
}

float WdEmBlow::attackRange() const { return WdUtil::ValueFor(enemy->rule->attackRange); }

// Tests neither the range nor whether the hero lives; that is up to the caller, before it builds
// the attack.
void WdEmBlow::Strike(WdAttack& attack) { enemy->Attack(hero(), *calculator->MakeDamages(attack, hero())); }

void WdEmBlow::FireEffect(WdEffectType type, WdVec place) {
    Ref<WdPxEffect> effect = WdShotScene::GetEffect(type, place);
    if (!effect) return;
    // With both at the same x the effect faces left.
    effect->SetSide(enemy->pos().x < place.x ? WdUnitFaceSide::Right : WdUnitFaceSide::Left);
    effect->Play();
}

void WdEmBlow::FireHitEffect(WdEffectType type) { FireEffect(type, WdShotScene::bodyOf(hero())); }

void WdEmBlow::Explode(float range, float power, float delay, WdCamShake shake) {
    if (heroLives() && gap() <= range) {
        Ref<WdAttack> attack = NewAttack(*enemy, 1);
        attack->power = power;
        attack->delay = delay;
        Strike(*attack);
    }
    // Outside the test on purpose of the order: the screen shakes even if the hero was too far
    // away to be struck.
    WdShotScene::PlayShake(shake);
}

WdVec WdEmBlow::SpawnPlace(WdEnemy& enemy) {
    auto* core = dynamic_cast<WdUnitActorCore*>(enemy.core().get());
    return core ? WdVec(core->spawnAnchor->position()) : enemy.pos();
}

// --- Melee

Routine<> WdEmMeleeAttack::Run(Ref<WdUnitAction> action) {
    this->action = action;
    enemy->actor->AttackTo(hero(), WdUnitState::Attack1);
    co_await waitForClip(WdUnitState::Attack1);
    idle();
}

void WdEmMeleeAttack::OnAnimEvent(const std::string& key) {
    // Each "fire" in the clip strikes again, so a clip with two of them deals two blows. The shot
    // is reported even when the blow misses.
    if (key != "fire") return;
    MeleeAttack(1);
    notifyFired();
}

void WdEmMeleeAttack::MeleeAttack(float rate) {
    // Measured when the blow falls, not when the clip starts: a hero who has stepped back out of
    // range by then gets away.
    if (!heroLives() || gap() > attackRange()) return;
    Ref<WdAttack> attack = NewAttack(*enemy, rate);
    // The last chance to change the attack, since Strike works out the damages from it.
    OnReadyAttack(*attack);
    Strike(*attack);
    if (GetHitEffect() != WdEffectType::None) {
        FireHitEffect(GetHitEffect());
        if (!GetHitSoundFx().empty()) soundService->PlayFx(GetHitSoundFx(), true);
    }
    OnAttack();
}

namespace {
class WdEmBloodyAttack : public WdEmMeleeAttack {
  public:
    using WdEmMeleeAttack::WdEmMeleeAttack;
    WdEffectType GetHitEffect() override { return WdEffectType::BloodSpurt1; }
};
class WdEmKnifeAttack : public WdEmMeleeAttack {
  public:
    using WdEmMeleeAttack::WdEmMeleeAttack;
    std::string GetHitSoundFx() override { return "knife"; }
};
class WdEmScissorsAttack : public WdEmMeleeAttack {
  public:
    using WdEmMeleeAttack::WdEmMeleeAttack;
    WdEffectType GetHitEffect() override { return WdEffectType::Hit5; }
    std::string GetHitSoundFx() override { return "knife2"; }
};
}  // namespace

EM_ATTACK(WdEmMeleeAttack, 100, 130, 134, 200, 204, 210, 214, 340, 400, 404, 425, 500, 520, 521, 605, 725,
          825, 845, 849);
EM_ATTACK(WdEmPoisonAttack, 300, 304, 310, 314, 420, 745, 830, 895);
EM_ATTACK(WdEmBloodyAttack, 515, 735);
EM_ATTACK(WdEmKnifeAttack, 120, 124);
EM_ATTACK(WdEmScissorsAttack, 720, 724);
