#pragma once
#include <map>

#include "game/presentation/WduUnitGauge.hpp"
#include "game/views/WdUnitDcPartyGate.hpp"
#include "game/world/WdEventBus.hpp"

class World;

/// Puts bars and labels over the units that the camera sees.
class WduUnitGaugePresenter : public Component {
    AutoWired<WorldService> worldService;
    AutoWired<GoPooler> goPooler;

  public:
    // Templates
    Ref<WduUnitHpGauge> moldEnemy, moldBoss, moldHero;
    Ref<WduBuildingWorkGauge> moldWork;
    Ref<WduPartyGateRewardLabel> moldGateRewardLabel;
    Ref<WduTotalBossHpGauge> totalBossHpGauge;

    Ref<World> world;
    std::map<WdUnitKey, Ref<WduUnitHpGauge>> gauges;
    std::map<WdUnitKey, Ref<WduBuildingWorkGauge>> workGauges;
    std::map<WdUnitKey, std::vector<Ref<WduPartyGateRewardLabel>>> partyGateLabels;

    void Boot(World& world);
    /// The names of what a gate promises, once the area is cleared.
    void AddPartyGateRewardLabel(WdObject& gate, const std::vector<WdUnitDcPartyGateRewardInfo>& infos);
    /// What a thing is, or where it leads. It goes as those names do.
    void AddSignLabel(WdObject& thing, SceneNode& sign, const std::string& words);
    void RemovePartyGateRewardLabel(WdObject& gate, bool easing);
    void onLate() override;
    void fields(rec::Fields& v) override;

  private:
    void OnUnitEnter(Ref<WdUnit> unit);
    void OnUnitExit(Ref<WdUnit> unit) { removeHpBar(unit->key()); }
    void AddUnitHpBar(WdUnit& unit);
    const Ref<WduUnitHpGauge>* moldFor(WdUnit& unit) const;
    void removeHpBar(WdUnitKey key);
    void AddWorkGauge(WdBuilding& building);
    void removeWorkGauge(WdBuilding& building);
    void refreshBossGauge();

    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { refreshBossGauge(); }
    void OnAreaTearDown(WdAreaKey area);
    void OnEnemyDead(Ref<WdEnemy> enemy);
    void OnResourceDead(Ref<WdResource> resource);
    void OnBuildingWorkStart(Ref<WdBuilding> building, Ref<WdBuildingWork> work);
    void OnBuildingWorkComplete(Ref<WdBuilding> building, Ref<WdBuildingWork> work);
    void OnBuildingActorReturn(Ref<WdBuilding> building);

    float unread = 0;  // 1 while something is told
};
