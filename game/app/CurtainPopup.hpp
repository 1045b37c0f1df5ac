#pragma once
#include "game/app/PopupBase.hpp"

class TransitionPanel;
class WduUnlockBg;

/// A popup that takes the whole screen: a blind comes down, then the backdrop fades in, then the content.
class CurtainPopup : public PopupBase {
  public:
    Ref<TransitionPanel> transitionPanel;
    Ref<WduUnlockBg> background;  // or none
    Ref<CanvasGroup> anchor;      // the content

    void OnDisplay(const PopupParam& param) override;
    /// Nothing has the focus while it opens.
    void OnSelect() override;
    /// Answers true at once; it is gone when all has left again.
    bool Hide() override;
    /// For its close button.
    void OnClickHide();
    /// The back key, or B of a pad, while nothing covers it.
    virtual void OnAndroidBack() { OnClickHide(); }
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  protected:
    /// The content begins to fade in.
    virtual void OnOpened() {}
    bool atOnce = false;  // without blind and fading, for who knows it already
    bool onTop = false;   // in this frame and the one before

  private:
    Routine<> appear();
    Routine<> disappear();
    void showContent();
    Handle<> easing;
    bool closing = false, wasOnTop = false;
};
