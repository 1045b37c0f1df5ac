#pragma once
#include "game/units/BehaviorTree.hpp"
#include "game/units/WdCellsAhead.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdUnit.hpp"

/// Keeps a helper on a leash around the main hero, fights what comes near and strolls ahead otherwise.
class WdHelperDefaultAI : public WdIHelperAI {
  public:
    Ref<BehaviorTree> tree;
    Ref<WdHero> me, mainHero;
    WdRandom random{0};
    double lastPatrol = 0, lastHarness = 0;
    float harnessLength = 3;
    float harnessLengthMax = 4;  // while the main hero aims at an enemy
    float harnessLengthMin = 3;

    WdHelperDefaultAI();
    ~WdHelperDefaultAI() override;
    void Boot(WdHero& helper) override;
    void OnTick(const WdTime& time) override;

    BTStatus Harness();
    BTStatus Attack();
    BTStatus Trace();
    BTStatus Patrol();
    WdVec GetRandomPosition(int r) { return RandomCellAhead(*mainHero, r, 0, random); }

  private:
    bool mainHeroFights() const;
    float GetLengthToMainHero(const WdUnit& unit) const;
    void MoveToRandomPosition();
    Ref<WdEnemy> findEnemyToTrace() const;
};
