#pragma once
// How enemies decide: one tree for each pattern, made of the nodes below.
#include "game/units/BehaviorTree.hpp"
#include "game/units/WdEnemy.hpp"

enum class WdEnemyAIPattern : int;

struct WdEnemyAIFactory {
    /// None for an unknown pattern.
    static Ref<WdIEnemyAI> GetAI(WdEnemyAIPattern pattern);
};

/// Nodes for trees of enemies.
class WdEnemyBTBE : public BTBuilder<WdEnemyBTBE> {
  public:
    /// Has noticed the hero, or sees it in its radar.
    WdEnemyBTBE& ECInRadar(WdEnemy& enemy, std::string name = "InRadar");
    WdEnemyBTBE& ECInAttackRange(WdEnemy& enemy, std::string name = "InAttackRange");
    WdEnemyBTBE& ECCloseEnough(WdEnemy& enemy, std::string name = "CloseEnough");
    WdEnemyBTBE& BTCInSight(WdEnemy& enemy, std::string name = "InSight");
    WdEnemyBTBE& EATrace(WdEnemy& enemy, std::string name = "Trace");
    WdEnemyBTBE& EAStop(WdEnemy& enemy, std::string name = "Stop");
    WdEnemyBTBE& EAttack(WdEnemy& enemy, WdUnitActionType type, bool checkRange);
};

/// Parts that several patterns share, for `splice`.
struct WdEnemyAISubTree {
    /// The highest skill that is ready, the basic attack last.
    static std::function<void(WdEnemyBTBE&)> Attack(WdEnemy& enemy, bool checkRange);
    /// Fights what is close, walks to a hero it knows of.
    static std::function<void(WdEnemyBTBE&)> Trace(WdEnemy& enemy);
};
