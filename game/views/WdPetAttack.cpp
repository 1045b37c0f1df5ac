/*
 * Turns a pet's attack order into damage, by bite or by volley. The bite starts in Run but hurts
 * in OnAnimEvent, so range and life are checked at that moment. The volley waits in Run for fired,
 * then builds one WdAttack from the pet's stats and the owner's main skill and hands the shots to
 * a routine of their own. The factory picks the kind by the pet's code.
 */
#include "game/views/WdPetAttack.hpp"

#include "game/area/WdArea.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdProjectileAgency.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleHeroRows.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

// --- Teeth

Routine<> WdPetMeleeAttack::Run(Ref<WdUnitAction> action) {
    // Kept for OnAnimEvent, which gets only a key and needs the target.
    this->action = action;
    const Ref<WdEnemy> enemy = pet->target();
    // Ends the order before any change of state, so there is no Idle to restore.
    if (!enemy) co_return;
    pet->actor->AttackTo(*enemy);
    pet->NotifyAttackFired(*action);
    co_await pet->core()->WaitForAnimDone(WdUnitState::Attack1, 1);
    pet->SetState(WdUnitState::Idle);
}

void WdPetMeleeAttack::OnAnimEvent(const std::string& key) {
    // Bites on each event whatever its key, so a clip with two events hurts twice. Before the
    // first Run there is no action and nothing happens.
    if (action) MeleeAttack(action->target, 1);
}

// Looks the enemy up again by number, since it may have died, gone or moved out of reach after the
// clip began. In these cases the bite misses without a word.
void WdPetMeleeAttack::MeleeAttack(WdUnitKey to, float rate) {
    const Ref<WdEnemy> enemy = pet->ws().area->GetEnemy(to.no);
    if (!enemy || enemy->IsDead()) return;
    if (WdUnitUtil::GetDistance(*pet, *enemy) > WdUtil::ValueFor(pet->rule->attackRange)) return;
    const auto attack = make<WdAttack>();
    attack->attacks = pet->stats()->GetAllAttacks();
    attack->cool = WdUtil::ValueFor(pet->rule->attackSpeed);
    attack->attackRate = rate;
    // The sum is a share on top of 1: 0.2 gives 1.2.
    attack->attackBoost = 1 + pet->stats()->GetAvgSum(WdStatType::UnitAttackBoost);
    const Ref<WdDamageSet> damages = calculator.MakeDamages(*attack, *enemy);
    pet->Attack(*enemy, *damages);
    FireHitEffect(*enemy);
}

void WdPetMeleeAttack::FireHitEffect(WdEnemy& enemy) {
    const Ref<IWorldPresenter> presenters = worldService->presenters;
    const Ref<WdPxEffect> effect = presenters->unitFactory()->effectFactory().GetEffect(WdEffectType::Hit1);
    const auto core = cast<WdUnitActorCore>(enemy.core());
    if (!effect || !core) return;
    effect->node().setParent(presenters->areaPresenter()->GetBucketFor(WdUnitType::Enemy));
    effect->node().setPosition(core->bodyAnchor->position());
    // The effect faces away from the pet; with equal x it faces left.
    effect->SetSide(pet->pos().x < enemy.pos().x ? WdUnitFaceSide::Right : WdUnitFaceSide::Left);
    effect->Play();
}

// --- Volleys

WdPetProjectileAttack::WdPetProjectileAttack(WdPet& pet)
    : pet(&pet), prjAgency(worldService->presenters->unitFactory()->GetProjectileAgency(WdUnitType::Pet)) {
    // Read once when the attack is made. Without an owner there is no skill, and OnFire then does
    // nothing.
    if (const Ref<WdHero> owner = pet.GetOwner()) skill = owner->mainSkill();
}

Routine<> WdPetProjectileAttack::Run(Ref<WdUnitAction> action) {
    const Ref<WdEnemy> enemy = pet->ws().area->GetEnemy(action->target.no);
    if (!enemy || enemy->IsDead()) co_return;
    pet->SetState(WdUnitState::Attack1);
    // Reset for each order, or the volley would leave at once on the flag of the last one.
    fired = false;
    // Counted from the start of the clip, so the wait for the shot is included: with a clip of 1 s
    // and a shot at 0.4 s, 0.6 s remain.
    const double end = Time::real + pet->core()->GetAnimLen(WdUnitState::Attack1);
    while (!fired) co_await nextFrame();
    // Asks for the target anew, because it may have changed during the wait; without one no shot
    // leaves, but the clip still plays out.
    if (const Ref<WdEnemy> target = pet->target()) OnFire(*target, action);
    while (Time::real < end) co_await nextFrame();
    pet->SetState(WdUnitState::Idle);
}

void WdPetProjectileAttack::OnFire(WdEnemy& enemy, Ref<WdUnitAction> action) {
    if (!skill) return;
    const Ref<WdAttack> attack = MakeAttack();
    // Shots start 0.25 from the pet towards the enemy. Both points are fixed here, so a whole
    // volley flies at the place where the enemy stood.
    const WdVec from = pet->pos() + WdUnitUtil::GetDirection(*pet, enemy) * 0.25f;
    // Runs outside the order's own routine, so the volley doesn't hold up Run and goes on when the
    // order is replaced.
    pet->ws().tickHelper->Run(Fire(action, attack, from, enemy.pos()));
}

Ref<WdAttack> WdPetProjectileAttack::MakeAttack() const {
    const WdStats& stats = *pet->stats();
    const auto attack = make<WdAttack>();
    attack->attacks = stats.GetAllAttacks();
    // Lines without a cc of their own get the skill's; this changes the attack's list and not the
    // pet's stats.
    for (WdStat& line : attack->attacks)
        if (!line.cc) line.cc = skill->cc;
    // A skill count of 1 with a repeater of 2 makes 3 shots.
    attack->count = skill->count + stats.repeater;
    attack->cool = 1;
    attack->attackRate = skill->attackRate;
    attack->attackBoost = stats.atkBoost;
    attack->power = skill->power;
    attack->duration = skill->duration;
    attack->durationBoost = stats.atkDurationBoost;
    attack->range = skill->hitRange;
    attack->ricochet = WdUtil::Round(skill->v1);
    attack->ricochetReduce = skill->v2;
    attack->opt1 = skill->IsMaxLevel() ? 2 : 1;
    return attack;
}

// The shots share one attack and leave 0.15 s apart: three of them at 0, 0.15 and 0.3 s. Each is
// reported as an attack fired.
Routine<> WdPetProjectileAttack::Fire(Ref<WdUnitAction> action, Ref<WdAttack> attack, WdVec from, WdVec to) {
    for (int i = 0; i < attack->count; ++i) {
        // Asked before each shot, since the area can change in the middle of a volley.
        if (pet->ws().area->key().IsVillage()) co_return;
        FireProjectile(attack, from, to);
        pet->NotifyAttackFired(*action);
        co_await seconds(0.15);
    }
}

void WdPetProjectileAttack::FireProjectile(Ref<WdAttack> attack, WdVec from, WdVec to) {
    // A missing agency and a missing projectile end alike, in a log entry; the volley itself goes
    // on.
    const Ref<WdProjectile> shot = prjAgency ? prjAgency->Get(pet->code()) : nullptr;
    if (!shot) return log::error(str("no project found for: ", pet->code()));
    shot->Fire(*pet, attack, from, to);
}

// For an unknown code the pet gets no attack, and WdPetActor then ends its attack orders without
// doing anything.
Ref<WdIWpAttack> WdPetAttackFactory::NewAttack(WdPet& pet) {
    switch (pet.code()) {
        case 1:
        case 3:
            return make<WdPetMeleeAttack>(pet);
        case 2:
            return make<WdPetProjectileAttack>(pet);
        default:
            log::error(str("No Attack for: ", pet.code()));
            return nullptr;
    }
}
