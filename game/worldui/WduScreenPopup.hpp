#pragma once
#include "game/app/Panels.hpp"
#include "game/app/WduUnlockBg.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduPopup.hpp"

/// A popup that fills the screen: a blind comes down, the backdrop appears, then what is on it. It goes the
/// same way back.
class WduScreenPopup : public PopupBase {
  public:
    AutoWired<WorldService> worldService;
    Ref<TransitionPanel> transitionPanel;
    Ref<WduUnlockBg> background;
    Ref<CanvasGroup> anchor;  // all that is on it

    void OnDisplay(const PopupParam& param) override;
    /// It has gone only later.
    bool Hide() override;
    void OnHide() override;
    void OnClickHide();
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  protected:
    /// The stage is set.
    virtual void OnAppear() = 0;
    Ref<World> world() const { return worldService->world; }

  private:
    Routine<> appear();
    Routine<> disappear();
    Handle<> easing;
    bool closing = false;
};
