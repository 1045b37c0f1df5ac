#pragma once
#include <functional>

#include "engine/ui/Button.hpp"
#include "engine/ui/Canvas.hpp"
#include "game/base/BeanContainer.hpp"

class SoundService;

/// A riddle that covers something until it is solved.
class WduPuzzleLock : public Component {
  public:
    using Action = std::function<void()>;
    /// Arms it: `onStartUnlock` when it is solved, `onUnlockDone` when its animation is over.
    virtual void Display(Action onStartUnlock, Action onUnlockDone) {}
};

/// Shows one of a few faces and turns to the next at every click.
class WduRollingButton : public Component {
  public:
    AutoWired<SoundService> soundService;
    Ref<Image> icon;
    std::vector<Ref<Sprite>> sprites;
    int value = 0, answer = 1;

    void Display(WduPuzzleLock::Action onClick) { this->onClick = std::move(onClick); }
    void OnClickButton();
    void Refresh();
    bool IsUnlocked() const { return value == answer; }
    void StopButton();
    void onCreate() override { Refresh(); }
    void fields(rec::Fields& v) override;

  private:
    WduPuzzleLock::Action onClick;
};

/// Opens when every button shows its right face.
class WduRollingLock : public WduPuzzleLock {
  public:
    AutoWired<SoundService> soundService;
    Ref<Image> background;
    std::vector<Ref<WduRollingButton>> buttons;

    void Display(Action onStartUnlock, Action onUnlockDone) override;
    bool IsUnlocked() const;
    void OnClickButton();
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> Unlock();
    Handle<> unlocking;
    bool solved = false;  // and not open yet
    Ref<CanvasGroup> canvasGroup;
    Ref<HitTester> graphicRaycaster;
    Action onStartUnlock, onUnlockDone;
};
