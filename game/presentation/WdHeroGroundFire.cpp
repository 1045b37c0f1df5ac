#include "game/presentation/WdHeroGroundFire.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/motion/Collider.hpp"
#include "game/app/App.hpp"
#include "game/app/SoundService.hpp"
#include "game/area/WdArea.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdHeroGroundFire);
REGISTER(WdHeroGroundFireCore);

// --- A patch

static constexpr float flare = 0.375f;  // seconds in which it lights up or goes out

void WdHeroGroundFireCore::fields(rec::Fields& v) { v("radar", radar); }

void WdHeroGroundFireCore::onCreate() {
    anim = getInChildren<Animator>();
    collider2D = get<CircleCollider>();
}

void WdHeroGroundFireCore::Boot(WdHero& hero, Ref<RuleSkill> rule, WdVec pos) {
    this->hero = &hero;
    calculator = make<WdAttackCalculator>(hero);
    lookFor(rule);
    play("Birth");
    node().setLocalPosition(Vec2(pos));
    radar->Boot();
    run(tick());
    collider2D->setEnabled(false);
    lighting = runAfter(flare, [this] {
        play("Play");
        collider2D->setEnabled(true);
    });
}

void WdHeroGroundFireCore::lookFor(Ref<RuleSkill> rule) {
    this->rule = rule;
    animIndex = WdHeroField::isGrand(*hero, *rule) ? 2 : 1;
}

void WdHeroGroundFireCore::UpdateRule(Ref<RuleSkill> rule) {
    lookFor(rule);
    play("Play");
}

void WdHeroGroundFireCore::play(const char* state) { anim->play(str(state, animIndex)); }

Routine<> WdHeroGroundFireCore::tick() {
    constexpr float pause = 0.5f;
    while (true) {
        if (WdHeroField::hitAll(*hero, *radar, *calculator, [this] { return GetAttack(pause); }))
            soundService->PlayFx("hit1", true);
        co_await seconds(pause);
    }
}

Ref<WdAttack> WdHeroGroundFireCore::GetAttack(float cool) const {
    Ref<WdAttack> attack =
        WdHeroField::newAttack(*hero, *rule, {WdHeroField::magicLine(*hero, *rule, WdStatType::FireAttack)});
    attack->cool = cool;
    attack->attackRate = rule->v2;
    return attack;
}

void WdHeroGroundFireCore::Kill(bool force) {
    if (force) {
        pool->Return(this);
        return;
    }
    lighting.stop();  // the hero may run so fast that it has hardly begun
    play("Death");
    run(pool->ReturnWithDelay(this, flare));
}

void WdHeroGroundFireCore::OnGoingIntoPool() {
    hero = nullptr;
    rule = nullptr;
}

// --- The trail

void WdHeroGroundFire::fields(rec::Fields& v) { v("mold", mold); }

void WdHeroGroundFire::onCreate() {
    if (App::ready) mold->node().setActive(false);
}

void WdHeroGroundFire::Boot(WdHero& hero) {
    this->hero = &hero;
    remainToFire = 0;
    Refresh();
    listen(true);
}

void WdHeroGroundFire::Clear() { listen(false); }

void WdHeroGroundFire::listen(bool on) {
    WdEventBus& bus = *hero->ws().eventBus;
    bus.onAreaStart.Switch(on, this, &WdHeroGroundFire::OnAreaStart);
    bus.onAreaEnd.Switch(on, this, &WdHeroGroundFire::OnAreaEnd);
    bus.onSkillEquip.Switch(on, this, &WdHeroGroundFire::OnSkillChange);
    bus.onSkillUpdated.Switch(on, this, &WdHeroGroundFire::OnSkillChange);
}

void WdHeroGroundFire::Refresh() {
    rule = ruleOf(WdSkillType::Canine);
    node().setActive(bool(rule));
}

void WdHeroGroundFire::OnAreaStart(WdAreaKey, WdAreaKey, Ref<WdUnit>) {
    ClearFires();
    remainToFire = 0.5f;
}

void WdHeroGroundFire::OnSkillChange(WdSkillKey key) {
    Refresh();
    Ref<RuleSkill> changed = ruleService->GetSkill(key);
    if (!changed || changed->type != WdSkillType::Canine) return;
    for (const auto& fire : fires) fire->UpdateRule(changed);
}

void WdHeroGroundFire::ClearFires(bool force) {
    for (const auto& fire : std::exchange(fires, {})) fire->Kill(force);
}

void WdHeroGroundFire::onFrame() {
    if (isTalk()) return ClearFires(false);
    if (!hero || !rule || hero->IsDead() || !hero->ws().area || hero->ws().area->key().IsVillage()) return;
    if (remainToFire > 0) remainToFire -= Time::dt;
    if (remainToFire <= 0 && (hero->pos() - lastHeroPos).Len2() > 0.25f) lay(hero->pos());
}

void WdHeroGroundFire::lay(WdVec pos) {
    lastHeroPos = pos;
    const int limit = WdUtil::Round(rule->v1) + hero->stats()->hitRangeUp;
    if (limit <= 0) return;
    if (int(fires.size()) >= limit) {
        fires.front()->Kill(false);
        fires.pop_front();
    }
    SceneNode* bucket = worldService->presenters->areaPresenter()->GetBucketFor(WdUnitType::Hero);
    if (auto fire = goPooler->Get(mold, bucket)) {
        fire->Boot(*hero, rule, pos);
        fires.push_back(fire);
    }
}
