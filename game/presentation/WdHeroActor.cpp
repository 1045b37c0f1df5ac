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
    WdFighterActorOf::fields(v);
    v("light", light)("targetMarker", targetMarker)("rip", rip)("levelUp", levelUp)("aura", aura)("carry",
                                                                                                  carryIcon);
}

void WdHeroActor::onCreate() {
    WdFighterActorOf::onCreate();
    circle = getInChildren<WdHeroCircle>(true);
    centerField = getInChildren<WdHeroCenterField>(true);
    groundFire = getInChildren<WdHeroGroundFire>(true);
    actionHandler = make<WdHaHandler>();
    const WdOrderQueue::Rules rules{
        .emptyStops = true, .canRefuse = true, .callsStart = true, .callsDone = true, .endsWithLife = true};
    orders = make<WdOrderQueue>(
        *this, rules, [this](Ref<WdUnitAction> action) { return actionHandler->PlayAction(this, action); });
}

// --- Binding

void WdHeroActor::Boot(WdHero& hero, Ref<WdUnitActorCore> core) {
    this->hero = &hero;
    onChangeState.Clear();
    core->onAnimEvent.Add(this, &WdHeroActor::OnAnimEvent);
    core->onAnimStart.Add(this, &WdHeroActor::OnAnimStart);
    ready(hero, *core);
    SetBaseAnimSpeed(1);
    hero.SetActor(this);
    pickaxe = core->getInChildren<WdHeroPickaxe>(true);
    if (pickaxe) pickaxe->Stop();
    heroCore = core->getInChildren<WdHeroActorCore>(true);
    if (heroCore) heroCore->Boot(hero);
    targetMarker->Boot(hero);
    circle->Boot(hero);
    centerField->Boot(hero);
    groundFire->Boot(hero);
    anchorNode->setLocalPosition({0, hero.IsDead() ? 100.f : 0.f});
    rip->Boot(hero);
    ShowAura(false);
    bootLight();
    bootRadar();
    hero.ws().eventBus->onScriptPlayStart.Add(this, &WdHeroActor::OnScriptPlayStart);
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
    if (!gone) return;  // never booted
    unitCore->onAnimEvent.Remove(this, &WdHeroActor::OnAnimEvent);
    unitCore->onAnimStart.Remove(this, &WdHeroActor::OnAnimStart);
    circle->Clear();
    centerField->Clear();
    groundFire->Clear();
    gone->ws().eventBus->onScriptPlayStart.Remove(this, &WdHeroActor::OnScriptPlayStart);
    if (gone->actor.get() == this) gone->RemoveActor();
    if (Ref<WdAreaLightBox> sky = WdAreaLightBox::instance)
        sky->onLightColor.Remove(this, &WdHeroActor::OnLightColor);
    leave();
    nav->setEnabled(false);
    unitCore = nullptr;
    heroCore = nullptr;
    pickaxe = nullptr;
}

// --- Orders

void WdHeroActor::onFrame() {
    // Whatever came in the way of a walk: nobody walks on the spot, least of all when he should fight.
    if (hero && hero->state() == WdUnitState::Walk && !currentAction()) hero->SetState(WdUnitState::Idle);
    WdFighterActorOf::onFrame();
}

void WdHeroActor::PlayParallelAction(Ref<WdUnitAction> action) { run(playParallel(action)); }

Routine<> WdHeroActor::playParallel(Ref<WdUnitAction> action) {
    if (action->onStart) action->onStart();
    co_await actionHandler->PlaySubAction(this, action);
    if (action->onDone) action->onDone();
}

void WdHeroActor::OnChangeState(WdUnitState from, WdUnitState to) {
    WdFighterActorOf::OnChangeState(from, to);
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

void WdHeroActor::updateSpeed() { nav->speed = hero->rule->speed * hero->stats()->moveSpdBoost; }

void WdHeroActor::Slip(WdVec to) {
    const WdVec from = pos();
    const float duration = nav->speed > 0 ? (to - from).Len() / nav->speed : 0;
    slipRoutine.stop();
    slipRoutine = run(TweenExtensions::RunEase(
        EaseType::linear, duration, [this, from, to](float v) { OnSetPosition(from + (to - from) * v); }));
}

bool WdHeroActor::CanReach(WdVec place) const {
    return NavGrid::distance(Cell::at(place), Cell::at(pos()), nav->walker()) >= 0;
}

void WdHeroActor::SetRadarRange(float range) {
    if (unitCore->unitRadar) unitCore->unitRadar->SetRange(std::max(range, 6.f));
}

// --- Hits

void WdHeroActor::OnHit(WdDamageSet& damages) {
    unitCore->Flash();
    if (hero->main) unitCore->OnSoundFx("hurt");
    knockBack(damages);
    worldService->presenters->mainCam()->PlayShake(damages.shake);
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
    lightColorRoutine.stop();
    lightColorRoutine = run(shine(light, color, easing));
}

void WdHeroActor::ShowAura(bool show) { aura->setActive(show); }

void WdHeroActor::Refresh() {
    updateSpeed();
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
