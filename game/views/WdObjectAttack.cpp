/*
 * Works out whom a trap strikes and how hard. An order calls Run, which leads to MakeAttack either
 * at once or when the clip says so; MakeAttack passes the units in the radar to strike, and the
 * kind of trap decides there about rate, power and pauses. The damage itself is built in hit from
 * a stat line that is worked out once per attack object.
 */
#include "game/views/WdObjectAttack.hpp"

#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

// Does nothing when the core has no radar of the expected kind.
void WdObjectAttack::MakeAttack() {
    const Ref<WdUnitRadar> radar = cast<WdUnitRadar>(obj->core()->radar());
    if (!radar) return;
    for (WdUnitType type : {WdUnitType::Hero, WdUnitType::Enemy})
        for (const Ref<WdUnit>& unit : radar->GetUnits(type)) strike(*unit);
}

void WdObjectAttack::hit(WdUnit& unit, float attackRate, float power) {
    const auto attack = make<WdAttack>();
    attack->attacks = {statLine()};
    attack->cool = attack->attackBoost = 1;
    attack->attackRate = attackRate;
    attack->power = power;
    const Ref<WdDamageSet> damages = calculator.MakeDamages(*attack, unit);
    // Attack has an overload for each kind, so the unit is cast to both; a unit that is neither
    // takes no damage.
    if (Ref<WdHero> hero = WdUnitUtil::ToHero<>(&unit)) obj->Attack(*hero, *damages);
    if (Ref<WdEnemy> enemy = WdUnitUtil::ToEnemy<>(&unit)) obj->Attack(*enemy, *damages);
}

// The level comes from the area's profile if that is above 0, else from the area key. With a rule
// attack of 10 and a boost of 0.5 the result is 15. It is kept for the life of this object, so
// later changes of the profile don't reach it.
const WdStat& WdObjectAttack::statLine() {
    if (stats) return *stats;
    const WdAreaKey area = obj->ws().area->key();
    const Ref<WdAreaProfile> profile = areaService->GetAreaProfile(area);
    const int level = profile && profile->enemyLevel > 0 ? profile->enemyLevel : area.level;
    const RuleObjectAttack& rule = *obj->ruleAttack;
    const float attack = rule.attack * (1 + ruleService->GetEnemyLevelRule(area, level)->attackBoost);
    return stats.emplace(rule.attackType, attack, attack, WdStatMagicType{}, rule.cc);
}

// --- The blow

Routine<> WdObAttack701::Run(Ref<WdUnitAction> action) {
    // Run only holds the state for the length of the clip; the damage falls in OnAnimEvent.
    obj->SetState(WdUnitState::Attack1);
    co_await seconds(obj->core()->GetAnimLen(WdUnitState::Attack1));
    obj->SetState(WdUnitState::Idle);
}

void WdObAttack701::OnAnimEvent(const std::string& key) {
    if (key == "fire") MakeAttack();
}

void WdObAttack701::strike(WdUnit& unit) { hit(unit, 1, 0); }

// --- The disks

Routine<> WdObAttackDisk::Run(Ref<WdUnitAction> action) {
    // There is no clip to wait for, so the order is done as soon as the strike is.
    MakeAttack();
    co_return;
}

void WdObAttackDisk::strike(WdUnit& unit) {
    const double now = worldService->world->time.timestamp;
    double& safeUntil = invincible[unit.key()];
    if (now < safeUntil) return;
    safeUntil = now + 0.5;
    hit(unit, 0.5f, 4);
    // Blood shows on a hero, but on the disk itself for an enemy.
    const Vec2 where = unit.type() == WdUnitType::Hero ? unit.pos() : obj->pos();
    worldService->presenters->unitFactory()->effectFactory().PlayEffect(WdEffectType::BloodSpurt1, where);
}

// WdObjectActor takes null to mean that attack orders end without effect.
Ref<WdIWpAttack> WdObAttackFactory::NewAttack(WdObject& obj) {
    if (obj.code() == 701) return make<WdObAttack701>(obj);
    if (obj.code() >= 702 && obj.code() <= 705) return make<WdObAttackDisk>(obj);
    return nullptr;
}
