#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/PopupPanelEaser.hpp"
#include "game/app/WdInputService.hpp"

/// Tells in the tutorial how to act on what the hero faces: with keys, pad or finger. Who shows it calls it
/// directly.
class WduTutorialMessage : public Component, public IPopupPanel {
  public:
    /// The line that suits what the player steers with.
    static std::string Hint();

    Canvas* canvas() const override { return canvas_; }
    UiRect* rt() const override { return rt_; }
    bool isShown() const override { return isShown_; }
    void Display(const PopupParam& param = {}) override;
    bool Hide() override;
    void Refresh() override;
    Component& GetMono() override { return *this; }
    Routine<> WaitForClose() override;
    void OnBack() override {}
    void OnTop() override {}
    void OnNavigate(Ref<UiRect> item) override {}
    int GetKey() const override { return 0; }
    void onCreate() override;

  private:
    Ref<Canvas> canvas_;
    Ref<UiRect> rt_;
    Ref<Text> text;
    Ref<PopupPanelEaser> easer;
    bool isShown_ = false;
};
