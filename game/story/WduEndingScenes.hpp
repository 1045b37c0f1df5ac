#pragma once
// The pictures of the ending and how they move.
#include "engine/ui/Canvas.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/base/Ease.hpp"

class Animator;
class Image;
class SoundService;

/// Something that moves in a picture.
class WduEndingItem : public Component {
  public:
    virtual void Ready() {}
    virtual void Stop() {}
    virtual void Play() {}
};

/// A slow pan.
class WduEndingKenBurns : public WduEndingItem {
  public:
    EaseType easeType{};
    Vec2 toPos;
    float duration = 5;

    void Ready() override;
    void Stop() override { movingRoutine.stop(); }
    void Play() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void place(Vec2 pos);
    Ref<UiRect> rt;
    Vec2 basePos;
    float baseScale = 1;
    Handle<> movingRoutine;
};

/// Drifts in jumps of whole steps.
class WduEndingMoving : public WduEndingItem {
  public:
    Vec2 speed{0, -1};  // units a second
    int step = 5;

    void Ready() override;
    void Stop() override { moveRoutine.stop(); }
    void Play() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> drift();
    Ref<UiRect> rt;
    Vec2 basePos, offset;
    Handle<> moveRoutine;
};

class WduEndingScene : public Component {
  public:
    virtual Routine<> Play() { co_return; }
    virtual void Ready() {}

  protected:
    /// Takes its parts and puts all that moves back to its start.
    void readyItems();
    void playItems();
    Ref<Canvas> canvas;
    std::vector<Ref<WduEndingItem>> items;
};

/// Fades in and stays for a while.
class WduEndingSceneBase : public WduEndingScene {
  public:
    float duration = 5;
    bool hideAfterPlay = true;
    AutoWired<SoundService> soundService;

    Routine<> Play() override;
    void Ready() override;
    void fields(rec::Fields& v) override;

  private:
    Ref<CanvasGroup> cg;
};

/// The first one: the colours go up, and all turns white.
class WduEndingScene1 : public WduEndingScene {
  public:
    Ref<Animator> character;
    Ref<Image> foreGround;
    AutoWired<SoundService> soundService;

    Routine<> Play() override;
    void Ready() override;
    void fields(rec::Fields& v) override;
};
