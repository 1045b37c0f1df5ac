#include "game/presentation/WdHeroField.hpp"

#include "game/area/WdArea.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/RuleService.hpp"

Ref<RuleSkill> WdHeroField::ruleOf(WdSkillType type) const {
    for (WdSkillKey key : hero->entity->skills)
        if (Ref<RuleSkill> rule = ruleService->GetSkill(key); rule && rule->type == type) return rule;
    return nullptr;
}

bool WdHeroField::isTruce() const {
    return isTalk() || hero->IsDead() || !hero->ws().area || hero->ws().area->key().IsShelter();
}

void WdHeroField::onFrame() {
    if (wasTalk == isTalk()) return;
    wasTalk = !wasTalk;
    Refresh();
}

Ref<WdAttack> WdHeroField::newAttack(WdHero& hero, const RuleSkill& rule, std::vector<WdStat> lines) {
    auto attack = make<WdAttack>();
    attack->attacks = std::move(lines);
    attack->attackBoost = hero.stats()->atkBoost + rule.attackBoost / 100;
    attack->attackRate = rule.attackRate;
    attack->cool = 1;
    attack->ricochet = 1;
    attack->power = rule.power;
    return attack;
}

WdStat WdHeroField::magicLine(WdHero& hero, const RuleSkill& rule, WdStatType type) {
    const WdStats& stats = *hero.stats();
    const float magic = stats.GetAvgSum(type);
    return {type, stats.GetMinSum(WdStatType::PhysicalAttack) + magic,
            stats.GetMaxSum(WdStatType::PhysicalAttack) + magic, WdStatMagicType::None, rule.cc};
}

bool WdHeroField::isGrand(WdHero& hero, const RuleSkill& rule) {
    return hero.ws().type() == WorldType::Party && rule.IsMaxLevel();
}

bool WdHeroField::hitAll(WdHero& hero, const WdUnitRadar& radar, WdAttackCalculator& calculator,
                         const std::function<Ref<WdAttack>()>& attack) {
    bool any = false;
    for (const Ref<WdUnit>& enemy : radar.GetUnits(WdUnitType::Enemy)) {
        if (!enemy || enemy->IsDead()) continue;
        hero.Attack(*enemy, *calculator.MakeDamages(*attack(), *enemy, hero.pos()));
        any = true;
    }
    return any;
}
