/*
 * Runs a person who doesn't fight. Boot ties it to the shared resources and its rule and must come
 * before SetActor, which reads that rule to choose the AI. While there is an actor and no script
 * plays, each tick drives the AI and now and then looks at the quest. A talk begins with the hero:
 * OnTarget sends him walking, and the end of that walk calls OnTouch.
 */
#include "game/units/WdNpc.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdNpcAI.hpp"
#include "game/world/RuleService.hpp"

WdNpc::WdNpc(Ref<WdNpcEntity> entity) : WdActingUnit(entity) {}
WdNpc::~WdNpc() = default;

void WdNpc::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    state_ = WdUnitState::Idle;
    rule = ruleService->npc.at(code());
    RefreshQuest();
}

void WdNpc::SetActor(Ref<WdINpcActor> actor) {
    // Set before the AI boots, because the AI builds its tree on the actor's body.
    this->actor = actor;
    ai = WdNpcAIFactory::GetAI(rule->ai);
    if (ai) ai->Boot(*this);
}

void WdNpc::RemoveActor() {
    actor = nullptr;
    ai = nullptr;
}

std::string WdNpc::GetName() const { return sb->Get(str("npc.", code(), ".name")); }

// Moves one step per call: without a quest it looks for one, with one in progress it checks the
// conditions, and a quest in any other state is dropped, so its successor is found by the next
// call. The actor hears of it only when something changed.
void WdNpc::RefreshQuest() {
    bool satisfied = false, changed = true;
    if (!quest) {
        quest = questService->GetInProgressNpcQuest(code());
        changed = quest != nullptr;
    } else if (quest->state == WdQuestState::InProgress) {
        satisfied = questService->IsSatisfied(*quest);
        changed = satisfied != questSatisfied;
    } else {
        quest = nullptr;
    }
    questSatisfied = satisfied;
    if (changed && actor) actor->OnQuestUpdate();
}

void WdNpc::OnTick(const WdTime& time) {
    if (ws_->isScriptPlaying || !actor) return;
    if (ai) ai->OnTick(time);
    // Refreshed at 10, the quest waits until the timestamp is past 11.
    if (nextQuestUpdated >= time.timestamp) return;
    RefreshQuest();
    nextQuestUpdated = time.timestamp + 1;
}

void WdNpc::OnTarget(WdHero& hero) {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = key();
    walk->range = 1.5f;
    walk->onDone = [me = Ref<WdNpc>(this)] {
        if (me) me->OnTouch();
    };
    hero.PlayAction(walk);
}

void WdNpc::OnTouch() {
    auto talk = make<WdUnitAction>(WdUnitActionType::Talk);
    talk->target = key();
    talk->irrevocable = true;
    ws_->hero->PlayAction(talk);
}

void WdNpc::WalkTo(WdVec to) {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = to;
    PlayActions({walk});
}

void WdNpc::SetFaceSide(WdUnitFaceSide side) {
    if (actor) actor->SetFaceSide(side);
}
void WdNpc::LookAt(WdVec to) {
    if (actor) actor->LookAt(to);
}
// Only the actor is told; the person's record isn't touched here.
void WdNpc::Kill() {
    if (actor) actor->OnDead();
}
