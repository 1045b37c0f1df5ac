/*
 * Shows a thing of an area and lets it attack if it is a trap. Boot joins view, core, order queue
 * and attack, and release takes them apart again. An Attack1 order runs the attack, while events
 * of the clip reach the same attack through OnAnimEvent.
 */
#include "game/views/WdObjectActor.hpp"

#include "game/views/WdObjectAttack.hpp"
#include "game/world/WdEventBus.hpp"

REGISTER(WdObjectActor);

void WdObjectActor::onCreate() {
    // A thing takes new orders even when hurt or in an irrevocable one. The onDone of an order is
    // not called, though the onActionDone topic still fires.
    orders = make<WdOrderQueue>(*this, WdOrderQueue::Rules{.canRefuse = false, .callsDone = false},
                                [this](Ref<WdUnitAction> order) { return play(order); });
}

void WdObjectActor::Boot(WdObject& obj, WdUnitActorCore& core) {
    this->obj = &obj;
    core.onAnimEvent.Add(this, &WdObjectActor::OnAnimEvent);
    ready(obj, core, "Object");
    // Empties the action topics, so it comes before SetActor makes this view known to the object.
    orders->Boot(obj);
    obj.SetActor(this);
    attack = WdObAttackFactory::NewAttack(obj);
}

void WdObjectActor::release() {
    // From here on recordPos gives null, while the local reference still serves the event and
    // RemoveActor.
    const Ref<WdObject> gone = std::exchange(obj, nullptr);
    unitCore->onAnimEvent.Remove(this, &WdObjectActor::OnAnimEvent);
    orders->Clear();
    attack = nullptr;
    gone->ws().eventBus->onObjectActorReturn.Fire(gone);
    gone->RemoveActor();
}

void WdObjectActor::PlayActions(std::vector<Ref<WdUnitAction>> actions) {
    if (actions.empty()) return;
    obj->SetState(WdUnitState::Idle);
    orders->Play(std::move(actions));
}

Routine<> WdObjectActor::play(Ref<WdUnitAction> action) {
    if (action->type != WdUnitActionType::Attack1) {
        log::error("no handler for " + std::string(rec::enumName(action->type)));
    } else if (const Ref<WdIWpAttack> mine = attack) {
        co_await mine->Run(action);
    }
}

void WdObjectActor::OnAnimEvent(std::string key) {
    if (const Ref<WdIWpAttack> mine = attack) mine->OnAnimEvent(key);
}

void WdObjectActor::OnTouch(WdHero& hero) {
    if (!obj->IsDead()) unitCore->OnTouch(hero);
}

void WdObjectActor::OnDead() {
    run(goPooler->ReturnWithDelay(this, unitCore->GetAnimLen(WdUnitState::Death)));
    unitCore->OnDead();
}
