#pragma once
#include "game/views/WdNpcActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

/// Shows the people of an area and keeps the signs over their heads true.
class WdNpcPresenter : public WdUnitPresenter<WdNpcActor, WdNpc> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    void PlayNpc(WdNpc& npc);
    void OnNpcBorn(Ref<WdNpc> npc) { PlayNpc(*npc); }
    void OnNpcRemoved(Ref<WdNpc> npc);
    void OnNpcQuestComplete(Ref<WdQuestEntity> quest);
    void OnScript(Ref<RuleScript> script) { RefreshTags(); }
    void OnBuilding(Ref<WdBuilding> building) { RefreshTags(); }
    void RefreshTags();
};
