/*
 * Passes the world on to the parts of the screen in a fixed order when the scene boots.
 */
#include "game/worldui/WduUIPresenter.hpp"

#include "game/presentation/WduGamePad.hpp"
#include "game/presentation/WduTouchPad.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/world/World.hpp"
#include "game/worldui/WduDamageBox.hpp"
#include "game/worldui/WduShortcuts.hpp"

REGISTER(WduUIPresenter);

void WduUIPresenter::Boot(World& world) {
    this->world = &world;
    // A part that isn't set is skipped, so a template may leave some out. The world member is
    // already set when the first of them boots.
    if (dashboard) dashboard->Boot(world);
    if (shortcuts) shortcuts->Boot(world);
    if (damageBox) damageBox->Boot(world);
    if (popups) popups->Boot(world);
    if (alerts) alerts->Boot(world);
    if (gaugePresenter) gaugePresenter->Boot(world);
}

void WduUIPresenter::fields(rec::Fields& v) {
    v("touchPad", touchPad)("gamePad", gamePad)("shortcuts", shortcuts)("dashboard", dashboard)(
        "damageBox", damageBox)("popups", popups)("alerts", alerts)("gaugePresenter", gaugePresenter);
}
