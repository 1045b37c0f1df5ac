#pragma once
#include <deque>

#include "game/views/WdDropActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

/// Shows what lies on the ground. What is dropped now pops out of where it comes from.
template <class Actor, class Unit>
class WdDropPresenter : public WdUnitPresenter<Actor, Unit> {
  public:
    /// None for something that can't be shown.
    virtual Ref<Actor> Play(Unit& drop) = 0;
    void OnBorn(WdVec from, Ref<Unit> drop) {
        if (const Ref<Actor> actor = Play(*drop)) actor->PlayPop(from, drop->pos());
    }
};

/// Tells of rare materials too, one after the other.
class WdDropMaterialPresenter : public WdDropPresenter<WdDropMaterialActor, WdDropMaterial> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    Ref<WdDropMaterialActor> Play(WdDropMaterial& mat) override;
    void OnDropMaterialDead(Ref<WdDropMaterial> mat);

  private:
    Routine<> alert();
    std::deque<Ref<WdDropMaterialEntity>> toAlert;
};

class WdDropItemPresenter : public WdDropPresenter<WdDropItemActor, WdDropItem> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    Ref<WdDropItemActor> Play(WdDropItem& item) override;
};
