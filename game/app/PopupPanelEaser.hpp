#pragma once
// How popups come and go, in real time.
#include "game/app/IPopupPanel.hpp"

class PopupPanelEaser : public Object {
  public:
    using Action = std::function<void()>;
    virtual void Show() = 0;
    virtual void Hide(Action onDone) = 0;
    /// Meanwhile the popup can't be hidden.
    virtual bool IsWorking() const = 0;
};

/// At once.
class PopupPanelEaserDefault : public PopupPanelEaser {
  public:
    explicit PopupPanelEaserDefault(Ref<IPopupPanel> target) : target(target) {}
    void Show() override;
    void Hide(Action onDone) override;
    bool IsWorking() const override { return false; }

  protected:
    Ref<IPopupPanel> target;
};

/// Stays for a while after it was hidden: long enough for an animation of its own.
class PopupPanelEaserDelay : public PopupPanelEaserDefault {
  public:
    PopupPanelEaserDelay(Ref<IPopupPanel> target, float delay)
        : PopupPanelEaserDefault(target), delay(delay) {}
    void Show() override;
    void Hide(Action onDone) override;

  private:
    float delay;
    Handle<> showRoutine;
};

/// A popup that moves; the one beneath may move with it.
class PopupPanelEaserMoving : public PopupPanelEaser {
  public:
    void Show() override;
    void Hide(Action onDone) override;
    bool IsWorking() const override { return popupRoutine.running(); }

  protected:
    PopupPanelEaserMoving(Ref<IPopupPanel> target, Ref<UiRect> parent, float duration);
    /// Reads where it stands, before each animation.
    virtual void start() = 0;
    /// Each step of showing or hiding, from 0 to 1.
    virtual void move(bool show, float v) = 0;

    Ref<IPopupPanel> target;
    Ref<UiRect> parent;  // of the popup beneath, or none
    Ref<CanvasGroup> parentCg;
    float duration;
    Handle<> popupRoutine;

  private:
    Routine<> animate(bool show, Action onDone);
};

/// Up from below the screen.
class PopupPanelEaserBottomUp : public PopupPanelEaserMoving {
  public:
    PopupPanelEaserBottomUp(Ref<IPopupPanel> target, Ref<UiRect> anchor, Ref<UiRect> parent = {},
                            Vec2 toPos = {});

  protected:
    void start() override;
    void move(bool show, float v) override;

  private:
    Ref<UiRect> anchor;  // what slides
    Vec2 toPos, fromPos, hiddenPos;
};

/// Fades in and grows a little. Stays at least for a moment.
class PopupPanelEaserPop : public PopupPanelEaserMoving {
  public:
    explicit PopupPanelEaserPop(Ref<IPopupPanel> target, Ref<UiRect> parent = {});
    void SetMinimumDisplay(float duration) { minimumDisplay = duration; }
    void Show() override;
    bool IsWorking() const override;

  protected:
    void start() override;
    void move(bool show, float v) override;

  private:
    Ref<CanvasGroup> cg;
    float minimumDisplay = 0.25f, fromAlpha = 0, fromScale = 1;
    double lastShow = -1;
};
