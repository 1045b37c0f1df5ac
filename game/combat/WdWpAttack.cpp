/*
 * Carries an attack of a hero from the unit's action to the blow or the projectile. Run finds the
 * enemy, plays the clip for the main skill and awaits Fire; a second skill fires beside it without
 * a clip. In the melee and projectile weapons Fire picks the hero's target and passes it to
 * OnFire, which builds a WdAttack through newAttack. That attack takes its numbers from the
 * skill's row and the hero's stats at this moment, then goes along with the shots that share it.
 */
#include "game/combat/WdWpAttack.hpp"

#include "engine/core/Log.hpp"
#include "game/area/WdArea.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdUtil.hpp"

WdWpAttack::WdWpAttack(WdHero& hero, Ref<WdUnitAction> action, Ref<RuleSkill> skill,
                       Ref<WdProjectileAgency> prjAgency)
    : hero(&hero), action(action), skill(skill), prjAgency(prjAgency) {}

Routine<> WdWpAttack::Run(Ref<WdUnitAction> action) {
    // Replaces the one from the constructor, because notifyFired reports the action that is held
    // here.
    this->action = action;
    Ref<WdEnemy> enemy = hero->ws().area->GetEnemy(action->target.no);
    // The enemy may be gone from the area by now. Nothing has been changed yet, so the hero keeps
    // its state.
    if (!enemy) co_return;
    if (hero->mainSkill() != skill) {
        // Not awaited: the action ends at once while the shot goes on by itself. Melee weapons
        // refuse this and do nothing as a second skill.
        if (canBeSecond()) goOn(Fire());
        co_return;
    }
    Ref<WdIUnitActorCore> core = hero->core();
    // The view only shows changes of state: without its clip an attack that follows at once would never fire.
    if (core && hero->state() == WdUnitState::Attack1) core->SetAnimation(WdUnitState::Attack1, 0);
    hero->SetState(WdUnitState::Attack1);
    hero->actor->SetForward(enemy->pos());
    // Left over from an earlier run, it would let the shot go before the clip has reached its
    // event.
    fired = false;
    // Taken before the wait, so the clip's length covers waiting and firing together. With a
    // length of 0.8 and the event at 0.3, a Fire that returns at once leaves 0.5 to wait; one that
    // takes longer than the clip leaves nothing.
    const double end = Time::real + (core ? core->GetAnimLen(WdUnitState::Attack1) : 0);
    while (waitsForClip() && !fired) co_await nextFrame();
    // Awaited, so the hero stays in Attack1 until a series that belongs to the action is through.
    co_await Fire();
    while (Time::real < end) co_await nextFrame();
    hero->SetState(WdUnitState::Idle);
}

// The unnamed reference is the point: the coroutine's frame holds it until the routine ends, and
// with it the weapon whose members the routine uses.
Routine<> WdWpAttack::hold(Ref<WdWpAttack>, Routine<> routine) { co_await routine; }

std::vector<WdStat> WdWpAttack::physicalLines() const {
    std::vector<WdStat> lines = hero->entity->stats.GetAll(WdStatType::PhysicalAttack);
    // Replaces whatever the line inflicted before, while GetAttacks of the projectile weapons only
    // fills the gaps.
    for (WdStat& line : lines) line.cc = skill->cc;
    return lines;
}

// The one place where an attack gets its numbers. Callers override single fields afterwards, such
// as cool or range, so a change here reaches every weapon that doesn't.
Ref<WdAttack> WdWpAttack::newAttack(std::vector<WdStat> lines, WdSkillType bonus) const {
    const WdStats& stats = hero->entity->stats;
    auto attack = make<WdAttack>();
    attack->attacks = std::move(lines);
    attack->cool = skill->cool;
    attack->attackRate = skill->attackRate;
    attack->attackBoost = stats.atkBoost + skill->attackBoost / 100;
    attack->power = skill->power;
    attack->count = skill->count;
    // Only these three types raise the count; another one leaves it as the row has it. A count of
    // 2 with a duplicator of 1 becomes 3.
    if (bonus == WdSkillType::Duplicator) attack->count += stats.duplicator;
    if (bonus == WdSkillType::Repeater) attack->count += stats.repeater;
    if (bonus == WdSkillType::HitRangeUp) attack->count += stats.hitRangeUp;
    attack->duration = skill->duration;
    attack->durationBoost = stats.atkDurationBoost;
    attack->range = skill->hitRange;
    return attack;
}

float WdWpAttack::mainCool() const {
    Ref<RuleSkill> main = hero->mainSkill();
    return main ? main->cool : skill->cool;
}

float WdWpAttack::hitRange() const {
    const int up = hero->entity->stats.hitRangeUp;
    if (up <= 0) return skill->hitRange;
    // Level 3 with 2 further levels reads the row of level 5. Only the range is taken from there.
    // Without such a row the skill's own range stays.
    Ref<RuleSkill> further = rules().GetSkill(WdSkillKey::Build(skill->code, skill->level + up));
    return further ? further->hitRange : skill->hitRange;
}

std::vector<Ref<RuleSkill>> WdWpAttack::variants(int count) const {
    std::vector<Ref<RuleSkill>> rows{skill};
    for (int k = 1; k <= count; ++k) {
        Ref<RuleSkill> row = rules().GetSkill(WdSkillKey::Build(skill->code * 100 + k, skill->level));
        // A missing set is filled with the skill's own row, so the result has count + 1 entries
        // without a null, and index k belongs to set k. Code 12 looks for 1201, 1202 and on.
        rows.push_back(row ? row : skill);
    }
    return rows;
}

RuleService& WdWpAttack::rules() { return *BeanContainer::GetBean<RuleService>(); }

float WdWpAttack::walkSpeed(const WdEnemy& enemy) { return WdUtil::ValueFor(enemy.rule->walkSpeed); }

void WdWpAttack::FireProjectile(Ref<WdAttack> attack, WdVec from, WdVec to) {
    // Without a projectile for the code this shot is logged and dropped; the caller isn't told and
    // goes on with its series.
    if (Ref<WdProjectile> projectile = prjAgency->Get(skill->code)) {
        projectile->Fire(*hero, attack, from, to);
        projectile->HitBeforeMuzzle();
    } else {
        log::error(str("no project found for: ", skill->code));
    }
}

// --- By hand

WdWpMeleeAttack::WdWpMeleeAttack(WdHero& hero, Ref<WdUnitAction> action, Ref<RuleSkill> skill,
                                 Ref<WdProjectileAgency> prjAgency)
    : WdWpAttack(hero, action, skill, prjAgency), calculator(make<WdAttackCalculator>(hero)) {}

Routine<> WdWpMeleeAttack::Fire() {
    Ref<WdEnemy> target = targetEnemy();
    // Measured again after the clip, during which the enemy may have walked off. Out of reach
    // nothing is struck, and the cool-down isn't restarted from here.
    if (target && WdUnitUtil::GetDistance(*hero, *target) <= hero->rule->attackRange) co_await OnFire(target);
}

Ref<WdAttack> WdWpMeleeAttack::MakeDefaultAttack() {
    Ref<WdAttack> attack = newAttack(GetAttacks(), WdSkillType::Duplicator);
    // Melee attacks go by the main skill's cool-down and a plain rate of 1, in place of what the
    // row says.
    attack->cool = mainCool();
    attack->attackRate = 1;
    return attack;
}

void WdWpMeleeAttack::strike(WdEnemy& enemy, WdAttack& attack) {
    hero->Attack(enemy, *calculator->MakeDamages(attack, enemy, hero->pos()));
}

void WdWpMeleeAttack::FireHitEffect(Ref<WdEnemy> enemy, WdEffectType type, bool rotate) {
    if (!enemy->core()) return;
    Ref<WdPxEffect> effect = WdShotScene::GetEffect(type, WdShotScene::bodyOf(*enemy));
    if (!effect) return;
    const WdVec away = enemy->pos() - hero->pos();
    // The effect is taken to point up when unturned: an enemy straight above gives 90 - 90 = 0
    // degrees, one to the right 0 - 90 = -90.
    if (rotate) effect->SetRotation(std::atan2(away.y, away.x) * 57.29578f - 90);
    effect->Play();
}

// --- With projectiles

Routine<> WdWpAttackProjectile::Fire() {
    // No range check here, unlike in the melee weapons.
    if (Ref<WdEnemy> target = targetEnemy()) co_await OnFire(target);
}

std::vector<WdStat> WdWpAttackProjectile::GetAttacks() {
    std::vector<WdStat> lines = hero->entity->stats.GetAllAttacks();
    for (WdStat& line : lines)
        if (!line.cc) line.cc = skill->cc;
    return lines;
}

Ref<WdAttack> WdWpAttackProjectile::MakeDefaultAttack(WdSkillType arrowCount) {
    return newAttack(GetAttacks(), arrowCount);
}

Ref<WdAttack> WdWpAttackProjectile::makeEvolving(WdSkillType arrowCount) {
    Ref<WdAttack> attack = MakeDefaultAttack(arrowCount);
    attack->opt1 = evolution();
    return attack;
}

// --- All around

Routine<> WdWpRadialProjectile::Fire() {
    const Ref<WdUnit> target = hero->target;
    // Resources count as well, which targetEnemy would turn down.
    if (!target || (target->type() != WdUnitType::Enemy && target->type() != WdUnitType::Resource)) co_return;
    Ref<WdAttack> attack = newAttack(GetAttacks(), GetArrowBonus());
    attack->cool = mainCool();
    attack->piercing = true;
    attack->opt1 = evolution();
    notifyFired();
    WdVec direction = WdUnitUtil::GetDirection(*hero, *target);
    for (int i = 0; i < attack->count; ++i) {
        // Looked up for each shot, as the target may be lost while the ring is thrown. The
        // direction turns on regardless, so the remaining shots keep their places.
        if (hero->target)
            FireProjectile(attack, hero->pos() + direction * 0.5f, hero->pos() + direction * GetRange());
        // A full turn shared by all: with 4 projectiles each flies 90 degrees from the last. A
        // count of 0 never gets here.
        direction = direction.Rotate(6.2831853f / float(attack->count));
    }
}

float WdWpRadialProjectile::GetRange() { return hero->rule->attackRange; }
