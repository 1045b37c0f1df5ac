/*
 * Binds a part to its unit and gives it what the parts share: the core above it, the season and a
 * walk to the unit. Boot stores the unit before it calls OnBoot, so overrides can already use it
 * there.
 */
#include "game/views/WdUnitCoreDecorator.hpp"

#include <ctime>

#include "game/units/WdHero.hpp"
#include "game/views/WdUnitActorCore.hpp"

void WdUnitCoreDecorator::Boot(WdUnit& unit) {
    this->unit = &unit;
    OnBoot();
}

WdUnitActorCore& WdUnitCoreDecorator::core() const { return need(node().getInParents<WdUnitActorCore>()); }

WdSeasonalEventType WdUnitCoreDecorator::GetSeasonalEvent() {
    const std::time_t now = std::time_t(Time::unixNow());
    // tm_mon counts from 0, so 9 is October and 11 is December.
    switch (std::localtime(&now)->tm_mon) {
        case 9:
            return WdSeasonalEventType::Halloween;
        case 11:
            return WdSeasonalEventType::Christmas;
        default:
            return WdSeasonalEventType::None;
    }
}

std::string WdUnitCoreDecorator::GetAnimPostfix() {
    switch (GetSeasonalEvent()) {
        case WdSeasonalEventType::Halloween:
            return "_HW";
        case WdSeasonalEventType::Christmas:
            return "_XM";
        default:
            return "";
    }
}

void WdUnitCoreDecorator::walkHere(WdHero& hero, float range, std::function<void()> onDone) {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = unit->key();
    walk->range = range;
    walk->onDone = std::move(onDone);
    hero.actor->PlayActions({walk});
}
