#include "game/presentation/WdHeroActor.hpp"

#include "engine/draw/Light2D.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Motion.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroAttachments.hpp"
#include "game/presentation/WdHeroCenterField.hpp"
#include "game/presentation/WdHeroCircle.hpp"
#include "game/presentation/WdHeroGroundFire.hpp"
#include "game/presentation/WdHeroTarget.hpp"
#include "game/scenery/WdAreaLightBox.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdHeroActor);

void WdHeroActor::fields(rec::Fields& v) {
    v("anchor", anchorNode)("light", light)("targetMarker", targetMarker)("rip", rip)("levelUp", levelUp)(
        "aura", aura)("carry", carryIcon);
}

void WdHeroActor::onCreate() {
    nav = get<Agent>();
    rbody = get<Body>();
    collider2D = get<CircleCollider>();
    circle = getInChildren<WdHeroCircle>(true);
    centerField = getInChildren<WdHeroCenterField>(true);
    groundFire = getInChildren<WdHeroGroundFire>(true);
    actionHandler = make<WdHaHandler>();
    const WdOrderQueue::Rules rules{
        .emptyStops = true, .canRefuse = true, .callsStart = true, .callsDone = true, .endsWithLife = true};
    orders = make<WdOrderQueue>(
        *this, rules, [this](Ref<WdUnitAction> action) { return actionHandler->PlayAction(this, action); });
    nav->setEnabled(false);
}

// --- Binding

void WdHeroActor::Boot(WdHero& hero, Ref<WdUnitActorCore> core) {
    this->hero = &hero;
    unitCore = core;
    ccDirty = true;
    onChangeState.Clear();
    orders->Boot(hero);
    WdUnitActor::SetBaseColor({1, 1, 1, 1}, 1);
    SetBaseTint({0, 0, 0, 1});
    SetBaseAnimSpeed(1);
    node().setLocalPosition(Vec2(hero.pos()));
    nav->writePosition = true;  // a push may have been cut short in the view's last life
    rbody->setVelocity({});
    runNextFrame([this] {
        if (this->hero->IsDead()) return;
        nav->setEnabled(true);
        UpdateNavSpeed();
        nav->warp(this->hero->pos());
    });
    bootCore();
    targetMarker->Boot(hero);
    circle->Boot(hero);
    centerField->Boot(hero);
    groundFire->Boot(hero);
    anchorNode->setLocalPosition({0, hero.IsDead() ? 100.f : 0.f});
    rip->Boot(hero);
    bootLight();
    bootRadar();
    hero.ws().eventBus->onScriptPlayStart.Add(this, &WdHeroActor::OnScriptPlayStart);
}

void WdHeroActor::bootCore() {
    unitCore->node().setLocalPosition({});
    unitCore->onAnimEvent.Add(this, &WdHeroActor::OnAnimEvent);
    unitCore->onAnimStart.Add(this, &WdHeroActor::OnAnimStart);
    unitCore->Boot(*hero);
    hero->SetActor(this);
    pickaxe = unitCore->getInChildren<WdHeroPickaxe>(true);
    if (pickaxe) pickaxe->Stop();
    heroCore = unitCore->getInChildren<WdHeroActorCore>(true);
    if (heroCore) heroCore->Boot(*hero);
}

void WdHeroActor::bootLight() {
    Ref<WdAreaLightBox> sky = worldService->presenters->areaPresenter()->lightBox;
    if (!sky) return;
    SetLightColor(sky->lightColor, 0);
    sky->onLightColor.Add(this, &WdHeroActor::OnLightColor);
}

void WdHeroActor::bootRadar() {
    SetRadarRange(hero->rule->attackRange);
    if (unitCore->unitRadar) unitCore->unitRadar->onUnitEnter().Add(this, &WdHeroActor::OnUnitEnter);
}

void WdHeroActor::OnGoingIntoPool() {
    const Ref<WdHero> gone = std::exchange(hero, nullptr);
    const Ref<WdUnitActorCore> core = unitCore;
    if (!gone) return;  // never booted
    core->onAnimEvent.Remove(this, &WdHeroActor::OnAnimEvent);
    core->onAnimStart.Remove(this, &WdHeroActor::OnAnimStart);
    orders->Clear();
    side = WdUnitFaceSide::None;
    nextAnim = WdUnitState::None;
    circle->Clear();
    centerField->Clear();
    groundFire->Clear();
    gone->ws().eventBus->onScriptPlayStart.Remove(this, &WdHeroActor::OnScriptPlayStart);
    if (gone->actor.get() == this) gone->RemoveActor();
    if (Ref<WdAreaLightBox> sky = WdAreaLightBox::instance)
        sky->onLightColor.Remove(this, &WdHeroActor::OnLightColor);
    goPooler->Return(core);
    nav->setEnabled(false);
    unitCore = nullptr;
    heroCore = nullptr;
    pickaxe = nullptr;
}

// --- Every frame

void WdHeroActor::onFrame() {
    if (!hero) return;
    if (nextAnim != WdUnitState::None) unitCore->SetAnimation(std::exchange(nextAnim, WdUnitState::None), 0);
    hero->entity->pos = pos();
    if (!ccDirty) return;
    ccPresenter.DisplayAll(*this);
    ccDirty = false;
    UpdateNavSpeed();
}

// --- Orders

void WdHeroActor::PlayParallelAction(Ref<WdUnitAction> action) { run(playParallel(action)); }

Routine<> WdHeroActor::playParallel(Ref<WdUnitAction> action) {
    if (action->onStart) action->onStart();
    co_await actionHandler->PlaySubAction(this, action);
    if (action->onDone) action->onDone();
}

void WdHeroActor::StopAction() { orders->Stop(); }

void WdHeroActor::OnChangeState(WdUnitState from, WdUnitState to) {
    nextAnim = to;
    if (to != WdUnitState::Walk && nav->enabled()) nav->stop();
    onChangeState.Fire(from, to);
}

void WdHeroActor::OnAnimStart(WdUnitAnimInfo info) {
    if (!pickaxe) return;
    if (info.state == WdUnitState::Mining) {
        pickaxe->Play(unitCore->GetAnimSpeed(), info.animLen);
    } else {
        pickaxe->Stop();
    }
}

// --- Moving

void WdHeroActor::WalkTo(Vec3 to) {
    if (hero->IsDead()) return;
    hero->SetState(WdUnitState::Walk);
    SetForward(to.xy());
    if (nav->enabled()) nav->setDestination(to.xy());
}

void WdHeroActor::UpdateNavSpeed() { nav->speed = hero->rule->speed * hero->stats()->moveSpdBoost; }

void WdHeroActor::TurnNav(bool on) { nav->setEnabled(on); }

void WdHeroActor::Slip(WdVec to) {
    const WdVec from = pos();
    const float duration = nav->speed > 0 ? (to - from).Len() / nav->speed : 0;
    slipRoutine.stop();
    slipRoutine = run(TweenExtensions::RunEase(
        EaseType::linear, duration, [this, from, to](float v) { OnSetPosition(from + (to - from) * v); }));
}

void WdHeroActor::OnSetPosition(WdVec pos) {
    node().setLocalPosition(Vec2(pos));
    if (nav->enabled()) nav->warp(pos);
}

void WdHeroActor::SetRadarRange(float range) {
    if (unitCore->unitRadar) unitCore->unitRadar->SetRange(std::max(range, 6.f));
}

void WdHeroActor::TurnCollider(bool on) {
    if (collider2D) collider2D->setEnabled(on);
    unitCore->TurnCollider(on);
}

// --- Hits

void WdHeroActor::OnHit(WdDamageSet& damages) {
    damageRoutine.stop();
    damageRoutine = run(PlayDamageEffect());
    if (damages.power > 0) knockBack(damages);
    worldService->presenters->mainCam()->PlayShake(damages.shake);
}

void WdHeroActor::knockBack(WdDamageSet& damages) {
    float force = damages.power;
    // Who flies already is pushed less.
    if (const float speed = rbody->velocity().length(); speed > 0.5f) force /= 2 * speed;
    nav->writePosition = false;
    rbody->push(Vec2(damages.direction) * force);
    if (!recovery.running()) recovery = run(RecoverNavUpdatePosition());
}

Routine<> WdHeroActor::RecoverNavUpdatePosition() {
    do {
        co_await seconds(0.05);
    } while (rbody->velocity().length2() >= 4);
    if (nav->enabled()) nav->warp(pos());
    nav->writePosition = true;
    rbody->setVelocity({});
}

void WdHeroActor::OnCcAttached(WdCc& cc) {
    if (cc.type == WdCcType::Hurt) {
        nextAnim = WdUnitState::Hurt;
        StopAction();
    }
    ccDirty = true;
}

// --- Death and return

static bool inVillage(const WdHero& hero) { return hero.ws().area && hero.ws().area->key().IsVillage(); }

void WdHeroActor::OnDead() {
    if (inVillage(*hero)) return;
    unitCore->OnDead();
    ripRoutine.stop();
    ripRoutine = run(PlayDead());
    nav->setEnabled(false);
}

Routine<> WdHeroActor::PlayDead() {
    co_await seconds(1);
    if (inVillage(*hero)) co_return;
    anchorNode->setLocalPosition({0, 100});
    rip->PlayAppear();
}

void WdHeroActor::OnBack() {
    unitCore->OnBack();
    ripRoutine.stop();
    anchorNode->setLocalPosition({});
    rip->Hide();
    nav->setEnabled(true);
    if (!inVillage(*hero) || hero->ws().area->key().IsParty()) return;
    runAfter(0.5, [this] { PlaySimpleTalk(sb->Get("hero.back.dialog")); });
}

// --- Looks

void WdHeroActor::SetLightColor(Color color, float easing) {
    const float brightness = color.a * (color.r + color.g + color.b) / 3;
    const Color to{1, 1, 1, 0.4f * (1 - brightness)};
    lightColorRoutine.stop();
    if (easing <= 0) {
        light->color = to;
        return;
    }
    const Color from = light->color;
    lightColorRoutine =
        run(TweenExtensions::RunEase(EaseType::easeInOutQuad, easing, [this, from, to](float v) {
            light->color = lerp(from, to, std::clamp(v, 0.f, 1.f));
        }));
}

void WdHeroActor::ShowAura(bool show) { aura->setActive(show); }

void WdHeroActor::Refresh() {
    UpdateNavSpeed();
    RefreshCore();
    circle->Refresh();
    centerField->Refresh();
    groundFire->Refresh();
}

void WdHeroActor::RefreshCore() {
    if (heroCore) heroCore->Refresh();
}

void WdHeroActor::PlayLevelUp() {
    if (Ref<RuleSkill> skill = hero->mainSkill(); skill && skill->IsMaxLevel()) {
        WdEffectFactory& effects = worldService->presenters->unitFactory()->effectFactory();
        if (Ref<WdPxEffect> effect = effects.GetEffect(WdEffectType::Evolution)) {
            effect->node().setParent(anchorNode);
            effect->node().setLocalPosition({0, -0.0625f});
            effect->Play();
        }
    }
    levelUp->Play();
}

Ref<Object> WdHeroActor::carry() const { return carryIcon; }

void WdHeroActor::OnSetTarget(Ref<WdUnit> target) { targetMarker->SetTarget(target); }

void WdHeroActor::OnUnitEnter(Ref<WdUnit> unit) {
    if (unit->type() == WdUnitType::Enemy) hero->FindNextTarget();
}

// --- Talk

void WdHeroActor::PlayPickaxeLevelUpBalloon() { PlaySimpleTalk(sb->Get("hero.pickaxe.lv.up")); }

void WdHeroActor::PlaySimpleTalk(std::string text) {
    if (auto scripts = worldService->presenters->scripts()) scripts->PlaySimpleMonolog(text);
}

void WdHeroActor::PlayTalk(std::string text) {
    if (auto scripts = worldService->presenters->scripts()) run(scripts->PlayTalk(hero, text));
}
