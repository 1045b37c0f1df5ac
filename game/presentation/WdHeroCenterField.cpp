#include "game/presentation/WdHeroCenterField.hpp"

#include "game/app/SoundService.hpp"
#include "game/combat/WdPtDcPresentation.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

REGISTER(WdHeroCenterField);
REGISTER(WdHeroCenterFieldCore);

// --- The field itself

void WdHeroCenterFieldCore::fields(rec::Fields& v) { v("sizing", sizing)("radar", radar); }

void WdHeroCenterFieldCore::Boot(WdHero& hero, Ref<RuleSkill> rule) {
    this->hero = &hero;
    this->rule = rule;
    node().setActive(true);
    sizing->opt1 = WdHeroField::isGrand(hero, *rule) ? 2 : 1;
    sizing->SetRange(range());
    radar->Boot();
    calculator = make<WdAttackCalculator>(hero);
    tickRoutine.stop();
    tickRoutine = run(tick());
}

float WdHeroCenterFieldCore::range() const {
    const WdStats& stats = *hero->stats();
    const int bonus = stats.hitRangeUp + WdUtil::Round(stats.GetAvgSum(WdStatType::CenterFieldHitRangeUp));
    if (bonus <= 0) return rule->hitRange;
    const Ref<RuleSkill> further = ruleService->GetSkill({rule->code, rule->level + bonus});
    return further ? further->hitRange : rule->hitRange;
}

Routine<> WdHeroCenterFieldCore::tick() {
    while (true) {
        co_await seconds(rule->cool);
        if (WdHeroField::hitAll(*hero, *radar, *calculator, [this] { return GetAttack(); }))
            soundService->PlayFx("hit1", true);
    }
}

Ref<WdAttack> WdHeroCenterFieldCore::GetAttack() const {
    Ref<WdAttack> attack = WdHeroField::newAttack(*hero, *rule, hero->stats()->GetAllAttacks());
    attack->cool = rule->cool;
    return attack;
}

// --- On the hero

void WdHeroCenterField::fields(rec::Fields& v) { v("core", core); }

void WdHeroCenterField::Boot(WdHero& hero) {
    this->hero = &hero;
    listen(true);
    RefreshField();
}

void WdHeroCenterField::Clear() {
    listen(false);
    hide();
}

void WdHeroCenterField::listen(bool on) {
    WdEventBus& bus = *hero->ws().eventBus;
    bus.onAreaStart.Switch(on, this, &WdHeroCenterField::OnAreaStart);
    bus.onAreaEnd.Switch(on, this, &WdHeroCenterField::OnAreaEnd);
    bus.onSkillUpdated.Switch(on, this, &WdHeroCenterField::OnSkillUpdated);
    bus.onHeroDead.Switch(on, this, &WdHeroCenterField::hide);
    bus.onHeroBack.Switch(on, this, &WdHeroCenterField::RefreshField);
}

void WdHeroCenterField::hide() { core->node().setActive(false); }

void WdHeroCenterField::RefreshField() {
    hide();
    if (const Ref<RuleSkill> rule = isTruce() ? nullptr : ruleOf(WdSkillType::CenterField))
        core->Boot(*hero, rule);
}
