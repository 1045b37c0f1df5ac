/*
 * Carries an enemy from its rule rows to its death: Boot turns the rows into stats and cool-downs,
 * SetActor adds the view and the decisions, OnTick drives the decisions and the stats, and Hit or
 * CcHit takes hit points until die ends it. Boot must come before SetActor, since the choice of AI
 * reads `rule`. Attacks go through the core of their slot: FireAttack orders one, and
 * NotifyAttackFired later restarts its cool-down. The actor may be absent, so calls to it here are
 * guarded.
 */
#include "game/units/WdEnemy.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/units/WdEnemyAI.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

WdEnemy::WdEnemy(Ref<WdEnemyEntity> entity) : WdFightingUnit(entity) {}
WdEnemy::~WdEnemy() = default;

void WdEnemy::Boot(WdISharedRes& ws) {
    // The cores built below read the world's clock and RefreshStat reads its mode, so the world is
    // set before either.
    ws_ = &ws;
    rule = ruleService->enemies.at(code());
    state_ = WdUnitState::Idle;
    attackCores.try_emplace(WdUnitActionType::Attack1, *this, WdUtil::ValueFor(rule->attackSpeed),
                            WdUnitActionType::Attack1);
    AddSkill(WdUnitActionType::Skill1, rule->s1);
    AddSkill(WdUnitActionType::Skill2, rule->s2);
    AddSkill(WdUnitActionType::Skill3, rule->s3);
    AddSkill(WdUnitActionType::Skill4, rule->s4);
    attached.clear();
    RefreshStat();
    invincible = false;
}

void WdEnemy::AddSkill(WdUnitActionType type, int code) {
    // Code 0 marks an empty slot. It gets neither core nor skill, so FireAttack answers false for
    // it and GetAttackRange gives None.
    if (code == 0) return;
    Ref<RuleEnemySkill> skill = ruleService->enemySkills.at(code);
    attackCores.try_emplace(type, *this, skill->coolTime, type);
    skills[type] = skill;
}

void WdEnemy::SetActor(Ref<WdIEnemyActor> actor) {
    // The actor is stored before ai->Boot, because a tree is built on the actor's body.
    this->actor = actor;
    ai = WdEnemyAIFactory::GetAI(rule->ai);
    if (ai) ai->Boot(*this);
}

void WdEnemy::RemoveActor() {
    actor = nullptr;
    ai = nullptr;
}

void WdEnemy::RefreshStat() {
    Ref<RuleEnemyLevel> level = ruleService->GetEnemyLevelRule(entity->area, entity->level);
    // Boosts multiply: 0.5 from the level and 1 from the entity give 1.5 * 2 = 3, or 2.4 in easy
    // mode, so a rule life of 100 becomes 240.
    float life = (1 + level->lifeBoost) * (1 + entity->lifeBoost);
    if (entity->lifeBoost > 0) {
        log::debug(str("lifeBoost:", life));
        log::debug(str("entity.lifeBoost:", entity->lifeBoost));
    }
    if (ws_->mode() == WdGameMode::Easy) life *= 0.8f;

    std::vector<WdStat> lines;
    lines.emplace_back(WdStatType::Life, life * float(rule->life));
    lines.emplace_back(rule->attackType, (1 + level->attackBoost) * rule->attack).cc = rule->cc;
    lines.emplace_back(WdStatType::Defense, (1 + level->defenseBoost) * float(rule->defense));
    if (rule->physicalResist > 0) lines.emplace_back(WdStatType::PhysicalResist, rule->physicalResist);
    if (rule->magicResist > 0) lines.emplace_back(WdStatType::MagicResist, rule->magicResist);
    if (Ref<RuleEnemyStatSet> extra = ruleService->enemyStats.find(code()))
        for (const Ref<RuleEnemyStat>& row : extra->stats)
            lines.emplace_back(row->statType, row->v1, row->v2);

    WdStats& stats = entity->stats;
    stats.Refresh(lines);
    // Asked after Refresh, since it looks for rows that Refresh has just taken in.
    if (!stats.GetAll(WdStatType::NeverCancel).empty()) stats.ccImmuneSet.insert(WdCcType::Hurt);
}

float WdEnemy::radius() const { return rule->radius; }
Vec3 WdEnemy::camFocusPos() const { return {pos().x, pos().y + radius() * 0.5f, 0}; }
std::string WdEnemy::GetName() const { return sb->Get(str("enemy.", code(), ".name")); }

void WdEnemy::WalkTo(WdVec) { log::error("not implemented yet"); }
WdUnitFaceSide WdEnemy::GetFaceSide() const { return actor ? actor->GetFaceSide() : WdUnitFaceSide::None; }

// --- Every frame

void WdEnemy::OnTick(const WdTime& time) {
    // Death or a running script stops the whole tick: no decisions, and no damage over time.
    if (IsDead() || ws_->isScriptPlaying) return;
    if (state_ != WdUnitState::Birth && ai) ai->OnTick(time);
    WdStats& stats = entity->stats;
    stats.OnTick(time);
    ShowCcs();
    if (!stats.dotDamages.empty()) CcHit(stats.dotDamages);
}

void WdEnemy::SetFoundHero(bool notify) {
    foundHero = true;
    Ref<WdIUnitRadar> radar = notify && actor ? actor->radar() : nullptr;
    if (!radar) return;
    for (const Ref<WdUnit>& unit : radar->enemies()) {
        Ref<WdEnemy> other = WdUnitUtil::ToEnemy(unit);
        if (other && !other->foundHero && WdUnitUtil::GetDistance(*other, *this) < 2.5f)
            other->SetFoundHero(false);
    }
}

// --- Attacks

bool WdEnemy::FireAttack(WdUnitActionType type) {
    auto core = attackCores.find(type);
    return core != attackCores.end() && core->second.FireAttack();
}

WdAttackRange WdEnemy::GetAttackRange(WdUnitActionType type) const {
    if (type == WdUnitActionType::Attack1) return rule->attackRange;
    auto skill = skills.find(type);
    return skill == skills.end() ? WdAttackRange::None : skill->second->attackRange;
}

void WdEnemy::Attack(WdUnit& target, WdDamageSet& damages) { target.Hit(damages); }

void WdEnemy::NotifyAttackFired(const WdUnitAction& action) {
    auto core = attackCores.find(action.type);
    if (core != attackCores.end()) core->second.OnAttackFired();
}

// --- Crowd control

void WdEnemy::AddCc(Ref<WdCc> cc) {
    if (rule->category == WdEnemyCategory::Boss) {
        // A boss ignores Hurt outright and halves the time of the rest, so 3 seconds become 1.5.
        // The passed object itself is changed.
        if (cc->type == WdCcType::Hurt) return;
        cc->remain *= 0.5f;
    }
    WdFightingUnit::AddCc(cc);
}

void WdEnemy::OnHurt(float seconds) {
    ws_->tickHelper->RunAfter(seconds + 0.1f, [me = Ref<WdEnemy>(this)] {
        if (me) me->SafeReleaseHurt();
    });
}

void WdEnemy::SafeReleaseHurt() {
    // The timer may run out after the state has changed. Only an enemy still in Hurt goes back to
    // Idle, so Death isn't overwritten.
    if (state_ == WdUnitState::Hurt) SetState(WdUnitState::Idle);
}

// --- Life

float WdEnemy::Hit(WdDamageSet& damages) {
    WdStats& stats = entity->stats;
    if (IsDead() || stats.HasCc(WdCcType::Ghost)) return 0;
    // An invincible enemy still shows the hit, but loses no hit points, takes no crowd control and
    // isn't alerted.
    if (invincible) {
        if (actor) actor->OnHit(damages);
        return 0;
    }
    float before = stats.hp();
    for (const WdDamage& damage : damages.damages) {
        stats.ReduceHp(damage.amount);
        if (damage.cc) AddCc(damage.cc);
    }
    ws_->eventBus->onAttack.Fire(&damages);
    if (actor) actor->OnHit(damages);
    if (IsDead()) die();
    if (!damages.damages.empty() && damages.damages[0].from.type != WdUnitType::Enemy) SetFoundHero(true);
    // The change in hit points, not the damage: 30 before and 18 after give -12.
    return stats.hp() - before;
}

// Takes its own copy of the list, so that moving it into the set leaves the one in stats
// untouched. Unlike Hit, it fires no onAttack and doesn't alert the enemy.
void WdEnemy::CcHit(std::vector<WdDamage> damages) {
    if (IsDead() || invincible) return;
    for (const WdDamage& damage : damages) entity->stats.ReduceHp(damage.amount);
    auto set = make<WdDamageSet>();
    set->damages = std::move(damages);
    if (actor) actor->OnHit(*set);
    if (IsDead()) die();
}

void WdEnemy::Heal(float amount) {
    if (!IsDead()) entity->stats.AddHp(amount);
}

void WdEnemy::Kill() {
    entity->stats.Kill();
    die();
}

void WdEnemy::die() {
    SetState(WdUnitState::Death);
    OnDead();
}

void WdEnemy::OnDead() {
    if (rule->body == WdEnemyBodyType::Incorruptible) {
        entity->stats.RemoveAllCc();
        OnCcRemoved();
    }
    if (actor) actor->OnDead();
}
