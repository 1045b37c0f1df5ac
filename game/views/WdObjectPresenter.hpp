/*
 * Ties objects to their views, with PlayObject as the common way in for old and new ones.
 */
#pragma once
#include "game/views/WdObjectActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

/// Shows the things of an area.
class WdObjectPresenter : public WdUnitPresenter<WdObjectActor, WdObject> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    void PlayObject(WdObject& obj);
    void OnObjectBorn(Ref<WdObject> obj) { PlayObject(*obj); }
};
