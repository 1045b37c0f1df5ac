/*
 * Decides what a pet does next, with a behavior tree whose selector tries its actions in order
 * until one doesn't fail. One kind only attacks. The other first comes back when it has strayed,
 * then attacks, then walks to a target, then strolls. Boot must come before the first tick, as it
 * makes the tree.
 */
#include "game/units/WdPetAI.hpp"

#include "game/area/WdArea.hpp"
#include "game/units/WdCellsAhead.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/RuleUnitTypes.hpp"

Ref<WdIPetAI> WdPetAIFactory::GetAI(WdPetAIPattern pattern) {
    switch (pattern) {
        case WdPetAIPattern::Default:
            return make<WdPetAIDefault>();
        case WdPetAIPattern::Cannon:
            return make<WdPetAICannon>();
    }
    return nullptr;
}

// The pet's view must be bound by now: the tree is built on its body without a check.
void WdPetAICannon::Boot(WdPet& pet) {
    this->pet = &pet;
    tree = BehaviorTreeBuilder()
               .selector()
               .pause(0.1f)
               .action("Attack", [this] { return Attack(); })
               .end()
               .build(pet.actor->body());
    pet.actor->AssignDebugBT(tree);
}

BTStatus WdPetAICannon::Attack() {
    Ref<WdEnemy> target = pet->target();
    // Failure lets the selector go on, for instance to the walk towards a target out of range.
    // Continue below keeps an attack under way from being ordered again.
    if (!target || WdUnitUtil::GetDistance(*pet, *target) >= pet->attackRange()) return BTStatus::Failure;
    if (pet->state() == WdUnitState::Attack1) return BTStatus::Continue;
    return pet->attackCore.MakeAttack() ? BTStatus::Success : BTStatus::Failure;
}

void WdPetAIDefault::Boot(WdPet& pet) {
    this->pet = &pet;
    hero = pet.GetOwner();
    // The same pet in the same area gets the same seed.
    random = WdRandom(pet.no() + pet.ws().area->key().code());
    tree = BehaviorTreeBuilder()
               .selector()
               .pause(0.1f)
               .action("Harness", [this] { return Harness(); })
               .action("Attack", [this] { return Attack(); })
               .action("Trace", [this] { return Trace(); })
               .action("Patrol", [this] { return Patrol(); })
               .end()
               .build(pet.actor->body());
    pet.actor->AssignDebugBT(tree);
}

// With a live target the pet may stray as far as the hero's attack range. Otherwise the limit is 4
// for the pet of code 1 and 8 for the others, unless harnessLength is changed.
float WdPetAIDefault::leash() const {
    Ref<WdEnemy> target = pet->target();
    return target && !target->IsDead() ? hero->rule->attackRange : float(harness());
}

BTStatus WdPetAIDefault::Harness() {
    if (pet->state() == WdUnitState::Attack1) return BTStatus::Failure;
    double now = pet->ws().time.timestamp;
    // For half a second after a call back no new one is ordered: a running pet runs on, another is
    // free for the next actions. Called back at 10.0, its distance is measured again from 10.5.
    if (now - lastHarness < 0.5)
        return pet->state() == WdUnitState::Run ? BTStatus::Continue : BTStatus::Failure;
    if ((pet->pos() - hero->pos()).Len() < leash()) return BTStatus::Failure;
    MoveToRandomPosition();
    lastHarness = now;
    return BTStatus::Success;
}

BTStatus WdPetAIDefault::Trace() {
    // Lets go of the old target first, so that a nearer enemy can take its place.
    pet->attackCore.Clear();
    Ref<WdEnemy> target = pet->target();
    if (!target) return BTStatus::Failure;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = target->key();
    walk->to = pet->pos();
    // Attack fails at the full range, so the walk aims well inside it: 3 for a range of 6.
    walk->range = pet->attackRange() * 0.5f;
    pet->PlayAction(walk);
    return BTStatus::Success;
}

BTStatus WdPetAIDefault::Patrol() {
    double now = pet->ws().time.timestamp;
    double interval = hero->state() == WdUnitState::Walk && isFirstPet() ? 0.25 : 2;
    // A call back counts like a stroll. After a stroll at 9 and a call back at 10, the next stroll
    // may come at 12, or at 10.25 for the first pet while its owner walks.
    if (now - std::max(lastPatrol, lastHarness) < interval) return BTStatus::Failure;
    MoveToRandomPosition();
    lastPatrol = now;
    return BTStatus::Success;
}

void WdPetAIDefault::MoveToRandomPosition() {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = RandomCellAhead(*hero, harness(), 2, random);
    walk->range = 1;
    pet->PlayAction(walk);
}
