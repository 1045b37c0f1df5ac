/*
 * Drives equipped skills that need a clock. The attack handler lets its cool-down run out, looks
 * for an enemy and gives the hero's view an order; the ghost handler attaches an effect at
 * intervals. Scans are spaced a tenth of a second apart, but a unit entering or leaving the radar
 * makes the next one due at once, which works only between OnReadyActor and OnRemoveActor. The
 * factory picks the handler from the skill's rule.
 */
#include "game/units/WdHeroSkillHandlers.hpp"

#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroChoice.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdUtil.hpp"

// --- Attacks

WdHeroMainSkillHandler::WdHeroMainSkillHandler(Ref<WdHero> hero, Ref<RuleSkill> skill)
    : hero(hero), skill(skill) {}
WdHeroMainSkillHandler::~WdHeroMainSkillHandler() = default;

Ref<WdEnemy> WdHeroMainSkillHandler::target() const { return lastTarget ? lastTarget : nearest; }
bool WdHeroMainSkillHandler::isMain() const { return hero->GetMainAttackSkill() == skill; }

// A cool-down of 4 seconds starts with at least 1, plus a random part of the other 3.
void WdHeroMainSkillHandler::OnBoot(WdHero&) {
    // Heroes don't all strike together at the start.
    remain = skill->cool * 0.25f + WdEngineRandom::NextFloat(skill->cool * 0.75f);
}

void WdHeroMainSkillHandler::OnReadyActor() {
    // Lets go of the former view's radar first; otherwise that one would go on calling this
    // handler.
    OnRemoveActor();
    radar = hero->actor->radar();
    if (!radar) return;
    radar->onUnitEnter().Add(this, &WdHeroMainSkillHandler::OnUnitEnter);
    radar->onUnitExit().Add(this, &WdHeroMainSkillHandler::OnUnitExit);
}

void WdHeroMainSkillHandler::OnRemoveActor() {
    // No radar means no subscription, so a second call does nothing.
    if (!radar) return;
    radar->onUnitEnter().Remove(this, &WdHeroMainSkillHandler::OnUnitEnter);
    radar->onUnitExit().Remove(this, &WdHeroMainSkillHandler::OnUnitExit);
    radar = nullptr;
}

void WdHeroMainSkillHandler::ClearTarget() { nearest = lastTarget = nullptr; }

// Chooses afresh even if the last target still lives, and may end with none.
Ref<WdEnemy> WdHeroMainSkillHandler::UpdateTarget() { return lastTarget = WdHeroChoice::ToHit(*hero); }

void WdHeroMainSkillHandler::FindNearestTarget(const WdTime& time) {
    if (time.timestamp < nextCheck) return;
    nextCheck = time.timestamp + 0.1;
    // A living target is kept and saves the scan; `nearest` is then as old as the last scan.
    if (lastTarget && !lastTarget->IsDead()) return;
    lastTarget = nullptr;
    nearest = WdHeroChoice::ToHit(*hero);
}

// Outside the party world, skills other than the main attack cool down only while the radar holds
// an enemy, so they don't become ready in empty places.
bool WdHeroMainSkillHandler::CanReduceRemainTime() const {
    if (hero->ws().type() == WorldType::Party || isMain()) return true;
    Ref<WdIUnitRadar> eyes = hero->actor ? hero->actor->radar() : nullptr;
    return eyes && !eyes->enemies().empty();
}

float WdHeroMainSkillHandler::GetCoolTime() const {
    float speed = hero->entity->stats.atkSpdBoost;
    // A skill of 2 seconds at speed 4 takes 0.5. A speed of about zero must not reach the
    // division.
    return speed <= WdUtil::epsilon ? 0 : skill->cool / speed;
}

bool WdHeroMainSkillHandler::IsReadyToAttack() const {
    // The main attack also waits until the hero stands idle; other skills may go off while he does
    // something else.
    return remain <= 0 && hero->entity->stats.atkBoost >= WdUtil::epsilon &&
           (!isMain() || hero->state() == WdUnitState::Idle);
}

void WdHeroMainSkillHandler::OnTick(const WdTime& time) {
    if (remain > 0 && CanReduceRemainTime()) remain -= time.deltaTime;
    // No new target or order during the main attack's own swing. The cool-down above has been
    // counted all the same.
    if (isMain() && WdUtil::IsAttackState(hero->state())) return;
    FindNearestTarget(time);
    if (hero->main) Fire(time);  // a helper's AI fires itself
}

bool WdHeroMainSkillHandler::Fire(const WdTime&) {
    if (!IsReadyToAttack()) return false;
    Ref<WdEnemy> enemy = UpdateTarget();
    if (!enemy) return false;
    auto action = make<WdUnitAction>();
    action->skill = skill->key();
    action->skillType = skill->type;
    action->target = enemy->key();
    if (isMain()) {
        // Too far away: the cool-down stays spent, so the next tick tries again.
        if (WdUnitUtil::GetDistance(*hero, *enemy) > hero->rule->attackRange) return false;
        action->type = WdUnitActionType::Attack1;
        enemy->SetFoundHero(true);  // also when a wall takes the shot: it comes and looks
        hero->PlayActions({action});
    } else {
        action->type = WdUnitActionType::Skill1;
        hero->actor->PlayParallelAction(action);
    }
    // Set at once, or the next tick would order the same attack again. OnAttackFired sets it anew
    // when the attack really goes off.
    remain = GetCoolTime();
    return true;
}

void WdHeroMainSkillHandler::OnAttackFired(WdUnitAction& action, float duration) {
    // The cool-down counts from the end of the attack.
    if (action.skill == skill->key()) remain = GetCoolTime() + duration;
}

// --- Passive skills

WdHeroGhostSkillHandler::WdHeroGhostSkillHandler(Ref<WdHero> hero, Ref<RuleSkill> skill)
    : hero(hero), skill(skill), nextFire(hero->ws().time.timestamp + skill->cool) {}

void WdHeroGhostSkillHandler::OnTick(const WdTime& time) {
    if (time.timestamp < nextFire || hero->IsDead() || !skill->cc) return;
    // The first effect waits for the skill's `cool`, later ones for `v1`. Time that passes while
    // the hero is dead counts, so an overdue effect comes on the first tick after he is back.
    nextFire = time.timestamp + skill->v1;
    auto cc = make<WdCc>();
    cc->type = skill->cc->type;
    cc->effect = skill->cc->effect;
    // The stat lengthens the effect by a share: 0.5 turns 2 seconds into 3.
    cc->remain = (1 + hero->entity->stats.GetMinSum(WdStatType::GhostDR)) * skill->cc->duration;
    hero->AddCc(cc);
}

WdHeroBonusLifeSkillHandler::WdHeroBonusLifeSkillHandler(Ref<WdHero> hero, Ref<RuleSkill> skill)
    : hero(hero), skill(skill) {}

Ref<WdIHsHandler> WdHeroSkillFactory::NewSkill(WdHero& hero, RuleSkill& rule) {
    // The category is asked first, so an attack skill gets the attack handler whatever its type.
    if (rule.category == WdSkillCategory::Hero) return make<WdHeroMainSkillHandler>(&hero, &rule);
    if (rule.type == WdSkillType::Ghost) return make<WdHeroGhostSkillHandler>(&hero, &rule);
    if (rule.type == WdSkillType::BonusLife) return make<WdHeroBonusLifeSkillHandler>(&hero, &rule);
    return {};
}
