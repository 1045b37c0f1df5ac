#pragma once
#include <map>

#include "game/app/PopupBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdAreaKey.hpp"

class World;

/// Short messages over the game and its popups. An alert is one of the children.
class WduAlerts : public Component, public WduIAlerts {
  public:
    std::map<WduAlertType, Ref<IPopupPanel>> Alerts;
    Ref<SceneNode> notices;  // has more of them, which lie under the popups
    std::vector<Ref<IPopupPanel>> opened;
    /// An alert is shown; it has gone. The latter may come twice for one.
    EventBusTopic<WduAlertType> onShow, onHide;

    void Boot(World& world);
    /// System and Default take a std::string, Material a Ref<WdDropMaterialEntity>, Craft a code.
    void OpenAlert(WduAlertType type, PopupParam param = {}) override;
    Routine<> OpenAlertWait(WduAlertType type, PopupParam param = {}) override;
    void HideAll();
    template <class T>
    Ref<T> GetAlert(WduAlertType type) const {
        auto found = Alerts.find(type);
        return found == Alerts.end() ? nullptr : cast<T>(found->second);
    }

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void add(SceneNode& layer);
    Routine<> open(WduAlertType type, PopupParam param);
    void OnAreaTearDown(WdAreaKey key) { HideAll(); }
};
