/*
 * Builds a hero's weapon by looking up its skill type in a table of makers, which the WP_SKILL
 * objects of the weapon sources fill.
 */
#include "game/combat/WdWpSkillFactory.hpp"

#include "game/world/RuleService.hpp"

static std::map<WdSkillType, WdWpSkillFactory::Maker>& makers() {
    // Built at the first call, so registrations work in whatever order the sources are
    // initialised.
    static std::map<WdSkillType, WdWpSkillFactory::Maker> all;
    return all;
}

// A second maker for the same type replaces the first.
void WdWpSkillFactory::Add(WdSkillType type, Maker make) { makers()[type] = make; }

Ref<WdIWpAttack> WdWpSkillFactory::NewAttack(WdHero& hero, Ref<WdUnitAction> action,
                                             Ref<WdProjectileAgency> prjAgency) {
    Ref<RuleSkill> skill = BeanContainer::GetBean<RuleService>()->GetSkill(action->skill);
    auto maker = makers().find(action->skillType);
    return skill && maker != makers().end() ? maker->second(hero, action, skill, prjAgency) : nullptr;
}
