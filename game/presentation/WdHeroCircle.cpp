#include "game/presentation/WdHeroCircle.hpp"

#include <numbers>

#include "engine/animation/Animator.hpp"
#include "game/app/SoundService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/views/WdUnitRadar.hpp"

REGISTER(WdHeroCircle);
REGISTER(WdHeroCircleOrb);

// --- An orb

void WdHeroCircleOrb::fields(rec::Fields& v) { v("speed", speed); }

void WdHeroCircleOrb::onCreate() { anim = getInChildren<Animator>(); }

void WdHeroCircleOrb::Boot(WdHero& hero, Ref<RuleSkill> rule, float angle, int index) {
    this->hero = &hero;
    this->rule = rule;
    run = angle;
    calculator = make<WdAttackCalculator>(hero);
    anim->play(str("Play", WdHeroField::isGrand(hero, *rule) ? 8 : index + 1));
    circleSpeed = speed * (1 + hero.stats()->GetSum(WdStatType::CircleSpeed).minV);
    place();
}

void WdHeroCircleOrb::onFrame() {
    if (!rule) return;
    run = std::fmod(run + Time::dt * circleSpeed, 360.f);
    place();
}

void WdHeroCircleOrb::place() {
    node().setLocalPosition(Vec2{rule->v1, 0}.rotated(run * std::numbers::pi_v<float> / 180));
    node().setLocalAngles({0, 0, run + 90});  // its tail behind it
}

void WdHeroCircleOrb::onTriggerEnter(Collider& other) {
    const Ref<WdEnemy> enemy = WdUnitUtil::ToEnemy(WdUnitRadar::UnitOf(other));
    if (!enemy || !hero || rule->type != WdSkillType::Beads) return;
    Ref<WdAttack> attack =
        WdHeroField::newAttack(*hero, *rule, {WdHeroField::magicLine(*hero, *rule, WdStatType::FireAttack)});
    hero->Attack(*enemy, *calculator->MakeDamages(*attack, *enemy, hero->pos()));
    soundService->PlayFx("hit1", true);
}

// --- The ring

void WdHeroCircle::fields(rec::Fields& v) { v("orbFire", orbFire)("anchor", anchor); }

void WdHeroCircle::Boot(WdHero& hero) {
    this->hero = &hero;
    listen(true);
    RefreshOrbs();
}

void WdHeroCircle::Clear() {
    listen(false);
    returnOrbs();
}

void WdHeroCircle::listen(bool on) {
    WdEventBus& bus = *hero->ws().eventBus;
    bus.onAreaStart.Switch(on, this, &WdHeroCircle::OnAreaStart);
    bus.onAreaEnd.Switch(on, this, &WdHeroCircle::OnAreaEnd);
    bus.onSkillEquip.Switch(on, this, &WdHeroCircle::OnSkillChange);
    bus.onSkillUpdated.Switch(on, this, &WdHeroCircle::OnSkillChange);
    bus.onHeroDead.Switch(on, this, &WdHeroCircle::returnOrbs);
    bus.onHeroBack.Switch(on, this, &WdHeroCircle::RefreshOrbs);
}

void WdHeroCircle::returnOrbs() { goPooler->Return(orbs, true); }

void WdHeroCircle::RefreshOrbs() {
    returnOrbs();
    const Ref<RuleSkill> rule = isTruce() ? nullptr : ruleOf(WdSkillType::Beads);
    if (!rule) return;
    for (int i = 0; i < rule->count; ++i) {
        auto orb = goPooler->Get(orbFire, anchor);
        if (!orb) return;
        orb->Boot(*hero, rule, 360.f / float(rule->count) * float(i), i);
        orbs.push_back(orb);
    }
}
