#include "game/views/WdUnitDcPartyStage.hpp"

#include "engine/animation/Animator.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/RuleService.hpp"

REGISTER(WdUnitDcPartyBossKeyBox);
REGISTER(WdUnitDcPartyCrack);
REGISTER(WdUnitDcPartyStatue);

// --- The box

void WdUnitDcPartyBossKeyBox::OnBoot() {
    WdUnitDcBox::OnBoot();
    listen(this, unit->ws().eventBus->onEnemyDead, &WdUnitDcPartyBossKeyBox::OnEnemyDead);
}

bool WdUnitDcPartyBossKeyBox::canOpen() const { return !IsOpened() && area().IsCleared(); }

void WdUnitDcPartyBossKeyBox::OnEnemyDead(Ref<WdEnemy>) {
    if (area().IsCleared() && !isOpening) Refresh();
}

void WdUnitDcPartyBossKeyBox::OnTouch(WdHero& hero) {
    walkHere(hero, 0.5f, [this, hero = Ref<WdHero>(&hero)] { run(OnDone(hero)); });
}

Routine<> WdUnitDcPartyBossKeyBox::OnDone(Ref<WdHero> hero) {
    if (isOpening || !canOpen()) co_return;
    isOpening = true;
    co_await open(hero, "Death", 0);
    Refresh();
}

// --- The scenery

void WdUnitDcPartyCrack::fields(rec::Fields& v) { v("animator", animator); }

void WdUnitDcPartyCrack::OnBoot() {
    listen(this, unit->ws().eventBus->onEnemyDead, &WdUnitDcPartyCrack::OnEnemyDead);
    animator->play((area().IsCleared() ? "Idle" : "Play") + ending());
}

void WdUnitDcPartyCrack::OnEnemyDead(Ref<WdEnemy>) {
    if (area().IsCleared()) animator->play("Death" + ending());
}

std::string WdUnitDcPartyStatue::ending() const {
    const auto floor = ruleService->partyAreas.find(area().key().level);
    switch (floor ? floor->theme : WdPartyTheme::None) {
        case WdPartyTheme::Desert:
        case WdPartyTheme::DesertD:
            return "2";
        case WdPartyTheme::Iced:
        case WdPartyTheme::IcedD:
            return "3";
        case WdPartyTheme::Creep:
        case WdPartyTheme::CreepD:
        case WdPartyTheme::FinalD:
            return "4";
        default:
            return "1";
    }
}
