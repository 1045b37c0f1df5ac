#pragma once
#include "game/units/WdResource.hpp"
#include "game/views/WdThingActor.hpp"

/// View of something to dig or break.
class WdResourceActor : public WdThingActorOf<WdIResourceActor> {
  public:
    Ref<WdResource> resource;

    void Boot(WdResource& resource, WdUnitActorCore& core);
    /// It has grown while the player is there.
    void PlayBornAnim();

    void OnChangeState(WdUnitState from, WdUnitState to) override { WdThingActor::OnChangeState(from, to); }
    void OnHit(WdDamageSet& damages) override;
    void OnDead() override;

  protected:
    WdVec* recordPos() override { return resource ? &resource->entity->pos : nullptr; }
    void release() override;

  private:
    void OnAnimDone(WdUnitAnimInfo info);
    bool doingDead = false;
};
