#pragma once
#include "game/app/PopupBase.hpp"
#include "game/base/BeanContainer.hpp"

class ScrollView;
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
    /// For its close button.
    void OnClickHide();
    void OnClickClose() { OnClickHide(); }

  protected:
    Ref<World> world() const;
    /// The rectangle of the popup that lies on top now, or none.
    Ref<UiRect> covered() const;
    /// Brings a part of a list into view.
    void scrollTo(ScrollView& view, const UiRect& item);

  private:
    Handle<> scrollRoutine;
};
