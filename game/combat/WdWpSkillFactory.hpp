#pragma once
// The weapons of heroes. A skill makes itself known in its source:
//
//     WP_SKILL(WdWpSkillBow, Bow);      // class and WdSkillType
#include "game/units/WdHero.hpp"
#include "game/units/WdIWpAttack.hpp"
#include "game/views/WdProjectileAgency.hpp"

struct WdWpSkillFactory {
    using Maker = Ref<WdIWpAttack> (*)(WdHero&, Ref<WdUnitAction>, Ref<RuleSkill>, Ref<WdProjectileAgency>);

    /// None for skills without an attack, and for a skill without a row.
    static Ref<WdIWpAttack> NewAttack(WdHero& hero, Ref<WdUnitAction> action,
                                      Ref<WdProjectileAgency> prjAgency);
    static void Add(WdSkillType type, Maker make);
};

template <class T>
struct RegisteredWpSkill {
    explicit RegisteredWpSkill(WdSkillType type) {
        WdWpSkillFactory::Add(type,
                              [](WdHero& hero, Ref<WdUnitAction> action, Ref<RuleSkill> skill,
                                 Ref<WdProjectileAgency> agency) -> Ref<WdIWpAttack> {
                                  return make<T>(hero, action, skill, agency);
                              });
    }
};
#define WP_SKILL(Class, Type) static const RegisteredWpSkill<Class> wpSkill_##Class(WdSkillType::Type)
