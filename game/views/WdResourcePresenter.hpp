#pragma once
#include "game/views/WdResourceActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

/// Shows what can be dug and broken in an area.
class WdResourcePresenter : public WdUnitPresenter<WdResourceActor, WdResource> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    Ref<WdResourceActor> PlayResource(WdResource& resource);
    void OnResourceBorn(Ref<WdResource> resource);
    void OnResourceDead(Ref<WdResource> resource);
};
