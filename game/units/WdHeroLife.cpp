#include "game/area/WdArea.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroSkillHandlers.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/WdEventBus.hpp"

// Hits, potions, death and return of a hero.

// --- Dealing damage

void WdHero::Attack(WdUnit& enemy, WdDamageSet& damages) {
    WdStats& stats = entity->stats;
    float boost = stats.GetAvgSum(WdStatType::AttackBoostLessHp);
    if (boost > 0)
        for (WdDamage& damage : damages.damages) damage.amount *= 1 + boost;

    float hit = enemy.Hit(damages);
    if (ws_->type() == WorldType::Party) {
        auto stats = ws_->player()->NeedBattleBook().GetOrCreateStats(code(), ws_->area->key().level);
        stats->damage += std::abs(hit);
    }
    if (stats.lifeStolenPerHit > 0 && !IsDead() && enemy.totalLife() > 0)
        stats.AddHp(std::abs(stats.lifeStolenPerHit * (hit / float(enemy.totalLife())) * float(totalLife())));
}

// --- Taking damage

float WdHero::Hit(WdDamageSet& damages) {
    if (!main || (ws_->area && ws_->area->key().IsVillage())) return 0;
    if (damages.delay > 0 && ws_->tickHelper) {
        ws_->tickHelper->RunAfter(
            damages.delay, [me = Ref<WdHero>(this), set = Ref<WdDamageSet>(&damages), area = ws_->area] {
                if (me && me->ws().area == area) me->FireHit(*set);  // a blast doesn't follow him
            });
        return 0;
    }
    float before = entity->stats.hp();
    FireHit(damages);
    return entity->stats.hp() - before;
}

void WdHero::FireHit(WdDamageSet& damages) {
    WdStats& stats = entity->stats;
    if (IsDead() || stats.HasCc(WdCcType::Ghost)) return;
    DamageFilter(damages.damages);
    bool hasCc = false;
    for (const WdDamage& damage : damages.damages) {
        // More from the same attacker in one frame hardly counts.
        bool repeated = hitOnThisFrame.count(damage.from) != 0;
        stats.ReduceHp(repeated ? damage.amount * 0.1f : damage.amount);
        if (damage.cc && !repeated && !hasCc) {
            AddCc(damage.cc);
            hasCc = true;
        }
    }
    keepAliveInGym();
    for (const WdDamage& damage : damages.damages) hitOnThisFrame.insert(damage.from);
    OnDamage(damages);
}

void WdHero::CcHit(std::vector<WdDamage> damages) {
    if (IsDead()) return;
    DamageFilter(damages);
    for (const WdDamage& damage : damages) entity->stats.ReduceHp(damage.amount);
    keepAliveInGym();
    if (IsDead()) entity->stats.AddHp(1.5f);  // nobody dies of poison
    auto set = make<WdDamageSet>();
    set->damages = std::move(damages);
    OnDamage(*set);
}

void WdHero::DamageFilter(std::vector<WdDamage>& damages) const {
    for (WdDamage& damage : damages) damage.amount *= modeRule->damageScaler;
}

void WdHero::keepAliveInGym() {
    if (ws_->area && ws_->area->key().IsGym()) entity->stats.StayAlive();
}

void WdHero::OnDamage(WdDamageSet& damages) {
    if (ws_->area && ws_->area->key().IsShelter()) return;
    ws_->eventBus->onAttack.Fire(&damages);
    if (actor) actor->OnHit(damages);
    DrinkPotionWhenLessHp();
    if (IsDead()) die();
}

void WdHero::die() {
    eachHandler([](WdIHsHandler& handler) { handler.OnDead(); });
    entity->AddDeadCount();
    SetState(WdUnitState::Death);
    if (actor) actor->OnDead();
    if (main) {
        ws_->eventBus->onHeroDead.Fire();
    } else {
        ws_->eventBus->onHelperDead.Fire(this);
    }
}

/// At most half of the potions for one blow, rounded up: the last one is drunk, too.
void WdHero::DrinkPotionWhenLessHp() {
    auto player = ws_->player();
    if (!player || !player->battleBook) return;
    auto& potions = player->battleBook->potions;
    for (size_t pass = 0; pass < potions.size() && !IsDead() && hpRate() < 0.5f; ++pass) {
        Ref<WdPotion> potion = potions.back();
        potions.pop_back();
        entity->stats.AddHp(entity->stats.totalLife * float(potion->hpRate) / 100);
        ws_->eventBus->onPotionDrink.Fire(potion);
    }
}

void WdHero::Heal(float amount) {
    if (IsDead()) return;
    entity->stats.AddHp(amount);
    ws_->eventBus->onHeal.Fire(this);
}

void WdHero::Kill() {
    if (IsDead()) return;
    entity->stats.Kill();
    if (actor) actor->OnDead();
}

// --- Areas and return

void WdHero::OnAreaStart(WdAreaKey, WdAreaKey to, Ref<WdUnit> gate) {
    steered = hasSetOut = false;
    if (to.IsShelter()) {
        enterShelter();
        return;
    }
    RefreshSkills();
    float recovery = entity->stats.lifeRecoverEF;
    if (to.IsParty() && recovery > 0 && gate && ws_->tickHelper)
        ws_->tickHelper->RunAfter(0.5f, [me = Ref<WdHero>(this), recovery] {
            if (me) me->Heal(recovery);
        });
}

void WdHero::enterShelter() {
    bool wasDead = IsDead();
    clearHandlers();
    entity->stats.RecoverAll();
    if (actor) actor->OnCcRemoved(entity->stats.removed);
    if (wasDead) {
        BringBack();
        if (main) ws_->eventBus->onHeroBack.Fire();
    }
    SetState(WdUnitState::Idle);
}

void WdHero::BringBack() {
    entity->stats.RecoverAll();
    SetState(WdUnitState::Idle);
    if (actor) actor->OnBack();
}

bool WdHero::HasBonusLife() const { return entity->stats.bonusLife > 0 && entity->deadCount < 2; }

void WdHero::UseBonusLife() {
    WdStats& stats = entity->stats;
    stats.RecoverAll();
    stats.hpRate = std::min(1.f, stats.bonusLife + stats.GetAvgSum(WdStatType::BonusLifeLB));
    SetState(WdUnitState::Idle);
    RefreshSkills();
    if (actor) actor->OnBack();

    auto ghost = make<WdCc>();  // untouchable for a moment
    ghost->type = WdCcType::Ghost;
    ghost->effect = WdCcEffectType::Ghost;
    ghost->remain = 2.5f;
    AddCc(ghost);
    ws_->eventBus->onHeroBack.Fire();

    std::vector<Ref<WdEnemy>> near;
    for (const auto& [no, enemy] : ws_->area->enemies)
        if (!enemy->entity->boss && WdUnitUtil::GetDistance(*this, *enemy) < 5) near.push_back(enemy);
    for (const Ref<WdEnemy>& enemy : near) enemy->Kill();
}
