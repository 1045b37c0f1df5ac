#pragma once
// Generators that an area ticks before its units: resources that grow again, enemies of party floors.
#include <deque>

#include "game/area/WdAreaEntity.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdTime.hpp"

class RuleService;
class WdEnemy;
class WdEnemyService;
class WdNpc;
class WdResource;
class WdResourceService;
class WdISharedRes;
class WdUnit;
struct RuleAreaEnemy;
struct RulePartyBattleRoom;
struct RulePartySurvivalTheme;
struct IRuleAreaEnemies;

/// Through this pulsars add units to their area.
class WdUnitAgency {
  public:
    virtual ~WdUnitAgency() = default;
    virtual WdBluePrint& bp() = 0;
    virtual WdISharedRes& ws() = 0;
    virtual void AddEnemy(Ref<WdEnemy> enemy, bool needEventFire) = 0;
    virtual void AddNpc(Ref<WdNpc> npc, bool needEventFire) = 0;
    virtual void AddResource(Ref<WdResource> resource, bool needEventFire) = 0;
    virtual int AliveEnemyCount() const = 0;
};

class WdIAreaPulsar {
  public:
    virtual ~WdIAreaPulsar() = default;
    virtual void Boot(WdUnitAgency& agency) = 0;
    virtual void OnTick(const WdTime& time) = 0;
    /// Whether nothing more comes of it. Asking changes nothing.
    virtual bool IsDone() const = 0;
    virtual void Stop() = 0;
};

/// Lets the resources around one place grow again.
class WdAreaResourcePulsar : public Object, public WdIAreaPulsar {
    AutoWired<WdResourceService> resourceService;
    WdUnitAgency* agency = nullptr;  // the area, which owns this

  public:
    WdBpResource meta;
    Ref<WdAreaPulsarValue> value;

    WdAreaResourcePulsar(const WdBpResource& meta, Ref<WdAreaPulsarValue> value) : meta(meta), value(value) {}
    void Boot(WdUnitAgency& agency) override;
    void OnTick(const WdTime& time) override;
    bool IsDone() const override { return false; }
    void Stop() override {}
};

/// One enemy to come.
struct WdPartyGenSchedule {
    float time = 0;  // in the area's playTime
    int code = 0;
    WdVec pos;
};

/// Sends packs of enemies out of the cracks of a battle floor until enough came.
class WdPartyBattlePulsar : public Object, public WdIAreaPulsar {
    AutoWired<RuleService> ruleService;
    AutoWired<WdEnemyService> enemyService;

  public:
    Ref<WdAreaPulsarValue> value;
    Ref<WdISharedRes> ws;
    std::vector<Ref<WdUnit>> cracks;
    Ref<RulePartyBattleRoom> rule;
    std::deque<WdPartyGenSchedule> schedules;
    double nextScheduleCheck = 0;

    WdPartyBattlePulsar(Ref<WdISharedRes> ws, Ref<WdAreaPulsarValue> value) : value(value), ws(ws) {}
    void Boot(WdUnitAgency& agency) override;
    void OnTick(const WdTime& time) override;
    bool IsDone() const override;
    void Stop() override;

  private:
    bool ReadyCrack();
    bool NeedSchedule() const;
    void AddSchedule();
    std::vector<WdPartyGenSchedule> NewEnemies(const IRuleAreaEnemies& packs, float time);
    std::vector<int> GetEnemyCodesFromPack(const RuleAreaEnemy& pack) const;
    int GetEnemyCode(int code) const;
    void Generate();
};

/// Lets enemies rise beside the graves of a survival or boss floor until time is up or the boss fell.
class WdPartySurvivalPulsar : public Object, public WdIAreaPulsar {
    AutoWired<RuleService> ruleService;
    AutoWired<WdEnemyService> enemyService;

  public:
    Ref<WdAreaPulsarValue> value;
    Ref<WdISharedRes> ws;
    std::deque<WdPartyGenSchedule> schedules;
    std::vector<Ref<WdUnit>> graves;
    float boost = 1;
    int maximumEnemyCount = 0;

    WdPartySurvivalPulsar(Ref<WdISharedRes> ws, Ref<WdAreaPulsarValue> value, float boost = 1)
        : value(value), ws(ws), boost(boost) {}
    void Boot(WdUnitAgency& agency) override;
    void OnTick(const WdTime& time) override;
    bool IsDone() const override;
    void Stop() override;

  private:
    std::vector<WdPartyGenSchedule> BuildSchedule(const BpRoom& room, float duration);
};
