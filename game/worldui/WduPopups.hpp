#pragma once
#include <map>

#include "game/app/PopupBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdAreaKey.hpp"

class World;
class WorldService;

/// Opens the popups of the world by their kind and keeps them on a stack. While one is open the HUD is
/// hidden. A popup is one of the children, or the template "UI/Popups/" and the name of its kind, made when
/// it is first opened. A kind without either is opened and closed at once.
class WduPopups : public Component, public WduIPopups {
  public:
    AutoWired<WorldService> worldService;
    std::map<WduPopupType, Ref<IPopupPanel>> popups;
    std::vector<Ref<IPopupPanel>> opened;  // the last one on top

    void Boot(World& world);

    void OpenPopup(WduPopupType type, PopupParam param = {}) override;
    /// Until it has closed. The popup doesn't depend on who waits.
    Routine<> OpenPopupWait(WduPopupType type, PopupParam param = {}) override;

    Ref<IPopupPanel> GetTop() const { return opened.empty() ? nullptr : opened.back(); }
    int GetTopKey() const { return opened.empty() ? 0 : opened.back()->GetKey(); }
    bool IsOpened(WduPopupType type) const;
    /// Closes all. One in the middle of its animation stays, but isn't on the stack any more.
    void HideAll();
    /// How a run ends here: in the party world it has a popup of its own.
    WduPopupType GetWrapUpPopupKey() const;
    /// None when the kind has no popup.
    template <class T>
    Ref<T> GetPopup(WduPopupType type) {
        return cast<T>(find(type));
    }
    /// Shakes the whole layer, `wave` times and back.
    void PlayShake(float magnitude, float duration, int wave, bool scaleDown);

    void onCreate() override;

  private:
    Ref<IPopupPanel> find(WduPopupType type);
    Routine<> open(WduPopupType type, PopupParam param);
    Routine<> hideOnceShown(Ref<IPopupPanel> panel);
    void wrapUpDeadHero();

    void OnAreaTearDown(WdAreaKey key) { HideAll(); }
    void OnHeroDead();
    void OnCommonAlertStart();
    void OnCommonAlertEnd();
    void OnShowAlert(WduAlertType type);
    void OnHideAlert(WduAlertType type);
    void OnButtonMenu(bool canMove);

    Ref<World> world;
    Handle<> shakeRoutine;
};
