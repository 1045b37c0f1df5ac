#pragma once
// What enemies fight with. Each class, constructed with its enemy, makes itself known in its source:
//
//     EM_ATTACK(WdEmAttack130, 130, 134);  // ordinary attack: codes of the enemies
//     EM_SKILL(WdEmSkill501, 501);         // special skill: its own codes
#include <initializer_list>

#include "game/units/WdEnemy.hpp"
#include "game/units/WdIWpAttack.hpp"

struct WdEmFactory {
    using Maker = Ref<WdIWpAttack> (*)(WdEnemy&);
    using Makers = std::map<int, Maker>;
    template <class T>
    struct Registered {
        Registered(Makers& makers, std::initializer_list<int> codes) {
            for (int code : codes)
                makers[code] = [](WdEnemy& enemy) -> Ref<WdIWpAttack> { return make<T>(enemy); };
        }
    };
};

struct WdEmAttackFactory {
    static WdEmFactory::Makers& makers();
    /// None, and a line in the log, for a code without an attack.
    static Ref<WdIWpAttack> NewAttack(WdEnemy& enemy);
};

struct WdEmSkillFactory {
    static WdEmFactory::Makers& makers();
    /// None, and a line in the log, for a code without a skill.
    static Ref<WdIWpAttack> NewSkill(WdEnemy& enemy, int skillCode);
};

#define EM_ATTACK(Class, ...) \
    static const WdEmFactory::Registered<Class> emAttack_##Class(WdEmAttackFactory::makers(), {__VA_ARGS__})
#define EM_SKILL(Class, ...) \
    static const WdEmFactory::Registered<Class> emSkill_##Class(WdEmSkillFactory::makers(), {__VA_ARGS__})
