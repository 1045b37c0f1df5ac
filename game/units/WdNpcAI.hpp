#pragma once
#include "game/units/BehaviorTree.hpp"
#include "game/units/WdNpc.hpp"

enum class WdNpcAIPattern : int;

class WdNpcTreeAI : public WdINpcAI {
  public:
    Ref<BehaviorTree> tree;
    Ref<WdNpc> npc;
    bool isPaused = false;

    void OnTick(const WdTime& time) override;
    void Pause() override { isPaused = true; }
    void Resume() override { isPaused = false; }

  protected:
    void use(WdNpc& npc, BehaviorTreeBuilder& decisions);
};

/// Strolls in its room and stands about.
class WdNpcAIRandomWalk : public WdNpcTreeAI {
  public:
    void Boot(WdNpc& npc) override;
    /// An inner cell of the room in which the person stands, or of the nearest one.
    static WdVec GetRandomPosition(WdNpc& npc);
};

/// Comes after the hero.
class WdNpcAIFollow : public WdNpcTreeAI {
  public:
    void Boot(WdNpc& npc) override;
};

struct WdNpcAIFactory {
    static Ref<WdINpcAI> GetAI(WdNpcAIPattern pattern);
};
