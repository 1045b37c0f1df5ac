#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdPetActor.hpp"

class WdPetFactory : public WdCoreFactory {
  public:
    /// None for a code without a core.
    Ref<WdPetActor> Generate(WdPet& pet) { return newActor<WdPetActor>(pet); }
};
