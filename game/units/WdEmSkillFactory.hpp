#pragma once
// Special skills of enemies. A skill makes itself known in its source:
//
//     EM_SKILL(WdEmSkill501, 501);      // class (constructed with its enemy) and codes
#include <initializer_list>

#include "game/units/WdEnemy.hpp"
#include "game/units/WdIWpAttack.hpp"

struct WdEmSkillFactory {
    using Maker = Ref<WdIWpAttack> (*)(WdEnemy&);

    /// None, and a line in the log, for a code without a skill.
    static Ref<WdIWpAttack> NewSkill(WdEnemy& enemy, int skillCode);
    static void Add(std::initializer_list<int> codes, Maker make);
};

template <class T>
struct RegisteredEmSkill {
    RegisteredEmSkill(std::initializer_list<int> codes) {
        WdEmSkillFactory::Add(codes, [](WdEnemy& enemy) -> Ref<WdIWpAttack> { return make<T>(enemy); });
    }
};
#define EM_SKILL(Class, ...) static const RegisteredEmSkill<Class> emSkill_##Class({__VA_ARGS__})
