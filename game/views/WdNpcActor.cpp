/*
 * Puts a person of the world on screen and carries out their orders. Boot ties the pooled view to
 * a unit and wakes its AI, and OnGoingIntoPool undoes that in reverse for the next user. In
 * between, the order queue made in onCreate calls play for one order at a time. The sign over the
 * head is worked out afresh on each RefreshTag from the quest and script state, so nothing about
 * it has to be kept in step.
 */
#include "game/views/WdNpcActor.hpp"

#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/units/WdNpcAI.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleStoryRows.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdNpcActor);
REGISTER(WdNpcQuestAlert);

// --- The sign

void WdNpcQuestAlert::fields(rec::Fields& v) {
    v("anchor", anchor)("icon", icon)("ready", ready)("inProgress", inProgress)("satisfied", satisfied);
}

// Safe to call again while the sign is up: the picture changes, but a second bounce is not started
// on top of a running one. Type::None would get the ready picture, so RefreshTag calls Hide for it
// instead.
void WdNpcQuestAlert::Show(Type type) {
    node().setActive(true);
    if (bounceRoutine.done()) bounceRoutine = run(Bounce());
    icon->sprite = type == Type::QuestClear ? satisfied : type == Type::Quest ? inProgress : ready;
}

// Endless by design, 0.25 s up and 0.25 s down, so it ends only when its routine is stopped from
// outside.
Routine<> WdNpcQuestAlert::Bounce() {
    while (true) {
        co_await TweenExtensions::MoveTo(anchor, EaseType::easeInQuad, 0.25f, {0, 0.1f});
        co_await TweenExtensions::MoveTo(anchor, EaseType::easeOutQuad, 0.25f, {0, 0});
    }
}

// --- The person

void WdNpcActor::fields(rec::Fields& v) {
    WdWalkerActorOf::fields(v);
    v("questAlert", questAlert);
}

void WdNpcActor::onCreate() {
    WdWalkerActorOf::onCreate();
    // Default rules: an empty list is ignored, and new orders are refused while the current one is
    // irrevocable or the person is hurt.
    orders = make<WdOrderQueue>(*this, WdOrderQueue::Rules{},
                                [this](Ref<WdUnitAction> order) { return play(order); });
}

// The field npc is set first because updateSpeed and tag read it. The AI resumes last, when the
// actor is known to the unit and can take orders.
void WdNpcActor::Boot(WdNpc& npc, WdUnitActorCore& core) {
    this->npc = &npc;
    ready(npc, core);
    node().name = str("Npc", npc.no());
    npc.SetActor(this);
    RefreshTag();
    if (npc.ai) npc.ai->Resume();
}

// Checks 3 columns by 4 rows, upwards from the feet, where y gets smaller. For feet at (5, 9)
// these are x 4 to 6 and y 9 to 6; one cell where nobody could stand is taken for a house or tree
// and hides the place.
bool WdNpcActor::IsInSight(WdVec place) {
    constexpr int height = 3;  // of houses and trees, in cells; a tree is wider than its trunk
    constexpr Walker anywhere{NavArea::Walkable | NavArea::Deck | NavArea::Sea};
    const Cell feet = Cell::at(place);
    for (int x = -1; x <= 1; ++x)
        for (int y = 0; y <= height; ++y)
            if (!NavGrid::canStand({feet.x + x, feet.y - y}, anywhere)) return false;
    return true;
}

// The local reference keeps the unit at hand to the end. The return event fires before RemoveActor
// and before the fields are emptied, so listeners still find both sides joined.
void WdNpcActor::OnGoingIntoPool() {
    const Ref<WdNpc> gone = npc;
    if (!gone) return;  // never booted
    leave();
    gone->ws().eventBus->onNpcActorReturn.Fire(gone);
    gone->RemoveActor();
    npc = nullptr;
    unitCore = nullptr;
}

void WdNpcActor::updateSpeed() { nav->speed = WdUtil::ValueFor(npc->rule->walkSpeed); }

void WdNpcActor::OnDead() {
    // The body stays for the length of the death clip before the pool takes it.
    run(goPooler->ReturnWithDelay(this, unitCore->GetAnimLen(WdUnitState::Death)));
    unitCore->OnDead();
}

void WdNpcActor::ReturnActor() { goPooler->Return(this); }

// --- Orders

Routine<> WdNpcActor::play(Ref<WdUnitAction> action) {
    switch (action->type) {
        case WdUnitActionType::Wait:
            npc->SetState(WdUnitState::Idle);
            // param1 is in milliseconds, so 1500 waits 1.5 s; dividing by 1000.0 keeps the
            // fraction.
            co_await seconds(action->param1 / 1000.0);
            break;
        case WdUnitActionType::Jump:
            co_await jump(action->param1);
            break;
        default:
            co_await Move(action);
    }
}

// Going back to Idle after each jump makes the next Jump a change of state again. With 0 times the
// order ends at once.
Routine<> WdNpcActor::jump(int times) {
    for (int i = 0; i < times; ++i) {
        npc->SetState(WdUnitState::Jump);
        co_await seconds(unitCore->GetAnimLen(WdUnitState::Jump));
        npc->SetState(WdUnitState::Idle);
    }
}

// --- The sign over the head

void WdNpcActor::RefreshTag() {
    const WdNpcQuestAlert::Type type = tag();
    if (type == WdNpcQuestAlert::Type::None) {
        questAlert->Hide();
    } else {
        questAlert->Show(type);
    }
}

// The order of the checks is the priority. A running script hides the sign, a quest decides alone
// whether it is satisfied or not, and the next script is asked for only without a quest. Scripts
// of a type below Event give no sign.
WdNpcQuestAlert::Type WdNpcActor::tag() const {
    using Type = WdNpcQuestAlert::Type;
    const Ref<WdIScriptPresenter> scripts = worldService->presenters->scripts();
    if (!scripts || scripts->isPlaying()) return Type::None;
    if (npc->quest) return npc->questSatisfied ? Type::QuestClear : Type::Quest;
    const Ref<RuleScript> next = scripts->GetScript(*npc);
    return next && next->type >= ScriptType::Event ? Type::Ready : Type::None;
}
