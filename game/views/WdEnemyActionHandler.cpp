/*
 * Maps each kind of order to the object that carries it out and runs one order at a time for
 * PlayAction(). Walking and stopping go back to the actor's own Move(), attacks and skills to
 * handlers made once in the constructor. Animation events reach just the current handler, damage
 * and death every one.
 */
#include "game/views/WdEnemyActionHandler.hpp"

#include "engine/core/Log.hpp"
#include "game/units/WdEmSkillFactory.hpp"
#include "game/views/WdEnemyActor.hpp"
#include "game/world/RuleUnitRows.hpp"

namespace {
/// Left to its view.
class Move : public WdIWpAttack {
    Ref<WdEnemy> enemy;

  public:
    explicit Move(WdEnemy& enemy) : enemy(&enemy) {}
    Routine<> Run(Ref<WdUnitAction> action) override {
        // Needs the enemy's actor to be set by the time an order runs; WdEnemyActor::Boot() does
        // so before it makes this handler.
        return cast<WdEnemyActor>(enemy->actor)->Move(action);
    }
};
}  // namespace

WdEnemyActionHandler::WdEnemyActionHandler(WdEnemy& enemy) : enemy(&enemy) {
    // A skill code of 0 or less leaves an empty handler in the map, unlike a kind that has no
    // entry at all.
    auto skill = [&](int code) { return code > 0 ? WdEmSkillFactory::NewSkill(enemy, code) : nullptr; };
    const RuleEnemy& rule = *enemy.rule;
    handlers = {{WdUnitActionType::Walk, make<Move>(enemy)},
                {WdUnitActionType::Stop, make<Move>(enemy)},
                {WdUnitActionType::Attack1, WdEmAttackFactory::NewAttack(enemy)},
                {WdUnitActionType::Skill1, skill(rule.s1)},
                {WdUnitActionType::Skill2, skill(rule.s2)},
                {WdUnitActionType::Skill3, skill(rule.s3)},
                {WdUnitActionType::Skill4, skill(rule.s4)}};
}

Routine<> WdEnemyActionHandler::PlayAction(Ref<WdUnitAction> action) {
    auto found = handlers.find(action->type);
    if (found == handlers.end()) {
        // Cleared so that later animation events don't reach the handler of an earlier order. The
        // enemy gets neither start nor done for such an order.
        currentHandler = nullptr;
        log::error("no handler for " + std::string(rec::enumName(action->type)));
        co_return;
    }
    currentHandler = found->second;
    enemy->OnActionStart(*action);
    // With an empty handler the order starts and is done at once; for Attack1 this is no error.
    if (currentHandler) {
        co_await currentHandler->Run(action);
    } else if (action->type != WdUnitActionType::Attack1) {
        log::error("no attack handler");
    }
    enemy->OnActionDone(*action);
}

void WdEnemyActionHandler::OnAnimEvent(const std::string& key) {
    // The local reference keeps the handler alive even if the event leads to another order taking
    // its place.
    if (Ref<WdIWpAttack> handler = currentHandler) handler->OnAnimEvent(key);
}

void WdEnemyActionHandler::OnDamage(WdDamageSet& damages) {
    for (const auto& [type, handler] : handlers)
        if (handler) handler->OnDamage(damages);
}

void WdEnemyActionHandler::OnDead() {
    for (const auto& [type, handler] : handlers)
        if (handler) handler->OnDead();
}
