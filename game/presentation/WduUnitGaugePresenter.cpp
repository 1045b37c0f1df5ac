#include "game/presentation/WduUnitGaugePresenter.hpp"

#include "engine/ui/Canvas.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/presentation/WdCamMask.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdUnitDcPartyGate.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduUnitGaugePresenter);

void WduUnitGaugePresenter::fields(rec::Fields& v) {
    v("moldEnemy", moldEnemy)("moldBoss", moldBoss)("moldHero", moldHero)("moldWork", moldWork)(
        "moldGateRewardLabel", moldGateRewardLabel)("totalBossHpGauge", totalBossHpGauge);
}

void WduUnitGaugePresenter::Boot(World& world) {
    this->world = &world;
    WdUnitRadar& radar = *worldService->presenters->mainCam()->radar;
    radar.onUnitEnter().Add(this, &WduUnitGaugePresenter::OnUnitEnter);
    radar.onUnitExit().Add(this, &WduUnitGaugePresenter::OnUnitExit);
    WdEventBus& bus = *world.eventBus;
    bus.onAreaStart.Add(this, &WduUnitGaugePresenter::OnAreaStart);
    bus.onAreaTearDown.Add(this, &WduUnitGaugePresenter::OnAreaTearDown);
    bus.onEnemyDead.Add(this, &WduUnitGaugePresenter::OnEnemyDead);
    bus.onResourceDead.Add(this, &WduUnitGaugePresenter::OnResourceDead);
    bus.onBuildingWorkStart.Add(this, &WduUnitGaugePresenter::OnBuildingWorkStart);
    bus.onBuildingWorkComplete.Add(this, &WduUnitGaugePresenter::OnBuildingWorkComplete);
    bus.onBuildingActorReturn.Add(this, &WduUnitGaugePresenter::OnBuildingActorReturn);
    refreshBossGauge();
}

/// Nobody reads bars while something is told, and they go with the picture when the view fades.
void WduUnitGaugePresenter::onLate() {
    if (!world) return;
    constexpr float fadeTime = 0.25f;
    const float step = Time::realDt / fadeTime, to = world->isScriptPlaying ? 1 : 0;
    unread += std::clamp(to - unread, -step, step);
    get<CanvasGroup>()->alpha =
        (1 - unread) * (1 - worldService->presenters->mainCam()->blackMask->opacity());
}

// --- What the camera sees

void WduUnitGaugePresenter::OnUnitEnter(Ref<WdUnit> unit) {
    constexpr int shown = int(WdUnitType::Enemy) | int(WdUnitType::Resource) | int(WdUnitType::Hero) |
                          int(WdUnitType::Building);
    if (!(int(unit->type()) & shown)) return;
    if (Ref<WdBuilding> building = WdUnitUtil::ToBuilding(unit);
        building && !workGauges.contains(unit->key())) {
        if (!building->entity->works.empty()) AddWorkGauge(*building);
        return;
    }
    AddUnitHpBar(*unit);
}

const Ref<WduUnitHpGauge>* WduUnitGaugePresenter::moldFor(WdUnit& unit) const {
    if (unit.type() == WdUnitType::Hero) return &moldHero;
    const Ref<WdEnemy> enemy = WdUnitUtil::ToEnemy(Ref<WdUnit>(&unit));
    if (!enemy) return &moldEnemy;
    // The total gauge stands for bosses, unless there are several.
    if (enemy->entity->boss)
        return world->area->profile->areaType == WdAreaType::MultiBoss ? &moldBoss : nullptr;
    return world->area->key().IsParty() ? nullptr : &moldEnemy;
}

void WduUnitGaugePresenter::AddUnitHpBar(WdUnit& unit) {
    if (unit.IsDead() || gauges.contains(unit.key())) return;
    const Ref<WduUnitHpGauge>* mold = moldFor(unit);
    if (!mold) return;
    if (auto gauge = goPooler->Get(*mold, &node())) {
        gauge->Display(unit);
        gauges[unit.key()] = gauge;
    }
}

void WduUnitGaugePresenter::removeHpBar(WdUnitKey key) {
    if (auto gauge = gauges.extract(key)) goPooler->Return(gauge.mapped());
}

void WduUnitGaugePresenter::OnEnemyDead(Ref<WdEnemy> enemy) {
    runAfter(0.2, [this, key = enemy->key()] { removeHpBar(key); });
}
void WduUnitGaugePresenter::OnResourceDead(Ref<WdResource> resource) {
    runAfter(0.2, [this, key = resource->key()] { removeHpBar(key); });
}

// --- Work

void WduUnitGaugePresenter::AddWorkGauge(WdBuilding& building) {
    if (auto gauge = goPooler->Get(moldWork, &node())) {
        gauge->Display(building);
        workGauges[building.key()] = gauge;
    }
}

void WduUnitGaugePresenter::removeWorkGauge(WdBuilding& building) {
    if (auto gauge = workGauges.extract(building.key())) goPooler->Return(gauge.mapped());
}

void WduUnitGaugePresenter::OnBuildingWorkStart(Ref<WdBuilding> building, Ref<WdBuildingWork>) {
    if (!workGauges.contains(building->key())) AddWorkGauge(*building);
}
void WduUnitGaugePresenter::OnBuildingWorkComplete(Ref<WdBuilding> building, Ref<WdBuildingWork>) {
    removeWorkGauge(*building);
}
void WduUnitGaugePresenter::OnBuildingActorReturn(Ref<WdBuilding> building) { removeWorkGauge(*building); }

// --- Bosses

void WduUnitGaugePresenter::refreshBossGauge() {
    if (!world->area) return;
    const WdAreaType type = world->area->profile->areaType;
    if (type != WdAreaType::Boss && type != WdAreaType::MultiBoss) return;
    std::vector<Ref<WdEnemy>> bosses;
    for (const auto& [no, enemy] : world->area->enemies)
        if (enemy->entity->boss) bosses.push_back(enemy);
    if (!bosses.empty()) totalBossHpGauge->Display(std::move(bosses));
}

/// The camera's radar forgets its units without a word; heroes come along.
void WduUnitGaugePresenter::OnAreaTearDown(WdAreaKey) {
    totalBossHpGauge->Hide();
    std::erase_if(gauges, [&](const auto& entry) {
        const bool stays = entry.first.type != WdUnitType::Hero;
        if (stays) goPooler->Return(entry.second);
        return stays;
    });
}

// --- Gates

void WduUnitGaugePresenter::AddPartyGateRewardLabel(WdObject& gate,
                                                    const std::vector<WdUnitDcPartyGateRewardInfo>& infos) {
    RemovePartyGateRewardLabel(gate, false);
    auto& labels = partyGateLabels[gate.key()];
    if (!world->area->IsCleared()) return;
    for (const auto& info : infos) {
        if (info.reward.type != WdRewardType::Skill) continue;
        auto label = goPooler->Get(moldGateRewardLabel, &node());
        if (!label) return;
        label->Display(info.target->node(), info.reward, {0, -50});
        labels.push_back(label);
    }
}

void WduUnitGaugePresenter::AddSignLabel(WdObject& thing, SceneNode& sign, const std::string& words) {
    RemovePartyGateRewardLabel(thing, false);
    const auto label = goPooler->Get(moldGateRewardLabel, &node());
    label->Display(sign, words, {});
    partyGateLabels[thing.key()].push_back(label);
}

void WduUnitGaugePresenter::RemovePartyGateRewardLabel(WdObject& gate, bool easing) {
    auto labels = partyGateLabels.find(gate.key());
    if (labels == partyGateLabels.end()) return;
    for (const auto& label : std::exchange(labels->second, {})) label->Hide(easing);
}
