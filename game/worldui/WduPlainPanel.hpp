#pragma once
#include "game/app/PopupPanelEaser.hpp"

/// A panel that only shows something: it takes no focus, stands on no stack and may come and go at any time.
class WduPlainPanel : public Component, public IPopupPanel {
  public:
    Canvas* canvas() const override { return canvas_; }
    UiRect* rt() const override { return rt_; }
    bool isShown() const override { return isShown_; }
    void Display(const PopupParam& param = {}) override;
    /// Never refuses.
    bool Hide() override;
    Component& GetMono() override { return *this; }
    Routine<> WaitForClose() override;
    void OnBack() override {}
    void OnTop() override {}
    void OnNavigate(Ref<UiRect> item) override {}
    void onCreate() override;

  private:
    Ref<Canvas> canvas_;
    Ref<UiRect> rt_;
    Ref<PopupPanelEaser> easer;
    bool isShown_ = false;
};
