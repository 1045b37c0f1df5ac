#pragma once
// Small parts of popups.
#include "engine/ui/Graphic.hpp"
#include "game/app/PopupPanelEaser.hpp"
#include "game/base/BeanContainer.hpp"

class SoundService;

/// Fades in and wobbles like a bubble; the larger the panel, the less.
class PopupPanelEaserBubble : public PopupPanelEaserMoving {
  public:
    explicit PopupPanelEaserBubble(Ref<IPopupPanel> target, Ref<UiRect> parent = {});
    void Show() override;
    void Hide(Action onDone) override;

  protected:
    void start() override;
    void move(bool show, float v) override;

  private:
    static Routine<> born(Ref<SceneNode> panel, Vec2 size);
    Ref<CanvasGroup> cg;
    float fromAlpha = 0;
    Vec3 fromScale;
    Handle<> bornRoutine;
};

ENUM(WduAnimType, Flicker, Light)

/// A button that wants to be noticed.
class WduAnimButton : public Component {
  public:
    Ref<CanvasGroup> cg;
    WduAnimType animType{};

    void TurnON();
    void TurnOff();
    void Hide() { node().setActive(false); }
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> Flicker();
    Routine<> Light();
    Handle<> animRoutine;
};

/// Its button bounces when it is clicked.
class WduButtonBubble : public Component {
  public:
    void OnClickItem();
    void onCreate() override;

  private:
    Handle<> moveRoutine;
};

/// A switch.
class Radio : public Component {
  public:
    using OnChanged = std::function<void(bool on)>;
    AutoWired<SoundService> soundService;
    Color offColor, onColor;
    Ref<Image> background, core;  // core: the knob
    bool isChecked = false;

    void Display(bool isChecked, OnChanged onChanged);
    void SetChecked(bool on, bool easing);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    OnChanged onChanged;
    Handle<> changeRoutine;
};
