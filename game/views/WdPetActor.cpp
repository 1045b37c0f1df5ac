/*
 * Shows a pet with its leash and its own light, and carries out its orders. Boot connects the view
 * to the core's clip events and to the sky colour, and OnGoingIntoPool must cut both again because
 * the view is reused. Attack1 orders go to the attack chosen by the pet's code, other orders to
 * Move. The leash redraws itself on each frame from the positions of pet and hero.
 */
#include "game/views/WdPetActor.hpp"

#include "engine/draw/Light2D.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdAreaLightBox.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/PxLineDrawer.hpp"
#include "game/views/WdPetAttack.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdPetActor);
REGISTER(WdPetActorCore);
REGISTER(WdPetHarness);

// --- The leash

void WdPetHarness::fields(rec::Fields& v) { v("line", line)("height", height); }
void WdPetActorCore::fields(rec::Fields& v) { v("needHarness", needHarness); }

void WdPetHarness::Display(WdPet& pet, Ref<WdHero> hero) {
    this->pet = &pet;
    this->hero = hero;
    line->SetColor({0, 0, 0, 0.5f});
    // Draws at once, so the leash doesn't show an old line until the next frame.
    onFrame();
}

// With the pet at (0, 1) and the hero at (1, 0), way is (1, -1.09). It points down, so start moves
// from (0, 0.25) to (1, -0.84) and way turns into (-1, 1.09), which ends at the pet again.
void WdPetHarness::onFrame() {
    if (!pet || !hero) return;
    Vec2 way = hero->pos() - pet->pos() - WdVec(0, 0.09f);  // a little higher on the pet
    Vec2 start{0, height};
    if (way.y < 0) {  // drawn from its lower end
        start += way;
        way = way * -1;
    }
    line->node().setLocalPosition(start);
    line->LineTo(way);
}

// --- The pet

void WdPetActor::fields(rec::Fields& v) {
    WdFighterActorOf::fields(v);
    v("light", light)("harness", harness);
}

void WdPetActor::onCreate() {
    WdFighterActorOf::onCreate();
    // An empty list ends what a living pet does, the onStart of orders is called, and no further
    // order begins once the pet is dead.
    const WdOrderQueue::Rules rules{.emptyStops = true, .callsStart = true, .endsWithLife = true};
    orders = make<WdOrderQueue>(*this, rules, [this](Ref<WdUnitAction> order) { return play(order); });
}

void WdPetActor::Boot(WdPet& pet, WdUnitActorCore& core) {
    this->pet = &pet;
    core.onAnimEvent.Add(this, &WdPetActor::OnAnimEvent);
    ready(pet, core);
    node().name = str("Pet", pet.ws().area ? pet.ws().area->key().code() : 0, ":", pet.no());
    pet.SetActor(this);
    attack = WdPetAttackFactory::NewAttack(pet);
    if (const Ref<WdAreaLightBox> sky = WdAreaLightBox::instance) {
        // The present colour is applied without easing, since the topic only tells of later
        // changes.
        SetLightColor(sky->lightColor, 0);
        sky->onLightColor.Add(this, &WdPetActor::OnLightColor);
    }
    const auto* leashed = core.get<WdPetActorCore>();
    // A core without the component counts as leashed.
    harness->node().setActive(!leashed || leashed->needHarness);
    if (harness->node().active()) harness->Display(pet, pet.ws().hero);
}

// The clip events must be cut while unitCore is still set. The event fires before RemoveActor, so
// listeners still find the pet joined to its view.
void WdPetActor::OnGoingIntoPool() {
    const Ref<WdPet> gone = pet;
    if (!gone) return;  // never booted
    unitCore->onAnimEvent.Remove(this, &WdPetActor::OnAnimEvent);
    leave();
    gone->ws().eventBus->onPetActorReturn.Fire(gone);
    gone->RemoveActor();
    if (WdAreaLightBox::instance)
        WdAreaLightBox::instance->onLightColor.Remove(this, &WdPetActor::OnLightColor);
    attack = nullptr;
    pet = nullptr;
    unitCore = nullptr;
}

// A walk speed of 2 with a boost of 1.5 gives 3.
void WdPetActor::updateSpeed() {
    nav->speed = WdUtil::ValueFor(pet->rule->walkSpeed) * pet->stats()->moveSpdBoost;
}

void WdPetActor::SetLightColor(Color sky, float easing) {
    // Otherwise two fades would pull at the same light.
    lightColorRoutine.stop();
    lightColorRoutine = run(shine(light, sky, easing));
}

void WdPetActor::OnLightColor(Color sky, float easing) {
    if (activeInScene()) SetLightColor(sky, easing);
}

// --- Orders

Routine<> WdPetActor::play(Ref<WdUnitAction> action) {
    // Held locally so that the attack outlives its field while Run is suspended.
    const Ref<WdIWpAttack> mine = attack;
    if (action->type != WdUnitActionType::Attack1) {
        co_await Move(action);
    } else if (mine) {
        co_await mine->Run(action);
    }
}

void WdPetActor::OnAnimEvent(std::string key) {
    if (const Ref<WdIWpAttack> mine = attack) mine->OnAnimEvent(key);
}

void WdPetActor::AttackTo(WdEnemy& enemy) {
    pet->SetState(WdUnitState::Attack1);
    LookAt(enemy.pos());
}

void WdPetActor::OnHit(WdDamageSet& damages) {
    unitCore->Flash();
    if (Ref<WdCamera> camera = worldService->presenters->mainCam()) camera->PlayShake(0.8f, 0.1f, 1);
}

void WdPetActor::OnDead() {
    // The pet lies for 0.3 s after its death clip: a clip of 1 s makes 1.3 s.
    run(goPooler->ReturnWithDelay(this, unitCore->GetAnimLen(WdUnitState::Death) + 0.3f));
    // A dead pet must not be steered on while it waits for the pool.
    nav->setEnabled(false);
    unitCore->OnDead();
}
