/*
 * Lights a fuse when a hero enters the radar: the walk clip changes at once, and 1.2 seconds later
 * the unit is killed unless it is dead by then.
 */
#include "game/views/WdUnitDcBomb.hpp"

#include "game/views/WdUnitActorCore.hpp"
#include "game/views/WdUnitRadar.hpp"

REGISTER(WdUnitDcBomb);

void WdUnitDcBomb::fields(rec::Fields& v) { v("radar", radar); }

void WdUnitDcBomb::OnBoot() {
    alert = false;
    radar->onHeroEnter.Add(this, &WdUnitDcBomb::OnHeroEnter);
}

void WdUnitDcBomb::OnReturn() { radar->onHeroEnter.Remove(this, &WdUnitDcBomb::OnHeroEnter); }

void WdUnitDcBomb::OnHeroEnter(Ref<WdHero>) {
    // Only the first entry counts; OnBoot makes the fuse ready again.
    if (std::exchange(alert, true)) return;
    core().SetAnimOverride(WdUnitState::Walk, "Sp1");
    runAfter(1.2, [this] {
        if (!unit->IsDead()) unit->Kill();
    });
}
