#pragma once
// A popup is a pooled template with a Canvas, a CanvasGroup and a class derived from one of these on its
// root.
#include "game/app/GoPooler.hpp"
#include "game/app/PopupPanelEaser.hpp"

class Button;

class PopupBase : public GoItem, public IPopupPanel {
  public:
    Canvas* canvas() const override { return canvas_; }
    UiRect* rt() const override { return rt_; }
    bool isShown() const override { return isShown_; }
    int GetKey() const override { return 0; }

    /// Opens it: OnDisplay, Show, and OnSelect a frame later.
    void Display(const PopupParam& param) override;
    void Refresh() override {}
    virtual void OnDisplay(const PopupParam& param) {}
    virtual void OnHide();
    /// Made once.
    virtual Ref<PopupPanelEaser> GetPopupEaser();
    virtual void Show();
    bool CanHide() const;
    bool Hide() override;
    /// Gives the focus to its first button.
    virtual void OnSelect();
    void OnBack() override;
    void OnTop() override;
    void OnNavigate(Ref<UiRect> item) override {}
    Component& GetMono() override { return *this; }
    Routine<> WaitForClose() override;
    void RestoreButtons();

    /// Takes its parts and hides itself; derived classes call it first.
    void onCreate() override;

  protected:
    Ref<PopupPanelEaser> easer;

  private:
    Ref<Canvas> canvas_;
    Ref<UiRect> rt_;
    bool isShown_ = false;
    Ref<SceneNode> lastFocused;                         // while it is covered
    std::vector<std::pair<Ref<Button>, bool>> buttons;  // and whether they were enabled
};

/// With a black panel behind it that closes it.
class PopupBaseBP : public PopupBase, public BlackPanelObserver {
  public:
    void OnDisplay(const PopupParam& param) override;
    void Show() override;
    bool Hide() override;
    void OnClickBlackPanel() override { Hide(); }
    /// Only the topmost popup takes the back key, and none while an alert is open.
    void OnAndroidBack() override;
    float QueryBlackPanelAlpha() const override { return 0.8f; }
    Ref<CanvasGroup> QueryBlackTargetPanel() const override { return panel; }
    void onCreate() override;

  protected:
    Ref<CanvasGroup> panel;
    Ref<HitTester> raycaster;
};
