#pragma once
#include "game/views/WdPetActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

/// Shows the hero's pets. They stay out of the theatre and of the training gym.
class WdPetPresenter : public WdUnitPresenter<WdPetActor, WdPet> {
  public:
    void Boot(World& world);
    void PlayAll() override;
    void PlayPet(WdPet& pet);
    void RemoveAll() { OnAreaTearDown({}); }
    void OnNewPet(Ref<WdPet> pet) { PlayPet(*pet); }
    void OnAreaEnd(WdAreaKey from, WdAreaKey to);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) override;

  private:
    /// They come with the hero, out of the same gate.
    void place(Ref<WdUnit> gate);
};
