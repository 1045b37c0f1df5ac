#pragma once
// What covers the whole screen.
#include "game/app/Bec.hpp"
#include "game/app/GoPooler.hpp"
#include "game/app/IPopupPanel.hpp"
#include "game/app/TweenExtensions.hpp"

/// Dims all that lies under a popup or an alert, and tells of clicks and the back key.
class BlackPanel : public GoItem {
  public:
    Ref<Image> image;
    float showDuration = 0.15f;

    void Display(Ref<BlackPanelObserver> observer);
    void Hide();
    void OnClickClose();
    void onCreate() override;
    void onFrame() override;
    void OnGoingIntoPool() override;
    void fields(rec::Fields& v) override;

  private:
    void cover();
    void fade(float to, float duration, TweenExtensions::OnDone onDone = {});
    Ref<CanvasGroup> cg;
    Ref<HitTester> raycaster;
    Ref<BlackPanelObserver> observer;
    size_t panelsBefore = 0;  // how many there were in the last frame
    Handle<> alphaRoutine;
    Bec checker;
};

/// Shown while a server is asked. What is quick is not seen.
class WaitingPanel : public Component {
  public:
    Ref<CanvasGroup> panel;
    void Show();
    void Hide();
    void onFrame() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> appear();
    Handle<> easeRoutine;
};

/// Covers a change of page.
class TransitionPanel : public Component {
  public:
    using Action = std::function<void()>;
    virtual void Display(Action onDone) {}
    virtual void Hide(bool easing, Action onDone) {}
};

/// A blind that comes down over the screen.
class TransitionPanelBlind : public TransitionPanel {
  public:
    Ref<UiRect> anchor;
    void Display(Action onDone) override;
    void Hide(bool easing, Action onDone) override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> MoveTo(float y, Action onDone);
    Handle<> moveRoutine;
    Vec2 screenSize;
};

/// The whole screen in one colour: flashes, fades of stories.
class BlinkPanel : public Component {
  public:
    Ref<Canvas> cv;
    Ref<CanvasGroup> cg;
    Ref<Image> background;

    Routine<> Blink(float duration, Color color, bool scaled = true);
    void Begin(Color color, float alpha);
    Routine<> Fade(EaseType easeType, float duration, float to);
    void End();
    void fields(rec::Fields& v) override;
};

/// Something is going on.
class Spinner : public Component {
  public:
    Ref<CanvasGroup> canvasGroup;
    Ref<Image> icon;
    bool autoStart = true;

    void Display();
    void Hide();
    void onStart() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> spin();
    Handle<> showRoutine1, showRoutine2;
};

/// Black for the change to another scene. Neither a tap nor the back key interrupts it.
class SceneTransitionEffect : public Component, public BlackPanelObserver {
  public:
    Routine<> Display();
    Routine<> Hide();
    void OnClickBlackPanel() override {}
    void OnAndroidBack() override {}
    float QueryBlackPanelAlpha() const override { return 0.8f; }
    Ref<CanvasGroup> QueryBlackTargetPanel() const override { return cg; }
    void onCreate() override;

  private:
    Ref<CanvasGroup> cg;
    Ref<Canvas> canvas;
};
