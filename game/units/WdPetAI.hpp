#pragma once
#include "game/units/BehaviorTree.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/WdRandom.hpp"

enum class WdPetAIPattern : int;

/// Stands still and shoots.
class WdPetAICannon : public WdIPetAI {
  public:
    Ref<BehaviorTree> tree;
    Ref<WdPet> pet;

    void Boot(WdPet& pet) override;
    void OnTick(const WdTime& time) override { tree->Tick(); }

  protected:
    BTStatus Attack();
};

/// Keeps near its owner, fights what the main hero sees and strolls ahead of the owner otherwise.
class WdPetAIDefault : public WdPetAICannon {
  public:
    Ref<WdHero> hero;  // the owner
    WdRandom random{0};
    double lastPatrol = 0, lastHarness = 0;
    int harnessLength = 4;

    void Boot(WdPet& pet) override;

  private:
    BTStatus Harness();
    BTStatus Trace();
    BTStatus Patrol();
    bool isFirstPet() const { return pet->code() == 1; }
    int harness() const { return isFirstPet() ? harnessLength : harnessLength * 2; }
    float leash() const;
    void MoveToRandomPosition();
};

struct WdPetAIFactory {
    /// None for an unknown pattern: such a pet stands still.
    static Ref<WdIPetAI> GetAI(WdPetAIPattern pattern);
};
