/*
 * Plays a list of orders one by one and lets a new list replace it at any moment, even from a
 * listener called by the loop itself. The turn number decides who may touch the shared list: a
 * loop that started with turn 4 gives up once it reads 5.
 */
#include "game/views/WdOrderQueue.hpp"

void WdOrderQueue::Boot(WdUnit& unit) {
    Clear();
    this->unit = &unit;
}

bool WdOrderQueue::Play(std::vector<Ref<WdUnitAction>> orders) {
    if (!unit || (orders.empty() && (!rules.emptyStops || unit->IsDead()))) return false;
    if (rules.canRefuse && ((current && current->irrevocable) || unit->state() == WdUnitState::Hurt))
        return false;
    Stop();
    this->orders = std::move(orders);
    // Stop has just raised turn, so the new loop gets a number that no earlier one holds.
    routine = host->run(loop(turn));
    return true;
}

void WdOrderQueue::Stop() {
    ++turn;
    orders.clear();
    current = nullptr;
    // The handle is emptied before the stop.
    std::exchange(routine, {}).stop();
}

void WdOrderQueue::Clear() {
    Stop();
    onActionStart.Clear();
    onActionDone.Clear();
    unit = nullptr;
}

bool WdOrderQueue::HasAction(WdUnitActionType type) const {
    return std::ranges::any_of(orders, [&](const auto& order) { return order->type == type; });
}

Routine<> WdOrderQueue::loop(int mine) {
    // Listeners may give new orders at any time; then this list is history.
    auto replaced = [this, mine] { return turn != mine; };
    while (!replaced() && !orders.empty() && !(rules.endsWithLife && unit->IsDead())) {
        const Ref<WdUnitAction> order = current = orders.front();
        onActionStart.Fire(order);
        if (replaced()) co_return;
        if (rules.callsStart && order->onStart) order->onStart();
        if (replaced()) co_return;
        co_await play(order);
        if (replaced()) co_return;
        onActionDone.Fire(order);
        if (replaced()) co_return;
        if (rules.callsDone && order->onDone) order->onDone();
        // Erased only now, so the order being played still counts in actions and HasAction.
        if (!replaced()) orders.erase(orders.begin());
    }
    if (!replaced()) current = nullptr;
}
