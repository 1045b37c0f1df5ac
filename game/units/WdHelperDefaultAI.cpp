/*
 * Steers a helper that follows the main hero on a leash. On each pass the tree tries in turn to
 * return to him, to attack, to walk to an enemy and to wander, and the first that succeeds ends
 * the pass. They share `harnessLength`, which OnTick sets before the tree runs, and the times of
 * the last return and patrol.
 */
#include "game/units/WdHelperDefaultAI.hpp"

#include "engine/core/Time.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/WdUtil.hpp"

WdHelperDefaultAI::WdHelperDefaultAI() = default;
WdHelperDefaultAI::~WdHelperDefaultAI() = default;

void WdHelperDefaultAI::Boot(WdHero& helper) {
    me = &helper;
    mainHero = me->ws().hero;
    // The seed joins area and helper number, so helpers with different numbers in one area start
    // from different seeds.
    random = WdRandom(me->ws().area->key().code() + me->no());
    harnessLength = mainHeroFights() ? harnessLengthMax : harnessLengthMin;
    harnessLengthMax = std::min(6.f, harnessLengthMax + 6 - me->rule->attackRange);
    tree = BehaviorTreeBuilder()
               .selector()
               .pause(0.1f)
               .action("Harness", [this] { return Harness(); })
               .action("Attack", [this] { return Attack(); })
               .action("Trace", [this] { return Trace(); })
               .action("Patrol", [this] { return Patrol(); })
               .end()
               .build(me->actor->body());
    me->actor->AssignDebugBT(tree);
}

bool WdHelperDefaultAI::mainHeroFights() const { return bool(WdUnitUtil::ToEnemy(mainHero->target)); }

float WdHelperDefaultAI::GetLengthToMainHero(const WdUnit& unit) const {
    // Measured from the unit's edge and shortened by 0.5: centres 5 apart and a radius of 0.5 give
    // 4. It can be negative when they stand close.
    return (unit.pos() - mainHero->pos()).Len() - unit.radius() - 0.5f;
}

void WdHelperDefaultAI::OnTick(const WdTime&) {
    if (!mainHero || mainHero->IsDead()) return;
    // A fight gives the full leash at once. Afterwards it shrinks by one unit a second, so the
    // helper is drawn back gradually and not with a jerk.
    harnessLength =
        mainHeroFights() ? harnessLengthMax : std::max(harnessLengthMin, harnessLength - Time::dt);
    tree->Tick();
}

void WdHelperDefaultAI::MoveToRandomPosition() {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = GetRandomPosition(WdUtil::Round(harnessLength));
    walk->range = 1;
    me->PlayAction(walk);
}

/// Back to the main hero, when the leash is at its end.
BTStatus WdHelperDefaultAI::Harness() {
    // A running attack isn't broken off to return.
    if (me->state() == WdUnitState::Attack1) return BTStatus::Failure;
    if (GetLengthToMainHero(*me) < harnessLength) return BTStatus::Failure;
    MoveToRandomPosition();
    lastHarness = me->ws().time.timestamp;
    return BTStatus::Success;
}

BTStatus WdHelperDefaultAI::Attack() {
    Ref<WdEnemy> enemy = WdUnitUtil::ToEnemy(me->target);
    if (!enemy || WdUnitUtil::GetDistance(*me, *enemy) >= me->rule->attackRange) {
        // A target out of reach is given up, and the failure lets Trace look for one.
        me->ClearTarget();
        return BTStatus::Failure;
    }
    if (me->state() == WdUnitState::Attack1) return BTStatus::Continue;
    if (Harness() == BTStatus::Success) return BTStatus::Success;
    return me->FireMainAttack() ? BTStatus::Success : BTStatus::Failure;
}

/// One that the helper sees, or else one that its companions fight.
Ref<WdEnemy> WdHelperDefaultAI::findEnemyToTrace() const {
    Ref<WdIUnitRadar> radar = me->actor->radar();
    if (Ref<WdEnemy> seen = radar ? WdUnitUtil::ToEnemy(radar->GetNearestEnemy(*me)) : nullptr) return seen;
    if (Ref<WdEnemy> enemy = WdUnitUtil::ToEnemy(mainHero->target)) return enemy;
    for (const Ref<WdHero>& helper : me->ws().helpers)
        if (Ref<WdEnemy> enemy = WdUnitUtil::ToEnemy(helper->target)) return enemy;
    return {};
}

BTStatus WdHelperDefaultAI::Trace() {
    if (!me->actor) return BTStatus::Failure;
    // Cleared before the search, which goes through the helpers' targets and could otherwise hand
    // back this helper's own old one.
    me->ClearTarget();
    Ref<WdEnemy> enemy = findEnemyToTrace();
    // An enemy beyond the leash is left alone, since walking to it would only make Harness call
    // the helper back.
    if (!enemy || GetLengthToMainHero(*enemy) >= harnessLength) return BTStatus::Failure;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = enemy->key();
    walk->to = enemy->pos();
    walk->range = me->rule->attackRange / 2;
    me->PlayAction(walk);
    return BTStatus::Success;
}

BTStatus WdHelperDefaultAI::Patrol() {
    double now = me->ws().time.timestamp;
    double interval = mainHero->state() == WdUnitState::Walk ? 0.5 : 2.0;
    // A return counts as a move too: after one at time 10, with the main hero standing, no patrol
    // starts before 12.
    if (now - lastPatrol < interval || now - lastHarness < interval) return BTStatus::Failure;
    MoveToRandomPosition();
    lastPatrol = now;
    return BTStatus::Success;
}
