#pragma once
#include "engine/scene/Component.hpp"
#include "game/world/WdUnit.hpp"

/// What a view has been ordered to do, one order after the other.
class WdOrderQueue : public Object {
  public:
    /// How the kinds of views differ.
    struct Rules {
        bool emptyStops = false;  // an empty list ends what a living unit does; else it is ignored
        bool canRefuse = true;    // while the current order is irrevocable or the unit is hurt
        bool callsStart = false, callsDone = true;  // of the orders themselves
        bool endsWithLife = false;
    };
    using Player = std::function<Routine<>(Ref<WdUnitAction>)>;

    EventBusTopic<Ref<WdUnitAction>> onActionStart, onActionDone;

    /// `host` runs the orders, `play` carries one out.
    WdOrderQueue(Component& host, Rules rules, Player play)
        : host(&host), rules(rules), play(std::move(play)) {}
    /// For a new unit.
    void Boot(WdUnit& unit);
    /// Replaces all orders; false: refused. What is replaced never gets done.
    bool Play(std::vector<Ref<WdUnitAction>> orders);
    void Stop();
    /// The view goes back to its pool.
    void Clear();

    const Ref<WdUnitAction>& currentAction() const { return current; }
    const std::vector<Ref<WdUnitAction>>& actions() const { return orders; }
    bool HasAction(WdUnitActionType type) const;

  private:
    Routine<> loop(int turn);

    Ref<Component> host;
    Rules rules;
    Player play;
    Ref<WdUnit> unit;
    std::vector<Ref<WdUnitAction>> orders;
    Ref<WdUnitAction> current;
    Handle<> routine;
    int turn = 0;  // grows with every new list, so that a replaced one leaves it alone
};
