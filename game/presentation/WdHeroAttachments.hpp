#pragma once
// What shows on the hero's body for a while.
#include "engine/draw/SpriteRenderer.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/base/Ease.hpp"
#include "game/units/WdHero.hpp"

class Animator;
class WdSpritePooler;

/// The material that the hero holds up.
class WdHeroCarry : public Component {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    Ref<SpriteRenderer> matIcon;
    void Show(int code);
    void Hide();
    bool isShown() const { return matIcon->node().active(); }
    void fields(rec::Fields& v) override;

  private:
    Routine<> fade(EaseType ease, float alpha);
    Handle<> showRoutine;
};

/// Stands where the hero fell.
class WdHeroRip : public Component {
  public:
    Ref<Animator> animator;
    void Boot(WdHero& hero);
    void PlayAppear() { play("Appear"); }
    void PlayIdle() { play("Idle"); }
    void Hide();
    void fields(rec::Fields& v) override;

  private:
    void play(std::string_view state);
};

/// On the hero's core; seen while it digs.
class WdHeroPickaxe : public Component {
  public:
    Ref<Animator> animator;
    void Play(float speed, float len);
    void Stop();
    void fields(rec::Fields& v) override;

  private:
    Handle<> routine;
};

/// A sign that rises over the hero.
class WdHeroLevelUp : public Component {
  public:
    Ref<SceneNode> anchor;
    Ref<SpriteRenderer> sprite;
    void Play();
    void fields(rec::Fields& v) override;

  private:
    Routine<> rise();
    Handle<> routine;
};
