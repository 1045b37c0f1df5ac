/*
 * Turns codes into attacks and skills: two maps hold a maker for each known code, and the
 * factories look the code up and call its maker with the enemy. Also holds the delayed call that
 * attacks share, and two skills that move or shield the enemy instead of shooting.
 */
#include "game/units/WdEmSkillFactory.hpp"

#include "game/area/WdArea.hpp"
#include "game/units/WdEmAttack.hpp"
#include "game/units/WdEmAttackHelpers.hpp"

WdEmFactory::Makers& WdEmAttackFactory::makers() {
    // Built at the first call, so it is ready even for entries made during the static
    // initialisation of another source file. It is not deleted, so it outlasts static destruction
    // too.
    static auto& all = *new WdEmFactory::Makers;
    return all;
}
WdEmFactory::Makers& WdEmSkillFactory::makers() {
    static auto& all = *new WdEmFactory::Makers;
    return all;
}

// Gives null for a code without a maker, so callers must be ready for that. The log names the
// enemy's code, even when it was a skill code that wasn't found.
static Ref<WdIWpAttack> makeFor(WdEnemy& enemy, const WdEmFactory::Makers& makers, int code,
                                const char* what) {
    if (auto maker = makers.find(code); maker != makers.end()) return maker->second(enemy);
    log::error(str("No ", what, " for: ", enemy.code()));
    return nullptr;
}

Ref<WdIWpAttack> WdEmAttackFactory::NewAttack(WdEnemy& enemy) {
    return makeFor(enemy, makers(), enemy.code(), "Attack");
}
Ref<WdIWpAttack> WdEmSkillFactory::NewSkill(WdEnemy& enemy, int skillCode) {
    return makeFor(enemy, makers(), skillCode, "Skill");
}

void WdEmAttack::later(float delay, std::function<void()> call) {
    enemy->ws().tickHelper->RunAfter(delay, [me = Ref<WdEmAttack>(this), call = std::move(call)] {
        // Looked up when the delay is over, not when it starts: if the current area is another one
        // by then, the call is dropped.
        const Ref<WdArea> area = me->enemy->ws().area;
        if (area && area->key() == me->enemy->entity->area) call();
    });
}

namespace {
/// Leaps away and lands near the hero.
class WdEmSkill501 : public WdEmAttack {
  public:
    using WdEmAttack::WdEmAttack;
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        co_await seconds(0.25);
        enemy->SetState(WdUnitState::Sp1);
        co_await waitForClip(WdUnitState::Sp1, 0.2f);
        if (enemy->IsDead()) co_return;
        // The collider stays off through the second of waiting, the move and the landing clip.
        enemy->core()->TurnCollider(false);
        co_await seconds(1);
        if (enemy->IsDead()) co_return;
        enemy->actor->OnSetPosition(WdEmJumpHelper().GetMovePos(*enemy, 3, 2));
        enemy->SetState(WdUnitState::Skill1);
        co_await waitForClip(WdUnitState::Sp2, 0.5f);
        if (enemy->IsDead()) co_return;
        enemy->core()->TurnCollider(true);
        notifyFired();
        co_await seconds(0.5);
        idle();
    }
};

/// Changes its looks and can't be hurt for a second.
class WdEmSkill502 : public WdEmAttack {
  public:
    using WdEmAttack::WdEmAttack;
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        enemy->core()->SetOverrideController(1);
        idle();
        notifyFired();
        enemy->SetInvincible(true);
        // Run is over long before this, so the callback checks for itself that the enemy still
        // lives and has its core.
        enemy->ws().tickHelper->RunAfter(1, [enemy = enemy] {
            if (!enemy || enemy->IsDead() || !enemy->core()) return;
            enemy->core()->SetOverrideController(0);
            enemy->SetInvincible(false);
            enemy->SetState(WdUnitState::Idle);
        });
        // Nothing above waits, so this line is what makes Run a coroutine.
        co_return;
    }
};
}  // namespace

EM_SKILL(WdEmSkill501, 501);
EM_SKILL(WdEmSkill502, 502);
