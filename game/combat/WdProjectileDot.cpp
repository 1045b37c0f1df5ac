/*
 * Lays down an area that hurts the other side in pulses. Fire prepares dotAttack, a weakened copy
 * of the attack, and starts MakeDotDamage, which calls Hit once per tick on whatever the radar
 * finds. When the life is over isDead ends the pulses, and after deadLength the projectile returns
 * to the pool.
 */
#include "game/combat/WdProjectileDot.hpp"

#include "game/views/WdPxEffect.hpp"
#include "game/views/WdUnitRadar.hpp"

REGISTER(WdProjectileDot);

void WdProjectileDot::Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to) {
    // Comes first, because the timer below asks life(). A duration of 4 with a boost of 1.5 gives
    // 6 seconds.
    if (updateLifeFromDuration) _life = attack->duration * attack->durationBoost;
    node().setActive(true);
    node().setLocalPosition(from);
    isDead = false;
    WdProjectile::Fire(owner, attack, from, to);
    radar->Boot();
    dotAttack = attack->Clone();
    dotAttack->delay = 0;
    dotAttack->power = power;
    // The rate is meant per second, so a pulse gets its share: with attackRate 1 and tick 0.5, two
    // pulses of one half each.
    dotAttack->attackRate *= attackRate * tick;
    if (removeCc) loseCc(dotAttack);
    BootDecorators(*this);
    run(MakeDotDamage());
    runAfter(life(), [this] {
        DeadDecorators(nullptr);
        isDead = true;
        runAfter(deadLength, [this] { goPooler->Return(this); });
    });
    WdShotScene::PlayEffect(birthEffect, &WdShotScene::GetBucketFor(WdUnitType::Enemy), corePlace());
    play(_fireSound);
}

Routine<> WdProjectileDot::MakeDotDamage() {
    // The radar finds what stands in it when all have moved.
    if (birthHit) co_await nextFrame();
    while (!isDead) {
        if (birthHit) Hit();
        co_await seconds(tick);
        if (!birthHit) Hit();
    }
}

void WdProjectileDot::Hit() {
    // A pet counts as the hero's side; any other owner hurts heroes.
    const bool ours = owner->type() == WdUnitType::Hero || owner->type() == WdUnitType::Pet;
    Ref<WdAttackCalculator> calculator = make<WdAttackCalculator>(*owner);
    for (const Ref<WdUnit>& unit : radar->GetUnits(ours ? WdUnitType::Enemy : WdUnitType::Hero))
        owner->Attack(*unit, *calculator->MakeDamages(*dotAttack, *unit));
}

void WdProjectileDot::fields(rec::Fields& v) {
    WdProjectile::fields(v);
    v("radar", radar)("tick", tick)("attackRate", attackRate)("removeCc", removeCc)(
        "birthEffect", birthEffect)("deadLength", deadLength)(
        "updateLifeFromDuration", updateLifeFromDuration)("birthHit", birthHit)("power", power);
}
