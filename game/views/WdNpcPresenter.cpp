/*
 * Keeps one view for the people of the current area and refreshes their signs. PlayAll covers
 * those who are there already, and the born event those who come later; both go through PlayNpc.
 * The signs depend on scripts, materials and buildings, so events of these kinds end in
 * RefreshTags.
 */
#include "game/views/WdNpcPresenter.hpp"

#include "game/units/WdQuestService.hpp"
#include "game/views/WdNpcFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdNpcFactory);
REGISTER(WdNpcPresenter);

void WdNpcPresenter::Boot(World& world) {
    // The base gets the topic that WdNpcActor fires on its way into the pool.
    boot(world, world.eventBus->onNpcActorReturn);
    world.eventBus->onNpcBorn.Add(this, &WdNpcPresenter::OnNpcBorn);
    world.eventBus->onNpcRemoved.Add(this, &WdNpcPresenter::OnNpcRemoved);
    world.eventBus->onNpcQuestComplete.Add(this, &WdNpcPresenter::OnNpcQuestComplete);
    world.eventBus->onScriptPlayStart.Add(this, &WdNpcPresenter::OnScript);
    world.eventBus->onScriptPlayDone.Add(this, &WdNpcPresenter::OnScript);
    world.eventBus->onMaterialUpdate.Add(this, &WdNpcPresenter::RefreshTags);
    world.eventBus->onBuildingBorn.Add(this, &WdNpcPresenter::OnBuilding);
    world.eventBus->onBuildingDead.Add(this, &WdNpcPresenter::OnBuilding);
}

void WdNpcPresenter::PlayAll() {
    for (const auto& [no, npc] : WdArea::Units<WdNpc>(world->area->npcs)) PlayNpc(*npc);
}

void WdNpcPresenter::PlayNpc(WdNpc& npc) {
    add(worldService->presenters->unitFactory()->npcFactory().Generate(npc));
}

void WdNpcPresenter::OnNpcRemoved(Ref<WdNpc> npc) { goPooler->Return(cast<WdNpcActor>(npc->actor)); }

// Goes through the person rather than the view, since the quest state that the sign reads lives
// there. An owner who is not in this area is skipped.
void WdNpcPresenter::OnNpcQuestComplete(Ref<WdQuestEntity> quest) {
    if (Ref<WdNpc> owner = world->area->GetNpc(quest->owner)) owner->RefreshQuest();
}

void WdNpcPresenter::RefreshTags() {
    // Walks over a copy, so a change to actors during a refresh can't break the loop.
    for (const auto& actor : std::vector(actors)) actor->RefreshTag();
}
