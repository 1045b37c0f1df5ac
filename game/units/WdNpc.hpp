#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdIActionActor.hpp"
#include "game/units/WdNpcEntity.hpp"
#include "game/units/WdQuestService.hpp"
#include "game/units/WdRecordUnit.hpp"

class StringBundleService;
struct RuleNpc;

class WdINpcActor : public WdIActionActor {
  public:
    virtual bool hasAction() const = 0;             // queued or running
    virtual bool hasSign() const { return false; }  // over the head, with something to tell
    /// No house and no tree would stand in front of him.
    virtual bool isSeenAt(WdVec place) const { return true; }
    virtual void OnHit(WdDamageSet& damages) = 0;
    virtual void OnQuestUpdate() = 0;
    virtual void SetFaceSide(WdUnitFaceSide side) = 0;
    virtual void WalkTo(WdVec to) = 0;
    virtual void LookAt(WdVec to) = 0;
    virtual void ReturnActor() = 0;
    virtual void TurnCollider(bool on) = 0;
};

/// Somebody who doesn't fight: stands, strolls or follows, and talks to the hero.
class WdNpc : public WdActingUnit<WdNpcEntity, WdINpcActor> {
    AutoWired<RuleService> ruleService;
    AutoWired<WdQuestService> questService;
    AutoWired<StringBundleService> sb;

    double nextQuestUpdated = 0;

  public:
    Ref<RuleNpc> rule;
    Ref<WdQuestEntity> quest;  // in progress, or none
    bool questSatisfied = false;
    Ref<WdINpcAI> ai;

    explicit WdNpc(Ref<WdNpcEntity> entity);
    ~WdNpc() override;
    void Boot(WdISharedRes& ws);
    void SetActor(Ref<WdINpcActor> actor);
    void RemoveActor();
    void RefreshQuest();

    WdUnitType type() const override { return WdUnitType::Npc; }
    std::string GetName() const override;

    WdUnitUse use() const override { return actor && actor->hasSign() ? WdUnitUse::Story : WdUnitUse::Work; }
    /// The hero comes and talks.
    void OnTarget(WdHero& hero) override;
    void OnTouch();
    void WalkTo(WdVec to) override;
    void SetFaceSide(WdUnitFaceSide side) override;
    void LookAt(WdVec to) override;
    void OnTick(const WdTime& time) override;
    void OnActionStart(WdUnitAction& action) {}
    void OnActionDone(WdUnitAction& action) {}
    /// A script removes it.
    void Kill() override;
};
