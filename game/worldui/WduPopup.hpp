#pragma once
#include "game/app/PopupBase.hpp"
#include "game/base/BeanContainer.hpp"

class World;
class WorldService;

/// A popup of the world. It comes up over the popup that it covers and dims all that lies beneath.
///
/// Its template is "UI/Popups/" and the name of its kind; nothing else has to know of it.
class WduPopup : public PopupBaseBP {
  public:
    AutoWired<WorldService> worldService;

    /// False: it can't be opened with this, and nothing happens.
    virtual bool Accepts(const PopupParam& param) const { return true; }
    void Display(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    /// The pad begins with the first thing to choose, not with the cross.
    void OnSelect() override;
    /// The list that the part belongs to brings it into view.
    void OnNavigate(Ref<UiRect> item) override;
    /// For its close button.
    void OnClickHide();
    void OnClickClose() { OnClickHide(); }

  protected:
    Ref<World> world() const;
    /// The rectangle of the popup that lies on top now, or none.
    Ref<UiRect> covered() const;
    /// Buttons that decide something, or take money or goods, ask this first. False while the popup opens,
    /// and for who hasn't read it yet.
    bool MayTake(const std::string& sound = "click") const;

  private:
    double openedAt = 0;
};
