#pragma once
#include "game/worldui/WduAlerts.hpp"
#include "game/worldui/WduDashboard.hpp"
#include "game/worldui/WduPopups.hpp"

class WduDamageBox;
class WduGamePad;
class WduShortcuts;
class WduTouchPad;
class WduUnitGaugePresenter;

/// What the world scene has on the screen. All of it is in the template "UI/World/Ui".
class WduUIPresenter : public Component {
  public:
    Ref<WduTouchPad> touchPad;  // both pads are booted by who steers the hero
    Ref<WduGamePad> gamePad;
    Ref<WduShortcuts> shortcuts;
    Ref<WduDashboard> dashboard;
    Ref<WduDamageBox> damageBox;
    Ref<WduPopups> popups;
    Ref<WduAlerts> alerts;
    Ref<WduUnitGaugePresenter> gaugePresenter;
    Ref<World> world;

    /// Boots what there is of it.
    void Boot(World& world);
    void fields(rec::Fields& v) override;
};
