#pragma once
#include "game/units/WdNpc.hpp"
#include "game/views/WdWalkerActor.hpp"

class SpriteRenderer;
class WorldService;

/// The sign over the head of somebody who has something to say.
class WdNpcQuestAlert : public Component {
  public:
    enum class Type { None, Ready, Quest, QuestClear };

    // Authored
    Ref<SceneNode> anchor;  // bobs
    Ref<SpriteRenderer> icon;
    Ref<Sprite> ready, inProgress, satisfied;

    void Show(Type type);
    void Hide() { node().setActive(false); }
    void fields(rec::Fields& v) override;

  private:
    Routine<> Bounce();
    Handle<> bounceRoutine;
};

/// View of a person of the village or the theatre.
class WdNpcActor : public WdWalkerActorOf<WdINpcActor, WdNpc> {
    AutoWired<WorldService> worldService;

  public:
    Ref<WdNpc> npc;
    Ref<WdNpcQuestAlert> questAlert;

    void Boot(WdNpc& npc, WdUnitActorCore& core);
    /// No house and no tree stands in front of that place.
    static bool IsInSight(WdVec place);
    /// Shows the sign that fits: a quest comes before a story, and nobody waves while a script plays.
    void RefreshTag();

    Ref<WdUnit> unit() const override { return npc; }
    bool hasAction() const override { return !orders->actions().empty(); }
    bool hasSign() const override { return questAlert->node().active(); }
    bool isSeenAt(WdVec place) const override { return IsInSight(place); }
    void OnHit(WdDamageSet& damages) override { unitCore->Flash(); }
    void OnDead() override;
    void OnQuestUpdate() override { RefreshTag(); }
    void ReturnActor() override;

    void OnGoingIntoPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void updateSpeed() override;

  private:
    Routine<> play(Ref<WdUnitAction> action);
    Routine<> jump(int times);
    WdNpcQuestAlert::Type tag() const;
};
